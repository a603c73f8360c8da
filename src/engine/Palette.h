#pragma once
#include <string_view>

#include "engine/Geometry.h"

// The name is one of those in assets/layouts/skins.xml, "#rrggbb" or "#rrggbbaa".
AdaptiveColor paletteColor(std::string_view nameOrHexCode);
