#include "game/Home/RedPacket.h"

#include "data/Player.h"

namespace {
constexpr int noneLeft = -2;            // in place of the time to wait
constexpr int taken = -1, missed = -2;  // in place of the time that is left
constexpr int takenError = 2112, missedError = 2113;
}  // namespace

void RedPacket::load(const Value& round) {
    wait_ = round["endTime"].toInt();
    left_ = round["residueRewardTime"].toInt();
    waits_ = Moment::in(wait_);
    ends_ = Moment::in(left_);
}

bool RedPacket::shown() const {
    return runs_ && player().feature("redbag") && wait_ != noneLeft;
}

std::optional<Moment> RedPacket::changesAt() const {
    if (open()) return ends_;
    return wait_ > 0 ? std::optional(waits_) : std::nullopt;
}

int RedPacket::refusal() const {
    return left_ == taken ? takenError : left_ == missed ? missedError : 0;
}
