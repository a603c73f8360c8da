#pragma once
#include "data/Json.h"
#include "ui/Popup.h"

// Lists the rewards of all fights of a sweep.
class SweepResultPopup : public Popup {
public:
    struct Options {
        int stageId = 0;
        Json reply = {};
        Handler onClosed = {};
    };
    explicit SweepResultPopup(const Options& options);

private:
    void addFight(int fightIndex, const Json& gains, const Json& level);

    float contentHeight_ = 0;
};
