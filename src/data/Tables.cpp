/*
 * Loads tables on demand and finds their rows by id. Tables::get parses a file once and keeps the
 * result, and Table builds its index from ids to row numbers while it is constructed.
 */
#include "data/Tables.h"

#include <limits>

#include "engine/Files.h"
#include "engine/Log.h"

namespace {
constexpr long long noId = std::numeric_limits<long long>::min();

// The addresses of the servers. An unsigned update can't replace this table, since players send passwords there.
constexpr std::string_view serverTable = "data_url";
}  // namespace

Table::Table(Json rows) : rows_(std::move(rows)) {
    rowIndexById_.reserve(rows_.listSize());
    // If an id occurs twice, the first row keeps it. Rows without a readable id share noId, which
    // find refuses.
    for (int i = 0; i < size(); ++i) rowIndexById_.emplace(rows_[i]["id"].toLong(noId), i);
}

Json Table::find(long long id) const {
    const auto index = rowIndexById_.find(id);
    return id == noId || index == rowIndexById_.end() ? Json() : rows_[index->second];
}

Json Table::find(const Json& id) const {
    return find(id.toLong(noId));
}

Json Table::firstWhere(const std::function<bool(const Json& row)>& matches) const {
    const auto row = std::find_if(rows_.begin(), rows_.end(), matches);
    return row == rows_.end() ? Json() : *row;
}

const Table& Tables::get(const std::string& name) {
    const auto known = tables_.find(name);
    if (known != tables_.end()) return known->second;
    const std::string file = "tables/" + name + ".jsonl";
    const auto text = name == serverTable ? files().readFromPackage(file) : files().read(file);
    if (!text) logError("table {} is missing", name);
    // A missing table is kept as an empty one, so the error is logged once and callers still get a
    // valid reference.
    return tables_.emplace(name, text ? Table(Json::parseLines(*text, name)) : Table()).first->second;
}
