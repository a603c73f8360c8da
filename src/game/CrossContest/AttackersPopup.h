#pragma once
#include "engine/List.h"
#include "game/Contest/Contestant.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// Lists the players who have attacked this player in the cross-server contest. Each can be attacked in return.
class AttackersPopup : public Popup {
public:
    struct Options {
        std::function<int()> remainingFightsToday;
    };
    explicit AttackersPopup(const Options& options);
    void refetch() override;

protected:
    void onEnterActiveScene() override;

private:
    List<Contestant> attackers_;
    RowList<Contestant> list_;
};
