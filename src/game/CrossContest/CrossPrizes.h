#pragma once
#include "ui/Popup.h"

// What the places of the contest bring.
class CrossPrizes : public Popup {
public:
    enum Sort { Selection, Knockout };
    struct Options {
        Sort of = Selection;
        std::string title = {};
    };
    explicit CrossPrizes(const Options& options);
};
