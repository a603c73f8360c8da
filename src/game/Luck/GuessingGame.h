#pragma once
#include <array>

#include "data/GameTime.h"
#include "data/Reward.h"
#include "engine/List.h"
#include "ui/Draws.h"
#include "ui/Page.h"

// Rock, scissors and paper against a swordsman who likes wine. Who wins may turn one of three cards.
class GuessingGame : public Page {
public:
    explicit GuessingGame(Size size);
    void renew() override;

private:
    static constexpr int cards = 3;

    void load(const Value& reply);
    void showCounts();
    void showCard(int card);
    bool isThere() const;  // else the player reads that he has left
    void play(int hand);
    void turn(int card);
    void offerWine();
    void layOut();  // new cards, where all are turned and he may turn more

    Moment leaves_;
    Draws bouts_, draws_;  // a bout brings nothing, so no bag is asked for
    List<Reward> prizes_;
    std::array<Reward, cards> found_;
    std::array<bool, cards> turned_{};
    int guesses_ = 0, flips_ = 0, wine_ = 0;
    bool known_ = false;
};
