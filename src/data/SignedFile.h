#pragma once
#include <string_view>

#include "data/Json.h"

// Small files of our own that carry a digest, so that a damaged or edited one counts as missing.
bool writeSignedFile(std::string_view fileName, const Json& value);
Json readSignedFile(std::string_view fileName);
