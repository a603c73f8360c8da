#pragma once
#include "ui/Popup.h"

// Fifty spirits at once. Only the best are kept; the others become experience, which buys pills to feed spirits with.
class SpiritConversion : public Popup {
public:
    struct Options {
        std::function<void()> changed;  // also when this popup is gone by then; who needs a screen for it guards it
    };
    explicit SpiritConversion(Options options);

private:
    void choose(int option);
    void gather();
    void buy();
    void exchange(int pills);
    void renew() override;
    void refresh();

    const std::function<void()> changed_;
    int option_ = 0;  // of what is kept, from 1
};
