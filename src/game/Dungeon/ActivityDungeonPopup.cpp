/*
 * Shows an activity dungeon with its difficulties, remaining tries and the chosen squad, and
 * starts the fight. The squad, its power and the candidates come from the details reply given at
 * opening, whereas tries and open state are read from dungeons() each time they are needed. A
 * notice or a refetch therefore only has to call showTriesAndDifficulties, and a squad saved in
 * the picker overwrites the local copy and redraws the squad and the rows. The second popup lists
 * the possible drops of each difficulty from the table alone.
 */
#include "game/Dungeon/ActivityDungeonPopup.h"

#include "data/NoticeNames.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Dungeon/DungeonBattles.h"
#include "game/Dungeon/DungeonTries.h"
#include "game/LineUp/HeroPickerScene.h"
#include "game/Player/FullBags.h"
#include "net/requests/Campaign.h"
#include "ui/ItemIcon.h"
#include "ui/PopupSize.h"
#include "ui/RewardsView.h"
#include "ui/Toast.h"

namespace {

constexpr int noTriesError = 800004, emptySquadError = 800016;

std::string difficultySeal(int difficulty) {
    static constexpr const char *glyphs[] = {"易", "普", "难", "噩"}, *tints[] = {"jade", "indigo", "amber", "lacquer"};
    // The clamp keeps the index between 0 and 3 for any number. Difficulty 2 gives index 1, "普" in
    // indigo, while 0 looks like 1 and 6 looks like 4.
    const std::size_t at = std::size_t(std::clamp(difficulty, 1, 4)) - 1;
    return fmt::format("seal/red?w=58&h=60&tint={}&glyph={}", tints[at], glyphs[at]);
}

// Equally strong heroes are ordered by the first place of any copy of them in the server's list.
List<Candidate> sortedByStrengthAndListPlace(List<Candidate> heroes) {
    // The sort moves the heroes, so the ids are saved first in the server's order, and sortKey
    // searches this unchanged copy.
    List<int> heroIds;
    for (const Candidate& hero : heroes) heroIds.push_back(hero.id);
    const auto sortKey = [&heroIds](const Candidate& hero) {
        // The place counts only when the first keys are equal. For ids 4, 8, 4 of equal strength,
        // both copies of 4 get place 0 and 8 gets place 1, so the copies end up side by side.
        return std::pair(playerThenStrongestKey(hero), std::ranges::find(heroIds, hero.id) - heroIds.begin());
    };
    // Copies with the same key keep the order in which the server sent them, because the sort is
    // stable.
    std::ranges::stable_sort(heroes, {}, sortKey);
    return heroes;
}

}  // namespace

// dungeonRow_ is looked up with dungeonId_, which works because dungeonId_ is declared first; the
// order of the declarations counts, not the order written here. The player's local level stands in
// if the reply has no level.
ActivityDungeonPopup::ActivityDungeonPopup(const Options& options)
    : Popup({.layout = "dungeon/activity"}),
      dungeonId_(options.dungeonId),
      dungeonRow_(activityDungeonRow(dungeonId_)),
      serverPlayerLevel_(options.detailsReply["level"].toInt(player().level())),
      squadPower_(options.detailsReply["attrack"].toLong()),
      candidates_(sortedByStrengthAndListPlace(candidatesFrom(options.detailsReply["cards"]))) {
    // This is a copy, so dropping and sorting entries leaves the reply as it was. Heroes whose
    // "pos" is 0 or less are candidates outside the squad.
    List<Json> fightingHeroes(options.detailsReply["cards"].begin(), options.detailsReply["cards"].end());
    std::erase_if(fightingHeroes, [](const Json& hero) { return hero["pos"].toInt() <= 0; });
    // The index in squad_ later decides which of the hero widgets shows a hero, so the entries
    // must be in "order" before squad_ is filled.
    std::ranges::stable_sort(fightingHeroes, {}, [](const Json& hero) { return hero["order"].toInt(); });
    for (const Candidate& hero : candidatesFrom(Json::array(fightingHeroes)))
        squad_.push_back({hero.instanceId, hero.cellInDefaultSquad});
    // This needs both squad_ and candidates_ filled, and it must precede showSquad, which draws
    // what remains.
    removeUnavailable(squad_, candidates_, SupporterRule::Excluded);
    ui.setText("titleLabel", tr("@Dare", dungeonRow_["title"].toString()));
    ui.setText("describeLabel", dungeonRow_["description"].toString());
    ui.setText("adviceLabel", dungeonRow_["recommend"].toString());
    onTap("buyBtn", [this] { confirmBuyingTry(); });
    onTap("lineUpBtn", [this] { chooseHeroes(); });
    onTap("dropsBtn", [this] { open<ActivityDungeonDropsPopup>(dungeonId_); });
    list_.attachTo(ui["listView"],
                   {.records = [this] { return allDifficulties(); },
                    .layout = "dungeon/grade_row",
                    .fillRow = [this](Ui& row, const Difficulty& difficulty) { fillDifficultyRow(row, difficulty); },
                    .onPartTap = {{"fightBtn", [this](const Difficulty& difficulty) { fight(difficulty.number); }}},
                    .gap = 6});
    onNotice(NoticeKey::dungeonTriesChanged, [this] { showTriesAndDifficulties(); });
    // The list must be attached by now, since this call also refreshes it.
    showTriesAndDifficulties();
    showSquad();
}

List<ActivityDungeonPopup::Difficulty> ActivityDungeonPopup::allDifficulties() const {
    List<Difficulty> all;
    for (int i = 0; i < dungeonRow_["diff_cnt"].toInt(); ++i)
        all.push_back({i + 1, dungeonRow_["arr_prebattle"][i].toInt(), dungeonRow_["arr_fight"][i].toLong()});
    return all;
}

bool ActivityDungeonPopup::isOpenForPlayer(const Difficulty& difficulty) const {
    // The level compared is the one from the details reply, fixed while the popup exists, but the
    // open state is read anew on each call.
    return dungeons().activityDungeon(dungeonId_).isOpen && serverPlayerLevel_ >= difficulty.minPlayerLevel;
}

void ActivityDungeonPopup::fillDifficultyRow(Ui& row, const Difficulty& difficulty) const {
    // The two flags serve different ends: open controls the grey seal and the fight button, while
    // isStrongEnough only picks a text colour, so a weak squad may still fight.
    const bool open = isOpenForPlayer(difficulty), isStrongEnough = squadPower_ >= difficulty.recommendedPower;
    row.setPicture("gradeSprite", difficultySeal(difficulty.number));
    row["gradeSprite"].setGreyscale(!open);
    row.setText("nameLabel", dungeonRow_["arr_diff"][difficulty.number - 1].toString());
    row.setText("powerLabel", tr("@SuggestionFighting") + abbreviateAboveFiveDigits(difficulty.recommendedPower),
                paletteColor(isStrongEnough ? "note" : "bad"));
    // This ignores whether the dungeon is open. At level 30 a difficulty for level 35 gets the
    // "@Open" text with 35 in the "bad" colour.
    const bool isLevelTooLow = serverPlayerLevel_ < difficulty.minPlayerLevel;
    row.setText("levelLabel",
                isLevelTooLow ? tr("@Open", difficulty.minPlayerLevel) : levelText(difficulty.minPlayerLevel),
                paletteColor(isLevelTooLow ? "bad" : "note"));
    row.setEnabled("fightBtn", open);
}

// The dungeon may have closed at midnight.
void ActivityDungeonPopup::refetch() {
    Request request = dungeons().pageRequest(DungeonKind::ActivityDungeon);
    // The handler ignores the reply and shows the state held by dungeons().
    request.handlers.then = [this](const Json&) { showTriesAndDifficulties(); };
    fetchUntilSuccessful(*this, request);
}

void ActivityDungeonPopup::showTriesAndDifficulties() {
    const Dungeons::ActivityDungeonState dungeon = dungeons().activityDungeon(dungeonId_);
    ui.setText("triesLabel",
               dungeon.isOpen ? tr("@ToDayNumber", dungeon.tries.remaining) : dungeonRow_["tips"].toString(),
               paletteColor(dungeon.isOpen ? "good" : "bad"));
    // Tries can be bought only while the dungeon is open, and only if its row allows it with
    // "isbuy" 1.
    ui.setVisible("buyBtn", dungeon.isOpen && dungeonRow_["isbuy"].toInt() == 1);
    list_.refresh();
}

void ActivityDungeonPopup::showSquad() {
    ui.setText("powerLabel", abbreviateAboveFiveDigits(squadPower_));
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
    const auto onSaved = [this](const Squad& squad, long long power) {
        squad_ = squad;
        squadPower_ = power;
        showSquad();
        // The rows compare squadPower_ with the recommended power, so they would keep old colours
        // without this refresh.
        list_.refresh();
    };
    scenes().push(*this, std::make_unique<HeroPickerScene>(HeroPickerScene::Options{
                             .mode = SquadMode::ActivityDungeonSquad,
                             .candidates = candidates_,
                             .initialSquad = squad_,
                             .mustIncludePlayerCharacter = dungeonRow_["lead_role"].toInt() == 1,
                             .dungeonId = dungeonId_,
                             .onActivityDungeonSquadSaved = onlyWhileAlive(onSaved)}));
}

void ActivityDungeonPopup::confirmBuyingTry() {
    confirmBuyingDungeonTry(*this, {.dungeonKind = DungeonKind::ActivityDungeon,
                                    .activityDungeonId = dungeonId_,
                                    .dungeonName = dungeonRow_["name"].toString(),
                                    .onTriesMayHaveChanged = [this] { refetch(); }});
}

void ActivityDungeonPopup::fight(int difficultyNumber) {
    // This check is local and spares a request when no tries are left. The count is read at the
    // tap, not taken from the label.
    if (dungeons().activityDungeon(dungeonId_).tries.remaining <= 0) return showToast(errorText(noTriesError));
    const auto onChecked = [=, this](const Json& fullBags) {
        // The reply lists full bags, and an empty list means there is room. After making space,
        // the whole of fight runs again, so the tries are checked anew and the server is asked
        // once more.
        if (fullBags.listSize() > 0)
            return askToMakeSpace(fullBags, onlyWhileAlive([=, this] { fight(difficultyNumber); }));
        // The squad is checked and encoded only after the reply, so the fight uses squad_ and
        // squadPower_ as they are at that moment.
        if (squad_.empty()) return showToast(errorText(emptySquadError));
        startActivityDungeonFight(*this, {.dungeonId = dungeonId_,
                                          .difficultyNumber = difficultyNumber,
                                          .encodedSquad = squadToText(squad_),
                                          .squadPower = squadPower_});
    };
    send(request::checkActivityDungeonFight, {{"aid", dungeonId_}}, {.then = onChecked});
}

// The popup is high enough for all difficulties, as far as the screen allows it.
static Size sizeFor(std::size_t difficultyCount) {
    // Two difficulties ask for 116 + 2 * 184 = 484.
    constexpr float rowHeight = 184, frameHeight = 116;
    return popupSizeForHeight(frameHeight + rowHeight * float(difficultyCount));
}

ActivityDungeonDropsPopup::ActivityDungeonDropsPopup(int dungeonId)
    : Popup({.layout = "dungeon/drops", .panelSize = sizeFor(activityDungeonRow(dungeonId)["dropid"].listSize())}) {
    const Json row = activityDungeonRow(dungeonId);
    // Both functions outlive the constructor in the list, so each keeps its own copy of row. The
    // indexes start at 0 and fit the table's arrays directly, unlike Difficulty::number.
    const auto difficultyIndexes = [row] {
        List<int> all;
        for (int difficultyIndex = 0; difficultyIndex < int(row["dropid"].listSize()); ++difficultyIndex)
            all.push_back(difficultyIndex);
        return all;
    };
    const auto fillRow = [row](Ui& dropsRow, int difficultyIndex) {
        dropsRow.setText("nameLabel", row["arr_diff"][difficultyIndex].toString());
        List<ItemStack> drops;
        // The kind and the id of a drop stand at the same index in two arrays, so "droptype" needs
        // an entry for each one in "dropid". No amount is set.
        for (int i = 0; i < int(row["dropid"][difficultyIndex].listSize()); ++i)
            drops.push_back({{.kind = ItemKind(row["droptype"][difficultyIndex][i].toInt()),
                              .id = row["dropid"][difficultyIndex][i].toInt()}});
        dropsRow.get<RewardsView>("drops").setRewards(drops);
    };
    difficultyIndexList_.attachTo(
        ui["listView"], {.records = difficultyIndexes, .layout = "dungeon/drops_row", .fillRow = fillRow, .gap = 6});
}
