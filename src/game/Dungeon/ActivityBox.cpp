/*
 * Shows one activity with its levels, the tries left and the squad, and starts a fight on a chosen
 * level. The constructor takes the heroes, the squad and its power from the server's reply, while
 * open state and tries are read from dungeons() whenever they are shown. Changes of the tries lead
 * to showTries, and a squad saved in the picker replaces squad_ and power_ and redraws what
 * depends on them. A second box lists the possible drops for each level.
 */
#include "game/Dungeon/ActivityBox.h"

#include "data/HeroCard.h"
#include "data/Notices.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Dungeon/DungeonBattles.h"
#include "game/Dungeon/DungeonTries.h"
#include "game/LineUp/HeroPicker.h"
#include "game/Player/FullBags.h"
#include "net/requests/Campaign.h"
#include "ui/ItemIcon.h"
#include "ui/RewardView.h"
#include "ui/Sections.h"
#include "ui/Toast.h"

namespace {

constexpr int noTries = 800004, nobodyFights = 800016;  // errors

Value rowOf(int dungeon) {
    return table("data_huodongfuben_huodongfuben").find(dungeon);
}

// Easy ones look so.
std::string gradeSeal(int grade) {
    static constexpr const char *glyphs[] = {"易", "普", "难", "噩"}, *tints[] = {"jade", "indigo", "amber", "lacquer"};
    // Grades count from 1 and the arrays from 0. Grade 3 takes index 2, "难" in amber, and the
    // clamp makes a grade above 4 look like 4 instead of reading past the end.
    const std::size_t at = std::size_t(std::clamp(grade, 1, 4)) - 1;
    return fmt::format("seal/red?w=58&h=60&tint={}&glyph={}", tints[at], glyphs[at]);
}

// The player himself, then the most gifted ones; those of one kind stay together.
List<Candidate> inOrder(List<Candidate> heroes) {
    // The ids are copied before sorting, because rank needs each one's place in the original list
    // while the sort moves the heroes.
    List<int> kinds;
    for (const Candidate& hero : heroes) kinds.push_back(hero.id);
    const auto rank = [&kinds](const Candidate& hero) {
        const int gift = HeroCard(hero.id, hero.cls).ofClass("arr_zizhi").toInt();
        // This finds the first place of the id, so all copies of a hero share it. With ids 7, 9, 7
        // and all else equal, the places are 0, 1, 0 and the order becomes 7, 7, 9.
        const auto kind = std::ranges::find(kinds, hero.id) - kinds.begin();
        // Smaller values come first: false sorts before true, which puts the player's own figure
        // at the top, and the minus signs put high values before low ones.
        return std::tuple(!hero.isOwnFigure(), -gift, -hero.cls, -hero.level, kind);
    };
    std::ranges::stable_sort(heroes, {}, rank);
    return heroes;
}

}  // namespace

// The members are initialised in the order of their declaration. row_ reads dungeon_, so dungeon_
// must stay declared before it.
ActivityBox::ActivityBox(const Options& options)
    : Popup({.layout = "dungeon/activity"}),
      dungeon_(options.dungeon),
      row_(rowOf(dungeon_)),
      level_(options.reply["level"].toInt(player().level())),
      power_(options.reply["attrack"].toLong()),
      heroes_(inOrder(candidatesFrom(options.reply["cards"]))) {
    List<Value> fighting(options.reply["cards"].begin(), options.reply["cards"].end());
    // The reply holds all candidates in one list, and only those with a positive "pos" are in the
    // squad. Sorting them by "order" makes the index in squad_ the place in which showLineUp shows
    // them.
    std::erase_if(fighting, [](const Value& hero) { return hero["pos"].toInt() <= 0; });
    std::ranges::stable_sort(fighting, {}, [](const Value& hero) { return hero["order"].toInt(); });
    for (const Candidate& hero : candidatesFrom(Value::array(fighting))) squad_.push_back({hero.object, hero.cell});
    leaveOutAbsent(squad_, heroes_);
    ui.text("titleLabel", tr("@Dare", row_["title"].toString()));
    ui.text("describeLabel", row_["description"].toString());
    ui.text("adviceLabel", row_["recommend"].toString());
    onTap("buyBtn", [this] { buyTries(); });
    onTap("lineUpBtn", [this] { chooseHeroes(); });
    onTap("dropsBtn", [this] { open<DropsBox>({.dungeon = dungeon_}); });
    list_.open(ui["listView"], {.rows = [this] { return grades(); },
                                .layout = "dungeon/grade_row",
                                .bind = [this](Ui& row, const Grade& grade) { bindGrade(row, grade); },
                                .touch = {{"fightBtn", [this](const Grade& grade) { fight(grade.number); }}},
                                .gap = 6});
    on(NoticeKey::MainMenuScene_challenge, [this] { showTries(); });
    // This refreshes list_, so it has to come after list_.open.
    showTries();
    showLineUp();
}

List<ActivityBox::Grade> ActivityBox::grades() const {
    List<Grade> all;
    // number counts from 1 while the table's arrays count from 0, so grade 2 reads index 1.
    for (int i = 0; i < row_["diff_cnt"].toInt(); ++i)
        all.push_back({i + 1, row_["arr_prebattle"][i].toInt(), row_["arr_fight"][i].toLong()});
    return all;
}

bool ActivityBox::isOpen(const Grade& grade) const {
    // The level must be reached and the activity open, so when the activity closes, every grade
    // closes with it.
    return dungeons().activity(dungeon_).isOpen && level_ >= grade.level;
}

void ActivityBox::bindGrade(Ui& row, const Grade& grade) const {
    // Too little power only colours the text. It does not disable the fight button, which depends
    // on open alone.
    const bool open = isOpen(grade), enough = power_ >= grade.power;
    row.picture("gradeSprite", gradeSeal(grade.number));
    row["gradeSprite"].setGrey(!open);
    row.text("nameLabel", row_["arr_diff"][grade.number - 1].toString());
    row.text("powerLabel", tr("@SuggestionFighting") + countText(grade.power), palette(enough ? "note" : "bad"));
    // This looks at the level only. When the activity is closed, a player of sufficient level sees
    // the usual level text beside a disabled button.
    const bool young = level_ < grade.level;
    row.text("levelLabel", young ? tr("@Open", grade.level) : levelText(grade.level), palette(young ? "bad" : "note"));
    row.enable("fightBtn", open);
}

// On another day it may be closed.
void ActivityBox::renew() {
    Question question = dungeons().ask(CHALLENGE_TYPE::HUODONG_VIEW);
    // The reply itself is not used here, since showTries reads the state from dungeons().
    question.answer.then = [this](const Value&) { showTries(); };
    fetch(*this, question);
}

void ActivityBox::showTries() {
    const Dungeons::Activity activity = dungeons().activity(dungeon_);
    ui.text("triesLabel", activity.isOpen ? tr("@ToDayNumber", activity.tries.left) : row_["tips"].toString(),
            palette(activity.isOpen ? "good" : "bad"));
    ui.show("buyBtn", activity.isOpen && row_["isbuy"].toInt() == 1);
    // The rows depend on whether the activity is open, so they are redrawn together with the
    // tries.
    list_.refresh();
}

void ActivityBox::showLineUp() {
    ui.text("powerLabel", countText(power_));
    for (int order = 1; order <= squadSize; ++order) {
        const std::string name = fmt::format("hero{}", order);
        // The size is tested first so that squad_ is not read past its end. With three heroes,
        // places 1 to 3 are looked up and the rest are hidden, as is a place whose hero is not in
        // heroes_.
        const auto hero = order > int(squad_.size())
                              ? heroes_.end()
                              : std::ranges::find(heroes_, squad_[std::size_t(order) - 1].hero, &Candidate::object);
        ui.show(name, hero != heroes_.end());
        if (hero != heroes_.end()) ui.icon(name, *hero, {});
    }
}

void ActivityBox::chooseHeroes() {
    const auto saved = [this](const Squad& squad, long long power) {
        squad_ = squad;
        power_ = power;
        showLineUp();
        // power_ decides the colour of the recommended power in each row, so the list must follow
        // a new squad.
        list_.refresh();
    };
    stage().push(*this, std::make_unique<HeroPicker>(HeroPicker::Options{.mode = FormSettingType::HuoDongFuBenType,
                                                                         .heroes = heroes_,
                                                                         .squad = squad_,
                                                                         .needsLead = row_["lead_role"].toInt() == 1,
                                                                         .dungeon = dungeon_,
                                                                         .system = row_["sys_id"].toInt(),
                                                                         .saved = guard(saved)}));
}

void ActivityBox::buyTries() {
    sellTry(*this, {.page = CHALLENGE_TYPE::HUODONG_VIEW,
                    .activity = dungeon_,
                    .name = row_["name"].toString(),
                    .over = [this] { renew(); }});
}

void ActivityBox::fight(int grade) {
    if (dungeons().activity(dungeon_).tries.left <= 0) return toast(errorText(noTries));
    const auto go = [=, this](const Value& fullBags) {
        // Once the bags are dealt with, fight starts from the beginning, so tries and bags are
        // checked again before the battle.
        if (fullBags.size() > 0) return resolveFullBags(fullBags, guard([=, this] { fight(grade); }));
        if (squad_.empty()) return toast(errorText(nobodyFights));
        fightActivity(*this, {.dungeon = dungeon_, .grade = grade, .lineUp = squadText(squad_), .power = power_});
    };
    send(request::checkActivityFight, {{"aid", dungeon_}}, {.then = go});
}

// All levels are seen at once, if the screen allows it.
static Size sizeFor(std::size_t levels) {
    // Three levels ask for 116 + 3 * 184 = 668.
    constexpr float level = 184, around = 116;
    return popupSize(around + level * float(levels));
}

DropsBox::DropsBox(const Options& options)
    : Popup({.layout = "dungeon/drops", .size = sizeFor(rowOf(options.dungeon)["dropid"].size())}) {
    const Value row = rowOf(options.dungeon);
    // The row is captured by value, because the list calls these functions after the constructor's
    // local variables are gone.
    const auto grades = [row] {
        List<int> all;
        for (int grade = 0; grade < int(row["dropid"].size()); ++grade) all.push_back(grade);
        return all;
    };
    const auto bind = [row](Ui& line, int grade) {
        line.text("nameLabel", row["arr_diff"][grade].toString());
        List<Reward> drops;
        // "dropid" and "droptype" run in parallel: entry i of one level gives the id in the first
        // and the kind in the second.
        for (int i = 0; i < int(row["dropid"][grade].size()); ++i)
            drops.push_back(
                {{.kind = ITEM_TYPE(row["droptype"][grade][i].toInt()), .id = row["dropid"][grade][i].toInt()}});
        line.get<RewardView>("drops").set(drops);
    };
    list_.open(ui["listView"], {.rows = grades, .layout = "dungeon/drops_row", .bind = bind, .gap = 6});
}
