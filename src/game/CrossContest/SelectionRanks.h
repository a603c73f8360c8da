#pragma once
#include "game/Contest/PlayerRow.h"
#include "ui/Page.h"
#include "ui/RowList.h"

// Who has most points, and whom they send.
class SelectionRanks : public Page {
public:
    explicit SelectionRanks(Size size);
    void renew() override;

private:
    void look(const PlayerRow& one);

    std::vector<PlayerRow> best_;
    RowList<PlayerRow> list_;
};
