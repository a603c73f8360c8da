#pragma once
#include <functional>
#include <string>

#include "engine/Scope.h"
#include "ui/Ui.h"

// Chooses how many: one more or less, ten more or less, again and again while the button is held, or a number that is
// written. Layouts have it as <stepper name="stepper"/>.
class CountStepper : public Widget {
public:
    struct Options {
        int maxCount = 1;  // with 0 there is nothing to choose
        int initialCount = 1;
        std::string maxReachedMessage = {};             // said to those who want more
        std::function<void(int count)> onChanged = {};  // also at once
    };

    CountStepper();
    void configure(Options options);
    int count() const { return count_; }

private:
    void changeBy(int difference);
    void setCount(int count);
    void showMaxReached();

    Ui ui_;
    Options options_;
    int count_ = 0;
    double lastMessageAt_ = -10;
};
