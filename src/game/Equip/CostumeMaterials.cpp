/*
 * Answers questions about a costume's lifetime, its values and the price of its next level.
 * Lifetime comes from `lastOverTime` in the costume's record, while level steps come from a table
 * searched by `strengthenlevel`. The tassel count kept in `CostumeMaterials` goes into the costs,
 * so it has to be fetched before they mean anything.
 */
#include "game/Equip/CostumeMaterials.h"

#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Text.h"
#include "net/requests/LineUp.h"
#include "ui/Countdown.h"

namespace {

constexpr int dearQuality = 5;

Json stepFrom(int level) {
    return table("data_fashionup_fashionup").firstWhere([=](const Json& row) {
        return row["strengthenlevel"].toInt() == level;
    });
}

TimePoint endOf(const OwnedItem& costume) {
    return unixSecondsFrom(costume.record["lastOverTime"]);
}

}  // namespace

Request CostumeMaterials::tasselRequest() const {
    // A reply without a number at index 1 leaves the old count in place.
    const auto keep = [](const Json& reply) { costumeMaterials().setTasselCount(reply[1]); };
    return {request::costumeList, {}, {.updateModels = keep}};
}

bool isPermanent(const OwnedItem& costume) {
    // A missing end time reads as -1 and so counts as permanent; 0 does not.
    return costume.record["lastOverTime"].toLong(-1) < 0;
}

bool hasExpired(const OwnedItem& costume) {
    return !isPermanent(costume) && endOf(costume).hasPassed();
}

void showRemainingTime(Node& label, const OwnedItem& costume, std::function<void()> expiredText) {
    auto& text = static_cast<Text&>(label);
    // The lambda keeps a reference to the label, which must therefore outlive the countdown.
    const auto ends = [&text, expiredText = std::move(expiredText)] {
        text.setText(tr("@sz_timeout"));
        expiredText();
    };
    if (!isPermanent(costume) && !hasExpired(costume))
        return startCountdown(label, endOf(costume), ends, {.textTemplate = tr("@LeftTime") + "：#v1#"});
    stopCountdown(label);
    text.setText(hasExpired(costume) ? tr("@sz_timeout") : "");
}

List<PropertyChange> costumeProperties(const OwnedItem& costume) {
    const auto next = propertyValuesAt(costume, costume.level + 1);
    List<PropertyChange> all;
    // `all.size()` is the index of the current entry, so both levels must list their properties in
    // the same order.
    for (const auto& [property, value] : propertyValuesAt(costume, costume.level))
        all.push_back({value, next[all.size()].second, property});
    return all;
}

// A costume at level 30 is at its maximum when the table has no row for 31.
CostumeLevelUp::CostumeLevelUp(const OwnedItem& costume) : isMaxLevel(stepFrom(costume.level + 1).isNull()) {
    const Json step = stepFrom(costume.level);
    const int price = costume.row()["quality"].toInt() == dearQuality ? 1 : 0;
    minPlayerLevel = step["leadlevel"].toInt();
    costs = {
        {Item::byId(ItemCost::silverId), step["coin"][price].toLong()},
        {Item::byId(CostumeMaterials::tasselItemId), step["exp"][price].toLong(), costumeMaterials().tasselCount()}};
}
