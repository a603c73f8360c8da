#pragma once
#include "data/Activities.h"
#include "ui/Popup.h"

// What a carnival has in store: its heroes, and what each day sells.
class CarnivalPreview : public Popup {
public:
    struct Options {
        KUANGHUAN_TYPE kind;
    };
    explicit CarnivalPreview(const Options& options);
};
