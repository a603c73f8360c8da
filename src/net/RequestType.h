#pragma once
#include <string_view>

// A request that the servers know: its module and action, and the keys that it may have. The folder net/requests has
// one line for each:
//     inline constexpr RequestType useItem{"packet", "use", {"id", "num", "name"}, {.gold = "3", .silver = "4"}};
struct RequestType {
    enum Form {
        AsGiven,
        AsText,        // sends a number as text
        AsJoinedText,  // sends a list as text: "3,14,15"
    };
    // A value outside of the range is not sent. The player reads the error text instead.
    struct ValueRange {
        int min, max;
        std::string_view errorTextKey;
    };
    struct Key {
        std::string_view name;
        Form form = AsGiven;
        ValueRange range{0, 0, {}};
        // The default is sent if the caller gives no value.
        enum { NoDefault, DefaultNumber, DefaultText } defaultKind = NoDefault;
        int defaultNumber = 0;
        std::string_view defaultText;

        constexpr Key() = default;
        constexpr Key(const char* keyName, Form valueForm = AsGiven) : name(keyName), form(valueForm) {}
        constexpr Key(const char* keyName, Form valueForm, ValueRange allowedRange)
            : name(keyName), form(valueForm), range(allowedRange) {}
        constexpr Key(const char* keyName, int defaultValue)
            : name(keyName), defaultKind(DefaultNumber), defaultNumber(defaultValue) {}
        constexpr Key(const char* keyName, const char* defaultValue)
            : name(keyName), defaultKind(DefaultText), defaultText(defaultValue) {}
    };
    // Where the reply holds the player's new gold and silver, and the bags that were too full for the request.
    //     "3"               the value of that key
    //     "update.silver"   the key `silver` within `update`
    //     "7?"              the key may be missing
    //     "5=3.4"           the key `4`, but only if the key `5` is 3
    struct MoneyAndBagPaths {
        std::string_view gold, silver, fullBags = "checkBag";
    };
    enum Protocol {
        Game,             // for game servers and some pages of the login server
        GameZeroIsValue,  // like `Game`, but the key "0" of the reply is a value, not an error text
        Query,            // sends the keys in the address
        Login,            // sends the keys in an envelope
        Payment,          // for the payment server
        ChatModeration,   // like `Query`, for the chat moderation server, which few builds have
    };

    std::string_view module, action;
    Key keys[10];
    MoneyAndBagPaths moneyAndBagPaths = {};
    Protocol protocol = Game;
    std::string_view pagePath;  // It is empty for requests to the game server.
    bool isReadOnly = false;
    bool collectsEarnings = false;
};

// For requests that change nothing on the server, so that nothing is in doubt when the reply gets lost.
constexpr RequestType readOnly(RequestType type) {
    type.isReadOnly = true;
    return type;
}

// For read-only requests whose reply also pays out what a cart, a job or a patrol has earned meanwhile. The server
// tells this only once, so the player's data is outdated when the reply gets lost.
constexpr RequestType readOnlyCollectingEarnings(RequestType type) {
    type.isReadOnly = type.collectsEarnings = true;
    return type;
}

namespace request {
using enum RequestType::Form;
using enum RequestType::Protocol;
}  // namespace request
