#include "game/Tournament/Tournament.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Contest/Duel.h"
#include "game/Contest/DuelGate.h"
#include "game/Core/Navigator.h"
#include "game/Tournament/TournamentScene.h"
#include "net/requests/Contest.h"
#include "ui/Toast.h"

namespace {

using enum GAME_STATE;

constexpr double restOfRefresh = 10;

// The page that the fight was begun on.
TournamentScene::Page pageOf(Tournament::Kind kind) {
    return kind == Tournament::Offered   ? TournamentScene::Opponents
           : kind == Tournament::Revenge ? TournamentScene::Enemies
                                         : TournamentScene::Ranks;
}

}  // namespace

void Tournament::load(const Value& reply) {
    player().set({.energy = reply["resisVal"]});
    tries_ = reply["challengeTimes"].toInt();
    rank_ = reply["rank"].toInt();
    score_ = reply["score"].toLong();
    forSale_ = reply["buy_num"].toInt();
    price_ = reply["cost"].toInt();
    over_ = reply["top3"].size() > 0;
    opponents_ = playersFrom(reply[over_ ? "top3" : "opponents"]);
}

void Tournament::loadOpponents(const Value& reply) {
    opponents_ = playersFrom(reply["opponents"]);
    mayRefresh_ = Moment::in(restOfRefresh);
}

void Tournament::bought(int count, const Value& reply) {
    tries_ = reply["times"].toInt();
    if (forSale_ > 0) forSale_ = std::max(0, forSale_ - count);
}

void fightInTournament(Scope& asking, Tournament::Kind kind, const PlayerRow& opponent, std::function<void()> changed) {
    const List<Value::Entry> who = {{"roleId", opponent.id}, {"type", kind}};
    const auto begin = [kind](const Value& reply) {
        navigator().changeState(STATE_BIWU_BATTLE, Value::object({{"data", reply}, {"page", pageOf(kind)}}));
    };
    const auto failed = [changed](const Refusal&) { changed(); };  // it may have been fought all the same
    const auto fight = asking.guard([=, &asking] {
        send(asking, request::fightInTournament, who, {.keep = settleDuel, .then = begin, .failed = failed});
    });
    passGate(asking, {.request = request::checkTournamentFight, .values = who, .fight = fight, .changed = changed});
}

void addTournament(Navigator& navigator) {
    const auto battle = [](const Value& arg, const List<Value>&) {
        Duel duel(arg["data"]);
        duel.leave = [page = arg["page"], points = arg["data"]["10"].toString()] {
            ::navigator().changeState(STATE_BIWU, page);
            if (!points.empty()) toast(tr("@TheGetScore", points));
        };
        return duelScene(duel);
    };
    const auto contest = [](const Value& page, const List<Value>&) {
        return std::make_unique<TournamentScene>(page.toInt(TournamentScene::Opponents));
    };
    navigator.add(STATE_BIWU, {.rules = {OPENCHECK_TYPE::BiWu}, .build = contest});
    navigator.add(STATE_BIWU_BATTLE, {.build = battle});
}
