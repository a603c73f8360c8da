#pragma once
#include "ui/Popup.h"

// Codes in exchange for gifts, one after another.
class GiftCodeBox : public Popup {
public:
    struct Options {};
    explicit GiftCodeBox(Options);

private:
    void redeem();
};
