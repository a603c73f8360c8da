#include "game/CrossContest/CrossPrizes.h"

#include "data/Tables.h"
#include "data/Texts.h"

namespace {

// In the column `rewardtype`, all other values belong to the knockout rounds.
enum { Selection = 1 };

PrizesPopup::Options prizes(const char* heading, bool knockout) {
    PrizesPopup::Options all{.heading = tr(heading)};
    for (const Json& row : table("data_kuafu_jiangli_kuafu_jiangli").rows())
        if ((row["rewardtype"].toInt() != Selection) == knockout)
            all.groups.push_back({row["title"].toString(), itemStacksInRow(row, {"type", "itemid", "num"})});
    return all;
}

}  // namespace

PrizesPopup::Options selectionPrizeOptions() {
    return prizes("@ViewRewardText", false);
}

PrizesPopup::Options knockoutPrizeOptions() {
    return prizes("@ViewRewardText2", true);
}
