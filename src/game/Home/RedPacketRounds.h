#pragma once
#include <optional>

#include "data/ServerClock.h"
#include "engine/Context.h"

// The state of the red packet activity. Packets come in rounds and can be claimed only for a short time.
class RedPacketRounds {
public:
    void setActivityRunning(bool isRunning) { isActivityRunning_ = isRunning; }
    bool isActivityRunning() const { return isActivityRunning_; }
    void load(const Json& reply);

    // Returns whether there is a packet now or will be one.
    bool hasCurrentOrNextPacket() const;
    bool isClaimable() const { return claimableSecondsOrCode_ > 0; }
    // Returns when the packet opens or closes, if that is known.
    std::optional<TimePoint> nextChangeAt() const;
    // Returns 0 unless the packet was claimed or missed.
    int claimedOrMissedErrorCode() const;

private:
    bool isActivityRunning_ = false;
    // Both count from the last reply. Negative values are codes.
    int waitSecondsOrCode_ = 0, claimableSecondsOrCode_ = 0;
    TimePoint opensAt_, closesAt_;
};

inline RedPacketRounds& redPacketRounds() {
    return context().model<RedPacketRounds>();
}
