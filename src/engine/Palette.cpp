#include "engine/Palette.h"

#include "engine/LayoutFiles.h"
#include "engine/Log.h"

AdaptiveColor paletteColor(std::string_view colorName) {
    if (const auto color = colorFromHexCode(colorName)) return *color;
    if (const auto* namedColor = layoutFiles().namedColor(colorName)) return *namedColor;
    logDefect("unknown colour {}", colorName);
    return {rgb(0xffffff), rgb(0x000000)};
}
