/*
 * Shows owned heroes or items in a list and passes the one whose button is tapped to
 * options_.onChoose. Entering the scene draws what is already known, then fetches outdated data
 * and redraws as replies arrive. The rows come from options_.items, so the caller decides what is
 * offered. A choice does not close the scene: the handler does that with closeWithoutCallback(),
 * while goBack() closes it and reports that nothing was chosen.
 */
#include "game/LineUp/ItemChoiceScene.h"

#include "data/BagItem.h"
#include "data/FighterDefinition.h"
#include "data/Manual.h"
#include "data/Player.h"
#include "data/Property.h"
#include "data/Texts.h"
#include "game/Equip/Costumes.h"
#include "game/Hero/HeroRows.h"
#include "game/Player/OwnLineUp.h"
#include "game/Player/SupportLineUp.h"
#include "net/Refetch.h"
#include "ui/ItemIcon.h"
#include "ui/ItemInfo.h"
#include "ui/Stars.h"

namespace {

// Manuals show their floor in place of a level, and a record without a floor counts as floor 1.
// For equipment, the grade from its table row follows the level.
std::string levelLabelText(const OwnedItem& item) {
    if (item.kind == ItemKind::Manual) return tr("@CheatsCeng", item.record["floor"].toInt(1));
    const std::string gradeText = item.kind == ItemKind::Equipment ? " " + tr("@Grade", item.row()["equip_level"]) : "";
    return fmt::format("{}{}", levelText(item.level), gradeText);
}

std::string manualSkillText(const ManualAbility& skill) {
    return fmt::format("{}　{}", skill.name, skill.description);
}

// A hero's aptitude depends on his current rank, whereas a pet's is read straight from its table
// row. A manual is described by its ability at the current floor. Kinds without a case of their
// own list their properties.
std::string benefitText(const OwnedItem& item) {
    switch (item.kind) {
        case ItemKind::Hero:
            return tr("@Aptitudes", FighterDefinition(item.id, item.rank).valueAtRank("arr_zizhi"));
        case ItemKind::Pet:
            return tr("@Aptitudes", item.row()["arr_zizhi"]);
        case ItemKind::Manual:
            return manualSkillText(manualAbilityAt(item.id, item.record["floor"].toInt(1)));
        default:
            break;
    }
    return item.kind == ItemKind::Costume ? joinInLinesOfThree(item.propertyTexts())
                                          : abbreviateToThree(item.propertyTexts());
}

// Parts that apply to some kinds alone are hidden or emptied for the rest. Keep this for new
// parts, so that a row filled again with another item shows nothing of the previous one.
void fillChoiceRow(Ui& row, const OwnedItem& item) {
    const bool isHeroOrPet = item.kind == ItemKind::Hero || item.kind == ItemKind::Pet;
    row.setIcon("iconSprite", item, {.countTextOverride = gradeSuffix(item.completedRefiningCycles())});
    row.setVisible("jobSprite", item.kind == ItemKind::Hero);
    if (item.kind == ItemKind::Hero) row.setPicture("jobSprite", item.jobIconName());
    row.setText("nameLabel", item.name(), item.color());
    row.setText("clsLabel", gradeSuffix(item.rank));
    row.setText("levelLabel", levelLabelText(item));
    row.setVisible("stars", isHeroOrPet);
    row.get<Stars>("stars").setCount(item.quality());
    // The label is cleared first, because just heroes get a status or fate here.
    row.setText("dutyLabel", "");
    if (item.kind == ItemKind::Hero) showLineUpStatusOrFate(row, item);
    row.setText("givesLabel", benefitText(item));
    row.setText("wearerLabel", item.wearerCardId > 0 ? tr("@EquipAt", Item::hero(item.wearerCardId).name()) : "");
}

}  // namespace

// Nothing is drawn yet; the first refresh() comes from onEnterActiveScene().
ItemChoiceScene::ItemChoiceScene(Options options)
    : BaseScene({.contentLayout = "lineup/choose"}), options_(std::move(options)) {
    ui.setText("titleLabel", options_.title);
    list_.attachTo(ui["listView"],
                   {.records = options_.items,
                    .layout = "lineup/choice_row",
                    .fillRow =
                        [this](Ui& row, const OwnedItem& item) {
                            fillChoiceRow(row, item);
                            // The countdown gets refresh() as its callback. That asks
                            // options_.items again, so an item the caller no longer offers
                            // disappears from the list.
                            showCostumeCountdown(row["timeLabel"], item, [this] { refresh(); });
                            row.setText("chooseBtn", options_.rowButtonTitle);
                        },
                    .onPartTap = {{"chooseBtn", [this](const OwnedItem& item) { options_.onChoose(*this, item); }},
                                  {"iconSprite", [](const OwnedItem& item) { showItemInfo(item); }}},
                    .emptyText = tr("@NothingToChoose")});
}

void ItemChoiceScene::onEnterActiveScene() {
    refresh();
    refetch();
}

// The support line-up matters for heroes alone, since a supporting card cannot be placed a second
// time.
List<Request> ItemChoiceScene::outdatedRequests() const {
    List<Request> requests = ownLineUp().outdatedLineUpAndItemRequests({options_.kind});
    if (options_.kind == ItemKind::Hero && supportLineUp().isOutdated())
        requests.push_back(supportLineUp().stateRequest());
    return requests;
}

void ItemChoiceScene::refetch() {
    // The member function hides the global one of the same name, hence the `::` below. The first
    // replies are shown at once. After that, the outdated requests are passed as a function and
    // not as a list, so that they can be determined anew.
    const auto showItems = [this] { refresh(); };
    ::refetch(*this, outdatedRequests(), [=, this] {
        showItems();
        refetchUntilComplete(
            *this, [this] { return outdatedRequests(); }, showItems);
    });
}

// The list stays hidden until the items are known, because an empty one says that there are none.
void ItemChoiceScene::refresh() {
    list_.refresh();
    // With no rows and requests outstanding, the list is hidden. With no rows and nothing
    // outstanding, it appears with its empty text. Existing rows are shown even while requests are
    // outstanding.
    ui.setVisible("listView", list_.rowCount() > 0 || outdatedRequests().empty());
    // The name is given again on each refresh, because another row may be the first one now. An
    // empty list has no first row.
    if (Ui* first = list_.visibleRowUi(0); first && !options_.firstRowGuideKey.empty())
        nameForGuide(options_.firstRowGuideKey, (*first)["chooseBtn"]);
}

void ItemChoiceScene::goBack() {
    // The handler is copied, because `closeWithoutCallback()` destroys this scene.
    const auto onClosed = options_.onClosedWithoutChoice;
    // The callback runs after the pop, so it already finds the screen below.
    closeWithoutCallback();
    if (onClosed) onClosed();
}
