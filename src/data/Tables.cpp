#include "data/Tables.h"

#include <limits>

#include "engine/Files.h"
#include "engine/Log.h"

namespace {
constexpr long long none = std::numeric_limits<long long>::min();
constexpr std::string_view servers =
    "data_url";  // Passwords go there, so an unsigned update cannot replace this table.
}  // namespace

Table::Table(Value rows) : rows_(std::move(rows)) {
    places_.reserve(rows_.size());
    for (int i = 0; i < size(); ++i) places_.emplace(rows_[i]["id"].toLong(none), i);
}

Value Table::find(long long id) const {
    const auto place = places_.find(id);
    return id == none || place == places_.end() ? Value() : rows_[place->second];
}

Value Table::find(const Value& id) const {
    return find(id.toLong(none));
}

Value Table::first(const std::function<bool(const Value& row)>& fits) const {
    const auto row = std::find_if(rows_.begin(), rows_.end(), fits);
    return row == rows_.end() ? Value() : *row;
}

const Table& Tables::get(const std::string& name) {
    const auto known = tables_.find(name);
    if (known != tables_.end()) return known->second;
    const std::string file = "tables/" + name + ".jsonl";
    const auto text = name == servers ? files().readPackaged(file) : files().read(file);
    if (!text) logError("the table {} is missing", name);
    return tables_.emplace(name, text ? Table(Value::parseLines(*text, name)) : Table()).first->second;
}
