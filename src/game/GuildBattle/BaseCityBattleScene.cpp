/*
 * Keeps the shared data of the city battle fresh and tells the screens to redraw. A timer calls
 * refetchIfDue once a second, and refetch sends up to three background requests. Their replies are
 * loaded into guildBattle() and announced by changedNotice, on which the scene calls the derived
 * class's refresh. The scenes hold no battle data here, just the time of the next fetch and the
 * requests still pending.
 */
#include "game/GuildBattle/BaseCityBattleScene.h"

#include "data/Texts.h"
#include "net/requests/GuildBattle.h"
#include "ui/Countdown.h"
#include "ui/HelpPopup.h"

namespace {

constexpr double warIntervalSeconds = 8, retrySeconds = 3, retryAfterRefusalSeconds = 15;

// The notice must follow the loading, because its listeners redraw from guildBattle() at once.
Request stateRequest(const RequestType& request, void (GuildBattle::*loadReply)(const Json&)) {
    const auto updateModels = [loadReply](const Json& reply) {
        (guildBattle().*loadReply)(reply);
        postNotice(GuildBattle::changedNotice);
    };
    return {request, {}, {.updateModels = updateModels}};
}

}  // namespace

Request cityStateRequest() {
    return stateRequest(request::cityState, &GuildBattle::loadHolderAndPhase);
}

BaseCityBattleScene::BaseCityBattleScene(const std::string& contentLayout)
    : BaseGuildScene({.contentLayout = contentLayout, .backgroundPicture = "city/plain"}) {
    onNotice(GuildBattle::changedNotice, [this] { refresh(); });
    runEvery(1, [this] { refetchIfDue(); }, {.usesRealTime = true});
}

// The first drawing happens here because a base constructor cannot reach the derived class's
// refresh.
void BaseCityBattleScene::onEnterActiveScene() {
    BaseGuildScene::onEnterActiveScene();
    refresh();
}

// In peace, with gates and beast known and the phase still running, nothing is fetched.
void BaseCityBattleScene::refetchIfDue() {
    const GuildBattle& battle = guildBattle();
    const bool isIncomplete = !battle.knowsDefenders() || !battle.knowsBeast();
    if (earliestNextFetchAt_.hasPassed() &&
        (battle.city().phaseEndsAt.hasPassed() || battle.isCityAtWar() || isIncomplete))
        refetch();
}

// The wait is set before sending, so it also holds after a failure. A phase that has ended goes
// before war: it is asked about after 3 seconds instead of 8. A direct call does not wait for the
// time set earlier.
void BaseCityBattleScene::refetch() {
    const GuildBattle& battle = guildBattle();
    earliestNextFetchAt_ = TimePoint::in(battle.city().phaseEndsAt.hasPassed() ? retrySeconds
                                         : battle.isCityAtWar()                ? warIntervalSeconds
                                                                               : retryAfterRefusalSeconds);
    fetchUnlessPending(cityStateRequest());
    refetchGatesAndBeast();
}

void BaseCityBattleScene::refetchGatesAndBeast() {
    fetchUnlessPending(stateRequest(request::cityWallState, &GuildBattle::loadHoldingGuildMembers));
    fetchUnlessPending(stateRequest(request::cityBeastState, &GuildBattle::loadBeast));
}

// A request is dropped while one with the same action is pending. Reply and failure both remove
// the name; if either did not, that action would never be sent again.
void BaseCityBattleScene::fetchUnlessPending(Request request) {
    const std::string name(request.type.action);
    if (!pendingActions_.insert(name).second) return;
    request.handlers.then = [=, this](const Json&) { pendingActions_.erase(name); };
    request.handlers.onFailure = [=, this](const RequestError&) { pendingActions_.erase(name); };
    request.handlers.isBackground = true;
    sendAll(*this, {std::move(request)});
}

void BaseCityBattleScene::refreshPhaseLabels() {
    constexpr int beastDeadState = 4;
    const GuildBattle& battle = guildBattle();
    const int state = battle.isCityAtWar() && battle.isBeastDead() ? beastDeadState : int(battle.city().phase);
    ui.setText("occupation_state", tr(fmt::format("@GuildBattleState{}", state)),
               paletteColor(battle.isCityAtWar() ? "bad" : "good"));
    // Goes through refetchIfDue, so the end of the countdown still respects the minimum wait.
    startCountdown(ui["restLabel"], battle.city().phaseEndsAt, [this] { refetchIfDue(); },
                   {.textTemplate = tr(fmt::format("@GuildBattleUntil{}", int(battle.city().phase)))});
}

std::string gateBonusText(int gateNumber) {
    // Gate 1 has text 17, gate 2 text 18 and so on.
    constexpr int first = 17;
    return interfaceText(first + gateNumber - 1);
}
