#include "game/Furnace/FurnaceChoiceScene.h"

#include "data/FighterData.h"
#include "data/Manual.h"
#include "data/Property.h"
#include "data/Texts.h"
#include "game/Equip/Equipment.h"
#include "game/Skill/Books.h"
#include "ui/ItemIcon.h"
#include "ui/Stars.h"

namespace {

List<std::string> valuesOf(const FurnaceItem& thing) {
    if (thing.kind != ItemKind::Costume) return thing.propertyTexts();
    List<std::string> all;
    for (const char* name : {"@Physique", "@Strength", "@Comprehension", "@Life", "@Attack"})
        all.push_back(tr(name) + thing.record["base"][std::ptrdiff_t(all.size())].toString("0"));
    return all;
}

std::string noteOn(const FurnaceItem& thing) {
    return gradeSuffix(thing.kind == ItemKind::Book ? thing.refinementCount() : thing.rank);
}

std::string sortOf(const FurnaceItem& thing) {
    switch (thing.kind) {
        case ItemKind::Equipment:
            return equipmentSlotName(thing);
        case ItemKind::Book:
            return tr(isInnerArt(thing) ? "@InnerArt" : "@OuterArt");
        case ItemKind::Manual:
            return tr(manualSkillAt(thing.id, thing.level).kind == ManualSkill::Talent ? "@InnerManual"
                                                                                       : "@SkillManual");
        default:
            return "";
    }
}

std::string levelOf(const FurnaceItem& thing) {
    if (thing.kind == ItemKind::Manual) return tr("@CheatsCeng", thing.level);
    const bool isGraded = thing.kind == ItemKind::Equipment || thing.kind == ItemKind::Book;
    return fmt::format("{}{}", levelText(thing.level), isGraded ? " " + tr("@Grade", thing.row()["equip_level"]) : "");
}

std::string storyOf(const FurnaceItem& thing) {
    if (thing.kind == ItemKind::Manual) return manualSkillAt(thing.id, thing.level).name;
    if (thing.kind == ItemKind::Hero)
        return fmt::format("{}{}", tr("@Quolity"), FighterData(thing.id, thing.rank).valueAtRank("arr_zizhi").toInt());
    if (thing.kind == ItemKind::Pet) return fmt::format("{}{}", tr("@Quolity"), thing.row()["arr_zizhi"].toInt());
    const List<std::string> gives = valuesOf(thing);
    return thing.kind == ItemKind::Costume ? fmt::format("{}", fmt::join(gives, "　")) : joinInOneLine(gives);
}

void bind(Ui& row, const FurnaceItem& thing, bool isChosen) {
    const bool manual = thing.kind == ItemKind::Manual;
    row.setIcon("iconSprite", thing, {.cornerText = noteOn(thing)});
    row.setText("nameLabel", thing.name(), thing.color());
    row.get<Stars>("stars").setCount(thing.quality());
    row.setText("lvLabel", levelOf(thing));
    row.setText("sortLabel", sortOf(thing));
    row.setVisible("jobSprite", thing.kind == ItemKind::Hero);
    if (thing.kind == ItemKind::Hero) row.setPicture("jobSprite", thing.jobIconName());
    row.setText("descLabel", storyOf(thing));
    row.setText("skillLabel", manual ? manualSkillAt(thing.id, thing.level).description : "");
    row.setPicture("checkSprite", isChosen ? "checkbox/on" : "checkbox/off");
}

}  // namespace

FurnaceChoiceScene::FurnaceChoiceScene(Options options)
    : BaseScene({.contentLayout = "furnace/choice", .bottomLayout = "furnace/choice_bar"}),
      options_(std::move(options)),
      kindIndex_(options_.kindIndex),
      previousChoice_(options_.chosen),
      chosen_(options_.chosen) {
    // Items that are already in the furnace come first.
    const auto rows = [this] {
        List<FurnaceItem> things = options_.furnace.candidates(kindIndex_, options_.mode);
        std::ranges::stable_partition(things, [this](const FurnaceItem& thing) {
            return std::ranges::count(previousChoice_, thing.instanceId) > 0;
        });
        return things;
    };
    list_.attachTo(ui["listView"], {.records = rows,
                                    .layout = "furnace/choice_row",
                                    .fillRow =
                                        [this](Ui& row, const FurnaceItem& thing) {
                                            bind(row, thing, std::ranges::count(chosen_, thing.instanceId) > 0);
                                        },
                                    .onRowTap = [this](const FurnaceItem& thing) { toggleItem(thing); },
                                    .emptyText = tr("@NothingHere")});
    tabs(
        {"tab1", "tab2", "tab3", "tab4", "tab5", "tab6"}, [this](int tab) { showKind(tab); }, kindIndex_);
    onTap("okBtn", [this] { close(chosen_); });
    onTap("returnBtn", [this] { goBack(); }, {.soundName = sfx::close});
    onTap("allBtn", [this] {
        for (const FurnaceItem& thing : options_.furnace.autoChoice(kindIndex_))
            if (!std::ranges::count(chosen_, thing.instanceId)) chosen_.push_back(thing.instanceId);
        refresh();
    });
    ui.setVisible("allBtn", options_.mode == FurnaceMode::Melt);
    refresh();
}

std::unique_ptr<BaseScene> FurnaceChoiceScene::makeResizedCopy() const {
    auto scene = std::make_unique<FurnaceChoiceScene>(
        Options{options_.furnace, options_.mode, kindIndex_, previousChoice_, options_.onChosen});
    scene->chosen_ = chosen_;
    scene->refresh();
    return scene;
}

void FurnaceChoiceScene::showKind(int kindIndex) {
    kindIndex_ = kindIndex;
    previousChoice_.clear();
    chosen_.clear();
    refresh();
    list_.scrollToRow(0, false);
}

void FurnaceChoiceScene::toggleItem(const FurnaceItem& item) {
    if (!std::erase(chosen_, item.instanceId)) {
        if (options_.mode == FurnaceMode::Rebirth) chosen_.clear();
        chosen_.push_back(item.instanceId);
    }
    refresh();
}

void FurnaceChoiceScene::refresh() {
    list_.refresh();
    ui.setText("selectedLabel", std::to_string(chosen_.size()));
    ui.setText("maxSelectedLabel", fmt::format("/ {}", list_.rowCount()));
}

void FurnaceChoiceScene::close(List<InstanceId> chosen) {
    options_.onChosen(kindIndex_, std::move(chosen));
    scenes().pop(*this);
}
