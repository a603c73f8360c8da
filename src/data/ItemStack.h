#pragma once
#include <string>

#include "data/Item.h"
#include "engine/List.h"

// An item and how many of it: a reward, a price, or what the player has.
struct ItemStack : Item {
    long long count = 1;

    friend bool operator==(const ItemStack&, const ItemStack&) = default;
};

// Reads one or several items from a reply or a table row. It knows all the keys that servers use for this.
List<ItemStack> itemStacksFrom(const Json& records);

// Names the columns of a table row that hold items, such as {"arr_type2", "arr_item2", "arr_num2"}. Each column holds a
// list, or a single value. Without a count column there is one of each item.
struct ItemStackColumns {
    const char *kindColumn, *idColumn, *countColumn = nullptr;
};
List<ItemStack> itemStacksInRow(const Json& row, const ItemStackColumns& columns);

// Adds up stacks of the same item.
List<ItemStack> mergedStacks(const List<ItemStack>& stacks);

// Full numbers up to 99999, so that a small gain shows: 12345, 12.34万, 1.5亿.
std::string abbreviateAboveFiveDigits(long long count);
// The same with at most four digits in full, for counts that lie on an icon: 9999, 1.23万, 1.5亿.
std::string abbreviateAboveFourDigits(long long count);
