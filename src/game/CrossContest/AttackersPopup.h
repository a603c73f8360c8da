#pragma once
#include "engine/List.h"
#include "game/Contest/Contestant.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// Who has attacked the player, and revenge.
class AttackersPopup : public Popup {
public:
    struct Options {
        std::function<int()> remainingTries;  // that he has left
    };
    explicit AttackersPopup(const Options& options);
    void refetch() override;

protected:
    void onEnter() override;

private:
    List<Contestant> attackers_;
    RowList<Contestant> list_;
};
