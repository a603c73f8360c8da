#include "game/CrossContest/CrossPrizes.h"

#include "data/Tables.h"
#include "data/Texts.h"

namespace {

enum { Selection = 1 };  // the kind of a place; all others are of the knockout

PrizesBox::Options prizes(const char* heading, bool knockout) {
    PrizesBox::Options all{.heading = tr(heading)};
    for (const Value& row : table("data_kuafu_jiangli_kuafu_jiangli").rows())
        if ((row["rewardtype"].toInt() != Selection) == knockout)
            all.places.push_back({row["title"].toString(), rewardsOf(row, {"type", "itemid", "num"})});
    return all;
}

}  // namespace

PrizesBox::Options selectionPrizes() {
    return prizes("@ViewRewardText", false);
}

PrizesBox::Options knockoutPrizes() {
    return prizes("@ViewRewardText2", true);
}
