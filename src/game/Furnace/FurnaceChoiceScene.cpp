/*
 * Shows the furnace's items of one kind as a list with check marks and reports the player's choice
 * when it closes. The row texts are computed from the item's kind, its server record and the game
 * tables. Two id lists carry the state: the previous choice puts its rows on top and is what going
 * back reports, while the current choice follows the taps and is reported by OK. Changing tabs
 * empties both, and a resized copy takes both over.
 */
#include "game/Furnace/FurnaceChoiceScene.h"

#include "data/FighterDefinition.h"
#include "data/Manual.h"
#include "data/Property.h"
#include "data/Texts.h"
#include "game/Equip/Equipment.h"
#include "game/Skill/Books.h"
#include "ui/ItemIcon.h"
#include "ui/Stars.h"

namespace {

List<std::string> propertyTextsOf(const FurnaceItem& item) {
    if (item.kind != ItemKind::Costume) return item.propertyTexts();
    List<std::string> all;
    // The value is looked up by the count of texts already built, so the third name,
    // "@Comprehension", reads element 2 of "base". Reordering the names would pair them with the
    // wrong values.
    for (const char* name : {"@Physique", "@Strength", "@Comprehension", "@Life", "@Attack"})
        all.push_back(tr(name) + item.record["base"][std::ptrdiff_t(all.size())].toString("0"));
    return all;
}

std::string rankText(const FurnaceItem& item) {
    // Books show their completed refining cycles where the other kinds show their rank.
    return gradeSuffix(item.kind == ItemKind::Book ? item.completedRefiningCycles() : item.rank);
}

std::string kindText(const FurnaceItem& item) {
    switch (item.kind) {
        case ItemKind::Equipment:
            return equipmentSlotName(item);
        case ItemKind::Book:
            return tr(isInnerArt(item) ? "@InnerArt" : "@OuterArt");
        case ItemKind::Manual:
            // The kind of ability is looked up for the current level, so the label can differ
            // between levels of the same manual.
            return tr(manualAbilityAt(item.id, item.level).kind == ManualAbility::Talent ? "@InnerManual"
                                                                                         : "@SkillManual");
        default:
            return "";
    }
}

std::string levelTextOf(const FurnaceItem& item) {
    // Manuals have a level text of their own and return before the grade is considered.
    if (item.kind == ItemKind::Manual) return tr("@CheatsCeng", item.level);
    const bool isGraded = item.kind == ItemKind::Equipment || item.kind == ItemKind::Book;
    return fmt::format("{}{}", levelText(item.level), isGraded ? " " + tr("@Grade", item.row()["equip_level"]) : "");
}

// Picks the one line that describes an item: the ability's name for a manual, the talent for
// heroes and pets, and property texts for the rest. A hero's talent depends on the rank, while a
// pet's is read straight from its table row.
std::string summaryOf(const FurnaceItem& item) {
    if (item.kind == ItemKind::Manual) return manualAbilityAt(item.id, item.level).name;
    if (item.kind == ItemKind::Hero)
        return fmt::format("{}{}", tr("@Quolity"),
                           FighterDefinition(item.id, item.rank).valueAtRank("arr_zizhi").toInt());
    if (item.kind == ItemKind::Pet) return fmt::format("{}{}", tr("@Quolity"), item.row()["arr_zizhi"].toInt());
    const List<std::string> texts = propertyTextsOf(item);
    return item.kind == ItemKind::Costume ? fmt::format("{}", fmt::join(texts, "　")) : abbreviateToThree(texts);
}

void fillItemRow(Ui& row, const FurnaceItem& item, bool isChosen) {
    const bool isManual = item.kind == ItemKind::Manual;
    row.setIcon("iconSprite", item, {.countTextOverride = rankText(item)});
    row.setText("nameLabel", item.name(), item.color());
    row.get<Stars>("stars").setCount(item.quality());
    row.setText("lvLabel", levelTextOf(item));
    row.setText("sortLabel", kindText(item));
    row.setVisible("jobSprite", item.kind == ItemKind::Hero);
    // The icon is set for heroes only, as the sprite is hidden for every other kind.
    if (item.kind == ItemKind::Hero) row.setPicture("jobSprite", item.jobIconName());
    row.setText("descLabel", summaryOf(item));
    row.setText("skillLabel", isManual ? manualAbilityAt(item.id, item.level).description : "");
    row.setPicture("checkSprite", isChosen ? "checkbox/on" : "checkbox/off");
}

}  // namespace

// The initialisers read from options_, not from the moved argument, which works because options_
// is declared before the members that use it. The candidates are only referenced, so they must
// live longer than this scene.
FurnaceChoiceScene::FurnaceChoiceScene(Options options)
    : BaseScene({.contentLayout = "furnace/choice", .bottomLayout = "furnace/choice_bar"}),
      options_(std::move(options)),
      kindIndex_(options_.kindIndex),
      previousChosenIds_(options_.chosenIds),
      chosenIds_(options_.chosenIds) {
    // Items that are already in the furnace come first.
    const auto rows = [this] {
        List<FurnaceItem> items = options_.candidates.ofKind(kindIndex_, options_.mode);
        // The previous choice decides the order, so tapping a row does not make it jump. Being
        // stable, the partition leaves the candidates' own order intact within both groups: with 4
        // and 8 chosen before, the order 2, 4, 6, 8 becomes 4, 8, 2, 6.
        std::ranges::stable_partition(items, [this](const FurnaceItem& item) {
            return std::ranges::count(previousChosenIds_, item.instanceId) > 0;
        });
        return items;
    };
    list_.attachTo(ui["listView"], {.records = rows,
                                    .layout = "furnace/choice_row",
                                    .fillRow =
                                        [this](Ui& row, const FurnaceItem& item) {
                                            fillItemRow(row, item, std::ranges::count(chosenIds_, item.instanceId) > 0);
                                        },
                                    .onRowTap = [this](const FurnaceItem& item) { toggleItem(item); },
                                    .emptyText = tr("@NothingHere")});
    // The tab number is used directly as the kind index, so the tabs must stand in the order of
    // `itemKinds`.
    setUpTabs(
        {"tab1", "tab2", "tab3", "tab4", "tab5", "tab6"}, [this](int tab) { resetToKind(tab); }, kindIndex_);
    onTap("okBtn", [this] { closeWithChoice(chosenIds_); });
    onTap("returnBtn", [this] { goBack(); }, {.soundName = sfx::close});
    // Quick-add extends the current choice. The check for ids already present keeps the counter
    // right and lets one later tap remove an item fully.
    onTap("allBtn", [this] {
        for (const FurnaceItem& item : options_.candidates.quickAddCandidates(kindIndex_))
            if (!std::ranges::count(chosenIds_, item.instanceId)) chosenIds_.push_back(item.instanceId);
        refresh();
    });
    ui.setVisible("allBtn", options_.mode == FurnaceMode::Melt);
    refresh();
}

std::unique_ptr<BaseScene> FurnaceChoiceScene::makeResizedCopy() const {
    // The copy opens on the current kind, with the previous choice in both lists. This keeps the
    // same rows on top and lets going back still report the state from before.
    auto scene = std::make_unique<FurnaceChoiceScene>(
        Options{options_.candidates, options_.mode, kindIndex_, previousChosenIds_, options_.onClosed});
    // Without this step the copy would lose the taps made since opening. The refresh then redraws
    // the check marks and the counter.
    scene->chosenIds_ = chosenIds_;
    scene->refresh();
    return scene;
}

void FurnaceChoiceScene::resetToKind(int kindIndex) {
    kindIndex_ = kindIndex;
    previousChosenIds_.clear();
    chosenIds_.clear();
    refresh();
    // The new list starts at its top, without scrolling there visibly from the old position.
    list_.scrollToRow(0, ScrollMotion::Instant);
}

void FurnaceChoiceScene::toggleItem(const FurnaceItem& item) {
    // A nonzero count means that the item was chosen and is now removed, so nothing is added. In
    // rebirth mode the old choice is cleared before adding, which keeps it at one item at most.
    if (!std::erase(chosenIds_, item.instanceId)) {
        if (options_.mode == FurnaceMode::Rebirth) chosenIds_.clear();
        chosenIds_.push_back(item.instanceId);
    }
    refresh();
}

void FurnaceChoiceScene::refresh() {
    list_.refresh();
    ui.setText("selectedLabel", std::to_string(chosenIds_.size()));
    // The total is the number of rows just loaded, so 3 chosen out of 12 reads "3" and "/ 12".
    ui.setText("maxSelectedLabel", fmt::format("/ {}", list_.rowCount()));
}

// The ids come by value, so a member list can be passed and still stay unchanged. The callback has
// to run before the pop, because it is stored in this scene.
void FurnaceChoiceScene::closeWithChoice(List<InstanceId> chosenIds) {
    options_.onClosed(kindIndex_, std::move(chosenIds));
    scenes().pop(*this);
}
