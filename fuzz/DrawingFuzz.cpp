// Fills in and draws a template for SVG shapes.
#include <stdexcept>

#include "engine/Svg.h"
#include "engine/TemplateFiller.h"
#include "fuzz/Fuzz.h"

void fuzz(std::string_view input) {
    constexpr int side = 60;
    const TemplateValues values{{"w", "60"},       {"h", "60"},          {"seed", "7"},       {"glyph", "剑"},
                                {"label", "装备"}, {"light", "#aabbcc"}, {"dark", "#112233"}, {"edge", "#000000"}};
    const TemplateValues common;
    TemplateFiller templateFiller(values, common,
                                  [](std::string_view) { return std::string("<rect width=\"9\" height=\"9\"/>"); });
    try {
        Canvas canvas(side, side);
        drawSvg(canvas, templateFiller.fill(input), {side, side});
    } catch (const std::runtime_error&) {  // The input is invalid, which is logged.
    }
}
