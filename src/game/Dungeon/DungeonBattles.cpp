#include "game/Dungeon/DungeonBattles.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Battle/BattleResultPopup.h"
#include "game/Battle/BattleScene.h"
#include "game/Core/Navigator.h"
#include "game/Dungeon/Dungeons.h"
#include "game/Dungeon/RichBoxes.h"
#include "game/LineUp/HeroPickerScene.h"
#include "game/Player/Gains.h"
#include "game/Player/PlayerSettingsKey.h"
#include "net/Connection.h"
#include "net/requests/Campaign.h"

namespace {

using enum DungeonKind;
constexpr int robTheRich = 1;
// The field "5" of a reply is a list; the number of the next wave stands at this index.
constexpr int eliteNext = 2, otherNext = 0;

// Only a victory over the last wave uses up a try. The next wave is 0 then.
bool isWon(const Json& reply, int next) {
    return BattleRecord(reply["2"][0]).isWon && reply["5"][next].toInt() == 0;
}

void backToDungeons(DungeonKind page) {
    navigator().openNewScreen(ScreenId::DungeonsScreen, int(page));
}

std::unique_ptr<Scene> eliteBattle(const Json& dungeon) {
    const int id = dungeon.toInt();
    const auto keep = [](const Json& reply) {
        player().setStats({.level = reply["6"], .experience = reply["7"]});
        if (!isWon(reply, eliteNext)) return;
        dungeons().useTry(EliteDungeon);
        addBattleGains(reply);
    };
    const auto end = [id, level = player().level(), exp = player().experience()](BattleScene& battle,
                                                                                 const Json& reply) {
        battle.open<BattleResultPopup>(
            {.isWon = battle.isWon(),
             .stageName = table("data_jingyingfuben_jingyingfuben").find(id)["name"].toString(),
             .currencies = itemStacksFrom(reply["4"]),
             .items = itemStacksFrom(reply["3"]),
             .levelBefore = level,
             .experienceBefore = exp,
             .onLeave = [&battle] { battle.leaveBattle(); }});
    };
    return std::make_unique<BattleScene>(BattleOptions{
        .kind = BattleKind::EliteDungeonBattle,
        .stageId = id,
        .waveRequest =
            [=](int wave) {
                return Request{request::fightEliteDungeon, {{"id", id}, {"npc", wave}}, {.updateModels = keep}};
            },
        .showResult = end,
        .onLeave = [] { backToDungeons(EliteDungeon); }});
}

// Shows the damage done so far and the silver that the player gets for it.
struct Takings : Widget {
    Takings() {
        setSize(addChild(loadLayout("dungeon/takings", ui)).size());
        show(0);
    }
    void show(long long total) {
        damage = total;
        ui.setText("damageLabel", fmt::format("{}", fmt::group_digits(damage)));
        ui.setText("silverLabel", fmt::format("{}", fmt::group_digits(robberySilver(damage))));
    }
    Ui ui;
    long long damage = 0;
};

std::unique_ptr<Scene> richBattle() {
    const auto takings = std::make_shared<WeakRef<Takings>>();
    const auto keep = [](const Json& reply) {
        dungeons().useTry(ActivityDungeon, robTheRich);
        addBattleGains(reply);
    };
    const auto end = [takings](BattleScene& battle, const Json& reply) {
        if (*takings) (*takings)->show(reply["6"].toLong());
        battle.open<RobberyResultPopup>({.damage = reply["6"].toLong(),
                                         .silver = reply["4"][0]["n"].toLong(),
                                         .onLeave = [&battle] { battle.leaveBattle(); }});
    };
    const auto count = [takings](long long damage) {
        if (*takings) (*takings)->show((*takings)->damage + damage);
    };
    auto battle = std::make_unique<BattleScene>(BattleOptions{
        .kind = BattleKind::ActivityDungeonBattle,
        .stageId = robTheRich,
        .waveRequest =
            [=](int wave) {
                return Request{
                    request::fightActivityDungeon, {{"aid", robTheRich}, {"npc", wave}}, {.updateModels = keep}};
            },
        .showResult = end,
        .onLeave = [] { backToDungeons(ActivityDungeon); },
        .onDamage = count});
    auto& shown = battle->makeChild<Takings>();
    shown.place({.offset = Point{-14, -14}, .parentShare = Point{1, 1}, .anchor = Point{1, 1}, .zOrder = 20});
    *takings = shown;
    return battle;
}

// Makes a battle that returns to the screen below it.
std::unique_ptr<Scene> battle(BattleKind kind, int stage, std::function<Request(int wave)> ask,
                              const BattleResultPopup::Options& result) {
    return std::make_unique<BattleScene>(BattleOptions{.kind = kind,
                                                       .stageId = stage,
                                                       .waveRequest = std::move(ask),
                                                       .showResult = [result](BattleScene& battle, const Json& reply) {
                                                           BattleResultPopup::Options shown = result;
                                                           shown.isWon = battle.isWon();
                                                           shown.currencies = itemStacksFrom(reply["4"]);
                                                           shown.items = itemStacksFrom(reply["3"]);
                                                           shown.lineUpPower = reply["8"].toLong(result.lineUpPower);
                                                           shown.onLeave = [&battle] { battle.leaveBattle(); };
                                                           battle.open<BattleResultPopup>(shown);
                                                       }});
}

}  // namespace

std::string activityDungeonName(int dungeon) {
    return table("data_huodongfuben_huodongfuben").find(dungeon)["name"].toString();
}

void startActivityFight(const Node& below, const ActivityFight& fight) {
    const Json row = table("data_huodongfuben_huodongfuben").find(fight.dungeonId);
    const auto keep = [id = fight.dungeonId](const Json& reply) {
        if (!isWon(reply, otherNext)) return;
        dungeons().useTry(ActivityDungeon, id);
        addBattleGains(reply);
    };
    const auto ask = [=](int wave) {
        return Request{request::fightActivityDungeon,
                       {{"aid", fight.dungeonId},
                        {"sysId", row["sys_id"]},
                        {"npc", wave},
                        {"npcLv", fight.difficulty},
                        {"fmt", fight.squadText}},
                       {.updateModels = keep}};
    };
    scenes().push(below, battle(BattleKind::ActivityDungeonBattle, fight.dungeonId, ask,
                                {.stageName = row["name"].toString(),
                                 .difficulty = fight.difficulty,
                                 .lineUpPower = fight.lineUpPower}));
}

void chooseTrueBodyLineUp(const Node& below, int dungeon, const Json& detail) {
    const Json row = table("data_zhenshenfuben_zhenshenfuben").find(dungeon);
    const auto keep = [](const Json& reply) {
        if (!isWon(reply, otherNext)) return;
        dungeons().useTry(TrueBodyDungeon);
        addBattleGains(reply);
    };
    const auto fight = [=](HeroPickerScene& picker, const Squad& squad) {
        const auto ask = [=, lineUp = squadToText(squad)](int wave) {
            return Request{request::fightTrueBodyDungeon,
                           {{"id", dungeon}, {"npc", wave}, {"fmt", lineUp}},
                           {.updateModels = keep}};
        };
        scenes().replace(
            picker, battle(BattleKind::TrueBodyDungeonBattle, dungeon, ask, {.stageName = row["name"].toString()}));
    };
    scenes().push(below, std::make_unique<HeroPickerScene>(HeroPickerScene::Options{
                             .mode = SquadMode::TrueBodyDungeonSquad,
                             .candidates = candidatesFrom(detail["cards"]),
                             .settingsKey = fmt::format("{}_{}", playerSettingsKey("zhenshen_fmt"), dungeon),
                             .needsPlayerFigure = row["lead_role"].toInt() == 1,
                             .dungeonId = dungeon,
                             .onStart = fight}));
}

void registerDungeonBattles(Navigator& navigator) {
    const auto elite = [](const Json& dungeon, const List<Json>&) { return eliteBattle(dungeon); };
    const auto rich = [](const Json&, const List<Json>&) { return richBattle(); };
    navigator.add(ScreenId::EliteDungeonBattleScreen, {.build = elite});
    navigator.add(ScreenId::ActivityDungeonBattleScreen, {.build = rich});
}
