/*
 * Keeps the player's tournament state as the server reports it, and carries a fight from the check
 * of the opponent to the battle and back. A full reply goes through load(), while loadOpponents()
 * and loadPurchasedTries() change only parts of the state. A fight passes its source along to the
 * battle screen as a page number, and the battle hands that page back to the tournament screen
 * when it ends.
 */
#include "game/Tournament/Tournament.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Contest/Duel.h"
#include "game/Contest/OpponentCheck.h"
#include "game/Core/Navigator.h"
#include "game/Tournament/TournamentScene.h"
#include "net/requests/Contest.h"
#include "ui/Toast.h"

namespace {

using enum ScreenId;

constexpr double refreshCooldownSeconds = 10;

// After a fight, the page from which it was started opens again.
TournamentScene::Page pageForSource(Tournament::OpponentSource source) {
    return source == Tournament::Offered   ? TournamentScene::Opponents
           : source == Tournament::Revenge ? TournamentScene::Enemies
                                           : TournamentScene::Ranking;
}

}  // namespace

void Tournament::load(const Json& reply) {
    player().updateStats({.energy = reply["resisVal"]});
    remainingFightsToday_ = reply["challengeTimes"].toInt();
    position_ = reply["rank"].toInt();
    points_ = reply["score"].toLong();
    // Servers send a negative number if there is no limit.
    const int reportedTries = reply["buy_num"].toInt();
    // Zero and no limit are different here: 0 means that nothing is left to buy, while an empty
    // optional means that there is no bound.
    purchasableTriesIfLimited_ = reportedTries < 0 ? std::nullopt : std::optional(reportedTries);
    tryPriceGold_ = reply["cost"].toInt();
    // A reply with top players marks the end of the week. The flag has to be set before the next
    // line, which uses it to choose the list to read.
    isWeekOver_ = reply["top3"].listSize() > 0;
    opponentsOrTopPlayers_ = contestantsFrom(reply[isWeekOver_ ? "top3" : "opponents"]);
}

void Tournament::loadOpponents(const Json& reply) {
    opponentsOrTopPlayers_ = contestantsFrom(reply["opponents"]);
    // The cooldown starts when the reply arrives. load() leaves it alone, so fetching the
    // tournament again does not shorten it.
    nextRefreshAllowedAt_ = TimePoint::in(refreshCooldownSeconds);
}

void Tournament::loadPurchasedTries(int purchasedCount, const Json& reply) {
    // The remaining fights come from the server, but the purchasable tries are counted down here:
    // 5 less 3 bought leaves 2, never below 0. Without a limit there is nothing to count.
    remainingFightsToday_ = reply["times"].toInt();
    if (purchasableTriesIfLimited_)
        purchasableTriesIfLimited_ = std::max(0, *purchasableTriesIfLimited_ - purchasedCount);
}

void checkTournamentOpponentThenFight(Scope& owner, Tournament::OpponentSource opponentSource,
                                      const Contestant& opponent, std::function<void()> onFightNotStarted) {
    // The check and the fight send the same values, so both concern the same opponent and source.
    const List<Json::Entry> values = {{"roleId", opponent.roleId}, {"type", opponentSource}};
    const auto showBattle = [opponentSource](const Json& reply) {
        navigator().goToScreen(TournamentBattleScreen,
                               Json::object({{"data", reply}, {"page", pageForSource(opponentSource)}}));
    };
    // The server may have held the fight although its reply was lost.
    const auto onFailure = [onFightNotStarted](const RequestError&) { onFightNotStarted(); };
    // The fight starts only after the check, and the owner may be gone by then. The closure holds
    // a reference to it, so it must not run without the owner.
    const auto startFight = owner.onlyWhileAlive([=, &owner] {
        send(owner, request::fightInTournament, values,
             {.updateModels = applyDuelResult, .then = showBattle, .onFailure = onFailure});
    });
    checkOpponentThenFight(owner, {.requestType = request::checkTournamentFight,
                                   .values = values,
                                   .onFight = startFight,
                                   .onChangedOpponentDeclined = onFightNotStarted});
}

void registerTournament(Navigator& navigator) {
    const auto buildBattle = [](const Json& arguments, const List<Json>&) {
        Duel duel(arguments["data"]);
        // Page and points are copied, as they are needed only when the battle is left. The leading
        // :: reaches the global function, whose name the parameter hides. An empty points text
        // brings no toast.
        duel.leaveBattleOverride = [page = arguments["page"], points = arguments["data"]["10"].toString()] {
            ::navigator().goToScreen(TournamentScreen, page);
            if (!points.empty()) showToast(tr("@TheGetScore", points));
        };
        return makeDuelScene(duel);
    };
    const auto buildTournament = [](const Json& page, const List<Json>&) {
        // Opponents is the page for callers that name none.
        return std::make_unique<TournamentScene>(page.toInt(TournamentScene::Opponents));
    };
    navigator.add(TournamentScreen, {.sufficientFeatures = {Feature::Tournament}, .build = buildTournament});
    navigator.add(TournamentBattleScreen, {.build = buildBattle});
}
