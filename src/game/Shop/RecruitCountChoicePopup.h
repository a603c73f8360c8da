#pragma once
#include "ui/DrawSender.h"
#include "ui/Popup.h"
#include "ui/RichText.h"

// The player chooses whether to recruit one master or ten. The popup shows the prices and when a top hero is
// guaranteed.
class RecruitCountChoicePopup : public Popup {
public:
    struct Options {
        DrawPrice priceOfOne, priceOfTen;
        RichString guaranteeText;
        // Each of these tokens pays for ten heroes.
        int tenHeroTokenCount = 0;
        std::function<void(int heroes)> onChoose;
    };
    explicit RecruitCountChoicePopup(Options options);
};
