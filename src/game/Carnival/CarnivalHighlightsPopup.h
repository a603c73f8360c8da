#pragma once
#include "data/Activities.h"
#include "ui/Popup.h"

// Shows the heroes that a carnival offers, and what is sold on each day.
class CarnivalHighlightsPopup : public Popup {
public:
    explicit CarnivalHighlightsPopup(CarnivalKind kind);
};
