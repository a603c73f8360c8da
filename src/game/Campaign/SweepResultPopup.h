#pragma once
#include "data/Json.h"
#include "ui/Popup.h"

// Lists the rewards of all fights of a sweep.
class SweepResultPopup : public Popup {
public:
    struct Options {
        int stageId = 0;
        Json sweepReply = {};
        Handler onClosed = {};
    };
    explicit SweepResultPopup(const Options& options);

private:
    void addFightOnTop(int fightIndex, const Json& gains, const Json& levelAndExperience);

    float contentHeight_ = 0;
};
