#pragma once
#include <functional>
#include <string>

#include "engine/Scope.h"
#include "ui/Ui.h"

// Lets the player choose a number with buttons, which repeat while they are held, or by typing it. Layouts create it
// with <stepper name="stepper"/>.
class CountStepper : public Widget {
public:
    struct Options {
        // If this is 0, there is nothing to choose, and the count is 0.
        int maxCount = 1;
        int initialCount = 1;
        // A toast for players who ask for more than `maxCount`; there is a default.
        std::string maxReachedMessageOverride = {};
        // `configure` calls this function, too.
        std::function<void(int count)> onInitialOrNewCount = {};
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
    // Keeps a held button from repeating the toast all the time.
    double lastMaxReachedAtRealSeconds_ = -10;
};
