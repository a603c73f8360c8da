#pragma once
#include "data/Value.h"
#include "ui/Popup.h"

// How several fights in a row went, one below the other.
class SweepResult : public Popup {
public:
    struct Options {
        int stage = 0;
        Value reply = {};
        Handler done = {};
    };
    explicit SweepResult(const Options& options);

private:
    void add(int fight, const Value& gains, const Value& level);

    float height_ = 0;
};
