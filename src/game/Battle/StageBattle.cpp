/*
 * Builds the battle scene of a stage and registers it with the navigator under two states. The
 * scene's argument and the stage's table row become a Battle whose callbacks drive the fight: ask
 * sends the request, its keep handler books the reply through settle, end opens the result popup,
 * and leave goes back to the map of the stage's field. Campaign and player are shared state that
 * settle changes, so whatever the result popup needs from before the fight has to be captured
 * while the scene is being built.
 */
#include "game/Battle/StageBattle.h"

#include "data/Player.h"
#include "data/Price.h"
#include "data/SomeRows.h"
#include "data/Tables.h"
#include "game/Battle/BattleHost.h"
#include "game/Battle/BattleResult.h"
#include "game/Core/Navigator.h"
#include "game/Player/Campaign.h"
#include "game/Player/Gains.h"
#include "game/Player/OwnLineUp.h"
#include "game/Player/StarChest.h"
#include "net/requests/Campaign.h"
#include "ui/AskFirst.h"

namespace {

const SomeRows someStages{
    "data_battle_battle",
    {"sbattle", "arr_card", "arr_pos", "arr_bef_arise", "arr_aft_move", "arr_aft_battle", "describe2", "describe3"}};

// What a fight has changed about the player.
void settle(const Value& reply, int stage, int grade, int stamina) {
    // The first record under key 2 decides. A lost fight takes no stamina and leaves the campaign
    // alone, while level and experience are replaced after either outcome.
    if (BattleRecord(reply["2"][0]).won) {
        Price{Currency::Stamina, stamina}.take();
        campaign().won(stage, grade);
        wonInFight(reply);
    }
    player().set({.level = reply["5"], .exp = reply["6"]});
}

// Friends fight beside a beginner; later it is his line-up.
List<Fighter> ownSide(const Value& stage, bool isNew) {
    List<Fighter> own;
    const auto add = [&own](int card, int cls, int costume, int star, const Value& place, long long life) {
        own.push_back({.card = card,
                       .cls = cls,
                       .costume = costume,
                       .star = star,
                       .place = place.toInt(),
                       .life = life,
                       .fullLife = life});
    };
    const Value friends = stage["arr_card"], places = stage["arr_pos"];
    // Friends need both conditions: sbattle is 2 and the player holds no star of this stage.
    if (stage["sbattle"].toInt() != 2 || !isNew) {
        // Life and full life get the same number. The floor of 1 keeps both above zero if a record
        // gives 0.
        for (const LineUpHero& hero : ownLineUp().fighters())
            add(hero.id, hero.cls, hero.costume, hero.star, hero.cell, std::max(1ll, hero.record["base"][0].toLong()));
    } else if (places.size() > 0) {
        // The last place is the player's own, so friends share the ones before it. With 3 cards
        // and 4 places, the cards take places[0] to places[2] and the player takes places[3]; with
        // 3 cards and 3 places, the third card is left out. The check for an empty list keeps
        // size() - 1 from falling below zero.
        for (int i = 0; i < int(std::min(friends.size(), places.size() - 1)); ++i)
            add(friends[i].toInt(), 0, 0, 0, places[i], 1);
        add(player().card(), player().cls(), player().costume(), 0, places[int(places.size()) - 1], 1);
    }
    // Valid places run from 1 to 6, so a hero whose cell is 0 does not fight.
    std::erase_if(own, [](const Fighter& fighter) { return fighter.place < 1 || fighter.place > 6; });
    return own;
}

List<Campaign::Chest> chestsOf(int field) {
    const Maybe<const Campaign::Field> known = campaign().field(field);
    return known ? known->chests : List<Campaign::Chest>();
}

// The chest of the field that a win has opened, from 1; 0: none.
int chestWon(int field, const List<Campaign::Chest>& before) {
    // Only a step from Closed to Waiting counts, so a chest that was already waiting is not
    // offered again. Before {Waiting, Closed} and now {Waiting, Waiting} gives 2. If several
    // chests open at once, the first is returned.
    const List<Campaign::Chest> now = chestsOf(field);
    for (std::size_t i = 0; i < std::min(now.size(), before.size()); ++i)
        if (now[i] == Campaign::Chest::Waiting && before[i] == Campaign::Chest::Closed) return int(i) + 1;
    return 0;
}

std::unique_ptr<Scene> stageBattle(const Value& arg) {
    const int id = arg["levelData"]["id"].toInt(), grade = arg["grade"].toInt(1), cost = arg["needPower"].toInt();
    const Value stage = table("data_battle_battle").find(id);
    const int field = stage["field"].toInt();
    // The captures of the end callback, such as level, exp and chests, are evaluated here, before
    // the fight. Reading them inside the callback would give the values that settle has already
    // changed.
    return std::make_unique<BattleHost>(Battle{
        .kind = BattleKind::NORMAL_FUBEN,
        .stage = id,
        .own = ownSide(stage, arg["star"].toInt() == 0),
        .ask =
            [=](int) {
                // The flag is raised before the request and lowered in keep, so it stays set as
                // long as no reply has been booked.
                campaign().unsure = true;
                const auto keep = [=](const Value& reply) {
                    campaign().unsure = false;
                    settle(reply, id, grade, cost);
                };
                return Question{request::fightStage, {{"id", id}, {"type", grade}}, {.keep = keep}};
            },
        .fullBags = campaign().fullBags,
        .end =
            [=, held = arg["star"].toInt(), level = player().level(), exp = player().exp(), chests = chestsOf(field)](
                BattleHost& battle, const Value& reply) {
                const auto openChest = [=, &battle](const Scope::Handler& next) {
                    // Without a new chest the handler runs at once; otherwise it waits until the
                    // chest popup is closed, so both paths must reach next.
                    const int chest = chestWon(field, chests);
                    if (!chest) return next();
                    battle.open<StarChest>({.field = field, .chest = chest}).onClosed(next);
                };
                // With 2 stars held, a win at grade 3 shows 3 stars and counts as a first win,
                // while a defeat still shows the 2 held.
                battle.open<BattleResult>({.won = battle.won(),
                                           .name = stage["name"].toString(),
                                           .grade = grade,
                                           .stars = battle.won() ? grade : held,
                                           .mostStars = stage["star"].toInt(),
                                           .coins = rewardsFrom(reply["4"]),
                                           .things = rewardsFrom(reply["3"]),
                                           .firstWin = grade > held,
                                           .levelBefore = level,
                                           .expBefore = exp,
                                           .leave = [&battle] { battle.leave(); },
                                           .beforeNews = openChest});
            },
        .leave =
            [field] {
                navigator().changeState(GAME_STATE::STATE_SUBMAP, Value::object({{"submapID", field}}));
            },
        .isNew = arg["star"].toInt() == 0,
        .skips = arg["isPassed"].toBool(),
    });
}

}  // namespace

void addBattleScreens(Navigator& navigator) {
    // Heroes may have grown since the last fight. The server knows them anyway, so the fight does not wait for the
    // list.
    const auto fetch = [](const Value&) { return optional(ownLineUp().questions()); };
    // The fetched replies are ignored here because ownSide reads ownLineUp() itself.
    const auto build = [](const Value& arg, const List<Value>&) { return stageBattle(arg); };
    navigator.add(GAME_STATE::STATE_NORMAL_BATTLE, {.fetch = fetch, .build = build});
    // This state has no fetch, so its scene is built without asking for the line-up first.
    navigator.add(GAME_STATE::STATE_BATTLE_FISRT, {.build = build});
}
