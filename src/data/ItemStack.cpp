#include "data/ItemStack.h"

#include <span>

namespace {

using Names = std::span<const std::string_view>;

// Told first are the names that can mean nothing else, since a row has a number and often a type of its own.
constexpr std::string_view kindNames[] = {"rewardTypes", "arr_type", "itemType", "item_type", "t", "type"};
constexpr std::string_view idNames[] = {"rewardIds", "arr_item", "itemId", "itemid", "item_id", "item", "resId", "id"};
constexpr std::string_view countNames[] = {"rewardNums", "arr_num", "itemCnt", "itemNum", "item_num",
                                           "num",        "number",  "cnt",     "count",   "n"};

// So that a whole reply of what no server can mean can be added up. What a fight has cost is below 0.
long long withinReason(long long count) {
    constexpr long long most = 1'000'000'000'000;
    return std::clamp(count, -most, most);
}

// Looked for among the entries: a table would report the question for a column that it does not have.
Json first(const List<Json::Entry>& entries, Names names) {
    for (const std::string_view name : names)
        for (const auto& [key, value] : entries)
            if (key.toString() == name) return value;
    return {};
}

void add(List<ItemStack>& rewards, const Json& kinds, const Json& ids, const Json& counts, int missing) {
    for (int i = 0; i < int(ids.size()); ++i) {
        const int id = ids[i].toInt();
        if (id == 0) continue;
        const Item thing = kinds[i].isNull() ? Item::byId(id) : Item{.kind = ItemKind(kinds[i].toInt()), .id = id};
        rewards.push_back({thing, withinReason(counts[i].toLong(missing))});
    }
}

}  // namespace

List<ItemStack> itemStacksFrom(const Json& records) {
    List<ItemStack> rewards;
    for (const Json& reward : records) {
        const auto entries = reward.entries();
        add(rewards, first(entries, kindNames), first(entries, idNames), first(entries, countNames), 1);
    }
    return rewards;
}

List<ItemStack> itemStacksInRow(const Json& row, const ItemStackColumns& columns) {
    List<ItemStack> rewards;
    add(rewards, row[columns.kindColumn], row[columns.idColumn],
        columns.countColumn ? row[columns.countColumn] : Json(), columns.countColumn ? 0 : 1);
    return rewards;
}

List<ItemStack> mergedStacks(const List<ItemStack>& stacks) {
    List<ItemStack> sum;
    for (const ItemStack& one : stacks) {
        const auto same = [&](const ItemStack& other) { return other.kind == one.kind && other.id == one.id; };
        const auto known = std::ranges::find_if(sum, same);
        auto& all = known == sum.end() ? sum.emplace_back(ItemStack{one, 0}) : *known;
        all.count += withinReason(one.count);
    }
    return sum;
}

std::string countText(long long count) {
    constexpr long long mostInFull = 99'999;
    return count <= mostInFull ? std::to_string(count) : shortCountText(count);
}

std::string shortCountText(long long count) {
    constexpr long long wan = 10'000, yi = wan * wan;
    if (count < wan) return std::to_string(count);
    if (count >= yi) return count % yi ? fmt::format("{:.1f}亿", double(count) / yi) : fmt::format("{}亿", count / yi);
    std::string rest = fmt::format("{:04}", count % wan);  // 10,001 is more than 1万, and says so: 1.00万
    rest.erase(rest.find_last_not_of('0') + 1);
    return rest.empty() ? fmt::format("{}万", count / wan) : fmt::format("{}.{}万", count / wan, rest.substr(0, 2));
}
