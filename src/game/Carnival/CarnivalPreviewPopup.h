#pragma once
#include "data/Activities.h"
#include "ui/Popup.h"

// What a carnival has in store: its heroes, and what each day sells.
class CarnivalPreviewPopup : public Popup {
public:
    struct Options {
        CarnivalKind kind;
    };
    explicit CarnivalPreviewPopup(const Options& options);
};
