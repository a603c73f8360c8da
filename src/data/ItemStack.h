#pragma once
#include <string>

#include "data/Item.h"
#include "engine/List.h"

// So many of a thing: what is won, paid, held or asked for.
struct ItemStack : Item {
    long long count = 1;

    friend bool operator==(const ItemStack&, const ItemStack&) = default;
};

// Of a reply, or of a row of a table with columns of its own for them: one or several, in any of the usual forms.
List<ItemStack> itemStacksFrom(const Json& records);

// Of a row, by the names of its columns: {"arr_type2", "arr_item2", "arr_num2"}. Each holds a list, or one value for a
// single reward. Without a column for the count there is one of each.
struct ItemStackColumns {
    const char *kindColumn, *idColumn, *countColumn = nullptr;
};
List<ItemStack> itemStacksInRow(const Json& row, const ItemStackColumns& columns);

List<ItemStack> mergedStacks(const List<ItemStack>& stacks);  // each thing once, with all that there is of it

// Full numbers up to 99999, so that a small gain shows: 12345, 12.34万, 1.5亿.
std::string countText(long long count);
// The same with at most four digits in full, for counts that lie on an icon: 9999, 1.23万, 1.5亿.
std::string shortCountText(long long count);
