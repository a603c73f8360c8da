/*
 * Keeps the player's stats current: refetch marks them as outdated, and refetchIfOutdated sends
 * one request for them. A reply or a failed attempt can reset lastRequestNumber_ to 0, which lets
 * the next call send again.
 */
#include "net/PlayerStatsRefetch.h"

#include "data/Player.h"
#include "net/requests/Account.h"

namespace {
constexpr double retrySeconds = 10;
}

void PlayerStatsRefetch::refetch(std::function<void(const RequestError&)> onFirstFailure) {
    player().markStatsOutdated();
    refetchIfOutdated(std::move(onFirstFailure));
}

void PlayerStatsRefetch::refetchIfOutdated(std::function<void(const RequestError&)> onFirstFailure) {
    // The last check stops a second request while the numbered one may still bring recent values.
    // A change after that number makes its reply outdated too, and a new request goes out.
    if (player().id().empty() || !player().hasOutdatedStats() || !player().isStatsReplyOutdated(lastRequestNumber_))
        return;
    lastRequestNumber_ = requestCounter().takeNextNumber();
    retryTimer_.stop();
    const auto load = [this](const Json& reply) {
        player().loadPlayerInfo(reply);
        // Something has changed since this request was sent. The sender calls this function again after each reply.
        if (player().hasOutdatedStats()) lastRequestNumber_ = 0;
    };
    const auto retry = [this, onFirstFailure = std::move(onFirstFailure)](const RequestError& error) {
        if (onFirstFailure) onFirstFailure(error);
        retryTimer_ = scope_.runAfter(retrySeconds,
                                      [this] {
                                          // Without this reset, the failed request would still
                                          // count as under way and block the retry.
                                          lastRequestNumber_ = 0;
                                          refetchIfOutdated();
                                      },
                                      {.usesRealTime = true});
    };
    send(scope_, request::playerInfo, {}, {.updateModels = load, .onFailure = retry, .isBackground = true});
}
