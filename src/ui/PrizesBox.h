#pragma once
#include "data/Reward.h"
#include "engine/List.h"
#include "ui/Popup.h"

// What can be won, and for what: the places of a contest, the grades of a draw, or one bag of surprises.
//     openOnce<PrizesBox>({.heading = tr("@EveryEvening"), .places = {{tr("@First"), prizes}, …}});
class PrizesBox : public Popup {
public:
    struct Place {
        std::string title;  // may be left out
        List<Reward> prizes;
    };
    struct Options {
        std::string heading;
        List<Place> places;
        std::string title = {};  // else "rewards"
    };
    explicit PrizesBox(const Options& options);
};
