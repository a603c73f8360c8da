#pragma once
#include "engine/List.h"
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

    List<PlayerRow> best_;
    RowList<PlayerRow> list_;
};
