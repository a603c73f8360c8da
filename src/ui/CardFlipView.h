#pragma once

#include "data/ItemStack.h"
#include "engine/List.h"
#include "engine/Scope.h"

// Cards face down, one for each reward. The player turns one of them and finds the first reward, whichever he takes;
// then the others show what they were. A touch on one that lies open tells about it. Layouts have it as
// <flip name="cards"/>.
class CardFlipView : public Widget {
public:
    void dealCards(List<ItemStack> rewards, Handler onAllRevealed);  // `turned`: all lie open, or there are none

private:
    struct Card;
    void handleCardTap(std::size_t cardIndex);
    void revealChosenCard(std::size_t chosenIndex);
    void revealCard(std::size_t cardIndex, Handler then = {});

    List<ItemStack> rewards_;
    List<WeakRef<Card>> cards_;
    Handler onAllRevealed_;
};
