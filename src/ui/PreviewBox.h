#pragma once
#include "data/Reward.h"
#include "ui/Popup.h"

// All that a draw, a slot or a chest can bring.
class PreviewBox : public Popup {
public:
    struct Options {
        std::vector<Reward> things;
    };
    explicit PreviewBox(const Options& options);
};
std::vector<Reward> poolOf(const Value& pool);  // by its number in the table of pools
