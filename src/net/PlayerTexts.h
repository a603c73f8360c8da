#pragma once
#include <string_view>

#include "data/Value.h"

// An answer of a game server in which each text stands on one line: players write names and words into many of them,
// and must not be able to write lines that look like the game's own. Only notices keep their paragraphs. `json` is what
// the answer was read from.
Value withTextsOnOneLine(const Value& reply, std::string_view json);
