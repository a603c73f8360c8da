/*
 * Follows the phases of the city battle for the screens derived from it. Each second followPhase
 * decides whether the data is due, and refetch asks for city, defenders and beast. A reply is
 * stored in guildBattle() and then announced, which makes the open scene refresh itself. So
 * derived classes need only draw what guildBattle() holds.
 */
#include "game/GuildBattle/CityBattleScene.h"

#include "data/Texts.h"
#include "net/requests/GuildBattle.h"
#include "ui/Countdown.h"
#include "ui/HelpPopup.h"

namespace {

constexpr double warPause = 8, retry = 3, afterRefusal = 15;

// Stores the reply through the given member function before posting the notice, since listeners
// read the stored data.
Request question(const RequestType& request, void (GuildBattle::*load)(const Json&)) {
    const auto keep = [load](const Json& reply) {
        (guildBattle().*load)(reply);
        postNotice(GuildBattle::changedNotice);
    };
    return {request, {}, {.updateModels = keep}};
}

}  // namespace

Request cityQuestion() {
    return question(request::cityState, &GuildBattle::loadCity);
}

CityBattleScene::CityBattleScene(const std::string& content)
    : GuildScene({.contentLayout = content, .backgroundPicture = "city/plain"}) {
    onNotice(GuildBattle::changedNotice, [this] { refresh(); });
    runEvery(1, [this] { followPhase(); }, {.usesRealTime = true});
}

// Draws once on entering, as the constructor runs too early to call the derived refresh.
void CityBattleScene::onEnter() {
    GuildScene::onEnter();
    refresh();
}

// Due means that the wait is over and that the phase has ended, war is on or defenders or beast
// are still unknown.
void CityBattleScene::followPhase() {
    const GuildBattle& battle = guildBattle();
    const bool isIncomplete = !battle.knowsDefenders() || !battle.knowsBeast();
    if (nextFetchAt_.hasPassed() && (battle.city().phaseEndsAt.hasPassed() || battle.isAtWar() || isIncomplete))
        refetch();
}

// Picks the wait by the first case that applies: 3 seconds once the phase has ended, 8 during war,
// 15 otherwise. The last one spaces out repeated questions for data that stays unknown.
void CityBattleScene::refetch() {
    const GuildBattle& battle = guildBattle();
    nextFetchAt_ = TimePoint::in(battle.city().phaseEndsAt.hasPassed() ? retry
                                 : battle.isAtWar()                    ? warPause
                                                                       : afterRefusal);
    fetchInBackground(cityQuestion());
    refetchDefence();
}

void CityBattleScene::refetchDefence() {
    fetchInBackground(question(request::cityWallState, &GuildBattle::loadDefenders));
    fetchInBackground(question(request::cityBeastState, &GuildBattle::loadBeast));
}

// The set allows one open request per action. The name is copied out first because the handlers
// need it after the request has been moved away.
void CityBattleScene::fetchInBackground(Request question) {
    const std::string name(question.type.action);
    if (!pendingRequests_.insert(name).second) return;
    question.handlers.then = [=, this](const Json&) { pendingRequests_.erase(name); };
    question.handlers.onFailure = [=, this](const RequestError&) { pendingRequests_.erase(name); };
    question.handlers.isBackground = true;
    sendAll(*this, {std::move(question)});
}

void CityBattleScene::showPhase() {
    constexpr int fallen = 4;
    const GuildBattle& battle = guildBattle();
    // Texts follow the phase's number, except that a dead beast during war selects text 4.
    const int state = battle.isAtWar() && battle.isBeastDead() ? fallen : int(battle.city().phase);
    ui.setText("occupation_state", tr(fmt::format("@GuildBattleState{}", state)),
               paletteColor(battle.isAtWar() ? "bad" : "good"));
    // Ends in followPhase and not in refetch, so the wait between two fetches is kept.
    startCountdown(ui["restLabel"], battle.city().phaseEndsAt, [this] { followPhase(); },
                   {.textTemplate = tr(fmt::format("@GuildBattleUntil{}", int(battle.city().phase)))});
}

std::string gateBonusText(int gateNumber) {
    // The texts of the gates are consecutive: gate 3 gets 17 + 3 - 1 = 19.
    constexpr int first = 17;
    return hintText(first + gateNumber - 1);
}
