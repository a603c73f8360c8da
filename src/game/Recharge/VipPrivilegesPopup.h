#pragma once
#include "ui/Popup.h"

// Lists the privileges of all VIP levels and shows the progress to the next one.
class VipPrivilegesPopup : public Popup {
public:
    // The experience comes from recharging.
    VipPrivilegesPopup(int playerVipLevel, long long exp, long long neededExp);
};

std::string vipPictureName(int level);

// Fills a layout that has "vipSprite", "vipGauge" and "vipExpLabel".
void showVipProgress(Ui& ui, int level, long long exp, long long neededExp);

// Celebrates a new VIP level and lists its privileges. Any touch closes the popup.
class VipLevelUpPopup : public Popup {
public:
    explicit VipLevelUpPopup(int level);
    void touchEnded(const Touch&) override { close(); }
};
