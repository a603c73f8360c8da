/*
 * Lists what the player can choose from and hands the tapped item to the opener. Entering shows
 * what is already known, then requests whatever is outdated; the answers lead back to `refresh()`,
 * which makes the list ask `options_.items` anew. A choice goes to `onChoose` together with the
 * scene, which does not close itself then; leaving through `goBack()` reports to
 * `onClosedWithoutChoice` instead.
 */
#include "game/LineUp/ChooseScene.h"

#include "data/BagItem.h"
#include "data/FighterData.h"
#include "data/Manual.h"
#include "data/Player.h"
#include "data/Property.h"
#include "data/Texts.h"
#include "game/Equip/CostumeMaterials.h"
#include "game/Hero/HeroRows.h"
#include "game/Player/OwnLineUp.h"
#include "game/Player/SupportLineUp.h"
#include "net/Refetch.h"
#include "ui/ItemIcon.h"
#include "ui/ItemInfo.h"
#include "ui/Stars.h"

namespace {

// A manual is measured by its floor, which counts as 1 if the record has none. Equipment adds its
// grade, and the space belongs to that part, so that the text of other kinds does not end in one.
std::string levelOf(const OwnedItem& thing) {
    if (thing.kind == ItemKind::Manual) return tr("@CheatsCeng", thing.record["floor"].toInt(1));
    const std::string grade = thing.kind == ItemKind::Equipment ? " " + tr("@Grade", thing.row()["equip_level"]) : "";
    return fmt::format("{}{}", levelText(thing.level), grade);
}

std::string lessonOf(const ManualSkill& lesson) {
    return fmt::format("{}　{}", lesson.name, lesson.description);
}

// A hero's aptitudes are worked out for his rank, while a pet's come straight from its table row.
// Kinds without a case of their own list their properties, a costume on separate lines and the
// others on one.
std::string giftsOf(const OwnedItem& thing) {
    switch (thing.kind) {
        case ItemKind::Hero:
            return tr("@Aptitudes", FighterData(thing.id, thing.rank).valueAtRank("arr_zizhi"));
        case ItemKind::Pet:
            return tr("@Aptitudes", thing.row()["arr_zizhi"]);
        case ItemKind::Manual:
            return lessonOf(manualSkillAt(thing.id, thing.record["floor"].toInt(1)));
        default:
            break;
    }
    return thing.kind == ItemKind::Costume ? joinInLines(thing.propertyTexts()) : joinInOneLine(thing.propertyTexts());
}

void bindChoice(Ui& row, const OwnedItem& thing) {
    const bool fights = thing.kind == ItemKind::Hero || thing.kind == ItemKind::Pet;
    row.setIcon("iconSprite", thing, {.cornerText = gradeSuffix(thing.refinementCount())});
    row.setVisible("jobSprite", thing.kind == ItemKind::Hero);
    if (thing.kind == ItemKind::Hero) row.setPicture("jobSprite", thing.jobIconName());
    row.setText("nameLabel", thing.name(), thing.color());
    row.setText("clsLabel", gradeSuffix(thing.rank));
    row.setText("levelLabel", levelOf(thing));
    row.setVisible("stars", fights);
    row.get<Stars>("stars").setCount(thing.quality());
    // Emptied for every kind first, because only heroes go on to `showDuty()`.
    row.setText("dutyLabel", "");
    if (thing.kind == ItemKind::Hero) showDuty(row, thing);
    row.setText("givesLabel", giftsOf(thing));
    row.setText("wearerLabel", thing.wearerCardId > 0 ? tr("@EquipAt", Item::hero(thing.wearerCardId).name()) : "");
}

}  // namespace

ChooseScene::ChooseScene(Options options)
    : BaseScene({.contentLayout = "lineup/choose"}), options_(std::move(options)) {
    ui.setText("titleLabel", options_.title);
    list_.attachTo(ui["listView"],
                   {.records = options_.items,
                    .layout = "lineup/choice_row",
                    .fillRow =
                        [this](Ui& row, const OwnedItem& thing) {
                            bindChoice(row, thing);
                            showRemainingTime(row["timeLabel"], thing, [this] { refresh(); });
                            row.setText("chooseBtn", options_.buttonTitle);
                        },
                    .onPartTap = {{"chooseBtn", [this](const OwnedItem& thing) { options_.onChoose(*this, thing); }},
                                  {"iconSprite", [](const OwnedItem& thing) { showItemInfo(thing); }}},
                    .emptyText = tr("@NothingToChoose")});
}

void ChooseScene::onEnter() {
    refresh();
    refetch();
}

// Heroes need the support line-up as well. The result serves the first fetch, the later asking and
// the decision whether an empty list may be shown.
List<Request> ChooseScene::outdatedRequests() const {
    List<Request> all = ownLineUp().outdatedRequests({options_.kind});
    if (options_.kind == ItemKind::Hero && supportLineUp().isOutdated()) all.push_back(supportLineUp().stateRequest());
    return all;
}

void ChooseScene::refetch() {
    const auto show = [this] { refresh(); };
    ::refetch(*this, outdatedRequests(), [=, this] {
        show();
        // The requests are passed as a function, so that they can be worked out anew instead of
        // repeating those of the first fetch.
        keepAsking(
            *this, [this] { return outdatedRequests(); }, show);
    });
}

// The list stays hidden until the items are known, because an empty one says that there are none.
void ChooseScene::refresh() {
    // This comes first, since the row count and the first row are read from the refilled list.
    list_.refresh();
    // With no rows and one request outstanding the list is hidden; with no rows and none
    // outstanding it appears with its empty text.
    ui.setVisible("listView", list_.rowCount() > 0 || outdatedRequests().empty());
    if (Ui* first = list_.rowUi(0); first && !options_.guideKey.empty())
        nameForGuide(options_.guideKey, (*first)["chooseBtn"]);
}

void ChooseScene::goBack() {
    // The handler is copied, because `close()` destroys this scene.
    const auto closed = options_.onClosedWithoutChoice;
    close();
    if (closed) closed();
}
