/*
 * Builds the battle scene of a campaign stage and ties its outcome to the player's data. The
 * screen's argument and the stage's table row decide who fights, what is sent and what the result
 * popup shows. The handler of the reply books stamina, win and gains, while `showResult` sets the
 * stars, level and chests from before the fight against the state after it. Those older values
 * therefore have to be captured while the options are built, not when the result is shown.
 */
#include "game/Campaign/StageBattle.h"

#include "data/OptionalColumnsRegistrar.h"
#include "data/Player.h"
#include "data/Price.h"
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

const OptionalColumnsRegistrar someStages{
    "data_battle_battle",
    {"sbattle", "arr_card", "arr_pos", "arr_bef_arise", "arr_aft_move", "arr_aft_battle", "describe2", "describe3"}};

// Adds the results of a fight to the player's data.
void applyResult(const Json& reply, int stageId, int difficulty, int stamina) {
    // Stamina, the win and the gains are booked for a victory only. Level and experience below are
    // taken from the reply after a defeat as well.
    if (BattleRecord(reply["2"][0]).isWon) {
        Price{Currency::Stamina, stamina}.deductFromPurse();
        campaign().recordWin(stageId, difficulty);
        applyBattleGains(reply);
    }
    player().updateStats({.level = reply["5"], .experience = reply["6"]});
}

// In a few early stages, the first fight is fought with heroes from the table instead of the player's line-up.
List<Fighter> playerFightersFor(const Json& stage, bool isFirstAttempt) {
    List<Fighter> fighters;
    // The one health value fills both the current and the maximum health, so a fighter starts
    // unhurt.
    const auto add = [&fighters](int heroId, int rank, int costume, int stars, const Json& cell, long long health) {
        fighters.push_back({.heroId = heroId,
                            .rank = rank,
                            .costumeId = costume,
                            .starsOverride = stars,
                            .cellNumber = cell.toInt(),
                            .health = health,
                            .maxHealth = health});
    };
    const Json heroIds = stage["arr_card"], cells = stage["arr_pos"];
    // The caller passes "no stars yet" as `isFirstAttempt`, so a lost first fight is repeated with
    // the heroes from the table. They need `sbattle` to be 2 as well.
    if (stage["sbattle"].toInt() != 2 || !isFirstAttempt) {
        for (const LineUpHero& hero : ownLineUp().heroes())
            add(hero.id, hero.rank, hero.costumeId, hero.qualityOverride, hero.cell,
                std::max(1ll, hero.record["base"][0].toLong()));
    } else if (cells.listSize() > 0) {
        // The last cell is kept for the player's own character, so the heroes share those before
        // it. Three cards with the cells 2, 4 and 5 give min(3, 2) = 2 heroes on 2 and 4, and the
        // character stands on 5.
        for (int i = 0; i < int(std::min(heroIds.listSize(), cells.listSize() - 1)); ++i)
            add(heroIds[i].toInt(), 0, 0, 0, cells[i], 1);
        add(player().characterCardId(), player().characterRank(), player().costumeId(), 0,
            cells[int(cells.listSize()) - 1], 1);
    }
    // Only the cells 1 to 6 take part. A hero from the line-up or the table with another number,
    // such as 0, is dropped here.
    std::erase_if(fighters, [](const Fighter& fighter) { return fighter.cellNumber < 1 || fighter.cellNumber > 6; });
    return fighters;
}

// Returns the list by value, so that a result taken before the fight keeps the old states. A
// chapter that is not known gives an empty list.
List<Campaign::Chest> chestStates(int chapterId) {
    const CheckedPointer<const Campaign::ChapterProgress> chapter = campaign().chapter(chapterId);
    return chapter ? chapter->chests : List<Campaign::Chest>();
}

// Returns the number of the chest that a win has opened, from 1, or 0 if there is none.
int openedChestNumber(int chapterId, const List<Campaign::Chest>& previous) {
    const List<Campaign::Chest> current = chestStates(chapterId);
    // Only a change from closed to claimable counts: closed, closed before and claimable, closed
    // after gives 1. If several chests change at once, the first is returned. An empty list on
    // either side ends in 0.
    for (std::size_t i = 0; i < std::min(current.size(), previous.size()); ++i)
        if (current[i] == Campaign::Chest::Claimable && previous[i] == Campaign::Chest::Closed) return int(i) + 1;
    return 0;
}

// The handlers below run after this function has returned, so they capture its locals by value.
std::unique_ptr<Scene> makeStageBattle(const Json& options) {
    const int stageId = options["levelData"]["id"].toInt(), difficulty = options["grade"].toInt(1),
              stamina = options["needPower"].toInt();
    const Json stage = stageRow(stageId);
    const int chapterId = stage["field"].toInt();
    return std::make_unique<BattleScene>(BattleOptions{
        .kind = BattleKind::CampaignBattle,
        .stageOrDungeonId = stageId,
        .playerFightersIfKnown = playerFightersFor(stage, options["star"].toInt() == 0),
        .requestForEachWave =
            [=](int) {
                // Set when the request is made and cleared only by `updateModels`, so it stays
                // true as long as no reply has been booked.
                campaign().isBattleResultUnknown = true;
                const auto updateModels = [=](const Json& reply) {
                    campaign().isBattleResultUnknown = false;
                    applyResult(reply, stageId, difficulty, stamina);
                };
                return Request{
                    request::fightStage, {{"id", stageId}, {"type", difficulty}}, {.updateModels = updateModels}};
            },
        .fullBagsIfRefused = campaign().fullBags,
        .showResult =
            [=, previousStars = options["star"].toInt(), level = player().level(), experience = player().experience(),
             chests = chestStates(chapterId)](BattleScene& battle, const Json& reply) {
                // Both ways lead to `next`: at once if no chest has opened, else when the chest
                // popup closes. A way without that call would hold up whatever waits behind it.
                const auto openChest = [=, &battle](const Scope::Handler& next) {
                    const int chestNumber = openedChestNumber(chapterId, chests);
                    if (!chestNumber) return next();
                    battle.open<StarChestPopup>({.chapterId = chapterId, .chestNumber = chestNumber})
                        .setCloseHandler(next);
                };
                battle.open<BattleResultPopup>({.isWon = battle.isWon(),
                                                .stageName = stage["name"].toString(),
                                                .difficultyNumber = difficulty,
                                                .shownStars = battle.isWon() ? difficulty : previousStars,
                                                .maxStars = stage["star"].toInt(),
                                                .currencies = itemStacksFrom(reply["4"]),
                                                .items = itemStacksFrom(reply["3"]),
                                                .isFirstWinOfDifficulty = difficulty > previousStars,
                                                .levelBefore = level,
                                                .experienceBefore = experience,
                                                .leaveBattle = [&battle] { battle.leaveBattle(); },
                                                .beforeFeatureAnnouncements = openChest});
            },
        .leaveBattleOverride =
            [chapterId] {
                navigator().goToScreen(ScreenId::ChapterScreen, Json::object({{"submapID", chapterId}}));
            },
        .wasStageNeverWon = options["star"].toInt() == 0,
        .canSkipAtAnyLevel = options["isPassed"].toBool(),
    });
}

}  // namespace

void registerCampaignBattles(Navigator& navigator) {
    // The heroes on the cards should be up to date. The server uses its own data for the fight, so a failure of these
    // requests does not prevent it.
    const auto fetch = [](const Json&) { return asOptional(ownLineUp().outdatedLineUpAndItemRequests()); };
    const auto build = [](const Json& options, const List<Json>&) { return makeStageBattle(options); };
    // Both screens share one builder, but only this one has requests to make beforehand.
    navigator.add(ScreenId::CampaignBattleScreen, {.requests = fetch, .build = build});
    navigator.add(ScreenId::OpeningBattleScreen, {.build = build});
}
