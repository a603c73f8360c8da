#pragma once
#include <string_view>

#include "data/Json.h"

// Small files that the program writes with a digest. A file that was damaged or edited counts as missing.
bool writeWithDigest(std::string_view fileName, const Json& value);
Json readIfDigestMatches(std::string_view fileName);
