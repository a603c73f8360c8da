#pragma once
#include "data/Activities.h"
#include "ui/Popup.h"

// Shows the heroes that a carnival offers, and what is sold on each day.
class CarnivalHighlightsPopup : public Popup {
public:
    struct Options {
        CarnivalKind kind;
    };
    explicit CarnivalHighlightsPopup(const Options& options);
};
