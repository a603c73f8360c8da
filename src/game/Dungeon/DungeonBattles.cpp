#include "game/Dungeon/DungeonBattles.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Battle/BattleHost.h"
#include "game/Battle/BattleResult.h"
#include "game/Core/Navigator.h"
#include "game/Dungeon/Dungeons.h"
#include "game/Dungeon/RichBoxes.h"
#include "game/LineUp/HeroPicker.h"
#include "game/Player/Gains.h"
#include "game/Player/OwnKey.h"
#include "net/Connection.h"
#include "net/requests/Campaign.h"

namespace {

using enum CHALLENGE_TYPE;
constexpr int robTheRich = 1;
constexpr int eliteNext = 2, otherNext = 0;  // where in "5" the next wave stands

// The last wave of a fight that was won took a try.
bool isWon(const Value& reply, int next) {
    return BattleRecord(reply["2"][0]).won && reply["5"][next].toInt() == 0;
}

void backToDungeons(CHALLENGE_TYPE page) {
    navigator().setState(GAME_STATE::STATE_TIAOZHAN, int(page));
}

std::unique_ptr<Scene> eliteBattle(const Value& dungeon) {
    const int id = dungeon.toInt();
    const auto keep = [](const Value& reply) {
        player().set({.level = reply["6"], .exp = reply["7"]});
        if (!isWon(reply, eliteNext)) return;
        dungeons().won(JINGYING_VIEW);
        wonInFight(reply);
    };
    const auto end = [id, level = player().level(), exp = player().exp()](BattleHost& battle, const Value& reply) {
        battle.open<BattleResult>({.won = battle.won(),
                                   .name = table("data_jingyingfuben_jingyingfuben").find(id)["name"].toString(),
                                   .coins = rewardsFrom(reply["4"]),
                                   .things = rewardsFrom(reply["3"]),
                                   .levelBefore = level,
                                   .expBefore = exp,
                                   .leave = [&battle] { battle.leave(); }});
    };
    return std::make_unique<BattleHost>(
        Battle{.kind = BattleKind::JINGYING_FUBEN,
               .stage = id,
               .ask =
                   [=](int wave) {
                       return Question{request::fightElite, {{"id", id}, {"npc", wave}}, {.keep = keep}};
                   },
               .end = end,
               .leave = [] { backToDungeons(JINGYING_VIEW); }});
}

// The damage done so far, and what it is worth.
struct Takings : Widget {
    Takings() {
        setSize(add(loadLayout("dungeon/takings", ui)).size());
        show(0);
    }
    void show(long long total) {
        damage = total;
        ui.text("damageLabel", fmt::format("{}", fmt::group_digits(damage)));
        ui.text("silverLabel", fmt::format("{}", fmt::group_digits(silverFor(damage))));
    }
    Ui ui;
    long long damage = 0;
};

std::unique_ptr<Scene> richBattle() {
    const auto takings = std::make_shared<Ref<Takings>>();
    const auto keep = [](const Value& reply) {
        dungeons().won(HUODONG_VIEW, robTheRich);
        wonInFight(reply);
    };
    const auto end = [takings](BattleHost& battle, const Value& reply) {
        if (*takings) (*takings)->show(reply["6"].toLong());
        battle.open<RichResult>({.damage = reply["6"].toLong(),
                                 .silver = reply["4"][0]["n"].toLong(),
                                 .leave = [&battle] { battle.leave(); }});
    };
    const auto count = [takings](long long damage) {
        if (*takings) (*takings)->show((*takings)->damage + damage);
    };
    auto battle = std::make_unique<BattleHost>(
        Battle{.kind = BattleKind::HUODONG_FUBEN,
               .stage = robTheRich,
               .ask =
                   [=](int wave) {
                       return Question{request::fightActivity, {{"aid", robTheRich}, {"npc", wave}}, {.keep = keep}};
                   },
               .end = end,
               .leave = [] { backToDungeons(HUODONG_VIEW); },
               .damage = count});
    auto& shown = battle->make<Takings>();
    shown.place({.at = Point{-14, -14}, .from = Point{1, 1}, .anchor = Point{1, 1}, .z = 20});
    *takings = shown;
    return battle;
}

// Leads back to the screen below it.
std::unique_ptr<Scene> battle(BattleKind kind, int stage, std::function<Question(int wave)> ask,
                              const BattleResult::Options& result) {
    return std::make_unique<BattleHost>(Battle{
        .kind = kind, .stage = stage, .ask = std::move(ask), .end = [result](BattleHost& battle, const Value& reply) {
            BattleResult::Options shown = result;
            shown.won = battle.won();
            shown.coins = rewardsFrom(reply["4"]);
            shown.things = rewardsFrom(reply["3"]);
            shown.power = reply["8"].toLong(result.power);
            shown.leave = [&battle] { battle.leave(); };
            battle.open<BattleResult>(shown);
        }});
}

}  // namespace

std::string activityName(int dungeon) {
    return table("data_huodongfuben_huodongfuben").find(dungeon)["name"].toString();
}

void fightActivity(const Node& over, const ActivityFight& fight) {
    const Value row = table("data_huodongfuben_huodongfuben").find(fight.dungeon);
    const auto keep = [id = fight.dungeon](const Value& reply) {
        if (!isWon(reply, otherNext)) return;
        dungeons().won(HUODONG_VIEW, id);
        wonInFight(reply);
    };
    const auto ask = [=](int wave) {
        return Question{request::fightActivity,
                        {{"aid", fight.dungeon},
                         {"sysId", row["sys_id"]},
                         {"npc", wave},
                         {"npcLv", fight.grade},
                         {"fmt", fight.lineUp}},
                        {.keep = keep}};
    };
    stage().push(over, battle(BattleKind::HUODONG_FUBEN, fight.dungeon, ask,
                              {.name = row["name"].toString(), .grade = fight.grade, .power = fight.power}));
}

void chooseForTrueBody(const Node& over, int dungeon, const Value& detail) {
    const Value row = table("data_zhenshenfuben_zhenshenfuben").find(dungeon);
    const auto keep = [](const Value& reply) {
        if (!isWon(reply, otherNext)) return;
        dungeons().won(ZHENSHEN_VIEW);
        wonInFight(reply);
    };
    const auto fight = [=](HeroPicker& picker, const Squad& squad) {
        const auto ask = [=, lineUp = squadText(squad)](int wave) {
            return Question{request::fightTrueBody, {{"id", dungeon}, {"npc", wave}, {"fmt", lineUp}}, {.keep = keep}};
        };
        stage().replace(picker, battle(BattleKind::ZHENSHEN_FUBEN, dungeon, ask, {.name = row["name"].toString()}));
    };
    stage().push(over, std::make_unique<HeroPicker>(
                           HeroPicker::Options{.mode = FormSettingType::ZhenShenFuBenType,
                                               .heroes = candidatesFrom(detail["cards"]),
                                               .memory = fmt::format("{}_{}", ownKey("zhenshen_fmt"), dungeon),
                                               .needsLead = row["lead_role"].toInt() == 1,
                                               .dungeon = dungeon,
                                               .done = fight}));
}

void addDungeonBattles(Navigator& navigator) {
    const auto elite = [](const Value& dungeon, const List<Value>&) { return eliteBattle(dungeon); };
    const auto rich = [](const Value&, const List<Value>&) { return richBattle(); };
    navigator.add(GAME_STATE::STATE_JINGYING_BATTLE, {.build = elite});
    navigator.add(GAME_STATE::STATE_HUODONG_BATTLE, {.build = rich});
}
