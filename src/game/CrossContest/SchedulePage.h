#pragma once
#include "game/CrossContest/CrossPage.h"

// When the knockout takes place, and the ways to it.
class SchedulePage : public CrossPage {
public:
    explicit SchedulePage(Size size);
    void refresh() override;

private:
    void arrange();
    void watch();
};
