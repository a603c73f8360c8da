#pragma once
#include <string>

#include "engine/Text.h"

// The name on the strip of a card. A name that is too long for one line takes two, and the card's picture needs a
// higher strip for it: "card/frame_3?" + label.frameParametersForLines().
class CardNameLabel : public Text {
public:
    // `fontSizeOnStandardCard` applies to a card that is 132 wide and is scaled for others.
    CardNameLabel(std::string name, float cardWidth, AdaptiveColor color = rgb(0xfbe9c0),
                  float fontSizeOnStandardCard = 19);
    std::string frameParametersForLines() const;
};
