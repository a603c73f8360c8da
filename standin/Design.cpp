#include "standin/Design.h"

#include <map>
#include <mutex>
#include <sstream>

#include "engine/Files.h"

namespace {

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
    std::istringstream lines(Files::readPath(shelf().folder + "/tables/" + name + ".jsonl").value_or(""));
    std::vector<Value> rows;
    for (std::string line; std::getline(lines, line);) rows.push_back(Value::parse(line));
    return shelf().tables.emplace(name, Table(rows)).first->second;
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
