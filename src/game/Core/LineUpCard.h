#pragma once
#include "engine/Node.h"

// A hero as a tall card, in the places of a line-up: name and figure on the colour of the quality, and the stars won.
class LineUpCard : public Node {
public:
    struct Look {
        int card = 0, cls = 0;
        int stars = 1;
        int costume = 0;
        std::string name = {};  // of another player's own figure
        float height = 168;
    };
    explicit LineUpCard(const Look& look);
};
