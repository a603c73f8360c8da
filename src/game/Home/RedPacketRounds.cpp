/*
 * Turns the two numbers of a server reply into the state of the current red packet round, from
 * which the other methods answer.
 */
#include "game/Home/RedPacketRounds.h"

#include "data/Player.h"

namespace {
// The server sends these codes in place of seconds: the first for `waitSecondsOrCode_`, the others for
// `claimableSecondsOrCode_`.
constexpr int noneLeftCode = -2;
constexpr int claimedCode = -1, missedCode = -2;
constexpr int claimedError = 2112, missedError = 2113;
}  // namespace

// The raw numbers stay beside the time points because the codes are read from them. A time point
// made from a code is not used, as nextChangeAt() asks for a number above 0.
void RedPacketRounds::load(const Json& reply) {
    waitSecondsOrCode_ = reply["endTime"].toInt();
    claimableSecondsOrCode_ = reply["residueRewardTime"].toInt();
    opensAt_ = TimePoint::in(waitSecondsOrCode_);
    closesAt_ = TimePoint::in(claimableSecondsOrCode_);
}

bool RedPacketRounds::hasCurrentOrNextPacket() const {
    return isActivityRunning_ && player().serverSwitchOrDefault("redbag") && waitSecondsOrCode_ != noneLeftCode;
}

std::optional<TimePoint> RedPacketRounds::nextChangeAt() const {
    // An open packet goes first: here its closing is the next change.
    if (isClaimable()) return closesAt_;
    return waitSecondsOrCode_ > 0 ? std::optional(opensAt_) : std::nullopt;
}

int RedPacketRounds::claimedOrMissedErrorCode() const {
    return claimableSecondsOrCode_ == claimedCode  ? claimedError
           : claimableSecondsOrCode_ == missedCode ? missedError
                                                   : 0;
}
