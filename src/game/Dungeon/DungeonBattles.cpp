/*
 * Builds the battles for elite dungeons, activity dungeons, true bodies and the robbery, and keeps
 * the player's data in step with their results. Each battle gets a function that makes the request
 * for a given wave, and that request carries an `updateModels` handler which counts the used try
 * and applies the gains. A second function, `showResult`, opens the popup at the end and lets it
 * leave the battle. Elite and robbery battles are registered as screens and go back to the dungeon
 * screen, while the other two are put on top of the scene that started them.
 */
#include "game/Dungeon/DungeonBattles.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Battle/BattleResultPopup.h"
#include "game/Battle/BattleScene.h"
#include "game/Core/Navigator.h"
#include "game/Dungeon/Dungeons.h"
#include "game/Dungeon/RobberyPopups.h"
#include "game/LineUp/HeroPickerScene.h"
#include "game/Player/Gains.h"
#include "game/Player/PlayerSettingsKey.h"
#include "net/requests/Campaign.h"

namespace {

using enum DungeonKind;
// The field "5" of a reply is a list; the number of the next wave stands at this index.
constexpr int eliteWaveIndex = 2, otherWaveIndex = 0;

// Only a victory over the last wave uses up a try. The next wave is 0 then.
bool isDungeonCleared(const Json& reply, int waveIndex) {
    // Both conditions matter. A won wave with 3 at the index means that wave 3 comes next, so the
    // dungeon goes on, and a 0 after a defeat does not count as cleared.
    return BattleRecord(reply["2"][0]).isWon && reply["5"][waveIndex].toInt() == 0;
}

void openDungeons(DungeonKind page) {
    navigator().openNewScreen(ScreenId::DungeonsScreen, int(page));
}

// Level and experience are captured while the battle is being built. By the time the result is
// shown, `updateModels` has overwritten the player's own values, and the popup needs the old ones
// as `levelBefore` and `experienceBefore`.
std::unique_ptr<Scene> makeEliteBattle(const Json& dungeonArgument) {
    const int id = dungeonArgument.toInt();
    const auto updateModels = [](const Json& reply) {
        // This runs for each wave's reply, won or lost, so it stands before the check for a
        // cleared dungeon. The try and the gains wait for the last wave.
        player().updateStats({.level = reply["6"], .experience = reply["7"]});
        if (!isDungeonCleared(reply, eliteWaveIndex)) return;
        dungeons().countUsedTry(EliteDungeon);
        applyBattleGains(reply);
    };
    const auto showResult = [id, level = player().level(), experience = player().experience()](BattleScene& battle,
                                                                                               const Json& reply) {
        battle.open<BattleResultPopup>(
            {.isWon = battle.isWon(),
             .stageName = table("data_jingyingfuben_jingyingfuben").find(id)["name"].toString(),
             .currencies = itemStacksFrom(reply["4"]),
             .items = itemStacksFrom(reply["3"]),
             .levelBefore = level,
             .experienceBefore = experience,
             .leaveBattle = [&battle] { battle.leaveBattle(); }});
    };
    // The battle calls `requestForEachWave` with the number of the wave, which is sent as `npc`.
    // The dungeon id stays the same for all waves.
    return std::make_unique<BattleScene>(BattleOptions{
        .kind = BattleKind::EliteDungeonBattle,
        .stageOrDungeonId = id,
        .requestForEachWave =
            [=](int wave) {
                return Request{request::fightEliteDungeon, {{"id", id}, {"npc", wave}}, {.updateModels = updateModels}};
            },
        .showResult = showResult,
        .leaveBattleOverride = [] { openDungeons(EliteDungeon); }});
}

// Shows the damage done so far and the silver that the player gets for it.
struct RobberyCounter : Widget {
    // Takes its size from the layout, so that `place` can align it by its corner. The first `show`
    // puts zeros in the labels before any damage is done.
    RobberyCounter() {
        setSize(addChild(loadLayout("dungeon/takings", ui)).size());
        show(0);
    }
    void show(long long total) {
        damage = total;
        ui.setText("damageLabel", groupedDigits(damage));
        // The silver is worked out here from the damage, as a preview during the fight. The result
        // popup takes the silver from the server's reply instead.
        ui.setText("silverLabel", groupedDigits(robberySilver(damage)));
    }
    Ui ui;
    long long damage = 0;
};

std::unique_ptr<Scene> makeRobberyBattle() {
    // The battle's callbacks are made before the counter exists, because the counter becomes a
    // child of the battle. They share this holder, which is empty at first and is filled once the
    // counter has been made. A callback that finds it empty skips the display.
    const auto counter = std::make_shared<WeakRef<RobberyCounter>>();
    // Unlike in the other battles, a reply uses up a try here whatever the outcome, and the gains
    // are applied without a check for victory.
    const auto updateModels = [](const Json& reply) {
        dungeons().countUsedTry(ActivityDungeon, robTheRichDungeonId);
        applyBattleGains(reply);
    };
    const auto showResult = [counter](BattleScene& battle, const Json& reply) {
        // The server's total replaces the sum that the counter added up during the fight, so that
        // the counter and the popup show the same damage.
        if (*counter) (*counter)->show(reply["6"].toLong());
        battle.open<RobberyResultPopup>({.damage = reply["6"].toLong(),
                                         .silver = reply["4"][0]["n"].toLong(),
                                         .leaveBattle = [&battle] { battle.leaveBattle(); }});
    };
    // Skill damage comes in as single amounts and is added to the running total: 1,200 on top of
    // 3,000 shows 4,200.
    const auto addDamage = [counter](long long damage) {
        if (*counter) (*counter)->show((*counter)->damage + damage);
    };
    auto battle = std::make_unique<BattleScene>(
        BattleOptions{.kind = BattleKind::ActivityDungeonBattle,
                      .stageOrDungeonId = robTheRichDungeonId,
                      .requestForEachWave =
                          [=](int wave) {
                              return Request{request::fightActivityDungeon,
                                             {{"aid", robTheRichDungeonId}, {"npc", wave}},
                                             {.updateModels = updateModels}};
                          },
                      .showResult = showResult,
                      .leaveBattleOverride = [] { openDungeons(ActivityDungeon); },
                      .onSkillDamageToEnemies = addDamage});
    auto& counterView = battle->makeChild<RobberyCounter>();
    // Anchors the counter's corner to the same corner of the battle, moved 14 units inwards on
    // both axes.
    counterView.place({.offset = Point{-14, -14}, .parentAnchor = Point{1, 1}, .anchor = Point{1, 1}, .zOrder = 20});
    *counter = counterView;
    return battle;
}

// Makes a battle that returns to the screen below it.
std::unique_ptr<Scene> makeBattle(BattleKind kind, int stage, std::function<Request(int wave)> waveRequest,
                                  const BattleResultPopup::Options& result) {
    // `result` is a template with what is known before the fight, such as the name and the
    // difficulty. The result handler copies it and fills in what the reply brings.
    return std::make_unique<BattleScene>(
        BattleOptions{.kind = kind,
                      .stageOrDungeonId = stage,
                      .requestForEachWave = std::move(waveRequest),
                      .showResult = [result](BattleScene& battle, const Json& reply) {
                          BattleResultPopup::Options resultOptions = result;
                          resultOptions.isWon = battle.isWon();
                          resultOptions.currencies = itemStacksFrom(reply["4"]);
                          resultOptions.items = itemStacksFrom(reply["3"]);
                          // The power in the reply wins over the one passed in. If the caller gave
                          // 5000 and the reply has no "8", the popup gets 5000.
                          resultOptions.lineUpPowerOverride = reply["8"].toLong(result.lineUpPowerOverride);
                          resultOptions.leaveBattle = [&battle] { battle.leaveBattle(); };
                          battle.open<BattleResultPopup>(resultOptions);
                      }});
}

}  // namespace

// The squad arrives already encoded, so the same text is sent with each wave. A cleared dungeon
// uses up a try of this one activity dungeon, which is why the handler captures its id.
void startActivityDungeonFight(const Node& nodeOnScreenBelow, const ActivityDungeonFight& fight) {
    const Json row = activityDungeonRow(fight.dungeonId);
    const auto updateModels = [id = fight.dungeonId](const Json& reply) {
        if (!isDungeonCleared(reply, otherWaveIndex)) return;
        dungeons().countUsedTry(ActivityDungeon, id);
        applyBattleGains(reply);
    };
    const auto waveRequest = [=](int wave) {
        return Request{request::fightActivityDungeon,
                       {{"aid", fight.dungeonId},
                        {"sysId", row["sys_id"]},
                        {"npc", wave},
                        {"npcLv", fight.difficultyNumber},
                        {"fmt", fight.encodedSquad}},
                       {.updateModels = updateModels}};
    };
    scenes().push(nodeOnScreenBelow, makeBattle(BattleKind::ActivityDungeonBattle, fight.dungeonId, waveRequest,
                                                {.stageName = row["name"].toString(),
                                                 .difficultyNumber = fight.difficultyNumber,
                                                 .lineUpPowerOverride = fight.squadPower}));
}

// Opens the hero picker first, and the battle is made when the player starts from there.
// `detailsReply` supplies the heroes to choose from in its "cards".
void chooseTrueBodySquadThenFight(const Node& nodeOnScreenBelow, int dungeonId, const Json& detailsReply) {
    const Json row = table("data_zhenshenfuben_zhenshenfuben").find(dungeonId);
    const auto updateModels = [](const Json& reply) {
        if (!isDungeonCleared(reply, otherWaveIndex)) return;
        dungeons().countUsedTry(TrueBodyDungeon);
        applyBattleGains(reply);
    };
    const auto fight = [=](HeroPickerScene& picker, const Squad& squad) {
        // The squad is turned into text once, when the fight starts, and is captured by value. The
        // picker is about to be replaced, so the wave requests must not depend on it.
        const auto waveRequest = [=, lineUp = squadToText(squad)](int wave) {
            return Request{request::fightTrueBodyDungeon,
                           {{"id", dungeonId}, {"npc", wave}, {"fmt", lineUp}},
                           {.updateModels = updateModels}};
        };
        // The battle takes the picker's place instead of going on top of it. Leaving the battle
        // therefore leads back to the screen from which the picker was opened.
        scenes().replaceTop(picker, makeBattle(BattleKind::TrueBodyDungeonBattle, dungeonId, waveRequest,
                                               {.stageName = row["name"].toString()}));
    };
    // The settings key ends with the dungeon id, so a squad is remembered for each dungeon on its
    // own: dungeon 3 has a key ending in "_3". A `lead_role` of 1 in the table makes the player's
    // own character compulsory.
    scenes().push(nodeOnScreenBelow,
                  std::make_unique<HeroPickerScene>(HeroPickerScene::Options{
                      .mode = SquadMode::TrueBodyDungeonSquad,
                      .candidates = candidatesFrom(detailsReply["cards"]),
                      .savedSquadSettingsKey = fmt::format("{}_{}", playerSettingsKey("zhenshen_fmt"), dungeonId),
                      .mustIncludePlayerCharacter = row["lead_role"].toInt() == 1,
                      .dungeonId = dungeonId,
                      .onStart = fight}));
}

// The elite screen takes the dungeon id as its argument. The robbery has one fixed dungeon and
// ignores its argument.
void registerEliteAndRobberyBattles(Navigator& navigator) {
    const auto buildElite = [](const Json& dungeon, const List<Json>&) { return makeEliteBattle(dungeon); };
    const auto buildRobbery = [](const Json&, const List<Json>&) { return makeRobberyBattle(); };
    navigator.add(ScreenId::EliteDungeonBattleScreen, {.build = buildElite});
    navigator.add(ScreenId::ActivityDungeonBattleScreen, {.build = buildRobbery});
}
