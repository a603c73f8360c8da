#pragma once
#include "ui/Popup.h"
#include "ui/RowList.h"

// Robbing the rich: a fight of five rounds that brings the more silver the more damage is done.

// The silver for the damage done so far.
long long robberySilver(long long damage);

// The steps, and the way into the fight.
class RobberyRulesPopup : public Popup {
public:
    struct Options {};
    explicit RobberyRulesPopup(Options);

private:
    RowList<Json> list_;
};

// What it has come to.
class RobberyResultPopup : public Popup {
public:
    struct Options {
        long long damage, silver;
        Handler onLeave;
    };
    explicit RobberyResultPopup(const Options& options);

protected:
    void goBack() override { onLeave_(); }

private:
    const Handler onLeave_;
};
