/*
 * Runs the strengthening of one costume, from the preview of the next level to the display of the
 * result. Opening it draws the known state and then fetches the tassel count, which unlocks the
 * button. A successful step first has to update the player's models, because `refresh` reads the
 * costume and its costs back from there. If the reply is lost, the costumes and the tassels are
 * fetched anew.
 */
#include "game/Equip/CostumePopup.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Equip/CostumeMaterials.h"
#include "game/Owned/Growth.h"
#include "net/Refetch.h"
#include "net/requests/Equipment.h"
#include "net/requests/LineUp.h"
#include "ui/Celebration.h"
#include "ui/ItemCard.h"
#include "ui/ItemDescription.h"
#include "ui/Sections.h"

namespace {

constexpr float aroundStory = 480;

RichString teachingOf(const OwnedItem& costume) {
    ItemDescription lore;
    lore.addCostume(costume, costume.level);
    return lore.content;
}

}  // namespace

CostumePopup::CostumePopup(Options options)
    : Popup({.layout = "equip/strengthen_costume",
             .panelSize = popupSizeForText(teachingOf(options.costume), aroundStory)}),
      costume_(std::move(options.costume)) {
    ui.get<ItemCard>("card").showItem(costume_);
    onTap("qianghuaBtn", [this] { strengthen(); });
    refresh();
    fetchCostume();
}

// The button stays disabled until the number of tassels has arrived.
void CostumePopup::fetchCostume() {
    ui.setVisible("costs", false);
    ui.setEnabled("qianghuaBtn", false);
    fetchWithRetries(
        *this, request::costumeList, {},
        [this](const Json& reply) {
            costumeMaterials().setTasselCount(reply[1]);
            ui.setVisible("costs");
            ui.setEnabled("qianghuaBtn");
            // The costs contain the tassel count, so they are rebuilt now that it is known.
            refresh();
        },
        [this] { close(); });
}

void CostumePopup::refresh(bool hasGrown) {
    if (const CheckedPointer<const OwnedItem> now = player().costumes().find(costume_.instanceId)) costume_ = *now;
    const CostumeLevelUp step(costume_);
    List<PropertyChange> changes = costumeProperties(costume_);
    // Unchanged properties are dropped before the next step evens out the values; in the other
    // order, the list would be empty at the highest level.
    std::erase_if(changes, [](const PropertyChange& change) { return change.after == change.before; });
    for (PropertyChange& change : changes)
        if (step.isMaxLevel) change.after = change.before;
    // Level 7 previews 7 to 8, or 7 to 7 if there is no further level.
    const double next = costume_.level + !step.isMaxLevel;
    changes.insert(changes.begin(), {double(costume_.level), next, 0, tr("@LevelInfo")});
    auto& view = ui.get<ChangeView>("changes");
    hasGrown ? view.animateGrowth(std::move(changes)) : view.showPreview(std::move(changes));
    ui.get<CostView>("costs").setCosts(step.isMaxLevel ? List<ItemCost>() : step.costs);
    setScrollContent(ui.get<ScrollView>("scroll"), teachingOf(costume_));
}

void CostumePopup::strengthen() {
    const CostumeLevelUp step(costume_);
    // The gates rely on the order of `costs`: silver at index 0, tassels at index 1.
    const List<Gate> gates{{!step.isMaxLevel, tr("@sz_yijingdingji")},
                           {step.minPlayerLevel <= player().level(), tr("@sz_needlevel", step.minPlayerLevel)},
                           Price{Currency::Silver, step.costs[0].neededCount},
                           {!step.costs[1].isInsufficient(), tr("@sz_cuiyunliusubuzu")}};
    const auto keep = [](const Json& reply) {
        // The reply carries the grown costume at index 1 and the new tassel count at index 3.
        player().costumes().update(Json::array({reply[1]}));
        costumeMaterials().setTasselCount(reply[3]);
        player().markOutdated(ItemKind::Material);
        player().markStrengthOutdated();
        postNotice(growthNotice);
    };
    const auto then = [this](const Json&) {
        playCelebration(*this, ui["card"], "zhuangbeiqianghua", "u_xiakeqianghua");
        refresh(true);
    };
    // Without a reply it is unknown whether the level was gained and paid for, so nothing is
    // assumed and the button stays disabled until fresh data is here.
    const auto doubtful = [this] { ::refetch(*this, {ItemKind::Costume}, [this] { fetchCostume(); }); };
    takeGrowthStep(*this, gates, request::strengthenCostume, {{"id", costume_.instanceId}},
                   {.updateModels = keep, .then = then, .onLostReply = doubtful});
}
