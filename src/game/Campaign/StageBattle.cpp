#include "game/Campaign/StageBattle.h"

#include "data/OptionalColumns.h"
#include "data/Player.h"
#include "data/Price.h"
#include "data/Tables.h"
#include "game/Battle/BattleResultPopup.h"
#include "game/Battle/BattleScene.h"
#include "game/Core/Navigator.h"
#include "game/Player/Campaign.h"
#include "game/Player/Gains.h"
#include "game/Player/OwnLineUp.h"
#include "game/Player/StarChestPopup.h"
#include "net/requests/Campaign.h"
#include "ui/Prefetch.h"

namespace {

const OptionalColumns someStages{
    "data_battle_battle",
    {"sbattle", "arr_card", "arr_pos", "arr_bef_arise", "arr_aft_move", "arr_aft_battle", "describe2", "describe3"}};

// Adds the results of a fight to the player's data.
void settle(const Json& reply, int stage, int grade, int stamina) {
    if (BattleRecord(reply["2"][0]).isWon) {
        Price{Currency::Stamina, stamina}.deductFromPurse();
        campaign().recordWin(stage, grade);
        addBattleGains(reply);
    }
    player().setStats({.level = reply["5"], .experience = reply["6"]});
}

// In a few early stages, the first fight is fought with heroes from the table instead of the player's line-up.
List<Fighter> ownSide(const Json& stage, bool isNew) {
    List<Fighter> own;
    const auto add = [&own](int card, int cls, int costume, int star, const Json& place, long long life) {
        own.push_back({.heroId = card,
                       .rank = cls,
                       .costumeId = costume,
                       .stars = star,
                       .cell = place.toInt(),
                       .health = life,
                       .maxHealth = life});
    };
    const Json friends = stage["arr_card"], places = stage["arr_pos"];
    if (stage["sbattle"].toInt() != 2 || !isNew) {
        for (const LineUpHero& hero : ownLineUp().heroes())
            add(hero.id, hero.rank, hero.costumeId, hero.qualityOverride, hero.cell,
                std::max(1ll, hero.record["base"][0].toLong()));
    } else if (places.size() > 0) {
        for (int i = 0; i < int(std::min(friends.size(), places.size() - 1)); ++i)
            add(friends[i].toInt(), 0, 0, 0, places[i], 1);
        add(player().characterCardId(), player().rank(), player().costumeId(), 0, places[int(places.size()) - 1], 1);
    }
    std::erase_if(own, [](const Fighter& fighter) { return fighter.cell < 1 || fighter.cell > 6; });
    return own;
}

List<Campaign::Chest> chestsOf(int field) {
    const CheckedPointer<const Campaign::Chapter> known = campaign().chapter(field);
    return known ? known->chests : List<Campaign::Chest>();
}

// Returns the number of the chest that a win has opened, from 1, or 0 if there is none.
int chestWon(int field, const List<Campaign::Chest>& before) {
    const List<Campaign::Chest> now = chestsOf(field);
    for (std::size_t i = 0; i < std::min(now.size(), before.size()); ++i)
        if (now[i] == Campaign::Chest::Claimable && before[i] == Campaign::Chest::Closed) return int(i) + 1;
    return 0;
}

std::unique_ptr<Scene> stageBattle(const Json& arg) {
    const int id = arg["levelData"]["id"].toInt(), grade = arg["grade"].toInt(1), cost = arg["needPower"].toInt();
    const Json stage = table("data_battle_battle").find(id);
    const int field = stage["field"].toInt();
    return std::make_unique<BattleScene>(BattleOptions{
        .kind = BattleKind::CampaignBattle,
        .stageId = id,
        .playerFighters = ownSide(stage, arg["star"].toInt() == 0),
        .waveRequest =
            [=](int) {
                campaign().isResultUnknown = true;
                const auto keep = [=](const Json& reply) {
                    campaign().isResultUnknown = false;
                    settle(reply, id, grade, cost);
                };
                return Request{request::fightStage, {{"id", id}, {"type", grade}}, {.updateModels = keep}};
            },
        .fullBags = campaign().fullBags,
        .showResult =
            [=, held = arg["star"].toInt(), level = player().level(), exp = player().experience(),
             chests = chestsOf(field)](BattleScene& battle, const Json& reply) {
                const auto openChest = [=, &battle](const Scope::Handler& next) {
                    const int chest = chestWon(field, chests);
                    if (!chest) return next();
                    battle.open<StarChestPopup>({.chapter = field, .chestNumber = chest}).onClosed(next);
                };
                battle.open<BattleResultPopup>({.isWon = battle.isWon(),
                                                .stageName = stage["name"].toString(),
                                                .difficulty = grade,
                                                .stars = battle.isWon() ? grade : held,
                                                .maxStars = stage["star"].toInt(),
                                                .currencies = itemStacksFrom(reply["4"]),
                                                .items = itemStacksFrom(reply["3"]),
                                                .isFirstWin = grade > held,
                                                .levelBefore = level,
                                                .experienceBefore = exp,
                                                .onLeave = [&battle] { battle.leaveBattle(); },
                                                .beforeNews = openChest});
            },
        .onLeave =
            [field] {
                navigator().goToScreen(ScreenId::ChapterScreen, Json::object({{"submapID", field}}));
            },
        .isFirstAttempt = arg["star"].toInt() == 0,
        .canAlwaysSkip = arg["isPassed"].toBool(),
    });
}

}  // namespace

void registerBattleScreens(Navigator& navigator) {
    // The heroes on the cards should be up to date. The server uses its own data for the fight, so a failure of these
    // requests does not prevent it.
    const auto fetch = [](const Json&) { return asOptional(ownLineUp().outdatedRequests()); };
    const auto build = [](const Json& arg, const List<Json>&) { return stageBattle(arg); };
    navigator.add(ScreenId::CampaignBattleScreen, {.requests = fetch, .build = build});
    navigator.add(ScreenId::OpeningBattleScreen, {.build = build});
}
