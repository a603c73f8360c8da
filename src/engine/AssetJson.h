#pragma once
#include "engine/Json.h"

// Why a file of our own cannot be used, although servers may write such things: it is no JSON, or says twice what
// something is. "": nothing is wrong.
std::string assetJsonError(const Json& json);

// What it says; nothing, and a line in the log, if there is a mistake in it.
Json parseAssetJson(std::string_view json, std::string_view fileName);
