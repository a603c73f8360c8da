#pragma once
#include "ui/Popup.h"

// What there is for those who bring a friend along, and the way to the page where that is done.
class PromotionBox : public Popup {
public:
    struct Options {};
    explicit PromotionBox(Options);
};
