#pragma once
#include <string_view>

#include "data/Value.h"

// Small files of our own that carry a digest, so that a damaged or edited one counts as missing.
bool writeSigned(std::string_view file, const Value& value);
Value readSigned(std::string_view file);
