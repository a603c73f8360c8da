#pragma once
#include "engine/Node.h"

// A hero as a tall card, in the places of a line-up: name and figure on the colour of the quality, and the stars won.
class LineUpCard : public Node {
public:
    struct Options {
        int cardId = 0, rank = 0;
        int starCount = 1;
        int costumeId = 0;
        std::string playerName = {};  // of another player's own figure
        float height = 168;
    };
    explicit LineUpCard(const Options& options);
};
