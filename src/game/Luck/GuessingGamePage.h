#pragma once
#include <array>

#include "data/GameTime.h"
#include "data/ItemStack.h"
#include "engine/List.h"
#include "ui/DrawController.h"
#include "ui/Page.h"

// Rock, scissors and paper against a swordsman who likes wine. Who wins may turn one of three cards.
class GuessingGamePage : public Page {
public:
    explicit GuessingGamePage(Size size);
    void refetch() override;

private:
    static constexpr int cardCount = 3;

    void load(const Json& reply);
    void showCounts();
    void showCard(int cardIndex);
    bool checkOpponentPresent() const;  // else the player reads that he has left
    void playHand(int hand);
    void turnCard(int cardIndex);
    void confirmBuyWine();
    void layNewCards();  // new cards, where all are turned and he may turn more

    TimePoint opponentLeavesAt_;
    DrawController boutDraws_, cardDraws_;  // a bout brings nothing, so no bag is asked for
    List<ItemStack> possibleRewards_;
    std::array<ItemStack, cardCount> foundRewards_;
    std::array<bool, cardCount> isTurned_{};
    int remainingGuesses_ = 0, remainingFlips_ = 0, winePriceGold_ = 0;
    bool isLoaded_ = false;
};
