#pragma once
#include <optional>

#include "data/GameTime.h"
#include "engine/Context.h"

// While their activity runs, red packets are handed out in rounds: the player waits for the next one, and has to be
// quick then.
class RedPacketRounds {
public:
    void setRunning(bool isRunning) { isRunning_ = isRunning; }
    bool isRunning() const { return isRunning_; }
    void load(const Json& reply);

    bool isVisible() const;  // there will be another one, or there is one now
    bool isClaimable() const { return claimableSeconds_ > 0; }
    std::optional<TimePoint> nextChangeAt() const;  // if anything is known to come
    int claimErrorCode() const;                     // the error that tells why it cannot be taken; 0: it can

private:
    bool isRunning_ = false;
    int waitSeconds_ = 0, claimableSeconds_ = 0;  // seconds from when it was told; below 0 these are codes
    TimePoint opensAt_, closesAt_;
};

inline RedPacketRounds& redPacketRounds() {
    return context().model<RedPacketRounds>();
}
