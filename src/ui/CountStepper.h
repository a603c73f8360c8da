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
        int most = 1;  // with 0 there is nothing to choose
        int count = 1;
        std::string full = {};                        // said to those who want more
        std::function<void(int count)> changed = {};  // also at once
    };

    CountStepper();
    void open(Options options);
    int count() const { return count_; }

private:
    void step(int by);
    void set(int count);
    void sayFull();

    Ui ui_;
    Options options_;
    int count_ = 0;
    double said_ = -10;
};
