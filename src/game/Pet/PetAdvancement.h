#pragma once
#include "data/Owned.h"
#include "ui/ChangeView.h"
#include "ui/CostView.h"
#include "ui/Popup.h"

// A pet rises to its next class: what that takes, and what it will be then.
class PetAdvancement : public Popup {
public:
    struct Options {
        ObjectId pet;  // by object
    };
    explicit PetAdvancement(Options options);

private:
    void ask();
    void show(const Value& reply);
    void advance();
    void celebrateStep(const Owned& before);

    const ObjectId pet_;
    Value reply_;
};
