#pragma once
#include "engine/List.h"
#include "game/Gift/GiftPage.h"

// Lists the tasks of running activities with their rewards.
class ActivityTasksPage : public GiftPage {
public:
    ActivityTasksPage(Size size, const Json& tasks);

private:
    List<Gift> loadGifts(const Json& tasks) override;
    void claim(const Gift& gift, ClaimOptions claimOptions) override;
};
