/*
 * Returns a damaged copy of a reply in one of five ways. The value is walked recursively: objects
 * and lists are rebuilt from their damaged children, and the chosen mode decides what happens to
 * each node. All chance comes from the caller's generator, so the same seed and reply repeat the
 * same damage.
 */
#include "standin/ReplyDamage.h"

#include "standin/ServerDialect.h"

namespace {

Json oneOf(const Json& all, std::mt19937& random) {
    // `all` must not be empty, or the remainder would divide by zero.
    return all[std::ptrdiff_t(random() % all.listSize())];
}

Json mapFromList(const std::vector<Json>& items) {
    std::vector<Json::Entry> entries;
    // The keys are the positions, so [a, b] becomes {"0": a, "1": b}.
    for (const Json& item : items) entries.push_back({std::to_string(entries.size()), item});
    return Json::object(entries);
}

}  // namespace

// With `Parts`, a reply may also turn into an error.
Json damagedReply(ReplyDamage damage, const Json& reply, std::mt19937& random) {
    static const Json anything = Json::parse(
        R"([null, true, -1, 0, 4, 1e300, -9223372036854775808, 18446744073709551615, "1e999", "", [], {}, [[[]], {"0": [1]}, null],
            "<font size=\"9e9\" color=\"#\"><img src=/>%s#v1#\u0000"])");
    static const Json numbers = Json::parse(
        R"([-1, 0, 0.5, 7, 99999, 2147483647, -2147483648, 1e300, -1e300, 9223372036854775807, "七", "12", "1e999", "", true])");
    if (damage == ReplyDamage::Parts && random() % 8 == 0) return oneOf(anything, random);
    const bool now = random() % 4 == 0, turned = damage == ReplyDamage::Shapes && now;
    std::vector<Json> items;
    if (reply.isObject()) {
        std::vector<Json::Entry> entries = reply.entries();
        for (Json::Entry& entry : entries) {
            // Except with `Parts`, the value of errCode is kept at every depth.
            if (damage == ReplyDamage::Parts || entry.key.toString() != "errCode")
                entry.value = damagedReply(damage, entry.value, random);
            items.push_back(entry.value);
        }
        return turned ? Json::array(items) : Json::object(entries);
    }
    if (!reply.isList())
        return damage == ReplyDamage::Numbers && now && isNumber(reply) ? oneOf(numbers, random) : reply;
    for (const Json item : reply) items.push_back(damagedReply(damage, item, random));
    if (damage == ReplyDamage::EmptyLists) items.clear();
    // The children were damaged first, so inner lists are already shorter when the outer one loses
    // its last entry.
    if (damage == ReplyDamage::ShortLists && !items.empty()) items.pop_back();
    return turned ? mapFromList(items) : Json::array(items);
}
