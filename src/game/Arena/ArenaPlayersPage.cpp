/*
 * Shows a part of the arena's ladder and starts fights from it. The same page serves the opponents
 * and the best players: listKind_ selects the request, the button's action and whether the
 * countdown and the costs are visible. A reply for the list replaces players_, from which rows_
 * takes its records at a refresh. Opponents can be fought in two steps, a check by the server and
 * then the fight itself, and a fight that took place leads to the battle screen.
 */
#include "game/Arena/ArenaPlayersPage.h"

#include "data/Player.h"
#include "data/Price.h"
#include "data/Texts.h"
#include "engine/Context.h"
#include "game/Contest/Duel.h"
#include "game/Contest/OpponentCheck.h"
#include "game/Core/Navigator.h"
#include "game/LineUp/OtherLineUpPopup.h"
#include "net/requests/Contest.h"
#include "ui/Countdown.h"
#include "ui/Toast.h"
#include "ui/Wallet.h"

namespace {

// The scroll offset of the opponents is kept under this key.
constexpr const char* opponentsScrollKey = "Arena_list";

// In the key "5" of the arena's state, this value says that the countdown runs until the next payout.
enum { BeforePayout = 1 };
// The server answers a request to fight with one of these.
enum FightStatus { Fought = 1, PositionsChanged, PayoutRunning };

RichString rewardsOf(const Contestant& contestant) {
    // The item table is read with the number of the currency, so the name shown here is that of
    // the item with the same id.
    return {TextRun::image("coin/silver", 18), fmt::format(" {}  ", contestant.record["getSilver"].toLong()),
            fmt::format("{} ×{}", Item::fromItemTable(int(Currency::Prestige)).name(),
                        contestant.record["getPopual"].toLong())};
}

}  // namespace

OwnArenaPosition& ownArenaPosition() {
    return context().model<OwnArenaPosition>();
}

ArenaPlayersPage::ArenaPlayersPage(Size size, const Json& reply, ListKind kind)
    : Page(size, "arena/players"), listKind_(kind) {
    bindLabel(*this, ui["shengwang_num"], Purse::minorCurrencyChangedNotice,
              [] { return groupedDigits(purse()[Currency::Prestige]); });
    for (const char* part : {"time_node", "cost_node"}) ui.setVisible(part, kind == Opponents);
    ui.setText("cost_num", std::to_string(duelEnergyCost));
    const auto onActionTap = [this](const Contestant& contestant) {
        if (listKind_ == Opponents)
            checkThenFight(contestant);
        else
            openOtherLineUp(*this, contestant.account);
    };
    loadPlayersAndShowOwnState(reply);
    // This has to be read before attachTo(), which gets the same key for the offset. Only a first
    // visit scrolls to the own row; later ones return to the kept offset.
    const bool isFirstVisit = !player().scrollOffsets().contains(opponentsScrollKey);
    rows_.attachTo(ui["listView"],
                   {.records = [this] { return players_; },
                    .layout = contestantRowLayout,
                    .fillRow = [this](Ui& row, const Contestant& contestant) { fillRow(row, contestant); },
                    .onPartTap = {{"actionBtn", onActionTap}},
                    .lastVisitOffsetKey = kind == Opponents ? opponentsScrollKey : ""});
    if (kind == Opponents && isFirstVisit) scrollToOwnRow();
}

// The neighbours on the ladder are shown as well, because they are the most suitable opponents.
void ArenaPlayersPage::scrollToOwnRow() {
    const auto own = std::ranges::find(players_, true, &Contestant::isSelf);
    // The player may be missing from the list, and then it stays at its top.
    if (own == players_.end()) return;
    for (const int neighbour : {1, 0})
        rows_.scrollToRow(int(own - players_.begin()) + neighbour, ScrollMotion::Instant);
}

void ArenaPlayersPage::loadPlayersAndShowOwnState(const Json& reply) {
    players_ = contestantsFrom(reply["1"]);
    if (listKind_ == Opponents) {
        loadAndShowOwnState(reply);
        payoutStartsOrEndsAt_ = TimePoint::in(reply["4"]);
        // Any value other than 1 counts as a running payout, and then the time under "4" is its
        // end.
        isPayoutRunning_ = reply["5"].toInt() != BeforePayout;
        showCountdownThenRefetch();
    } else {
        // The ranking's reply is used for the players alone. The own position comes from the
        // arena's state, which is why this list causes a second request.
        fetchUntilSuccessful(*this, request::arenaState, {}, [this](const Json& arena) { loadAndShowOwnState(arena); });
    }
}

void ArenaPlayersPage::loadAndShowOwnState(const Json& reply) {
    // The position lives in a model of the context and not in the page, so that ArenaScene can
    // read the best position for its popup.
    ownArenaPosition() = {.position = reply["2"].toInt(), .bestPositionEver = reply["6"].toInt()};
    purse().setAmount(Currency::Prestige, reply["3"]);
    ui.setText("rank_num", tr("@Ranking", ownArenaPosition().position));
}

Request ArenaPlayersPage::listRequest() {
    const auto then = [this](const Json& reply) {
        loadPlayersAndShowOwnState(reply);
        rows_.refresh();
    };
    // Both request types deliver the players under "1", so one callback serves them. It refreshes
    // the rows itself, because the load is also used by the constructor, where the rows aren't
    // attached yet.
    return {listKind_ == Opponents ? request::arenaState : request::arenaRanking, {}, {.then = then}};
}

void ArenaPlayersPage::refetch() {
    fetchUntilSuccessful(*this, listRequest());
}

std::string ArenaPlayersPage::countdownTitle() const {
    return tr(isPayoutRunning_ ? "@Countdown" : "@GiveOut");
}

void ArenaPlayersPage::showCountdownThenRefetch() {
    ui.setText("rest_type_name", countdownTitle());
    // The countdown gets the request of the list, whose reply comes back to this method with a new
    // time and title.
    startCountdown(ui["rest_time"], payoutStartsOrEndsAt_, listRequest());
}

// The player's own row among the opponents has no action title and shows the countdown instead.
// Its end callback is empty, because the page's main countdown already carries the request.
void ArenaPlayersPage::fillRow(Ui& row, const Contestant& contestant) const {
    const char* const action = listKind_ == Opponents ? "@Challenge" : "@LookLineUp";
    ::fillContestantRow(row, contestant,
                        {.details = rewardsOf(contestant),
                         .actionTitle = contestant.isSelf ? "" : tr(action),
                         .showsMedal = listKind_ == TopPlayers});
    if (listKind_ != Opponents) row.setPicture("actionBtn", "button/jade");
    if (contestant.isSelf && listKind_ == Opponents)
        startCountdown(row["noteLabel"], payoutStartsOrEndsAt_, [] {}, {.textTemplate = countdownTitle() + "\n#v1#"});
}

void ArenaPlayersPage::checkThenFight(const Contestant& opponent) {
    // The opponent is captured by value, because a refetch may replace players_ before the check
    // is answered.
    checkOpponentThenFight(*this, {.requestType = request::checkArenaRank,
                                   .values = {{"acc2", opponent.account}, {"rank", opponent.position}},
                                   .onFight = [=, this] { fight(opponent); },
                                   .onChangedOpponentDeclined = [this] { refetch(); }});
}

void ArenaPlayersPage::fight(const Contestant& opponent) {
    // Only a fight that took place has a result to apply. The callback captures nothing of the
    // page, so the models are updated without it.
    const auto updateModels = [](const Json& reply) {
        if (reply["6"].toInt() == Fought) applyDuelResult(reply);
    };
    const auto then = [this](const Json& reply) {
        const int status = reply["6"].toInt();
        if (status == Fought) return navigator().goToScreen(ScreenId::ArenaBattleScreen, reply);
        // During a payout the player only gets a message. For changed positions the list is
        // fetched again, since the position that was sent no longer fits the ladder.
        if (status == PayoutRunning) return showToast(tr("@Grant"));
        showToast(tr("@RankingChange"));
        refetch();
    };
    send(request::fightInArena, {{"rank", opponent.position}},
         {.updateModels = updateModels, .then = then, .onFailure = [this](const RequestError&) { refetch(); }});
}
