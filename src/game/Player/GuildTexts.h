#pragma once
#include <string>

#include "data/Tables.h"
#include "engine/List.h"

// The server's error for players without a guild.
inline constexpr int noGuildError = 1700002;

// The table of settings that hold for all guilds.
inline Json guildSettings() {
    return table("data_config_union_config_union").onlyRow();
}

// Replaces each "%s" in the text by the next value. A value may itself contain "%s". Blanks without a value remain.
inline std::string replacePercentS(std::string text, const List<std::string>& values) {
    std::size_t position = 0;
    for (const std::string& value : values) {
        position = text.find("%s", position);
        if (position == text.npos) break;
        text.replace(position, 2, value);
        position += value.size();
    }
    return text;
}
