/*
 * Turns the rows of one prize table into the options of a prizes popup, with one group for each
 * row that belongs to the wanted part of the contest.
 */
#include "game/CrossContest/CrossPrizes.h"

#include "data/Tables.h"
#include "data/Texts.h"

namespace {

enum class ContestPart { Selection, Knockout };

ContestPart partOf(const Json& prizeRow) {
    // Every type other than 1 counts as Knockout, so a row lands in exactly one of the two popups.
    constexpr int selectionType = 1;
    return prizeRow["rewardtype"].toInt() == selectionType ? ContestPart::Selection : ContestPart::Knockout;
}

PrizesPopup::Options prizeOptions(const char* headingKey, ContestPart part) {
    PrizesPopup::Options options{.heading = tr(headingKey)};
    for (const Json& row : table("data_kuafu_jiangli_kuafu_jiangli").rows())
        if (partOf(row) == part)
            options.groups.push_back({row["title"].toString(), itemStacksInRow(row, {"type", "itemid", "num"})});
    return options;
}

}  // namespace

PrizesPopup::Options selectionPrizeOptions() {
    return prizeOptions("@ViewRewardText", ContestPart::Selection);
}

PrizesPopup::Options knockoutPrizeOptions() {
    return prizeOptions("@ViewRewardText2", ContestPart::Knockout);
}
