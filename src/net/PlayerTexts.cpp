#include "net/PlayerTexts.h"

#include "engine/List.h"
#include "engine/Utf8.h"

namespace {

// Notices have paragraphs, and an account is sent back as it came. Players cannot write a notice; what one writes to
// another as "content" is put on one line where it is read.
bool staysAsItIs(std::string key) {
    std::ranges::transform(key, key.begin(), ::tolower);
    return key == "content" || key.find("acc") != key.npos;
}

// Most answers have nothing to change, and looking at each value of a long one takes some time. Between the values
// stand line breaks and indentation, which do not count.
bool mayNeedChange(std::string_view json) {
    int blanks = 0, marks = 0;  // in a row
    bool isIndentation = false;
    while (!json.empty()) {
        const char32_t point = utf8::takeFirstCharacter(json);
        if (point == '\\' || (point > ' ' && utf8::isControl(point))) return true;
        isIndentation = point == '\n' || (isIndentation && point <= ' ');
        blanks = utf8::isBlank(point) && !isIndentation ? blanks + 1 : 0;
        marks = utf8::isMark(point) ? marks + 1 : 0;
        if (blanks > utf8::maxBlankRun || marks > utf8::maxMarkRun) return true;
    }
    return false;
}

Json changed(const Json& value) {
    if (value.isObject()) {
        List<Json::Entry> entries = value.entries();
        for (auto& [key, part] : entries)
            if (!staysAsItIs(key.toString())) part = changed(part);
        return Json::object(entries);
    }
    if (value.isList()) {
        List<Json> parts;
        for (const Json part : value) parts.push_back(changed(part));
        return Json::array(parts);
    }
    const std::string text = value.toString(), line = utf8::toSingleLine(text);
    return line == text ? value : Json(line);
}

}  // namespace

Json withSingleLineTexts(const Json& reply, std::string_view replyJson) {
    return mayNeedChange(replyJson) ? changed(reply) : reply;
}

std::string nameFrom(const Json& told) {
    constexpr std::size_t longest = 50;  // more than any field for names takes
    return std::string(utf8::firstCharacters(told.toString(), longest));
}
