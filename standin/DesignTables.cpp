/*
 * Loads design tables from JSON lines at their first use and keeps them for later lookups. Rows,
 * item rows and level limits are found through designTable, which searches and loads under one
 * mutex. Mistakes in the lines go to a list with a mutex of its own, because they are reported
 * while the table mutex is still held.
 */
#include "standin/DesignTables.h"

#include <spdlog/spdlog.h>

#include <map>
#include <mutex>

#include "engine/Files.h"
#include "standin/Account.h"

namespace {

struct TableErrors {
    std::mutex mutex;
    std::vector<std::string> errors;
};

TableErrors& tableErrors() {
    static TableErrors all;
    return all;
}

void addTableError(const std::string& mistake) {
    spdlog::error("error in a design table: {}", mistake);
    const std::lock_guard lock(tableErrors().mutex);
    tableErrors().errors.push_back(mistake);
}

struct LoadedTables {
    std::mutex mutex;
    std::string folder = "assets";
    std::map<std::string, Table> tables;
};

LoadedTables& loadedTables() {
    static LoadedTables all;
    return all;
}

}  // namespace

const Table& designTable(const std::string& name) {
    const std::lock_guard lock(loadedTables().mutex);
    const auto known = loadedTables().tables.find(name);
    if (known != loadedTables().tables.end()) return known->second;
    const std::string lines = Files::readFileAt(loadedTables().folder + "/tables/" + name + ".jsonl").value_or("");
    // Entries of a std::map do not move and nothing here erases them, so the returned reference
    // stays valid after the lock is released.
    return loadedTables().tables.emplace(name, Table(Json::parseLines(lines, name, addTableError))).first->second;
}

Json requiredDesignRow(const std::string& tableName, const Json& id) {
    const Json row = designTable(tableName).find(id);
    if (row.isNull())
        throw RequestRefused{ErrorCode::InvalidParameters, fmt::format("{} has no row {}", tableName, id.toString())};
    return row;
}

Json itemRow(const Json& item) {
    return designTable("data_item_item").find(item["resId"]);
}

int percentFromText(const std::string& text) {
    const std::size_t sign = std::min(text.find('%'), text.size());
    // For "+25%" this walks back from the sign over both digits and leaves "25".
    std::size_t from = sign;
    while (from > 0 && text[from - 1] >= '0' && text[from - 1] <= '9') --from;
    return Json(text.substr(from, sign - from)).toInt(100);
}

int maxLevelOf(LevelLimit limit) {
    return designTable("data_shangxiansheding_shangxiansheding").find(int(limit))["level"].toInt();
}

void setDesignFolder(const std::string& assets) {
    const std::lock_guard lock(loadedTables().mutex);
    // Tables that are already loaded keep their rows, so the folder must be set before the first
    // lookup.
    loadedTables().folder = assets;
}

std::vector<std::string> takeDesignErrors() {
    const std::lock_guard lock(tableErrors().mutex);
    return std::exchange(tableErrors().errors, {});
}
