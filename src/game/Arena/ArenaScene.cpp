/*
 * Puts the arena's three pages into one scene and connects it with the battle screen. A fight
 * started on the page of opponents opens the battle with the server's reply; leaving the battle
 * returns here with the result from that reply, and a gained position is then announced in a
 * popup.
 */
#include "game/Arena/ArenaScene.h"

#include "data/Texts.h"
#include "game/Arena/ArenaPlayersPage.h"
#include "game/Arena/ArenaRisePopup.h"
#include "game/Contest/Duel.h"
#include "game/Core/Daytime.h"
#include "game/Core/Navigator.h"
#include "game/Trade/ExchangeShops.h"
#include "net/requests/Contest.h"

namespace {

using enum ScreenId;

// After this many seconds, the new position is announced.
constexpr double announcementDelaySeconds = 1;

List<PageEntry> arenaPages() {
    return {
        {"@Challenge", {{request::arenaState}}, pageBuilder<ArenaPlayersPage>(ArenaPlayersPage::Opponents)},
        {"@kfs_paihangbang", {{request::arenaRanking}}, pageBuilder<ArenaPlayersPage>(ArenaPlayersPage::TopPlayers)},
        shopTabEntry("@kfs_duihuan", exchangeShopConfig(ExchangeShopKind::Arena))};
}

}  // namespace

ArenaScene::ArenaScene(const Json& pageOrFightResult, const List<Json>& firstPageReplies)
    : BaseScene({.contentLayout = "public/pages", .showsStaminaInsteadOfMoney = true}) {
    ui.setText("screenLabel", tr("@screen18"));
    addPages(arenaPages(), pageOrFightResult.toInt(), firstPageReplies);
    // A plain page number has no gained positions, so nothing is announced then. The callback
    // copies the result, because it runs a second later, when the constructor's reference is no
    // longer valid.
    if (pageOrFightResult["upperRank"].toInt() > 0)
        runAfter(announcementDelaySeconds, [this, pageOrFightResult] {
            open<ArenaRisePopup>({.newPosition = pageOrFightResult["newRank"].toInt(),
                                  .positionsGained = pageOrFightResult["upperRank"].toInt(),
                                  .rewardGoldIfNewBest = pageOrFightResult["gold"].toInt(),
                                  .bestPositionEver = ownArenaPosition().bestPositionEver});
        });
}

void ArenaScene::onEnterActiveScene() {
    BaseScene::onEnterActiveScene();
    playThemeMusic();
}

void ArenaScene::goBack() {
    navigator().goToScreen(ChallengesScreen);
}

void registerArena(Navigator& navigator) {
    // The requests and the scene both start from arenaPages() and the same start value, so that
    // the replies belong to the page that is opened first.
    navigator.add(ArenaScreen,
                  {.sufficientFeatures = {Feature::Arena},
                   .requests = [](const Json& start) { return nearestPageEntry(arenaPages(), start).requests; },
                   .build = [](const Json& start,
                               const List<Json>& replies) { return std::make_unique<ArenaScene>(start, replies); }});
    // The result under "5" is copied out of the reply for the time after the battle. The global
    // navigator is named with "::" because the parameter hides it.
    navigator.add(ArenaBattleScreen, {.build = [](const Json& reply, const List<Json>&) {
                      Duel duel(reply);
                      duel.leaveBattleOverride = [result = reply["5"]] {
                          ::navigator().goToScreen(ArenaScreen, result);
                      };
                      return makeDuelScene(duel);
                  }});
}
