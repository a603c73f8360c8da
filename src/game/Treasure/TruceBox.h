#pragma once
#include <functional>

#include "ui/Popup.h"

// A time in which nobody takes volumes from the player: for a token, or for gold.
class TruceBox : public Popup {
public:
    struct Options {
        std::function<void()> changed;  // it has begun
    };
    explicit TruceBox(Options options);

private:
    void begin(int with);

    const Options options_;
};
