#pragma once
#include "ui/Draws.h"
#include "ui/Popup.h"
#include "ui/RichText.h"

// One master, or ten at once: what they take, and when one of the best comes for sure.
class RecruitChoice : public Popup {
public:
    struct Options {
        DrawPrice one, ten;
        Words promise;
        int greatTokens = 0;  // each pays for ten
        std::function<void(int heroes)> choose;
    };
    explicit RecruitChoice(Options options);
};
