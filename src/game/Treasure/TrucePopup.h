#pragma once
#include <functional>

#include "ui/Popup.h"

// A time in which nobody takes volumes from the player: for a token, or for gold.
class TrucePopup : public Popup {
public:
    struct Options {
        std::function<void()> onStarted;  // it has begun
    };
    explicit TrucePopup(Options options);

private:
    void startTruce(int paymentKind);

    const Options options_;
};
