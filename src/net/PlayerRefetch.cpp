/*
 * Loads the player's data again in the background once it is outdated. requestNumber_ marks the
 * latest attempt, so further calls return early while its answer can still be recent enough.
 */
#include "net/PlayerRefetch.h"

#include "data/Player.h"
#include "net/requests/Account.h"

namespace {
constexpr double retrySeconds = 10;
}

void PlayerRefetch::refetch(std::function<void(const RequestError&)> onFailure) {
    player().markOutdated();
    refetchIfOutdated(std::move(onFailure));
}

void PlayerRefetch::refetchIfOutdated(std::function<void(const RequestError&)> onFailure) {
    if (player().id().empty() || !player().isOutdated() || !player().isOutdated(requestNumber_)) return;
    requestNumber_ = requestClock().nextNumber();
    // This request takes the place of a retry that is still waiting.
    retry_.stop();
    const auto load = [this](const Json& reply) {
        player().loadPlayerInfo(reply);
        // Something has changed since this request was sent. The sender calls this function again after each reply.
        if (player().isOutdated()) requestNumber_ = 0;
    };
    // The retry passes no handler on, so onFailure hears of the first failure and not of one every
    // ten seconds.
    const auto retry = [this, onFailure = std::move(onFailure)](const RequestError& error) {
        if (onFailure) onFailure(error);
        retry_ = scope_.runAfter(retrySeconds,
                                 [this] {
                                     requestNumber_ = 0;
                                     refetchIfOutdated();
                                 },
                                 {.usesRealTime = true});
    };
    send(scope_, request::playerInfo, {}, {.updateModels = load, .onFailure = retry, .isBackground = true});
}
