#include "game/Tournament/Tournament.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Contest/DuelReplay.h"
#include "game/Contest/OpponentCheck.h"
#include "game/Core/Navigator.h"
#include "game/Tournament/TournamentScene.h"
#include "net/requests/Contest.h"
#include "ui/Toast.h"

namespace {

using enum ScreenId;

constexpr double restOfRefresh = 10;

// After a fight, the page from which it was started opens again.
TournamentScene::Page pageOf(Tournament::OpponentSource kind) {
    return kind == Tournament::Offered   ? TournamentScene::Opponents
           : kind == Tournament::Revenge ? TournamentScene::Enemies
                                         : TournamentScene::Ranking;
}

}  // namespace

void Tournament::load(const Json& reply) {
    player().setStats({.energy = reply["resisVal"]});
    remainingTries_ = reply["challengeTimes"].toInt();
    position_ = reply["rank"].toInt();
    score_ = reply["score"].toLong();
    purchasableTries_ = reply["buy_num"].toInt();
    tryPriceGold_ = reply["cost"].toInt();
    isWeekOver_ = reply["top3"].size() > 0;
    opponents_ = contestantsFrom(reply[isWeekOver_ ? "top3" : "opponents"]);
}

void Tournament::loadOpponents(const Json& reply) {
    opponents_ = contestantsFrom(reply["opponents"]);
    nextRefreshAt_ = TimePoint::in(restOfRefresh);
}

void Tournament::loadPurchasedTries(int count, const Json& reply) {
    remainingTries_ = reply["times"].toInt();
    if (purchasableTries_ > 0) purchasableTries_ = std::max(0, purchasableTries_ - count);
}

void startTournamentFight(Scope& owner, Tournament::OpponentSource kind, const Contestant& opponent,
                          std::function<void()> onOpponentGone) {
    const List<Json::Entry> who = {{"roleId", opponent.roleId}, {"type", kind}};
    const auto begin = [kind](const Json& reply) {
        navigator().goToScreen(TournamentBattleScreen, Json::object({{"data", reply}, {"page", pageOf(kind)}}));
    };
    const auto failed = [onOpponentGone](const RequestError&) {
        onOpponentGone();
        // The server may have held the fight although its reply was lost.
    };
    const auto fight = owner.onlyWhileAlive([=, &owner] {
        send(owner, request::fightInTournament, who,
             {.updateModels = applyDuelResult, .then = begin, .onFailure = failed});
    });
    checkOpponentThenFight(owner, {.requestType = request::checkTournamentFight,
                                   .values = who,
                                   .onFight = fight,
                                   .onOpponentChanged = onOpponentGone});
}

void registerTournament(Navigator& navigator) {
    const auto battle = [](const Json& arg, const List<Json>&) {
        DuelReplay duel(arg["data"]);
        duel.onLeave = [page = arg["page"], points = arg["data"]["10"].toString()] {
            ::navigator().goToScreen(TournamentScreen, page);
            if (!points.empty()) showToast(tr("@TheGetScore", points));
        };
        return makeDuelScene(duel);
    };
    const auto contest = [](const Json& page, const List<Json>&) {
        return std::make_unique<TournamentScene>(page.toInt(TournamentScene::Opponents));
    };
    navigator.add(TournamentScreen, {.unlockingFeatures = {Feature::Tournament}, .build = contest});
    navigator.add(TournamentBattleScreen, {.build = battle});
}
