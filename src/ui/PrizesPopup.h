#pragma once
#include "data/ItemStack.h"
#include "engine/List.h"
#include "ui/Popup.h"

// What can be won, and for what: the places of a contest, the grades of a draw, or one bag of surprises.
//     openOnce<PrizesPopup>({.heading = tr("@EveryEvening"), .places = {{tr("@First"), prizes}, …}});
class PrizesPopup : public Popup {
public:
    struct PrizeGroup {
        std::string title;  // may be left out
        List<ItemStack> prizes;
    };
    struct Options {
        std::string heading;
        List<PrizeGroup> groups;
        std::string title = {};  // else "rewards"
    };
    explicit PrizesPopup(const Options& options);
};
