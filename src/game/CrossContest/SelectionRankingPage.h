#pragma once
#include "engine/List.h"
#include "game/Contest/Contestant.h"
#include "ui/Page.h"
#include "ui/RowList.h"

// Who has most points, and whom they send.
class SelectionRankingPage : public Page {
public:
    explicit SelectionRankingPage(Size size);
    void refetch() override;

private:
    void showLineUp(const Contestant& contestant);

    List<Contestant> ranking_;
    RowList<Contestant> list_;
};
