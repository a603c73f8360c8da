#pragma once

#include "data/ItemStack.h"
#include "engine/List.h"
#include "engine/Scope.h"

// A row of cards that lie face down, one for each reward. Whichever card the player picks shows the first reward; then
// the others are revealed. A tap on a revealed card opens its item info. Layouts create it with <flip name="cards"/>.
class CardPickView : public Widget {
public:
    // `onChosenCardRevealed` is also called if there are no rewards.
    void dealCards(List<ItemStack> wonRewardThenOthers, Handler onChosenCardRevealed);

private:
    struct Card;
    void handleCardTap(std::size_t cardIndex);
    void revealChosenCard(std::size_t chosenIndex);
    void revealCard(std::size_t cardIndex, Handler then = {});

    List<ItemStack> rewards_;
    List<WeakRef<Card>> cards_;
    Handler onChosenCardRevealed_;
};
