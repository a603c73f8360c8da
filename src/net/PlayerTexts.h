#pragma once
#include <string_view>

#include "data/Json.h"

// Removes line breaks from the texts of a reply, except for notices. Otherwise players could write names with extra
// lines that look like texts of the game. `replyJson` is the text from which `reply` was parsed.
Json withSingleLineTexts(const Json& reply, std::string_view replyJson);

// The name of a player or guild, as an answer tells it, for texts that grow with it. Should a server let somebody have
// an endless name, it would otherwise fill the lists of others, and pass through the news for minutes.
std::string shortenedName(const Json& fullName);
