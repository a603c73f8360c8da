#pragma once
#include <map>
#include <string>

#include "data/Json.h"

// Whether the value is a number, and not a text with digits.
bool isNumber(const Json& value);

// Lets the stand-in servers reply as other servers may: with the same promised fields, but in other formats. The
// environment variable VOICE chooses the differences:
//     bare     only promised fields, without those that may be missing; empty lists are null or missing
//     more     besides those, fields that only our servers send and the client can show
//     texts    numbers as text, and a list for a map whose keys count from 1
//     open     `err` without an error, an empty `rtnObj`, long ids, and account names with a suffix
//     late     the first of two replies comes after the second one
// The folder `standin/promised` describes the replies to each request:
//     {"packet.list@t=1": {"0": "text", "1": ["piece"]},       a list of pieces, whose fields have a line of their own
//      "piece": {"id": "id", "pos": "number", "lv?": "number", "subpos if pos": "number", "news+": "text"}}
// The part after @ limits a description to requests with `t` 1, or with any `acc2` in "fmt.list@acc2". Fields:
//     lv?              may be missing
//     lv?0             may be missing if it is 0 or empty
//     subpos if pos    is there if pos is more than 0
//     news+            comes only from our servers
// Instead of field names, a map has "#" if its keys count from 1, or else "*". Kinds of values are "text", "number",
// "id" (comes back in requests), "account", "ending" (the suffix of account names), "any", or the name of a record.
class ServerDialect {
public:
    ServerDialect() = default;  // the stand-in servers' own format
    explicit ServerDialect(const std::string& folder);

    bool isForeign() const { return !promised_.empty(); }
    // The request as the stand-in servers themselves would have received it.
    Json translatedRequest(const Json& question) const;
    Json translatedReply(const std::string& request, const Json& question, const Json& answer);
    double nextDelaySeconds();

private:
    const Json* promisedFields(const std::string& request, const Json& question) const;
    Json formattedValue(const Json& promise, const Json& value);
    Json formattedFields(const Json& promise, const Json& record);
    Json foreignId(const Json& id);
    const Json* ownId(const Json& longId) const;

    bool sendsOnlyPromised_ = false, sendsNumbersAsText_ = false, usesLongIds_ = false, delaysFirstReply_ = false,
         sendsOwnFields_ = false;
    // Whether the next reply is the second of two.
    bool isSecondReply_ = false;
    // By request, or by the name of a record.
    std::map<std::string, Json> promised_;
    // Foreign ids by our own.
    std::map<std::string, long long> foreignIds_;
    // Our own ids, in the order of the foreign ones.
    std::vector<Json> ownIds_;
};
