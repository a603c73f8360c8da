#pragma once
#include <map>
#include <set>
#include <string>

// Every row of a table has all of its columns, and a column the same kind of value in each. What only some rows say, or
// say in several ways, is told beside the code that reads it:
//     const OptionalColumns seasons("data_jingcaihuodong_jingcaihuodong", {"season", "time"});
// Tests hold the tables to it, so that nobody loses what he has misspelt.
struct OptionalColumns {
    using ColumnsByTable = std::map<std::string, std::set<std::string>>;  // columns by table

    OptionalColumns(const char* table, std::initializer_list<const char*> columns) {
        registered()[table].insert(columns.begin(), columns.end());
    }
    static ColumnsByTable& registered() {
        static ColumnsByTable told;
        return told;
    }
};
