#include "game/Home/RedPacketRounds.h"

#include "data/Player.h"

namespace {
constexpr int noneLeft = -2;            // in place of the time to wait
constexpr int taken = -1, missed = -2;  // in place of the time that is left
constexpr int takenError = 2112, missedError = 2113;
}  // namespace

void RedPacketRounds::load(const Json& reply) {
    waitSeconds_ = reply["endTime"].toInt();
    claimableSeconds_ = reply["residueRewardTime"].toInt();
    opensAt_ = TimePoint::in(waitSeconds_);
    closesAt_ = TimePoint::in(claimableSeconds_);
}

bool RedPacketRounds::isVisible() const {
    return isRunning_ && player().serverSwitch("redbag") && waitSeconds_ != noneLeft;
}

std::optional<TimePoint> RedPacketRounds::nextChangeAt() const {
    if (isClaimable()) return closesAt_;
    return waitSeconds_ > 0 ? std::optional(opensAt_) : std::nullopt;
}

int RedPacketRounds::claimErrorCode() const {
    return claimableSeconds_ == taken ? takenError : claimableSeconds_ == missed ? missedError : 0;
}
