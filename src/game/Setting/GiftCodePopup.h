#pragma once
#include "ui/Popup.h"

// The player enters codes and gets gifts for them.
class GiftCodePopup : public Popup {
public:
    GiftCodePopup();

private:
    void redeem();
};
