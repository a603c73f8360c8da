#pragma once
#include <string>
#include <string_view>
#include <unordered_map>

#include "data/Json.h"
#include "engine/Context.h"
#include "engine/List.h"

// The texts that players read, by name: all of assets/texts together.
class Texts {
public:
    Texts();
    std::string get(std::string_view key) const;  // "@" in it does not count; an unknown key comes back as it is
    void reload();                                // after an update

private:
    std::unordered_map<std::string, std::string> texts_;
};

// Puts the first value in the place of every "#v1#", the second in that of "#v2#" and so on.
std::string fillPlaceholders(std::string text, const List<Json>& values);

// tr("@huode", name, 5) gives the text of that name, filled with numbers and strings. A text that is no key stays.
template <class... A>
std::string tr(std::string_view key, const A&... values) {
    return fillPlaceholders(context().service<Texts>().get(key), {Json(values)...});
}

// Texts that servers and screens name by number. For an unknown one: that there was an error, and the number.
std::string errorText(const Json& errorCode);
std::string messageText(int messageId);

std::string levelText(int level);        // LV.38
std::string chineseNumeral(int number);  // 三; beyond ten in figures
