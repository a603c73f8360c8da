#pragma once
#include <functional>
#include <unordered_map>

#include "data/Json.h"
#include "engine/Context.h"

// A table of the game's design. Rows keep the order of the file. A missing row is null.
class Table {
public:
    Table() = default;
    explicit Table(Json rows);

    const Json& rows() const { return rows_; }
    int size() const { return int(rows_.listSize()); }
    Json find(long long id) const;
    Json find(const Json& id) const;  // The number may be written as text.
    Json firstWhere(const std::function<bool(const Json& row)>& matches) const;
    Json onlyRow() const { return rows_[0]; }

private:
    Json rows_;
    std::unordered_map<long long, int> rowIndexById_;
};

// The tables under assets/tables. Each is read when it is first needed.
class Tables {
public:
    const Table& get(const std::string& name);
    // Call this after an update has been installed. It invalidates all references to tables.
    void dropAllTables() { tables_.clear(); }

private:
    std::unordered_map<std::string, Table> tables_;
};

inline const Table& table(const std::string& tableName) {
    return context().service<Tables>().get(tableName);
}
