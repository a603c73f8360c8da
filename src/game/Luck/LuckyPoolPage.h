#pragma once
#include <array>

#include "engine/List.h"
#include "ui/ActivityPeriod.h"
#include "ui/DrawController.h"
#include "ui/Page.h"

// Two pools with ten prizes each, a common one and a great one. A light runs around and rests on what was drawn, for
// points of another activity or for gold.
class LuckyPoolPage : public Page {
public:
    explicit LuckyPoolPage(Size size);
    void refetch() override;

private:
    static constexpr int cellCount = 10;
    enum Pool { Common = 1, Great };

    void load(const Json& reply);
    void choosePool(Pool pool);
    void showPool();
    void drawOnce();
    void runLightTo(int cell, List<ItemStack> prizes);
    void lightCell(int cell);
    void showRanking(const Json& reply);
    void openPointSource() const;  // where they come from
    DrawPrice price() const;
    bool hasEnoughPoints() const { return points_ >= costByPool_[pool_ - 1]; }

    ActivityPeriod period_;
    DrawController draws_;
    List<ItemStack> prizes_;  // first the common ones
    std::array<int, 2> costByPool_{}, lastCellByPool_{1, 1};
    Pool pool_ = Great;
    bool pointsComeFromPets_ = false, costsPoints_ = false;
    bool isLightRunning_ = false;  // its light
    int points_ = 0;
};
