#pragma once
#include "ui/Popup.h"

// What each VIP level allows, and how far the next one is.
class VipPrivilegesPopup : public Popup {
public:
    struct Options {
        int level;
        long long exp, neededExp;  // what was recharged so far, and what the next level needs
    };
    explicit VipPrivilegesPopup(const Options& options);
};

std::string vipPicture(int level);

// The way to the next level, in a layout with "vipSprite", "vipGauge" and "vipExpLabel".
void showVipProgress(Ui& ui, int level, long long exp, long long neededExp);

// He has risen: what he may do from now on. Touching anything closes it.
class VipLevelUpPopup : public Popup {
public:
    struct Options {
        int level;
    };
    explicit VipLevelUpPopup(const Options& options);
    void touchEnded(const Touch&) override { close(); }
};
