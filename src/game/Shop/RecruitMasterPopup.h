#pragma once
#include "ui/DrawController.h"
#include "ui/Popup.h"
#include "ui/RichText.h"

// One master, or ten at once: what they take, and when one of the best comes for sure.
class RecruitMasterPopup : public Popup {
public:
    struct Options {
        DrawPrice one, ten;
        RichString guaranteeText;
        int tenHeroTokens = 0;  // each pays for ten
        std::function<void(int heroes)> onChoose;
    };
    explicit RecruitMasterPopup(Options options);
};
