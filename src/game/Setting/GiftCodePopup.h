#pragma once
#include "ui/Popup.h"

// Codes in exchange for gifts, one after another.
class GiftCodePopup : public Popup {
public:
    struct Options {};
    explicit GiftCodePopup(Options);

private:
    void redeem();
};
