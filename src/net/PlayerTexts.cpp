#include "net/PlayerTexts.h"

#include "engine/List.h"
#include "engine/Utf8.h"

namespace {

// Notices have paragraphs; players can't write them. Accounts must stay as they are, since requests send them back.
// Messages between players have the key "content", too, and are put on one line where they are read.
bool keepsLineBreaks(std::string key) {
    std::ranges::transform(key, key.begin(), ::tolower);
    return key == "content" || key.find("acc") != key.npos;
}

// Saves the time to look at each value, since most replies need no change. Line breaks and indentation between the
// values don't count.
bool mayNeedChange(std::string_view json) {
    utf8::BlankAndMarkRunCounter run;
    bool isIndentation = false;
    while (!json.empty()) {
        const char32_t point = utf8::takeFirstCharacter(json);
        if (point == '\\' || (point > ' ' && utf8::isControl(point))) return true;
        isIndentation = point == '\n' || (isIndentation && point <= ' ');
        if (isIndentation)
            run = {};
        else
            run.add(point);
        if (run.isBeyondLimit()) return true;
    }
    return false;
}

Json toSingleLines(const Json& value) {
    if (value.isObject()) {
        List<Json::Entry> entries = value.entries();
        for (auto& [key, part] : entries)
            if (!keepsLineBreaks(key.toString())) part = toSingleLines(part);
        return Json::object(entries);
    }
    if (value.isList()) {
        List<Json> parts;
        for (const Json part : value) parts.push_back(toSingleLines(part));
        return Json::array(parts);
    }
    const std::string text = value.toString(), line = utf8::toSanitizedSingleLine(text);
    return line == text ? value : Json(line);
}

}  // namespace

Json withSingleLinesExceptContent(const Json& reply, std::string_view replyJson) {
    return mayNeedChange(replyJson) ? toSingleLines(reply) : reply;
}

std::string lengthLimitedName(const Json& fullName) {
    constexpr std::size_t longest = 50;  // more than any field for names takes
    return std::string(utf8::firstCharacters(fullName.toString(), longest));
}
