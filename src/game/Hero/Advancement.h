#pragma once
#include "data/Owned.h"
#include "ui/Popup.h"

// A hero rises to his next class: what he is and what he would be, what it takes, and the step itself. The one after it
// follows at once, as long as there is one.
class Advancement : public Popup {
public:
    struct Options {
        ObjectId hero;  // by object
    };
    explicit Advancement(Options options);

private:
    void show(const Value& reply);
    void ask();
    void advance();
    void celebrateStep(const Value& before, const Value& now);

    const ObjectId hero_;
    Value reply_;  // how it stands, and the next step
};
