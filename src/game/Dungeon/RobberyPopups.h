#pragma once
#include "ui/Popup.h"
#include "ui/RowList.h"

// "Robbing the rich" is a fight of five rounds that ends with silver for the damage done.

long long robberySilver(long long damage);

// Lists the silver for each amount of damage, with a button that starts the fight.
class RobberyDungeonPopup : public Popup {
public:
    RobberyDungeonPopup();

private:
    RowList<Json> list_;
};

// Shows the damage done and the silver won. The only button calls `leaveBattle`.
class RobberyResultPopup : public Popup {
public:
    struct Options {
        long long damage, silver;
        Handler leaveBattle;
    };
    explicit RobberyResultPopup(const Options& options);

protected:
    void goBack() override { leaveBattle_(); }

private:
    const Handler leaveBattle_;
};
