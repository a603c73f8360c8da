#include "game/Dungeon/ActivityDungeonPopup.h"

#include "data/FighterData.h"
#include "data/NoticeDispatcher.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Dungeon/DungeonBattles.h"
#include "game/Dungeon/DungeonTries.h"
#include "game/LineUp/HeroPickerScene.h"
#include "game/Player/FullBags.h"
#include "net/requests/Campaign.h"
#include "ui/ItemIcon.h"
#include "ui/RewardView.h"
#include "ui/Sections.h"
#include "ui/Toast.h"

namespace {

constexpr int noTries = 800004, nobodyFights = 800016;

Json rowOf(int dungeon) {
    return table("data_huodongfuben_huodongfuben").find(dungeon);
}

std::string gradeSeal(int grade) {
    static constexpr const char *glyphs[] = {"易", "普", "难", "噩"}, *tints[] = {"jade", "indigo", "amber", "lacquer"};
    const std::size_t at = std::size_t(std::clamp(grade, 1, 4)) - 1;
    return fmt::format("seal/red?w=58&h=60&tint={}&glyph={}", tints[at], glyphs[at]);
}

// The player's own character comes first, then the heroes with the highest talent. Copies of one hero stay together.
List<Candidate> inOrder(List<Candidate> heroes) {
    List<int> kinds;
    for (const Candidate& hero : heroes) kinds.push_back(hero.id);
    const auto rank = [&kinds](const Candidate& hero) {
        const int gift = FighterData(hero.id, hero.rank).valueAtRank("arr_zizhi").toInt();
        const auto kind = std::ranges::find(kinds, hero.id) - kinds.begin();
        return std::tuple(!hero.isPlayerCharacter(), -gift, -hero.rank, -hero.level, kind);
    };
    std::ranges::stable_sort(heroes, {}, rank);
    return heroes;
}

}  // namespace

ActivityDungeonPopup::ActivityDungeonPopup(const Options& options)
    : Popup({.layout = "dungeon/activity"}),
      dungeonId_(options.dungeonId),
      dungeonRow_(rowOf(dungeonId_)),
      playerLevel_(options.reply["level"].toInt(player().level())),
      lineUpPower_(options.reply["attrack"].toLong()),
      candidates_(inOrder(candidatesFrom(options.reply["cards"]))) {
    List<Json> fighting(options.reply["cards"].begin(), options.reply["cards"].end());
    std::erase_if(fighting, [](const Json& hero) { return hero["pos"].toInt() <= 0; });
    std::ranges::stable_sort(fighting, {}, [](const Json& hero) { return hero["order"].toInt(); });
    for (const Candidate& hero : candidatesFrom(Json::array(fighting))) squad_.push_back({hero.instanceId, hero.cell});
    removeUnavailable(squad_, candidates_);
    ui.setText("titleLabel", tr("@Dare", dungeonRow_["title"].toString()));
    ui.setText("describeLabel", dungeonRow_["description"].toString());
    ui.setText("adviceLabel", dungeonRow_["recommend"].toString());
    onTap("buyBtn", [this] { offerTries(); });
    onTap("lineUpBtn", [this] { chooseHeroes(); });
    onTap("dropsBtn", [this] { open<DungeonDropsPopup>({.dungeonId = dungeonId_}); });
    list_.attachTo(ui["listView"],
                   {.records = [this] { return difficulties(); },
                    .layout = "dungeon/grade_row",
                    .fillRow = [this](Ui& row, const Difficulty& grade) { fillDifficultyRow(row, grade); },
                    .onPartTap = {{"fightBtn", [this](const Difficulty& grade) { fight(grade.number); }}},
                    .gap = 6});
    onNotice(NoticeKey::dungeonTriesChanged, [this] { showTries(); });
    showTries();
    showLineUp();
}

List<ActivityDungeonPopup::Difficulty> ActivityDungeonPopup::difficulties() const {
    List<Difficulty> all;
    for (int i = 0; i < dungeonRow_["diff_cnt"].toInt(); ++i)
        all.push_back({i + 1, dungeonRow_["arr_prebattle"][i].toInt(), dungeonRow_["arr_fight"][i].toLong()});
    return all;
}

bool ActivityDungeonPopup::isOpen(const Difficulty& difficulty) const {
    return dungeons().activity(dungeonId_).isOpen && playerLevel_ >= difficulty.minPlayerLevel;
}

void ActivityDungeonPopup::fillDifficultyRow(Ui& row, const Difficulty& difficulty) const {
    const bool open = isOpen(difficulty), enough = lineUpPower_ >= difficulty.recommendedPower;
    row.setPicture("gradeSprite", gradeSeal(difficulty.number));
    row["gradeSprite"].setGreyscale(!open);
    row.setText("nameLabel", dungeonRow_["arr_diff"][difficulty.number - 1].toString());
    row.setText("powerLabel", tr("@SuggestionFighting") + countText(difficulty.recommendedPower),
                paletteColor(enough ? "note" : "bad"));
    const bool young = playerLevel_ < difficulty.minPlayerLevel;
    row.setText("levelLabel", young ? tr("@Open", difficulty.minPlayerLevel) : levelText(difficulty.minPlayerLevel),
                paletteColor(young ? "bad" : "note"));
    row.setEnabled("fightBtn", open);
}

// The dungeon may have closed at midnight.
void ActivityDungeonPopup::refetch() {
    Request question = dungeons().pageRequest(DungeonKind::ActivityDungeon);
    question.handlers.then = [this](const Json&) { showTries(); };
    fetchWithRetries(*this, question);
}

void ActivityDungeonPopup::showTries() {
    const Dungeons::Activity activity = dungeons().activity(dungeonId_);
    ui.setText("triesLabel",
               activity.isOpen ? tr("@ToDayNumber", activity.tries.remaining) : dungeonRow_["tips"].toString(),
               paletteColor(activity.isOpen ? "good" : "bad"));
    ui.setVisible("buyBtn", activity.isOpen && dungeonRow_["isbuy"].toInt() == 1);
    list_.refresh();
}

void ActivityDungeonPopup::showLineUp() {
    ui.setText("powerLabel", countText(lineUpPower_));
    for (int order = 1; order <= maxSquadSize; ++order) {
        const std::string name = fmt::format("hero{}", order);
        const auto hero =
            order > int(squad_.size())
                ? candidates_.end()
                : std::ranges::find(candidates_, squad_[std::size_t(order) - 1].heroInstanceId, &Candidate::instanceId);
        ui.setVisible(name, hero != candidates_.end());
        if (hero != candidates_.end()) ui.setIcon(name, *hero, {});
    }
}

void ActivityDungeonPopup::chooseHeroes() {
    const auto saved = [this](const Squad& squad, long long power) {
        squad_ = squad;
        lineUpPower_ = power;
        showLineUp();
        list_.refresh();
    };
    scenes().push(*this, std::make_unique<HeroPickerScene>(
                             HeroPickerScene::Options{.mode = SquadMode::ActivityDungeonSquad,
                                                      .candidates = candidates_,
                                                      .initialSquad = squad_,
                                                      .needsPlayerFigure = dungeonRow_["lead_role"].toInt() == 1,
                                                      .dungeonId = dungeonId_,
                                                      .dungeonKind = dungeonRow_["sys_id"].toInt(),
                                                      .onSaved = onlyWhileAlive(saved)}));
}

void ActivityDungeonPopup::offerTries() {
    offerDungeonTry(*this, {.page = DungeonKind::ActivityDungeon,
                            .activityId = dungeonId_,
                            .dungeonName = dungeonRow_["name"].toString(),
                            .onDone = [this] { refetch(); }});
}

void ActivityDungeonPopup::fight(int difficulty) {
    if (dungeons().activity(dungeonId_).tries.remaining <= 0) return showToast(errorText(noTries));
    const auto go = [=, this](const Json& fullBags) {
        if (fullBags.size() > 0) return resolveFullBags(fullBags, onlyWhileAlive([=, this] { fight(difficulty); }));
        if (squad_.empty()) return showToast(errorText(nobodyFights));
        startActivityFight(*this, {.dungeonId = dungeonId_,
                                   .difficulty = difficulty,
                                   .squadText = squadToText(squad_),
                                   .lineUpPower = lineUpPower_});
    };
    send(request::checkActivityDungeonFight, {{"aid", dungeonId_}}, {.then = go});
}

// The popup is high enough for all difficulties, as far as the screen allows it.
static Size sizeFor(std::size_t levels) {
    constexpr float level = 184, around = 116;
    return popupSizeForHeight(around + level * float(levels));
}

DungeonDropsPopup::DungeonDropsPopup(const Options& options)
    : Popup({.layout = "dungeon/drops", .panelSize = sizeFor(rowOf(options.dungeonId)["dropid"].size())}) {
    const Json row = rowOf(options.dungeonId);
    const auto grades = [row] {
        List<int> all;
        for (int grade = 0; grade < int(row["dropid"].size()); ++grade) all.push_back(grade);
        return all;
    };
    const auto bind = [row](Ui& line, int grade) {
        line.setText("nameLabel", row["arr_diff"][grade].toString());
        List<ItemStack> drops;
        for (int i = 0; i < int(row["dropid"][grade].size()); ++i)
            drops.push_back(
                {{.kind = ItemKind(row["droptype"][grade][i].toInt()), .id = row["dropid"][grade][i].toInt()}});
        line.get<RewardView>("drops").setRewards(drops);
    };
    list_.attachTo(ui["listView"], {.records = grades, .layout = "dungeon/drops_row", .fillRow = bind, .gap = 6});
}
