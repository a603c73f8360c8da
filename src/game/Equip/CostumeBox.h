#pragma once
#include "data/Owned.h"
#include "ui/Popup.h"

// A costume gets stronger, a level at a time, for silver and tassels.
class CostumeBox : public Popup {
public:
    struct Options {
        Owned costume;
    };
    explicit CostumeBox(Options options);

private:
    void ask();
    void refresh(bool grown = false);
    void strengthen();

    Owned costume_;
};
