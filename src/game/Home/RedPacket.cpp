#include "game/Home/RedPacket.h"

#include "data/GameTime.h"
#include "data/Player.h"

namespace {
constexpr int noneLeft = -2;            // in place of the time to wait
constexpr int taken = -1, missed = -2;  // in place of the time that is left
constexpr int takenError = 2112, missedError = 2113;
}  // namespace

void RedPacket::load(const Value& round) {
    wait_ = round["endTime"].toInt();
    left_ = round["residueRewardTime"].toInt();
    told_ = gameTime().now();
}

bool RedPacket::shown() const {
    return runs_ && player().feature("redbag") && wait_ != noneLeft;
}

double RedPacket::changesAt() const {
    const int seconds = open() ? left_ : wait_;
    return seconds > 0 ? told_ + seconds : 0;
}

int RedPacket::refusal() const {
    return left_ == taken ? takenError : left_ == missed ? missedError : 0;
}
