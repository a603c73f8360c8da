#pragma once
#include "game/Skill/BookGrowth.h"
#include "ui/Popup.h"

// A book of martial arts is refined step by step; each step raises the next of its properties.
class BookRefining : public Popup {
public:
    struct Options {
        Owned book;
        Value state;  // how far it is and what the next step takes, as the server told
    };
    explicit BookRefining(Options options);

private:
    void refine();
    void ask();  // after a lost answer
    void refresh();
    void showProperty(int number, const RefinedProperty* property);
    void tellGain(int count);

    Owned book_;
    Value state_;
    Scope blinking_{this};
};
