#include "game/Core/Heart.h"

#include "data/Player.h"
#include "engine/Http.h"
#include "game/Core/Broadcast.h"
#include "game/Core/Platform.h"
#include "game/Core/UrgencyBroadcast.h"
#include "net/Connection.h"
#include "net/requests/Account.h"

namespace {

constexpr double period = 300, aMoment = 1;

void take(const Value& reply) {
    player().loadHeart(reply);
    broadcast().add(reply["1"]);
    urgencyBroadcast().load(reply["2"]);
}

// A refusal still tells the time.
const Answer beat{.then = take, .failed = [](const Refusal& no) { player().loadHeart(no.reply); }, .quiet = true};

}  // namespace

void Heart::start() {
    stop();
    const auto templates = [](const Value& reply) {
        if (reply["0"].toString() == "0") broadcast().loadTemplates(reply["1"]);  // else those of the package count
    };
    const auto notices = [](const Value& reply) { broadcast().loadNotices(reply); };
    const Session& session = player().session;
    sendAll(beating_,
            {{request::newsTemplates, {}, {.then = templates, .quiet = true}},
             {request::operatorNews,
              {{"channelId", platform().package()}, {"serverId", connection().server}, {"chn_flag", session.channel}},
              {.then = notices, .quiet = true}},
             {request::heartbeat, {}, beat}});
    beating_.on("app.foreground", [this] { beatOnce(); });
    beating_.every(period, [this] { beatOnce(); }, {.real = true});
}

// What is under way may change the stamina, and the server might tell how it was before.
void Heart::beatOnce() {
    if (http().busy()) return beating_.after(aMoment, [this] { beatOnce(); }, {.real = true}), void();
    send(beating_, request::heartbeat, {}, beat);
    askForPlayer();  // what is free again by now has a badge
}

void Heart::stop() {
    beating_.end();
    standing().stop();
    broadcast().clear();
    urgencyBroadcast().clear();
}
