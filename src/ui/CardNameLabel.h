#pragma once
#include <string>

#include "engine/Text.h"

// The name on the strip of a card, whose middle is where it is placed. One that is too long for a line takes two, and
// the card's picture gets a higher strip for it: "card/frame_3?" + name.strip().
class CardNameLabel : public Text {
public:
    CardNameLabel(std::string name, float cardWidth, AdaptiveColor color = rgb(0xfbe9c0),
                  float standardFontSize = 19);  // on a card of 132
    std::string stripParameters() const;
};
