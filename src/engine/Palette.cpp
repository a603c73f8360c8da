/*
 * Tries the text as a hex code, then as a name, and otherwise logs a defect and returns white and
 * black.
 */
#include "engine/Palette.h"

#include "engine/LayoutFiles.h"
#include "engine/Log.h"

AdaptiveColor paletteColor(std::string_view nameOrHexCode) {
    if (const auto color = colorFromHexCode(nameOrHexCode)) return *color;
    if (const auto* namedColor = layoutFiles().namedColor(nameOrHexCode)) return *namedColor;
    logDefect("unknown colour {}", nameOrHexCode);
    return {rgb(0xffffff), rgb(0x000000)};
}
