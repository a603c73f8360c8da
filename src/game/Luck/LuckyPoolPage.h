#pragma once
#include <array>

#include "engine/List.h"
#include "ui/ActivityCountdown.h"
#include "ui/DrawSender.h"
#include "ui/Page.h"

// There are two pools with ten prizes each. A light runs around the prizes and stops at the drawn one. A draw costs
// gold, or points from another activity.
class LuckyPoolPage : public Page {
public:
    explicit LuckyPoolPage(Size size);
    void refetch() override;

private:
    static constexpr int cellCount = 10;
    enum Pool { Common = 1, Great };

    void loadAndShow(const Json& reply);
    void choosePool(Pool pool);
    void refreshPrizesAndPrice();
    void drawOrOpenPointSource();
    void runLightThenShowRewards(int cellNumber, List<ItemStack> rewards);
    void lightCell(int cellNumber);
    void openRankingPopup(const Json& reply);
    // Opens the screen on which the player can get points.
    void openPointSource() const;
    DrawPrice price() const;
    bool hasEnoughPoints() const { return points_ >= costPerDrawByPool_[pool_ - 1]; }

    ActivityCountdown endCountdown_;
    DrawSender draws_;
    // The prizes of the common pool come first.
    List<ItemStack> prizesOfBothPools_;
    std::array<int, 2> costPerDrawByPool_{}, lastCellNumberByPool_{1, 1};
    Pool pool_ = Great;
    bool pointsComeFromPetDraws_ = false, costsPointsInsteadOfGold_ = false;
    bool isLightRunning_ = false;
    int points_ = 0;
};
