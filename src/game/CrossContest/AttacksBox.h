#pragma once
#include "engine/List.h"
#include "game/Contest/PlayerRow.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// Who has attacked the player, and revenge.
class AttacksBox : public Popup {
public:
    struct Options {
        std::function<int()> tries;  // that he has left
    };
    explicit AttacksBox(const Options& options);
    void renew() override;

protected:
    void onEnter() override;

private:
    List<PlayerRow> attackers_;
    RowList<PlayerRow> list_;
};
