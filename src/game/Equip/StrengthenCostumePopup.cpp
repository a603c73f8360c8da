/*
 * Raises a costume by one level per tap, paid in silver and tassels. The number of tassels is
 * fetched when the popup opens, and until it is there the costs are hidden and the button is
 * disabled. After a successful request the reply is written to the player's data first; refresh()
 * then copies the costume back from there and redraws changes, costs and abilities. If the reply
 * is lost, the costumes are fetched again and then the tassels, which ends in the same refresh().
 */
#include "game/Equip/StrengthenCostumePopup.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Equip/Costumes.h"
#include "game/Owned/Growth.h"
#include "net/Refetch.h"
#include "net/requests/Equipment.h"
#include "net/requests/LineUp.h"
#include "ui/Celebration.h"
#include "ui/ItemCard.h"
#include "ui/ItemDescription.h"
#include "ui/PopupSize.h"
#include "ui/Sections.h"

namespace {

// Passed to popupSizeForText() along with the description, for the parts of the panel other than
// the text.
constexpr float heightWithoutText = 480;

RichString skillDescriptionOf(const OwnedItem& costume) {
    ItemDescription description;
    description.addCostumeAbilitySections(costume, costume.level);
    return description.content;
}

}  // namespace

// The base class is initialized before `costume_`, so the description is read from the parameter
// while it is still intact; it is moved only afterwards.
StrengthenCostumePopup::StrengthenCostumePopup(OwnedItem costume)
    : Popup({.layout = "equip/strengthen_costume",
             .panelSize = popupSizeForText(skillDescriptionOf(costume), heightWithoutText)}),
      costume_(std::move(costume)) {
    ui.get<ItemCard>("card").showItem(costume_);
    onTap("qianghuaBtn", [this] { strengthen(); });
    // Fills the popup at once from the costume passed in; the fetch below refreshes it again when
    // the tassels are known.
    refresh();
    fetchTasselCount();
}

// The button stays disabled until the number of tassels has arrived.
void StrengthenCostumePopup::fetchTasselCount() {
    ui.setVisible("costs", false);
    ui.setEnabled("qianghuaBtn", false);
    fetchUntilSuccessful(
        *this, request::costumeList, {},
        [this](const Json& reply) {
            // The stock has to be set before refresh(), which draws the costs anew.
            tasselStock().setTasselCount(reply[1]);
            ui.setVisible("costs");
            ui.setEnabled("qianghuaBtn");
            refresh();
        },
        [this] { close(); });
}

void StrengthenCostumePopup::refresh(GrowthDisplay growthDisplay) {
    // If the costume is not found, the copy held so far remains in use.
    if (const CheckedPointer<const OwnedItem> current = player().costumes().find(costume_.instanceId))
        costume_ = *current;
    const CostumeLevelRequirements levelUp(costume_);
    List<PropertyChange> changes = costumeNextLevelChanges(costume_);
    // Rows without a change are dropped before the values are levelled below. In the other order,
    // every row would vanish at the highest level.
    std::erase_if(changes, [](const PropertyChange& change) { return change.after == change.before; });
    for (PropertyChange& change : changes)
        if (levelUp.isMaxLevel) change.after = change.before;
    // Adds 1 below the highest level and 0 at it: level 7 shows 7 to 8, or 7 to 7 if 7 is the
    // highest. The row is inserted after the filter, so it stays even when both numbers are equal.
    const double nextLevel = costume_.level + !levelUp.isMaxLevel;
    changes.insert(changes.begin(), {double(costume_.level), nextLevel, 0, tr("@LevelInfo")});
    auto& view = ui.get<ChangeView>("changes");
    if (growthDisplay == GrowthDisplay::Animated)
        view.animateToNextPreview(std::move(changes));
    else
        view.showPreview(std::move(changes));
    ui.get<CostView>("costs").setCosts(levelUp.isMaxLevel ? List<ItemCost>() : levelUp.costs);
    setContentKeepingOffset(ui.get<ScrollView>("scroll"), skillDescriptionOf(costume_));
}

void StrengthenCostumePopup::strengthen() {
    const CostumeLevelRequirements levelUp(costume_);
    // Relies on the order of `costs`: silver first, tassels second.
    const List<Condition> conditions{
        {!levelUp.isMaxLevel, tr("@sz_yijingdingji")},
        {levelUp.minPlayerLevel <= player().level(), tr("@sz_needlevel", levelUp.minPlayerLevel)},
        Price{Currency::Silver, levelUp.costs[0].neededCount},
        {!levelUp.costs[1].exceedsOwnedCount(), tr("@sz_cuiyunliusubuzu")}};
    // Captures nothing from the popup and works on the player's data only. The costume comes as a
    // single record and is wrapped in an array, as addOrUpdate() is given a list.
    const auto updateModels = [](const Json& reply) {
        player().costumes().addOrUpdate(Json::array({reply[1]}));
        tasselStock().setTasselCount(reply[3]);
        player().markItemsOutdated(ItemKind::Material);
        player().markLineUpAndStatsOutdated();
        postNotice(growthNotice);
    };
    const auto then = [this](const Json&) {
        playBlockingCelebration(*this, ui["card"], "zhuangbeiqianghua", "u_xiakeqianghua");
        refresh(GrowthDisplay::Animated);
    };
    // The tassels may have been spent as well, so their number is fetched again after the
    // costumes; the button stays disabled meanwhile.
    const auto onLostReply = [this] {
        refetchOutdatedItems(*this, {ItemKind::Costume}, [this] { fetchTasselCount(); });
    };
    confirmLargeCostAndSend(*this, conditions, request::strengthenCostume, {{"id", costume_.instanceId}},
                            {.updateModels = updateModels, .then = then, .onLostReply = onLostReply});
}
