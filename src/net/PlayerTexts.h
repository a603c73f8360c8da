#pragma once
#include <string_view>

#include "data/Json.h"

// An answer of a game server in which each text stands on one line: players write names and words into many of them,
// and must not be able to write lines that look like the game's own. Only notices keep their paragraphs. `replyJson` is
// what the answer was read from.
Json withSingleLineTexts(const Json& reply, std::string_view replyJson);

// The name of a player or guild, as an answer tells it, for texts that grow with it. Should a server let somebody have
// an endless name, it would otherwise fill the lists of others, and pass through the news for minutes.
std::string nameFrom(const Json& told);
