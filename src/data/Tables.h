#pragma once
#include <functional>
#include <unordered_map>

#include "data/Json.h"
#include "engine/Context.h"

// One table of the game's design: rows in the order of their file, found by their id. A missing row is an empty Value.
class Table {
public:
    Table() = default;
    explicit Table(Json rows);

    const Json& rows() const { return rows_; }
    int size() const { return int(rows_.size()); }
    Json find(long long id) const;
    Json find(const Json& id) const;  // a number, also one written as text
    Json firstWhere(const std::function<bool(const Json& row)>& matches) const;
    Json onlyRow() const { return rows_[0]; }  // of the tables that hold a single record

private:
    Json rows_;
    std::unordered_map<long long, int> rowIndexById_;
};

// The tables under assets/tables, each read when it is first asked for.
class Tables {
public:
    const Table& get(const std::string& name);
    void reload() { tables_.clear(); }  // after an update; no Table taken before may be used again

private:
    std::unordered_map<std::string, Table> tables_;
};

inline const Table& table(const std::string& tableName) {
    return context().service<Tables>().get(tableName);
}
