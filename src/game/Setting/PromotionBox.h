#pragma once
#include "ui/Popup.h"

// What there is for those who bring a friend along, and the page where that is done, if this shop has one.
class PromotionBox : public Popup {
public:
    struct Options {};
    explicit PromotionBox(Options);
};

struct Promotion {
    std::string page;
};
inline Promotion& promotion() {
    return context().service<Promotion>();
}
