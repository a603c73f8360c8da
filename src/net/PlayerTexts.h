#pragma once
#include <string_view>

#include "data/Json.h"

// Removes line breaks from the texts of a reply, except for notices. Otherwise players could write names with extra
// lines that look like texts of the game. `replyJson` is the text from which `reply` was parsed.
Json withSingleLinesExceptContent(const Json& reply, std::string_view replyJson);

// Shortens the name of a player or guild from a reply, for labels that grow with their text. If a server allowed an
// endless name, it would otherwise fill the lists of other players, and run through the news for minutes.
std::string lengthLimitedName(const Json& fullName);
