#include "game/Home/RedPacketRounds.h"

#include "data/Player.h"

namespace {
// The server sends these codes in place of seconds: the first for `waitSeconds_`, the others for `claimableSeconds_`.
constexpr int noneLeftCode = -2;
constexpr int claimedCode = -1, missedCode = -2;
constexpr int claimedError = 2112, missedError = 2113;
}  // namespace

void RedPacketRounds::load(const Json& reply) {
    waitSeconds_ = reply["endTime"].toInt();
    claimableSeconds_ = reply["residueRewardTime"].toInt();
    opensAt_ = TimePoint::in(waitSeconds_);
    closesAt_ = TimePoint::in(claimableSeconds_);
}

bool RedPacketRounds::isVisible() const {
    return isRunning_ && player().serverSwitch("redbag") && waitSeconds_ != noneLeftCode;
}

std::optional<TimePoint> RedPacketRounds::nextChangeAt() const {
    if (isClaimable()) return closesAt_;
    return waitSeconds_ > 0 ? std::optional(opensAt_) : std::nullopt;
}

int RedPacketRounds::claimErrorCode() const {
    return claimableSeconds_ == claimedCode ? claimedError : claimableSeconds_ == missedCode ? missedError : 0;
}
