#pragma once

#include "data/Owned.h"
#include "engine/List.h"
#include "ui/CostView.h"
#include "ui/Popup.h"

class Constellation;

// A manual is studied point by point, and its full floors are broken through.
class ManualStudy : public Popup {
public:
    static constexpr int complete = 2200003;  // an error: there is nothing more in it

    struct Options {
        Owned manual;
        Value state;  // how far it is and what the next step takes, as the server told
    };
    explicit ManualStudy(Options options);

private:
    int floor() const { return state_["floor"].toInt(1); }
    int level() const { return state_["level"].toInt(); }
    List<Cost> costs() const;
    void study();
    void ask();  // after a lost answer
    void refresh();
    void celebrateStep(int before);  // the floor it was on

    const Owned manual_;
    Value state_;
    Constellation* sky_;
};
