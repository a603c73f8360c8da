/*
 * Lays out a card's name in a box that is as high as both lines of the strip, then adapts to the
 * number of lines that came out. A single line gets a lower box, two lines get a shifted anchor.
 * `frameParametersForLines` hands the same number to the frame picture, so that strip and text
 * agree.
 */
#include "ui/CardNameLabel.h"

#include <fmt/format.h>

namespace {

// The heights of the strip in assets/shapes/card.svg, for a card of this width.
constexpr float standardCardWidth = 132, firstLineHeight = 26, secondLineHeight = 12;

}  // namespace

// On a card 66 wide everything is halved: the font size of 19 becomes 9.5, the box 56 wide and 19
// high.
CardNameLabel::CardNameLabel(std::string name, float cardWidth, AdaptiveColor color, float fontSizeOnStandardCard)
    : Text(std::move(name), {.fontSize = fontSizeOnStandardCard * cardWidth / standardCardWidth,
                             .color = color,
                             .boxWidth = 112 * cardWidth / standardCardWidth,
                             .boxHeight = (firstLineHeight + secondLineHeight) * cardWidth / standardCardWidth,
                             .wrapsLines = false,
                             .align = Align::Center,
                             .fit = TextFit::Shrink,
                             .lineGap = 0}) {
    if (lineCount() > 1) {
        setAnchor({0.5f, firstLineHeight / 2 / (firstLineHeight + secondLineHeight)});
    } else {
        // Has to follow the line count, which was taken with room for two lines. The lower box
        // keeps a single line within the first 26 units of the strip.
        TextStyle singleLineStyle = style();
        singleLineStyle.boxHeight = firstLineHeight * cardWidth / standardCardWidth;
        setStyle(singleLineStyle);
    }
}

std::string CardNameLabel::frameParametersForLines() const {
    return fmt::format("label=　&lines={}", lineCount());
}
