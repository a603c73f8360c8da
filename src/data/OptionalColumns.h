#pragma once
#include <map>
#include <set>
#include <string>

// By default a test demands that all rows of a table have the same columns, with the same kind of value. This registers
// the exceptions, beside the code that reads them:
//     const OptionalColumns seasons("data_jingcaihuodong_jingcaihuodong", {"season", "time"});
struct OptionalColumns {
    using ColumnsByTable = std::map<std::string, std::set<std::string>>;

    OptionalColumns(const char* table, std::initializer_list<const char*> columns) {
        registered()[table].insert(columns.begin(), columns.end());
    }
    static ColumnsByTable& registered() {
        static ColumnsByTable all;
        return all;
    }
};
