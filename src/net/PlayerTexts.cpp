#include "net/PlayerTexts.h"

#include "engine/List.h"
#include "engine/Utf8.h"

namespace {

// Names of players and guilds have many keys, such as "roleName", "union_name" and "name2". A list is as its key says.
bool isKeyOfPlayerText(std::string key) {
    std::ranges::transform(key, key.begin(), ::tolower);
    constexpr std::string_view others[] = {"msg", "faction", "sendrolefaction", "unionindes", "unionoutdes", "deslist",
                                           "str", "value"};
    return key.find("name") != key.npos || std::ranges::count(others, key);
}

// Most answers have nothing to change, and looking at each value of a long one takes some time.
bool mayHaveControls(std::string_view json) {
    return json.find('\\') != json.npos || std::ranges::any_of(utf8::points(json), [](char32_t point) {
               return point > ' ' && utf8::isControl(point);
           });
}

Value changed(const Value& value, bool isPlayerText) {
    if (value.isObject()) {
        List<Value::Entry> entries = value.entries();
        for (auto& [key, part] : entries) part = changed(part, isKeyOfPlayerText(key.toString()));
        return Value::object(entries);
    }
    if (value.isList()) {
        List<Value> parts;
        for (const Value part : value) parts.push_back(changed(part, isPlayerText));
        return Value::array(parts);
    }
    if (!isPlayerText) return value;
    const std::string text = value.toString(), line = utf8::onOneLine(text);
    return line == text ? value : Value(line);
}

}  // namespace

Value withPlayerTextsOnOneLine(const Value& reply, std::string_view json) {
    return mayHaveControls(json) ? changed(reply, false) : reply;
}
