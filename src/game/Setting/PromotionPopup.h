#pragma once
#include "ui/Popup.h"

// What there is for those who bring a friend along, and the page where that is done, if this shop has one.
class PromotionPopup : public Popup {
public:
    struct Options {};
    explicit PromotionPopup(Options);
};

struct Promotion {
    std::string pageUrl;
};
inline Promotion& promotion() {
    return context().service<Promotion>();
}
