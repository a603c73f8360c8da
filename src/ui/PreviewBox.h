#pragma once
#include "data/Reward.h"
#include "engine/List.h"
#include "ui/Popup.h"

// All that a draw, a slot or a chest can bring.
class PreviewBox : public Popup {
public:
    struct Options {
        List<Reward> things;
    };
    explicit PreviewBox(const Options& options);
};
List<Reward> poolOf(const Value& pool);  // by its number in the table of pools
