#pragma once
#include <array>

#include "data/ItemStack.h"
#include "data/ServerClock.h"
#include "engine/List.h"
#include "ui/DrawSender.h"
#include "ui/Page.h"

// The player plays rock, paper, scissors against a swordsman who likes wine. A win allows the player to turn one of
// three cards.
class RockPaperScissorsPage : public Page {
public:
    explicit RockPaperScissorsPage(Size size);
    void refetch() override;

private:
    static constexpr int cardCount = 3;

    void loadAndShow(const Json& reply);
    void refreshCountsAndPrice();
    void refreshCard(int cardIndex);
    // Tells the player if the opponent has left.
    bool checkOpponentPresent() const;
    void playRound(int shownHandIndex);
    void handleCardTap(int cardIndex);
    void confirmBuyingRound();
    // Fetches new cards if all are turned and the player may turn more.
    void fetchNewCardsIfAllTurned();

    TimePoint opponentLeavesAt_;
    // Rounds of the game give no items, so `roundDraws_` does not check for full bags.
    DrawSender roundDraws_, cardDraws_;
    List<ItemStack> possibleRewards_;
    std::array<ItemStack, cardCount> rewardByTurnedCard_;
    std::array<bool, cardCount> isCardTurned_{};
    int remainingRounds_ = 0, remainingCardTurns_ = 0, winePriceGold_ = 0;
    bool isLoaded_ = false;
};
