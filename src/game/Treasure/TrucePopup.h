#pragma once
#include <functional>

#include "ui/Popup.h"

// The player pays with a token or gold for a truce, during which other players cannot snatch volumes.
class TrucePopup : public Popup {
public:
    struct Options {
        std::function<void()> onTruceMayHaveStarted;
    };
    explicit TrucePopup(Options options);

private:
    void startTruceAndClose(int paymentKind);

    const Options options_;
};
