#pragma once
#include <map>
#include <string>

#include "data/Value.h"

// Other servers keep the same promises in other words. Ours do so, too, where the environment's VOICE names some:
//     bare     nothing but the promised fields, none that may be missing, and nothing or null for an empty list
//     more     besides those, what only ours tell and the client shows gladly
//     texts    numbers as text, and a list for a map whose keys count from 1
//     open     `err` where nothing is wrong, an empty `rtnObj`, long ids, and accounts with an ending
//     late     the answer to the first of two questions comes after the other one
// What is promised stands in `standin/promised`, request by request and as its answers look:
//     {"packet.list@t=1": {"0": "text", "1": ["piece"]},       a list of pieces, whose fields have a line of their own
//      "piece": {"id": "id", "pos": "number", "lv?": "number", "subpos if pos": "number", "news+": "text"}}
// That answers a `t` of 1, and "fmt.list@acc2" any `acc2`. Here lv may be missing ("lv?0": only where it is 0 or
// empty), subpos is there where pos is more than 0, and news come from our servers alone. A map has the key "#" if it
// counts from 1, and "*" if not. "id" is one that goes back as it came, "account" a player's, "ending" what a server
// adds to accounts, and "any" whatever it may be.
class Voice {
public:
    Voice() = default;  // that of our own servers
    explicit Voice(const std::string& folder);

    bool isAnother() const { return !promised_.empty(); }
    Value heard(const Value& question) const;  // as our own servers would have been asked
    Value told(const std::string& request, const Value& question, const Value& answer);
    double delay();  // of the next answer, in seconds

private:
    const Value* promiseOf(const std::string& request, const Value& question) const;
    Value formed(const Value& promise, const Value& value);
    Value fieldsOf(const Value& promise, const Value& record);
    Value longId(const Value& id);
    const Value* shortId(const Value& longId) const;

    bool bare_ = false, texts_ = false, open_ = false, late_ = false, more_ = false;
    bool second_ = false;                    // of two answers
    std::map<std::string, Value> promised_;  // by request, or by the name of a record
    std::map<std::string, long long> ids_;   // long ones, by ours
    std::vector<Value> shortIds_;            // ours, in the order of those
};
