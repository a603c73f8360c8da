#pragma once
#include "game/Contest/PlayerRow.h"
#include "game/CrossContest/CrossPage.h"
#include "ui/RowList.h"

// Who has most points, and whom they send.
class SelectionRanks : public CrossPage {
public:
    explicit SelectionRanks(Size size);
    void refresh() override;

private:
    void look(const PlayerRow& one);

    std::vector<PlayerRow> best_;
    RowList<PlayerRow> list_;
};
