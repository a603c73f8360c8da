#include "data/ItemStack.h"

#include <span>

namespace {

using Keys = std::span<const std::string_view>;

// The keys under which replies and tables store items. Unambiguous keys come first: a row often has an id and a type of
// its own, too.
constexpr std::string_view kindKeys[] = {"rewardTypes", "arr_type", "itemType", "item_type", "t", "type"};
constexpr std::string_view idKeys[] = {"rewardIds", "arr_item", "itemId", "itemid", "item_id", "item", "resId", "id"};
constexpr std::string_view countKeys[] = {"rewardNums", "arr_num", "itemCnt", "itemNum", "item_num",
                                          "num",        "number",  "cnt",     "count",   "n"};

// Prevents an overflow when absurd counts are added up. The costs of a battle are negative.
long long clampCount(long long count) {
    constexpr long long max = 1'000'000'000'000;
    return std::clamp(count, -max, max);
}

// Searches the entries, since `Json::operator[]` logs a warning for a column that a table lacks.
Json firstValue(const List<Json::Entry>& entries, Keys keys) {
    for (const std::string_view wanted : keys)
        for (const auto& [key, value] : entries)
            if (key.toString() == wanted) return value;
    return {};
}

void addStacks(List<ItemStack>& stacks, const Json& kinds, const Json& ids, const Json& counts, int defaultCount) {
    for (int i = 0; i < int(ids.listSize()); ++i) {
        const int id = ids[i].toInt();
        if (id == 0) continue;
        const Item item =
            kinds[i].isNull() ? Item::fromItemTable(id) : Item{.kind = ItemKind(kinds[i].toInt()), .id = id};
        stacks.push_back({item, clampCount(counts[i].toLong(defaultCount))});
    }
}

}  // namespace

List<ItemStack> itemStacksFrom(const Json& records) {
    List<ItemStack> stacks;
    for (const Json& record : records) {
        const auto entries = record.entries();
        addStacks(stacks, firstValue(entries, kindKeys), firstValue(entries, idKeys), firstValue(entries, countKeys),
                  1);
    }
    return stacks;
}

List<ItemStack> itemStacksInRow(const Json& row, const ItemStackColumns& columns) {
    List<ItemStack> stacks;
    addStacks(stacks, row[columns.kindColumn], row[columns.idColumn],
              columns.countColumn ? row[columns.countColumn] : Json(), columns.countColumn ? 0 : 1);
    return stacks;
}

List<ItemStack> mergedStacks(const List<ItemStack>& stacks) {
    List<ItemStack> merged;
    for (const ItemStack& stack : stacks) {
        const auto isSameItem = [&](const ItemStack& other) {
            return other.kind == stack.kind && other.id == stack.id;
        };
        const auto known = std::ranges::find_if(merged, isSameItem);
        ItemStack& sum = known == merged.end() ? merged.emplace_back(ItemStack{stack, 0}) : *known;
        sum.count += clampCount(stack.count);
    }
    return merged;
}

std::string abbreviateAboveFiveDigits(long long count) {
    constexpr long long mostInFull = 99'999;
    return count <= mostInFull ? std::to_string(count) : abbreviateAboveFourDigits(count);
}

std::string abbreviateAboveFourDigits(long long count) {
    constexpr long long wan = 10'000, yi = wan * wan;
    if (count < wan) return std::to_string(count);
    if (count >= yi) return count % yi ? fmt::format("{:.1f}亿", double(count) / yi) : fmt::format("{}亿", count / yi);
    // Counts that are not a multiple of 10,000 keep two decimals: 10,001 is 1.00万.
    std::string rest = fmt::format("{:04}", count % wan);
    rest.erase(rest.find_last_not_of('0') + 1);
    return rest.empty() ? fmt::format("{}万", count / wan) : fmt::format("{}.{}万", count / wan, rest.substr(0, 2));
}
