#pragma once
#include <string_view>

// One line of the requests' catalogue: the two words that the server knows it by, and the keys that may go with it.
//     inline constexpr RequestType useItem{"packet", "use", {"id", "num", "name"}, {.gold = "3", .silver = "4"}};
struct RequestType {
    enum Form {
        AsGiven,
        AsText,        // a number travels as text
        AsJoinedText,  // a list travels as one text: "3,14,15"
    };
    struct ValueRange {
        int min, max;
        std::string_view errorTextKey;  // what is said of a value outside, which is not sent
    };
    struct Key {
        std::string_view name;
        Form form = AsGiven;
        ValueRange range{0, 0, {}};
        enum { NoDefault, DefaultNumber, DefaultText } defaultKind = NoDefault;  // sent when the caller gives nothing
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
    // Where the reply tells how much there is now: "3", "update.silver" in a part of it, "5=3.4" if "5" is 3. Some
    // answers leave it out: "7?". And where it lists the bags that lack room, if that is why nothing was done.
    struct ReplyPaths {
        std::string_view gold, silver, fullBags = "checkBag";
    };
    enum Protocol {
        Game,             // a game server, or a page of the login server that speaks as they do
        GameZeroIsValue,  // the same, but "0" of the reply is its first value and no error text
        Query,            // a page that is asked with the keys in its address
        Login,            // a page that gets them in an envelope
        Payment,          // a page of the payment server
        Statistics,       // a page of the statistics server, asked like `Query`; few builds have one
    };

    std::string_view module, action;
    Key keys[10];
    ReplyPaths replyPaths = {};
    Protocol protocol = Game;
    std::string_view pagePath;      // on the login server; without one the chosen game server is meant
    bool isReadOnly = false;        // and surely changes nothing, so that a lost answer leaves no doubts
    bool collectsEarnings = false;  // asks, and is given once what has come about meanwhile
};

constexpr RequestType readOnly(RequestType type) {
    type.isReadOnly = true;
    return type;
}

// Asks, too. What a cart, a run or a patrol has brought comes with the answer and is told no second time: if one gets
// lost, money and things are outdated.
constexpr RequestType collectingEarnings(RequestType type) {  // once
    type.isReadOnly = type.collectsEarnings = true;
    return type;
}

namespace request {
using enum RequestType::Form;
using enum RequestType::Protocol;
}  // namespace request
