/*
 * Works out what a spirit is worth as food and what it gains at a higher level, and opens the
 * feeding scene and the details that show this. A spirit with an empty arr_nature counts as a food
 * pill: its text gives its experience in place of properties, and its feeding button ends in a
 * toast. openOwnSpiritInfo adds the buttons and hands over to openSpiritInfo, which takes its text
 * from spiritPropertyTexts.
 */
#include "game/Spirit/SpiritGrowth.h"

#include "data/Player.h"
#include "data/Property.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "data/TrainingProgress.h"
#include "engine/SceneManager.h"
#include "game/Spirit/SpiritFeedingScene.h"
#include "net/Refetch.h"
#include "ui/Toast.h"

bool isFoodPill(const Item& spirit) {
    return spirit.row()["arr_nature"].listSize() == 0;
}

std::string spiritKindName(const Item& spirit) {
    return table("data_jingyuantype_jingyuantype").find(spirit.row()["pos"])["name"].toString();
}

List<OwnedItem> spiritFoodFor(const OwnedItem& spirit) {
    List<OwnedItem> foods;
    // The spirit itself is left out by its instance id. Equal quality is allowed, so a spirit of
    // quality 3 accepts food of quality 3 and below.
    for (const OwnedItem& food : itemsNotInUseOrLocked(player().spirits().all()))
        if (food.instanceId != spirit.instanceId && food.quality() <= spirit.quality()) foods.push_back(food);
    return foods;
}

long long spiritExperienceAsFood(const OwnedItem& spirit) {
    // A price of 100 and a total experience of 250 make 350 as food.
    return spirit.row()["price"].toLong() + spiritLevels.totalExperience(spirit);
}

List<PropertyChange> spiritPropertyChanges(const OwnedItem& spirit, int newLevel) {
    const auto valuesAtNewLevel = itemTablePropertiesAt(spirit, newLevel);
    List<PropertyChange> changes;
    for (const Json& property : spirit.record["props"]) {
        // Before and after start out equal. A property without a value at the new level, or a new
        // level that is not above the current one, therefore shows no change.
        PropertyChange change{property["val"].toDouble(), property["val"].toDouble(), property["idx"].toInt()};
        for (const auto& [propertyId, value] : valuesAtNewLevel)
            if (propertyId == change.propertyId && newLevel > spirit.level) change.after = value;
        changes.push_back(change);
    }
    return changes;
}

List<std::string> spiritPropertyTexts(const OwnedItem& spirit) {
    if (isFoodPill(spirit)) return {tr("@jingyan1") + std::to_string(spiritExperienceAsFood(spirit))};
    List<std::string> lines;
    for (const Json& property : spirit.record["props"])
        lines.push_back(propertyText(property["idx"].toInt(), property["val"].toDouble(),
                                     {.fixedPercentDecimals = 0, .rounding = PropertyFormat::Down}));
    return lines;
}

// The list is fetched first, because the spirit may have been used up meanwhile.
void openSpiritFeedingScene(Widget& opener, const OwnedItem& spirit) {
    // Only the id is captured, because the reference to the spirit may have ended by the time the
    // reply arrives.
    refetchOutdatedItems(opener, {ItemKind::Spirit}, [&opener, instanceId = spirit.instanceId] {
        if (!player().spirits().find(instanceId)) return showToast(tr("@shujuyc"));
        scenes().push(opener, std::make_unique<SpiritFeedingScene>(instanceId));
    });
}

void openSpiritInfo(const OwnedItem& spirit, List<ItemInfoOptions::ActionButton> actions) {
    showItemInfo(
        spirit, {.propertiesTextOverride = fmt::format("{}\n{}\n{}", spiritKindName(spirit), tr("@Level", spirit.level),
                                                       fmt::join(spiritPropertyTexts(spirit), "\n")),
                 .actionButtons = std::move(actions)});
}

void openOwnSpiritInfo(Widget& opener, const OwnedItem& spirit, std::function<void()> onReplace) {
    // The spirit is copied, since the button can be tapped long after this function has returned.
    const auto openFeeding = [&opener, spirit] {
        isFoodPill(spirit) ? showToast(tr("@zhenqibksj")) : openSpiritFeedingScene(opener, spirit);
    };
    List<ItemInfoOptions::ActionButton> actions{{tr("@FeedSpirit"), opener.onlyWhileAlive(openFeeding)}};
    if (onReplace) actions.push_back({tr("@genghuan"), std::move(onReplace)});
    openSpiritInfo(spirit, std::move(actions));
}
