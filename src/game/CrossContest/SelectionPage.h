#pragma once
#include "engine/List.h"
#include "game/Contest/Contestant.h"
#include "ui/Page.h"
#include "ui/RowList.h"

// Lists the opponents whom the player can fight for points, and the remaining tries.
class SelectionPage : public Page {
public:
    explicit SelectionPage(Size size);
    void refetch() override;

private:
    void loadAndShow(const Json& reply);
    int remainingFightsToday() const;
    void offerMoreTries();

    List<Contestant> opponents_;
    int usedTriesToday_ = 0, boughtTriesToday_ = 0;
    RowList<Contestant> list_;
};
