/*
 * Keeps the city battle data fresh while one of its screens is open. A check every second and the
 * end of the phase countdown both lead to follow(), which calls renew() once the pause is over and
 * the phase has ended, war is on or data is missing. Replies are loaded into the shared battle
 * model, whose change notice makes the screen redraw.
 */
#include "game/GuildBattle/CityScreen.h"

#include "data/Texts.h"
#include "net/requests/GuildBattle.h"
#include "ui/Countdown.h"
#include "ui/HelpBox.h"

namespace {

constexpr double warPause = 8, retry = 3, afterRefusal = 15;  // seconds between two questions

Question question(const Request& request, void (GuildBattle::*load)(const Value&)) {
    const auto keep = [load](const Value& reply) {
        (guildBattle().*load)(reply);
        post(GuildBattle::changed);  // also for a screen below the one that has asked
    };
    return {request, {}, {.keep = keep}};
}

}  // namespace

Question cityQuestion() {
    return question(request::city, &GuildBattle::loadCity);
}

CityScreen::CityScreen(const std::string& content) : GuildScene({.content = content, .background = "city/plain"}) {
    on(GuildBattle::changed, [this] { refresh(); });
    every(1, [this] { follow(); }, {.real = true});
}

void CityScreen::onEnter() {
    GuildScene::onEnter();
    refresh();
}

void CityScreen::follow() {
    const GuildBattle& battle = guildBattle();
    const bool isIncomplete = !battle.knowsDefenders() || !battle.knowsBeast();
    if (rest_.over() && (battle.city().next.over() || battle.atWar() || isIncomplete)) renew();
}

void CityScreen::renew() {
    const GuildBattle& battle = guildBattle();
    // The first match counts: 3 seconds once the phase has run past its end, even in war,
    // otherwise 8 in war and 15 outside it.
    rest_ = Moment::in(battle.city().next.over() ? retry : battle.atWar() ? warPause : afterRefusal);
    askInBackground(cityQuestion());
    renewDefence();
}

void CityScreen::renewDefence() {
    askInBackground(question(request::cityWall, &GuildBattle::loadWall));
    askInBackground(question(request::cityBeast, &GuildBattle::loadBeast));
}

void CityScreen::askInBackground(Question question) {
    const std::string name(question.request.action);
    // A question whose action still waits for its reply is dropped. Answer and refusal both erase
    // the name; otherwise this screen could not ask it again.
    if (!asked_.insert(name).second) return;
    question.answer.then = [=, this](const Value&) { asked_.erase(name); };
    question.answer.failed = [=, this](const Refusal&) { asked_.erase(name); };
    question.answer.quiet = true;
    sendAll(*this, {std::move(question)});
}

void CityScreen::showPhase() {
    constexpr int fallen = 4;
    const GuildBattle& battle = guildBattle();
    // In war with the beast dead the text is number 4, one past the phase numbers, while the
    // colour stays that of war.
    const int state = battle.atWar() && battle.beastDead() ? fallen : int(battle.city().phase);
    ui.text("occupation_state", tr(fmt::format("@GuildBattleState{}", state)),
            palette(battle.atWar() ? "bad" : "good"));
    countDown(ui["restLabel"], battle.city().next, [this] { follow(); },
              {.text = tr(fmt::format("@GuildBattleUntil{}", int(battle.city().phase)))});
}

std::string powerOfGate(int gate) {
    constexpr int first = 17;  // in the table of help lines
    return hintText(first + gate - 1);
}
