#pragma once
#include "engine/Value.h"

// Why a file of our own cannot be used, although servers may write such things: it is no JSON, or says twice what
// something is. "": nothing is wrong.
std::string mistakeIn(const Value& file);

// What it says; nothing, and a line in the log, if there is a mistake in it.
Value readOwnFile(std::string_view json, std::string_view name);
