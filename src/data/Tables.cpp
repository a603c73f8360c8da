#include "data/Tables.h"

#include <limits>

#include "engine/Files.h"
#include "engine/Log.h"

namespace {
constexpr long long none = std::numeric_limits<long long>::min();
constexpr std::string_view servers =
    "data_url";  // Passwords go there, so an unsigned update cannot replace this table.
}  // namespace

Table::Table(Json rows) : rows_(std::move(rows)) {
    rowIndexById_.reserve(rows_.size());
    for (int i = 0; i < size(); ++i) rowIndexById_.emplace(rows_[i]["id"].toLong(none), i);
}

Json Table::find(long long id) const {
    const auto place = rowIndexById_.find(id);
    return id == none || place == rowIndexById_.end() ? Json() : rows_[place->second];
}

Json Table::find(const Json& id) const {
    return find(id.toLong(none));
}

Json Table::firstWhere(const std::function<bool(const Json& row)>& matches) const {
    const auto row = std::find_if(rows_.begin(), rows_.end(), matches);
    return row == rows_.end() ? Json() : *row;
}

const Table& Tables::get(const std::string& name) {
    const auto known = tables_.find(name);
    if (known != tables_.end()) return known->second;
    const std::string file = "tables/" + name + ".jsonl";
    const auto text = name == servers ? files().readFromPackage(file) : files().read(file);
    if (!text) logError("the table {} is missing", name);
    return tables_.emplace(name, text ? Table(Json::parseLines(*text, name)) : Table()).first->second;
}
