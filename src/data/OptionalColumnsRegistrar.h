#pragma once
#include <map>
#include <set>
#include <string>

// By default a test demands that all rows of a table have the same columns, with the same kind of value. This registers
// the exceptions, beside the code that reads them:
//     const OptionalColumnsRegistrar seasons("data_jingcaihuodong_jingcaihuodong", {"season", "time"});
struct OptionalColumnsRegistrar {
    using ColumnsByTable = std::map<std::string, std::set<std::string>>;

    OptionalColumnsRegistrar(const char* table, std::initializer_list<const char*> columns) {
        registered()[table].insert(columns.begin(), columns.end());
    }
    static ColumnsByTable& registered() {
        static ColumnsByTable all;
        return all;
    }
};
