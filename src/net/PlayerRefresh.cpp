/*
 * Asks for the player's data when it is marked as outdated, and asks again ten seconds after a
 * failure. Setting requestNumber_ to 0 forgets the last attempt and so permits the next.
 */
#include "net/PlayerRefresh.h"

#include "data/Player.h"
#include "net/requests/Account.h"

namespace {
constexpr double patience = 10;  // after a question that failed as well
}

void PlayerRefresh::refetch(std::function<void(const RequestError&)> onFailure) {
    player().markOutdated();
    refetchIfOutdated(std::move(onFailure));
}

void PlayerRefresh::refetchIfOutdated(std::function<void(const RequestError&)> onFailure) {
    // Before the login there is no id, and nothing is sent.
    if (player().id().empty() || !player().isOutdated() || !player().isOutdated(requestNumber_)) return;
    // The number is taken before sending, so that a change made while the request is under way
    // counts as newer than it.
    requestNumber_ = requestClock().nextNumber();
    retry_.stop();
    const auto keep = [this](const Json& reply) {
        player().loadPlayerInfo(reply);
        if (player().isOutdated()) requestNumber_ = 0;  // it came too late: the sender asks again
    };
    const auto retry = [this, onFailure = std::move(onFailure)](const RequestError& refusal) {
        if (onFailure) onFailure(refusal);
        retry_ = scope_.runAfter(patience,
                                 [this] {
                                     requestNumber_ = 0;
                                     refetchIfOutdated();
                                 },
                                 {.usesRealTime = true});
    };
    send(scope_, request::playerInfo, {}, {.updateModels = keep, .onFailure = retry, .isBackground = true});
}
