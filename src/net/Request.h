#pragma once
#include <string_view>

// One line of the requests' catalogue: the two words that the server knows it by, and the keys that may go with it.
//     inline constexpr Request useItem{"packet", "use", {"id", "num", "name"}, {.gold = "3", .silver = "4"}};
struct Request {
    enum Form {
        AsGiven,
        AsText,  // a number travels as text
        Joined,  // a list travels as one text: "3,14,15"
    };
    struct Range {
        int from, to;
        std::string_view otherwise;  // what is said of a value outside, which is not sent
    };
    struct Key {
        std::string_view name;
        Form form = AsGiven;
        Range range{0, 0, {}};
        enum { Nothing, Number, Text } usual = Nothing;  // sent when the caller gives nothing
        int number = 0;
        std::string_view text;

        constexpr Key() = default;
        constexpr Key(const char* key, Form how = AsGiven) : name(key), form(how) {}
        constexpr Key(const char* key, Form how, Range only) : name(key), form(how), range(only) {}
        constexpr Key(const char* key, int value) : name(key), usual(Number), number(value) {}
        constexpr Key(const char* key, const char* value) : name(key), usual(Text), text(value) {}
    };
    // Where the reply tells how much there is now: "3", "update.silver" in a part of it, "5=3.4" if "5" is 3. Some
    // answers leave it out: "7?". And where it lists the bags that lack room, if that is why nothing was done.
    struct Told {
        std::string_view gold, silver, fullBags = "checkBag";
    };
    enum Road {
        Game,        // a game server, or a page of the login server that speaks as they do
        GameValues,  // the same, but "0" of the reply is its first value and no error text
        Query,       // a page that is asked with the keys in its address
        Login,       // a page that gets them in an envelope
        Order,       // a page of the payment server
        Statistics,  // a page of the statistics server, asked like `Query`; few builds have one
    };

    std::string_view module, action;
    Key keys[10];
    Told told = {};
    Road road = Game;
    std::string_view page;  // on the login server; without one the chosen game server is meant
    bool asks = false;      // and surely changes nothing, so that a lost answer leaves no doubts
    bool collects = false;  // asks, and is given once what has come about meanwhile
};

constexpr Request asking(Request request) {
    request.asks = true;
    return request;
}

// Asks, too. What a cart, a run or a patrol has brought comes with the answer and is told no second time: if one gets
// lost, money and things are outdated.
constexpr Request collecting(Request request) {  // once
    request.asks = request.collects = true;
    return request;
}

namespace request {
using enum Request::Form;
using enum Request::Road;
}  // namespace request
