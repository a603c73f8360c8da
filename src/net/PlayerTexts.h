#pragma once
#include <string_view>

#include "data/Value.h"

// An answer of a game server in which all that players wrote, names as well as words, stands on one line: nobody can
// write lines that look like the game's own. `json` is what the answer was read from.
Value withPlayerTextsOnOneLine(const Value& reply, std::string_view json);
