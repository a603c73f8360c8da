#pragma once
#include "engine/List.h"
#include "ui/ActivityCountdown.h"
#include "ui/DrawResultPopup.h"
#include "ui/DrawSender.h"
#include "ui/Page.h"

// The player draws pets and items for them, one or ten at a time.
class PetDrawPage : public Page {
public:
    explicit PetDrawPage(Size size);
    void refetch() override;

private:
    void showBestPets();
    void showPrices();
    DrawPrice price(int drawCountOneOrTen) const;
    void confirmPetDraws(int drawCountOneOrTen);
    void showDrawnItems(const List<ItemStack>& items, int drawCount, int gainedLuckyPoolPoints);

    ActivityCountdown endCountdown_;
    DrawSender draws_;
    int remainingFreeDraws_ = 0, oneDrawCostGold_ = 0, tenDrawsCostGold_ = 0;
    WeakRef<DrawResultPopup> drawnPopup_;
};
