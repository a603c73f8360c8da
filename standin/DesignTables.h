#pragma once
#include <string>

#include "data/Tables.h"

// A table of the game's design. The servers have their own copies, because they run on threads of their own.
const Table& designTable(const std::string& name);
// Refuses the request if the table has no row with this id.
Json requiredDesignRow(const std::string& tableName, const Json& id);
// The row of an owned item.
Json itemRow(const Json& item);
// The number before the percent sign, or 100 if there is none.
int percentFromText(const std::string& text);
// How far something can be improved, by the rows of data_shangxiansheding_shangxiansheding.
enum class LevelLimit { Book = 4, Spirit, Favour = 7 };
int maxLevelOf(LevelLimit limit);
void setDesignFolder(const std::string& assets);

// Returns the errors found in tables since the last call: broken lines, and columns that were read but exist in no row.
// Any of them fails a test.
std::vector<std::string> takeDesignErrors();
