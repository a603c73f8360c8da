#pragma once
#include <map>
#include <set>
#include <string>

// Every row of a table has all of its columns, and a column the same kind of value in each. What only some rows say, or
// say in several ways, is told beside the code that reads it:
//     const SomeRows seasons("data_jingcaihuodong_jingcaihuodong", {"season", "time"});
// Tests hold the tables to it, so that nobody loses what he has misspelt.
struct SomeRows {
    using All = std::map<std::string, std::set<std::string>>;  // columns by table

    SomeRows(const char* table, std::initializer_list<const char*> columns) {
        all()[table].insert(columns.begin(), columns.end());
    }
    static All& all() {
        static All told;
        return told;
    }
};
