/*
 * Keeps the player's figures current by requesting them when they are marked as outdated, and
 * repeats a failed question after ten seconds if they still are.
 */
#include "net/Standing.h"

#include "data/Player.h"
#include "net/requests/Account.h"

namespace {
constexpr double patience = 10;  // after a question that failed as well
}

void Standing::ask(std::function<void(const Refusal&)> failed) {
    player().outdate();
    renew(std::move(failed));
}

void Standing::renew(std::function<void(const Refusal&)> failed) {
    if (player().id().empty() || !player().outdated() || !player().outdated(asked_)) return;
    asked_ = questions().next();
    again_.stop();
    const auto keep = [this](const Value& reply) {
        player().loadInfo(reply);
        if (player().outdated()) asked_ = 0;  // it came too late: the sender asks again
    };
    // `failed` hears of the first failure only, since the repeat calls `renew` without it.
    const auto retry = [this, failed = std::move(failed)](const Refusal& refusal) {
        if (failed) failed(refusal);
        again_ = asking_.after(patience,
                               [this] {
                                   // With the old number, `renew` could take the failed question
                                   // for one still under way.
                                   asked_ = 0;
                                   renew();
                               },
                               {.real = true});
    };
    send(asking_, request::playerInfo, {}, {.keep = keep, .failed = retry, .quiet = true});
}
