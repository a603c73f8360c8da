#pragma once
#include "engine/Node.h"

// A hero of a line-up as a tall card.
class HeroCard : public Node {
public:
    struct Options {
        int heroId = 0, rank = 0;
        int starCount = 1;
        int costumeId = 0;
        // Only figures of other players need a name.
        std::string nameOverride = {};
        float height = 168;
    };
    explicit HeroCard(const Options& options);
};
