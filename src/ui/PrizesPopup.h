#pragma once
#include "data/ItemStack.h"
#include "engine/List.h"
#include "ui/Popup.h"

// Lists prizes in groups, for example one for each position in a ranking.
//     findOrOpen<PrizesPopup>({.heading = tr("@EveryEvening"), .groups = {{tr("@First"), prizes}, …}});
class PrizesPopup : public Popup {
public:
    struct PrizeGroup {
        // The title may be empty.
        std::string title;
        List<ItemStack> prizes;
    };
    struct Options {
        std::string heading;
        List<PrizeGroup> groups;
        std::string title = {};
    };
    explicit PrizesPopup(const Options& options);
};
