#pragma once
#include "engine/List.h"
#include "game/Contest/Contestant.h"
#include "ui/Page.h"
#include "ui/RowList.h"

// Lists the players with the most points. Their line-ups can be viewed.
class SelectionRankingPage : public Page {
public:
    explicit SelectionRankingPage(Size size);
    void refetch() override;

private:
    void openLineUpPopup(const Contestant& contestant);

    List<Contestant> ranking_;
    RowList<Contestant> list_;
};
