/*
 * Lists people on the arena's ladder, either as opponents to fight or as the top to look at, and
 * kind_ decides between the two. A list reply goes through load(), which the constructor calls
 * before the rows open and question() calls before it refreshes them. For opponents the same reply
 * also brings the player's own standing and the time for the countdown, which is handed question()
 * in turn. A challenge passes the gate first, then fight() sends it, and the status in the answer
 * decides between the battle, a toast and a new list.
 */
#include "game/Arena/ArenaPlayers.h"

#include "data/Player.h"
#include "data/Price.h"
#include "data/Texts.h"
#include "engine/Context.h"
#include "game/Contest/Duel.h"
#include "game/Contest/DuelGate.h"
#include "game/Core/Navigator.h"
#include "game/LineUp/OtherLineUp.h"
#include "net/requests/Contest.h"
#include "ui/Countdown.h"
#include "ui/Toast.h"
#include "ui/Wallet.h"

namespace {

constexpr const char* listPlace = "Arena_list";  // under which the player finds the list where he left it

enum { UntilPaid = 1 };                                    // the kind of the time that is left
enum Status { Fights = 1, RanksChanged, PlacesRewarded };  // of a fight that was asked for

Words rewardsOf(const PlayerRow& one) {
    return {Piece::image("coin/silver", 18), fmt::format(" {}  ", one.told["getSilver"].toLong()),
            fmt::format("{} ×{}", Thing::item(5).name(), one.told["getPopual"].toLong())};
}

}  // namespace

ArenaStanding& arenaStanding() {
    return context().model<ArenaStanding>();
}

ArenaPlayers::ArenaPlayers(Size size, const Value& reply, Kind kind) : Page(size, "arena/players"), kind_(kind) {
    follow(*this, ui["shengwang_num"], Purse::changed,
           [] { return fmt::format("{}", fmt::group_digits(purse()[Currency::Prestige])); });
    for (const char* part : {"time_node", "cost_node"}) ui.show(part, kind == Opponents);
    ui.text("cost_num", std::to_string(duelEnergy));
    const auto act = [this](const PlayerRow& one) {
        kind_ == Opponents ? challenge(one) : showLineUp(*this, one.account);
    };
    load(reply);
    // This is asked before the list opens under the same key, so that it tells of earlier visits
    // only. On later visits the list stays where the player left it.
    const bool isFirstVisit = !player().places().contains(listPlace);
    rows_.open(ui["listView"], {.rows = [this] { return players_; },
                                .layout = playerRow,
                                .bind = [this](Ui& row, const PlayerRow& one) { bind(row, one); },
                                .touch = {{"actionBtn", act}},
                                .place = kind == Opponents ? listPlace : ""});
    if (kind == Opponents && isFirstVisit) showOwnRow();
}

// With whoever stands next to the player, above him and below: those are his equals.
void ArenaPlayers::showOwnRow() {
    const auto own = std::ranges::find(players_, true, &PlayerRow::self);
    if (own == players_.end()) return;
    // The own row is asked for last: with the player at index 7, row 8 comes first and then row 7.
    for (const int beside : {1, 0}) rows_.show(int(own - players_.begin()) + beside, false);
}

void ArenaPlayers::load(const Value& reply) {
    players_ = playersFrom(reply["1"]);
    if (kind_ == Opponents) {
        showOwn(reply);
        payAt_ = Moment::in(reply["4"]);
        isPaid_ = reply["5"].toInt() != UntilPaid;
        showRest();
    } else {
        // The reply for the top is read for its players only, so the own standing takes a request
        // of its own, and its labels are filled when that answer arrives.
        fetch(*this, request::arena, {}, [this](const Value& arena) { showOwn(arena); });
    }
}

void ArenaPlayers::showOwn(const Value& reply) {
    arenaStanding() = {.rank = reply["2"].toInt(), .best = reply["6"].toInt()};
    purse().set(Currency::Prestige, reply["3"]);
    ui.text("rank_num", tr("@Ranking", arenaStanding().rank));
}

Question ArenaPlayers::question() {
    const auto then = [this](const Value& reply) {
        load(reply);
        rows_.refresh();
    };
    return {kind_ == Opponents ? request::arena : request::arenaRanks, {}, {.then = then}};
}

void ArenaPlayers::renew() {
    fetch(*this, question());
}

std::string ArenaPlayers::restTitle() const {
    return tr(isPaid_ ? "@Countdown" : "@GiveOut");
}

void ArenaPlayers::showRest() {
    ui.text("rest_type_name", restTitle());
    countDown(ui["rest_time"], payAt_, question());
}

void ArenaPlayers::bind(Ui& row, const PlayerRow& one) const {
    const char* const action = kind_ == Opponents ? "@Challenge" : "@LookLineUp";
    ::show(row, one, {.facts = rewardsOf(one), .action = one.self ? "" : tr(action), .medal = kind_ == Top});
    if (kind_ != Opponents) row.picture("actionBtn", "button/jade");
    // The callback is empty because the countdown of showRest() already holds the request for the
    // new list.
    if (one.self && kind_ == Opponents) countDown(row["noteLabel"], payAt_, [] {}, {.text = restTitle() + "\n#v1#"});
}

void ArenaPlayers::challenge(const PlayerRow& one) {
    // The callback holds a copy of the row, because load() replaces players_ and the gate may let
    // the fight through long after this method has returned.
    passGate(*this, {.request = request::checkArenaRank,
                     .values = {{"acc2", one.account}, {"rank", one.rank}},
                     .fight = [=, this] { fight(one); },
                     .changed = [this] { renew(); }});
}

void ArenaPlayers::fight(const PlayerRow& one) {
    const auto keep = [](const Value& reply) {
        if (reply["6"].toInt() == Fights) settleDuel(reply);
    };
    const auto then = [this](const Value& reply) {
        // A status other than 1 or 3 is taken as changed ranks, the case that needs a new list.
        // With 3 the list stays as it is.
        const int status = reply["6"].toInt();
        if (status == Fights) return navigator().changeState(GAME_STATE::STATE_ARENA_BATTLE, reply);
        if (status == PlacesRewarded) return toast(tr("@Grant"));
        toast(tr("@RankingChange"));
        renew();
    };
    send(request::fightInArena, {{"rank", one.rank}},
         {.keep = keep, .then = then, .failed = [this](const Refusal&) { renew(); }});
}
