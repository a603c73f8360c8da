#pragma once

#include "data/Reward.h"
#include "engine/List.h"
#include "engine/Scope.h"

// Cards face down, one for each reward. The player turns one of them and finds the first reward, whichever he takes;
// then the others show what they were. A touch on one that lies open tells about it. Layouts have it as
// <flip name="cards"/>.
class CardFlip : public Widget {
public:
    void open(List<Reward> rewards, Handler turned);  // `turned`: all lie open, or there are none

private:
    struct Card;
    void touch(std::size_t card);
    void choose(std::size_t card);
    void turn(std::size_t card, Handler then = {});

    List<Reward> rewards_;
    List<Ref<Card>> cards_;
    Handler turned_;
};
