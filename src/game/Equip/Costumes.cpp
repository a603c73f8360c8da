/*
 * Derives the state of a costume from its record and the tables: whether it expires, what the next
 * level changes and what that level costs. The countdown, the values and the requirements are
 * computed from the costume passed in, and nothing is cached between calls. Only the tassel count
 * is shared state, read from `tasselStock()` when the requirements are built.
 */
#include "game/Equip/Costumes.h"

#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Text.h"
#include "ui/Countdown.h"

namespace {

constexpr int highPriceQuality = 5;

Json levelUpRow(int level) {
    return table("data_fashionup_fashionup").firstWhere([=](const Json& row) {
        return row["strengthenlevel"].toInt() == level;
    });
}

TimePoint expiresAt(const OwnedItem& costume) {
    return TimePoint(unixSecondsFrom(costume.record["lastOverTime"]));
}

}  // namespace

bool isPermanent(const OwnedItem& costume) {
    // Any negative end time means permanent, and so does a missing one, through the default of -1.
    return costume.record["lastOverTime"].toLong(-1) < 0;
}

bool hasExpired(const OwnedItem& costume) {
    return !isPermanent(costume) && expiresAt(costume).hasPassed();
}

void showCostumeCountdown(Node& label, const OwnedItem& costume, std::function<void()> onExpired) {
    auto& text = static_cast<Text&>(label);
    const auto handleExpired = [&text, onExpired = std::move(onExpired)] {
        text.setText(tr("@sz_timeout"));
        onExpired();
    };
    // Only a costume that is still running gets a countdown; the others must stop one left on the
    // label by an earlier call.
    if (!isPermanent(costume) && !hasExpired(costume))
        return startCountdown(label, expiresAt(costume), handleExpired, {.textTemplate = tr("@LeftTime") + "：#v1#"});
    stopCountdown(label);
    text.setText(hasExpired(costume) ? tr("@sz_timeout") : "");
}

List<PropertyChange> costumeNextLevelChanges(const OwnedItem& costume) {
    const auto next = itemTablePropertiesAt(costume, costume.level + 1);
    List<PropertyChange> all;
    // Pairs the two levels by position: with two entries already in `all`, the third value is
    // matched with `next[2]`.
    for (const auto& [property, value] : itemTablePropertiesAt(costume, costume.level))
        all.push_back({value, next[all.size()].second, property});
    return all;
}

CostumeLevelRequirements::CostumeLevelRequirements(const OwnedItem& costume)
    : isMaxLevel(levelUpRow(costume.level + 1).isNull()) {
    const Json row = levelUpRow(costume.level);
    // Quality 5 pays from the second price column, every other quality from the first.
    const int priceColumn = costume.row()["quality"].toInt() == highPriceQuality ? 1 : 0;
    minPlayerLevel = row["leadlevel"].toInt();
    costs = {{Item::fromItemTable(ItemCost::silverId), row["coin"][priceColumn].toLong()},
             {Item::fromItemTable(TasselStock::tasselItemId), row["exp"][priceColumn].toLong(),
              tasselStock().tasselCount()}};
}
