#pragma once
#include "ui/Popup.h"

// What the places of the martial contest bring at the end of the week.
class TournamentPrizes : public Popup {
public:
    struct Options {};
    explicit TournamentPrizes(Options);
};
