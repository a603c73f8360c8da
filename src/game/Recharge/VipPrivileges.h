#pragma once
#include "ui/Popup.h"

// What each VIP level allows, and how far the next one is.
class VipPrivileges : public Popup {
public:
    struct Options {
        int level;
        long long exp, full;  // what was recharged so far, and what the next level needs
    };
    explicit VipPrivileges(const Options& options);
};

std::string vipPicture(int level);

// The way to the next level, in a layout with "vipSprite", "vipGauge" and "vipExpLabel".
void showVip(Ui& ui, int level, long long exp, long long full);

// He has risen: what he may do from now on. Touching anything closes it.
class VipRisen : public Popup {
public:
    struct Options {
        int level;
    };
    explicit VipRisen(const Options& options);
    void touchEnded(const Touch&) override { close(); }
};
