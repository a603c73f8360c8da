#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>

#include "data/Json.h"
#include "engine/Context.h"
#include "engine/List.h"

// The texts that players read, from all files in assets/texts.
class Texts {
public:
    Texts();
    // Ignores "@" in the key. Returns the key itself if it is unknown.
    std::string get(std::string_view key) const;
    // Call this after an update has been installed.
    void reload();

private:
    std::unordered_map<std::string, std::string> texts_;
};

// Replaces "#v1#" by the first value, "#v2#" by the second, and so on.
std::string fillNumberedPlaceholders(std::string text, const List<Json>& values);

// Replaces each "%s" of the text. A "%s" within a value stays as it is.
std::string fillPercentS(std::string text, const std::function<std::string(int index)>& valueAt);

// Returns a text in the player's language: tr("@huode", name, 5) fills its placeholders.
template <class... A>
std::string tr(std::string_view key, const A&... values) {
    return fillNumberedPlaceholders(context().service<Texts>().get(key), {Json(values)...});
}

// Texts that servers name by a number. An unknown number gives a general error text with the number.
std::string errorText(const Json& errorCode);
std::string messageText(int messageId);

std::string levelText(int level);               // LV.38
std::string chineseNumeralUpToTen(int number);  // 三. Numbers above ten are written in digits.
std::string groupedDigits(long long number);    // 1,234,567
