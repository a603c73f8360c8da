/*
 * Corrects answers to requests so that three bags reflect what has been used, sold and won. An
 * answer enters through `amend`, which takes over a bag's list from `packet.list` and returns its
 * own copy from then on. Successful sales and uses go on to `change`, which rebuilds the list of
 * one bag with the new counts.
 */
#include "standin/Carried.h"

#include <algorithm>
#include <sstream>

namespace {
constexpr const char *props = "7", *books = "4", *gifts = "14";

bool isCalled(const Value& entry, const Value& id) {
    return entry[entry.has("_id") ? "_id" : "itemId"].toString() == id.toString();
}
}  // namespace

void Carried::change(const std::string& bag, const Value& id, long long count) {
    std::vector<Value> list;
    bool known = false;
    for (const Value& entry : lists_[bag].now) {
        const bool changes = isCalled(entry, id);
        // An entry without `itemCnt` counts as one piece. With 3 pieces and a count of -3 nothing
        // is left, so the entry is dropped.
        const long long left = entry["itemCnt"].toLong(1) + (changes ? count : 0);
        known |= changes;
        if (left > 0) list.push_back(changes ? entry.with({{"itemCnt", left}}) : entry);
    }
    if (!known && count > 0) list.push_back(Value::object({{"itemId", id}, {"itemCnt", count}}));
    lists_[bag].now = list;
}

Value Carried::amend(const std::string& name, const Value& asked, const Value& reply) {
    if (name == "packet.list") {
        if (!reply.has("2")) return reply;  // no bag with places
        List& list = lists_[asked["t"].toString()];
        // While the file tells the same list, the changed copy stays. A different list replaces
        // both, and earlier changes to this bag are forgotten.
        if (list.told.toJson() != reply["1"].toJson()) list = {reply["1"], reply["1"]};
        return reply.with({{"1", list.now}, {"2", list.now.size()}});
    }
    if (!reply["0"].toString().empty() || reply.has("5")) return reply;
    if (name == "packet.sell" || name == "gong.sell") {
        std::istringstream ids(asked[name == "gong.sell" ? "cids" : "ids"].toString());
        // A sale names only ids, so a huge negative count removes the whole entry.
        for (std::string id; std::getline(ids, id, ',');)
            change(name == "gong.sell" ? books : props, id, -1'000'000'000);
    }
    if (name != "packet.use" || reply.has("1")) return reply;

    for (const char* bag : {props, gifts})
        if (std::any_of(lists_[bag].now.begin(), lists_[bag].now.end(),
                        [&](const Value& entry) { return isCalled(entry, asked["id"]); }))
            change(bag, asked["id"], -asked["num"].toLong());
    if (reply.has("key")) change(props, reply["key"], -asked["num"].toLong());
    for (const Value& gain : reply["2"]) {
        const int kind = gain["t"].toInt();
        if (kind == 7 || kind == 12) change(props, gain["id"], gain["n"].toLong());
        if (kind == 11) change(gifts, gain["id"], gain["n"].toLong());
    }
    return reply.with({{"1", Value::array({lists_[props].now, lists_[books].now, lists_[gifts].now})}});
}
