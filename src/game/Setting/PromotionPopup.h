#pragma once
#include "ui/Popup.h"

// Shows the rewards for inviting friends and opens the web page on which that is done.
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
