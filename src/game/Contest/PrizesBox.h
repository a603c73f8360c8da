#pragma once
#include "data/Reward.h"
#include "ui/Popup.h"

// What the places of a contest bring.
class PrizesBox : public Popup {
public:
    struct Place {
        std::string title;
        std::vector<Reward> prizes;
    };
    struct Options {
        std::string heading;
        std::vector<Place> places;
    };
    explicit PrizesBox(const Options& options);
};
