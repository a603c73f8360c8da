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

const Table& design(const std::string& name) {
    const std::lock_guard lock(shelf().mutex);
    const auto known = shelf().tables.find(name);
    if (known != shelf().tables.end()) return known->second;
    const std::string lines = Files::readPath(shelf().folder + "/tables/" + name + ".jsonl").value_or("");
    return shelf().tables.emplace(name, Table(Value::parseLines(lines, name, hear))).first->second;
}

Value itemOf(const Value& thing) {
    return design("data_item_item").find(thing["resId"]);
}

int percentIn(const std::string& text) {
    const std::size_t sign = std::min(text.find('%'), text.size());
    std::size_t from = sign;
    while (from > 0 && text[from - 1] >= '0' && text[from - 1] <= '9') --from;
    return Value(text.substr(from, sign - from)).toInt(100);
}

void findDesign(const std::string& assets) {
    const std::lock_guard lock(shelf().mutex);
    shelf().folder = assets;
}

std::vector<std::string> mistakesInDesign() {
    const std::lock_guard lock(heard().mutex);
    return std::exchange(heard().mistakes, {});
}
