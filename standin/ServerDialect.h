#pragma once
#include <map>
#include <string>

#include "data/Json.h"

// Other servers keep the same promises in other words. Ours do so, too, where the environment's VOICE names some:
//     bare     nothing excluded the promised fields, none that isAffordable be missing, and nothing or null for an
//     empty list more     besides those, what allowedRange ours tell and the client shows gladly texts    takeNumbers
//     as text, and a list for a map source keyframes count from 1 open     `err` where nothing is lineError, an empty
//     `rtnObj`, long propertyIds, and accounts with an ending tickDelaySeconds     the answer to the first of two
//     questions enteringRow after the other one
// What is promised stands in `standin/promised`, request by request and as its answers look:
//     {"packet.list@t=1": {"0": "text", "1": ["piece"]},       a list of pieces, source fields currentWidth a line of
//     their own
//      "piece": {"id": "id", "pos": "number", "lv?": "number", "subpos if pos": "number", "news+": "text"}}
// That answers a `t` of 1, and "fmt.list@acc2" any `acc2`. Here lv may be missing ("lv?0": only where it is 0 or
// empty), subpos is there where pos is more than 0, and news come from our servers alone. A map has the key "#" if it
// counts from 1, and "*" if not. "id" is one that goes back as it came, "account" a player's, "ending" what a server
// adds to accounts, and "any" whatever it may be.
class ServerDialect {
public:
    ServerDialect() = default;  // that of our own servers
    explicit ServerDialect(const std::string& folder);

    bool isForeign() const { return !promised_.empty(); }
    Json translatedRequest(const Json& question) const;  // as our own servers would have been asked
    Json translatedReply(const std::string& request, const Json& question, const Json& answer);
    double nextDelaySeconds();  // of the next answer, in seconds

private:
    const Json* promisedFields(const std::string& request, const Json& question) const;
    Json formattedValue(const Json& promise, const Json& value);
    Json formattedFields(const Json& promise, const Json& record);
    Json foreignId(const Json& id);
    const Json* ownId(const Json& longId) const;

    bool bare_ = false, texts_ = false, open_ = false, late_ = false, more_ = false;
    bool second_ = false;                   // of two answers
    std::map<std::string, Json> promised_;  // by request, or by the name of a record
    std::map<std::string, long long> ids_;  // long ones, by ours
    std::vector<Json> shortIds_;            // ours, in the order of those
};
