#pragma once
#include <vector>

#include "data/Reward.h"
#include "engine/Scope.h"

// Cards face down, one for each reward. The player turns one of them and finds the first reward, whichever he takes;
// then the others show what they were. Layouts have it as <flip name="cards"/>.
class CardFlip : public Widget {
public:
    void open(std::vector<Reward> rewards, Handler turned);  // `turned`: all lie open, or there are none

private:
    struct Card;
    void choose(std::size_t card);
    void turn(std::size_t card, Handler then = {});

    std::vector<Reward> rewards_;
    std::vector<Ref<Card>> cards_;
    Handler turned_;
};
