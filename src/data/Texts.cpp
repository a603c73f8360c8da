/*
 * Looks up texts by key and fills in their values. Texts holds all of them in one map, which
 * reload builds from the files; tr takes a text from there and passes it through
 * fillNumberedPlaceholders. Error and message texts come from tables instead, and fall back on a
 * general text with the number.
 */
#include "data/Texts.h"

#include <charconv>

#include "data/Tables.h"
#include "engine/AssetJson.h"
#include "engine/Files.h"
#include "engine/Log.h"

Texts::Texts() {
    reload();
}

void Texts::reload() {
    texts_.clear();
    for (const std::string& name : files().relativePathsDirectlyIn("texts", ".json")) {
        // The first file that has a key wins, so the order of the files matters.
        for (const auto& [key, text] : readAssetJson(name).entries())
            if (!texts_.emplace(key.toString(), text.toString()).second)
                logWarning("{}: text \"{}\" is also in an earlier file", name, key.toString());
    }
}

std::string Texts::get(std::string_view key) const {
    std::string name(key);
    std::erase(name, '@');
    const auto text = texts_.find(name);
    if (text != texts_.end()) return text->second;
    // An "@" marks a key that has to exist. Without one, an unknown key is taken as plain text and
    // returned silently.
    if (name.size() < key.size()) logDefect("text \"{}\" is missing", key);
    return std::string(key);
}

// Works in a single pass, so that placeholders within the values stay as they are.
std::string fillNumberedPlaceholders(std::string text, const List<Json>& values) {
    std::string filled;
    for (std::string_view rest = text; !rest.empty();) {
        const std::size_t before = std::min(rest.find("#v"), rest.size());
        filled += rest.substr(0, before);
        rest.remove_prefix(before);
        if (rest.empty()) break;
        std::size_t number = 0;
        const char *const end = rest.data() + rest.size(), *const digits = rest.data() + 2;
        // Without digits, or with too many for the type, number stays 0 and the placeholder counts
        // as unknown.
        const char* const sign = std::from_chars(digits, end, number).ptr;
        const bool isPlaceholder = sign != end && *sign == '#' && number >= 1 && number <= values.size();
        filled += isPlaceholder ? values[number - 1].toString() : "#v";
        // An unknown placeholder is passed over by its first two characters only. With two values,
        // "#v3#" gives "#v" here and "3#" as ordinary text in the next round, so it comes out
        // unchanged.
        rest.remove_prefix(std::size_t((isPlaceholder ? sign + 1 : digits) - rest.data()));
    }
    return filled;
}

std::string fillPercentS(std::string text, const std::function<std::string(int index)>& valueAt) {
    constexpr std::string_view mark = "%s";
    std::size_t position = 0;
    for (int i = 0; (position = text.find(mark, position)) != text.npos; ++i) {
        const std::string value = valueAt(i);
        text.replace(position, mark.size(), value);
        // Going on behind the value keeps a "%s" inside it from being filled, which could
        // otherwise go on forever.
        position += value.size();
    }
    return text;
}

std::string errorText(const Json& errorCode) {
    const Json row = table("data_error_error").find(errorCode);
    return row.isNull() ? tr("@cuo") + errorCode.toString() : row["prompt"].toString();
}

std::string messageText(int messageId) {
    const Json row = table("data_message_message").find(messageId);
    return row.isNull() ? tr("@cuo") + std::to_string(messageId) : row["text"].toString();
}

std::string levelText(int level) {
    return fmt::format("LV.{}", level);
}

std::string chineseNumeralUpToTen(int number) {
    static constexpr const char* names[] = {"@OneTxt", "@TwoTxt",   "@ThreeTxt", "@FourTxt", "@FiveTxt",
                                            "@SixTxt", "@SevenTxt", "@EightTxt", "@NineTxt", "@TenTxt"};
    return number >= 1 && number <= int(std::size(names)) ? tr(names[number - 1]) : std::to_string(number);
}

std::string groupedDigits(long long number) {
    return fmt::format("{}", fmt::group_digits(number));
}
