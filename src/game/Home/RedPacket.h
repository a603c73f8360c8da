#pragma once
#include <optional>

#include "data/GameTime.h"
#include "engine/Context.h"

// While their activity runs, red packets are handed out in rounds: the player waits for the next one, and has to be
// quick then.
class RedPacket {
public:
    void setRunning(bool runs) { runs_ = runs; }
    bool running() const { return runs_; }
    void load(const Value& round);

    bool shown() const;  // there will be another one, or there is one now
    bool open() const { return left_ > 0; }
    std::optional<Moment> changesAt() const;  // if anything is known to come
    int refusal() const;                      // the error that tells why it cannot be taken; 0: it can

private:
    bool runs_ = false;
    int wait_ = 0, left_ = 0;  // seconds from when it was told; below 0 these are codes
    Moment waits_, ends_;
};

inline RedPacket& redPacket() {
    return context().model<RedPacket>();
}
