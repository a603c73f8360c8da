#pragma once
#include "data/Reward.h"
#include "engine/List.h"
#include "ui/Popup.h"

// What a field gives for its stars, to be taken once there are enough.
class StarChest : public Popup {
public:
    struct Options {
        int field = 0, chest = 1;
        Handler taken = {};
    };
    explicit StarChest(Options options);

private:
    void show();
    void take();

    const Options options_;
    const Value row_;
    List<Reward> rewards_;
};
