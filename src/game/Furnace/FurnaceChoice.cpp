/*
 * Lets the player pick things of one kind for the furnace and hands the chosen ids back through a
 * callback. The helpers turn one thing into the texts of its row, depending on its kind. The scene
 * keeps two id lists: one as it was on opening, which decides the order of the rows and is
 * returned on going back, and one that taps change and the OK button returns. Changes to the
 * choice end in a refresh, which draws the rows and counters from this state.
 */
#include "game/Furnace/FurnaceChoice.h"

#include "data/HeroCard.h"
#include "data/Manual.h"
#include "data/Property.h"
#include "data/Texts.h"
#include "game/Equip/Equipment.h"
#include "game/Skill/Books.h"
#include "ui/ItemIcon.h"
#include "ui/Stars.h"

namespace {

List<std::string> valuesOf(const Meltable& thing) {
    if (thing.kind != ITEM_TYPE::shizhuang) return thing.properties();
    List<std::string> all;
    // The number of texts made so far is also the index into "base", so the order of the names
    // must match that array: "@Physique" reads element 0 and "@Attack" element 4.
    for (const char* name : {"@Physique", "@Strength", "@Comprehension", "@Life", "@Attack"})
        all.push_back(tr(name) + thing.record["base"][std::ptrdiff_t(all.size())].toString("0"));
    return all;
}

std::string noteOn(const Meltable& thing) {
    // For this one kind the note shows the result of refined() in place of the class.
    return gradeNote(thing.kind == ITEM_TYPE::wuxue ? thing.refined() : thing.cls);
}

std::string sortOf(const Meltable& thing) {
    switch (thing.kind) {
        case ITEM_TYPE::zhuangbei:
            return slotName(thing);
        case ITEM_TYPE::wuxue:
            return tr(isInner(thing) ? "@InnerArt" : "@OuterArt");
        case ITEM_TYPE::cheats:
            return tr(taughtBy(thing.id, thing.level).kind == Teaching::Talent ? "@InnerManual" : "@SkillManual");
        default:
            return "";
    }
}

std::string levelOf(const Meltable& thing) {
    if (thing.kind == ITEM_TYPE::cheats) return tr("@CheatsCeng", thing.level);
    const bool isGraded = thing.kind == ITEM_TYPE::zhuangbei || thing.kind == ITEM_TYPE::wuxue;
    // The grade comes from the table row and is added for two kinds only. The others show just the
    // level.
    return fmt::format("{}{}", levelText(thing.level), isGraded ? " " + tr("@Grade", thing.row()["equip_level"]) : "");
}

// The kinds with a text of their own return early, so only the remaining ones get to the list of
// values. Costumes show all five values, joined by wide spaces.
std::string storyOf(const Meltable& thing) {
    if (thing.kind == ITEM_TYPE::cheats) return taughtBy(thing.id, thing.level).name;
    if (thing.kind == ITEM_TYPE::xiake)
        return fmt::format("{}{}", tr("@Quolity"), HeroCard(thing.id, thing.cls).ofClass("arr_zizhi").toInt());
    if (thing.kind == ITEM_TYPE::chongwu) return fmt::format("{}{}", tr("@Quolity"), thing.row()["arr_zizhi"].toInt());
    const List<std::string> gives = valuesOf(thing);
    return thing.kind == ITEM_TYPE::shizhuang ? fmt::format("{}", fmt::join(gives, "　")) : inOneLine(gives);
}

void bind(Ui& row, const Meltable& thing, bool isChosen) {
    const bool manual = thing.kind == ITEM_TYPE::cheats;
    row.icon("iconSprite", thing, {.note = noteOn(thing)});
    row.text("nameLabel", thing.name(), thing.color());
    row.get<Stars>("stars").set(thing.quality());
    row.text("lvLabel", levelOf(thing));
    row.text("sortLabel", sortOf(thing));
    row.show("jobSprite", thing.kind == ITEM_TYPE::xiake);
    if (thing.kind == ITEM_TYPE::xiake) row.picture("jobSprite", thing.job());
    row.text("descLabel", storyOf(thing));
    // Other kinds get an empty text here, so the label never keeps an earlier one.
    row.text("skillLabel", manual ? taughtBy(thing.id, thing.level).text : "");
    row.picture("checkSprite", isChosen ? "checkbox/on" : "checkbox/off");
}

}  // namespace

// The members are initialised in the order of their declaration, so the kind and both id lists are
// read from options_ after the argument has been moved into it. The furnace is held by reference
// and must outlive the scene.
FurnaceChoice::FurnaceChoice(Options options)
    : BaseScene({.content = "furnace/choice", .bottom = "furnace/choice_bar"}),
      options_(std::move(options)),
      kind_(options_.kind),
      before_(options_.chosen),
      chosen_(options_.chosen) {
    // What is in the furnace already stands on top.
    const auto rows = [this] {
        List<Meltable> things = options_.furnace.candidates(kind_, options_.way);
        // Sorting by before_ and not by chosen_ keeps a row in its place when it is tapped. Both
        // groups keep the order of the furnace.
        std::ranges::stable_partition(
            things, [this](const Meltable& thing) { return std::ranges::count(before_, thing.object) > 0; });
        return things;
    };
    list_.open(ui["listView"], {.rows = rows,
                                .layout = "furnace/choice_row",
                                .bind =
                                    [this](Ui& row, const Meltable& thing) {
                                        bind(row, thing, std::ranges::count(chosen_, thing.object) > 0);
                                    },
                                .tap = [this](const Meltable& thing) { choose(thing); },
                                .empty = tr("@NothingHere")});
    tabs(
        {"tab1", "tab2", "tab3", "tab4", "tab5", "tab6"}, [this](int tab) { turnTo(tab); }, kind_);
    onTap("okBtn", [this] { close(chosen_); });
    onTap("returnBtn", [this] { back(); }, {.sound = sfx::close});
    // Adds to what is already chosen and skips ids that are there, so pressing it twice doesn't
    // count a thing twice.
    onTap("allBtn", [this] {
        for (const Meltable& thing : options_.furnace.spares(kind_))
            if (!std::ranges::count(chosen_, thing.object)) chosen_.push_back(thing.object);
        refresh();
    });
    // Rebirth takes a single thing, so adding many at once is offered for melting only.
    ui.show("allBtn", options_.way == Smelting::Melt);
    refresh();
}

std::unique_ptr<BaseScene> FurnaceChoice::again() const {
    auto scene =
        std::make_unique<FurnaceChoice>(Options{options_.furnace, options_.way, kind_, before_, options_.done});
    // The constructor started the copy with before_ as its choice. The current choice is put in
    // afterwards, which needs another refresh to become visible.
    scene->chosen_ = chosen_;
    scene->refresh();
    return scene;
}

void FurnaceChoice::turnTo(int kind) {
    kind_ = kind;
    // The ids belong to the kind that was left, so both lists are emptied. Going back after this
    // reports the new kind with nothing chosen.
    before_.clear();
    chosen_.clear();
    refresh();
    list_.show(0, false);
}

void FurnaceChoice::choose(const Meltable& thing) {
    // Erasing tells whether the thing was chosen: a second tap only removes it. With 7 chosen, a
    // tap on 9 gives 7 and 9 when melting, but just 9 for a rebirth.
    if (!std::erase(chosen_, thing.object)) {
        if (options_.way == Smelting::Rebirth) chosen_.clear();
        chosen_.push_back(thing.object);
    }
    refresh();
}

void FurnaceChoice::refresh() {
    // The list comes first, because the total below is read from its new rows.
    list_.refresh();
    ui.text("selectedLabel", std::to_string(chosen_.size()));
    ui.text("maxSelectedLabel", fmt::format("/ {}", list_.count()));
}

void FurnaceChoice::close(List<ObjectId> chosen) {
    // The callback is part of this scene, so it runs before the scene is taken off the stage.
    options_.done(kind_, std::move(chosen));
    stage().pop(*this);
}
