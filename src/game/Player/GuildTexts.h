#pragma once
#include <string>

#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/List.h"

// The server's error for players without a guild.
inline constexpr int noGuildError = 1700002;

// The table of settings that hold for all guilds.
inline Json guildSettings() {
    return table("data_config_union_config_union").onlyRow();
}

// Replaces each "%s" of the text by the next value. Those without a value remain.
inline std::string fillPercentS(std::string text, const List<std::string>& values) {
    return fillPercentS(std::move(text),
                        [&](int i) { return i < int(values.size()) ? values[std::size_t(i)] : std::string("%s"); });
}
