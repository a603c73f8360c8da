/*
 * Fits a name to the strip of a card by scaling all measures with the width of the card. The text
 * is first laid out in a box for two lines; the resulting number of lines then decides about
 * anchor or box height, and `strip` passes it on to the picture.
 */
#include "ui/CardName.h"

#include <fmt/format.h>

namespace {

// As assets/shapes/card.svg has them, for a card of this width.
constexpr float usual = 132, firstLine = 26, secondLine = 12;

}  // namespace

CardName::CardName(std::string name, float cardWidth, Ink color, float size)
    : Text(std::move(name), {.size = size * cardWidth / usual,
                             .color = color,
                             .width = 112 * cardWidth / usual,
                             .height = (firstLine + secondLine) * cardWidth / usual,
                             .wrap = false,
                             .align = Align::Center,
                             .fit = Fit::Shrink,
                             .lineGap = 0}) {
    if (lines() > 1) {
        // 13 of 38, about 0.34 of the height: half a first line from the edge, just where the
        // middle of a one-line box lies.
        setAnchor({0.5f, firstLine / 2 / (firstLine + secondLine)});
    } else {
        TextStyle one = style();
        one.height = firstLine * cardWidth / usual;
        setStyle(one);
    }
}

std::string CardName::strip() const {
    return fmt::format("label=　&lines={}", lines());
}
