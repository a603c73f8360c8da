#pragma once
#include "data/Json.h"
#include "ui/Popup.h"

// How several fights in a row went, one below the other.
class SweepResultPopup : public Popup {
public:
    struct Options {
        int stage = 0;
        Json reply = {};
        Handler onClosed = {};
    };
    explicit SweepResultPopup(const Options& options);

private:
    void addFight(int fightNumber, const Json& gains, const Json& level);

    float contentHeight_ = 0;
};
