/*
 * Reads design tables from the asset folder when first asked for and keeps them for later calls.
 * Mistakes found while parsing are logged and collected until someone takes them. Tables and
 * mistakes each have their own mutex.
 */
#include "standin/Design.h"

#include <spdlog/spdlog.h>

#include <map>
#include <mutex>

#include "engine/Files.h"

namespace {

struct Heard {
    std::mutex mutex;
    std::vector<std::string> mistakes;
};

Heard& heard() {
    static Heard all;
    return all;
}

// Runs while `designTable` holds the shelf's lock, so code holding this one must not ask for a
// table.
void hear(const std::string& mistake) {
    spdlog::error("the servers read {}", mistake);
    const std::lock_guard lock(heard().mutex);
    heard().mistakes.push_back(mistake);
}

struct Shelf {
    std::mutex mutex;
    std::string folder = "assets";
    std::map<std::string, Table> tables;
};

Shelf& shelf() {
    static Shelf all;
    return all;
}

}  // namespace

const Table& designTable(const std::string& name) {
    const std::lock_guard lock(shelf().mutex);
    const auto known = shelf().tables.find(name);
    if (known != shelf().tables.end()) return known->second;
    const std::string lines = Files::readFileAt(shelf().folder + "/tables/" + name + ".jsonl").value_or("");
    // References stay valid as more tables load, because a map doesn't move its elements.
    return shelf().tables.emplace(name, Table(Json::parseLines(lines, name, hear))).first->second;
}

Json itemRow(const Json& thing) {
    return designTable("data_item_item").find(thing["resId"]);
}

// Takes the digits just before the first percent sign, "+25% ATK" giving 25, or those ending the
// text if there is no sign.
int percentFromText(const std::string& text) {
    const std::size_t sign = std::min(text.find('%'), text.size());
    std::size_t from = sign;
    while (from > 0 && text[from - 1] >= '0' && text[from - 1] <= '9') --from;
    return Json(text.substr(from, sign - from)).toInt(100);
}

// Affects only tables not yet loaded, so call it before the first lookup.
void setDesignFolder(const std::string& assets) {
    const std::lock_guard lock(shelf().mutex);
    shelf().folder = assets;
}

std::vector<std::string> takeDesignErrors() {
    const std::lock_guard lock(heard().mutex);
    return std::exchange(heard().mistakes, {});
}
