#include "game/Escort/Escort.h"

#include <array>
#include <limits>

#include "data/OptionalColumns.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/LayoutElement.h"
#include "engine/Random.h"

namespace {
const OptionalColumns someRules{"data_config_yabiao_config_yabiao", {"value"}};
constexpr float middle = 2.5f;
}  // namespace

Cart::Cart(const Json& told)
    : quality(std::clamp(told["quality"].toInt(Green), int(Green), int(Gold))),
      level(told["lv"].toInt(1)),
      ownerName(told["name"].toString()),
      ownerId(told["roleId"]),
      cartKey(told["dartkey"]),
      arrivesAt(TimePoint::in(told["arriveTime"])) {}

bool Cart::isOwn() const {
    return ownerId.toString() == player().id();
}

List<Cart> cartsFrom(const Json& reply) {
    List<Cart> carts;
    for (const auto& [key, one] : reply.entries())
        if (one.has("dartkey")) carts.emplace_back(one);
    return carts;
}

std::string cartName(int quality) {
    static constexpr const char* names[] = {"@lvsebc", "@lansebc", "@zisebc", "@jinsebc"};
    return tr(names[std::clamp(quality, 1, 4) - 1]);
}

AdaptiveColor cartColor(int quality) {
    return qualityColor(quality + 1);
}

int escortSetting(EscortSetting rule) {
    return table("data_config_yabiao_config_yabiao").find(int(rule))["value"].toInt();
}

List<ItemStack> escortRewards(int quality, bool hasBonus) {
    const Json row = table("data_yabiao_jiangli_yabiao_jiangli").find(quality);
    const double share = hasBonus ? escortSetting(EscortSetting::Bonus) / 100.0 : 1;
    List<ItemStack> pay;
    for (int i = 0; i < int(row["rewardIds"].size()); ++i) {
        const long long amount = row["fix"][i].toLong() + (long long)(row["ratio"][i].toDouble() * player().level());
        pay.push_back({Item::byId(row["rewardIds"][i].toInt()), (long long)(double(amount) * share)});
    }
    return pay;
}

TimePoint nextBonusChange() {
    constexpr double hour = 3600, day = 24 * hour;
    const std::tm now = gameTime().localTime();
    double next = day;
    for (const EscortSetting rule : {EscortSetting::Noon, EscortSetting::Evening}) {
        const Json hours = table("data_config_yabiao_config_yabiao").find(int(rule))["value"];
        for (const int i : {0, 2}) {
            const double left =
                (hours[i].toInt() - now.tm_hour) * hour + (hours[i + 1].toInt() - now.tm_min) * 60 - now.tm_sec;
            next = std::min(next, left > 0 ? left : left + day);
        }
    }
    return TimePoint::in(next);
}

float EscortRoad::laneOf(const Cart& cart) {
    std::erase_if(lanesByOwner_, [](const auto& one) { return one.second.freeAt.hasPassed(); });
    Lane& lane = lanesByOwner_[cart.ownerId.toString()];
    if (lane.cartKey != cart.cartKey.toString()) lane = {};
    lane.freeAt = cart.arrivesAt;
    lane.cartKey = cart.cartKey.toString();
    if (lane.number > 0) return lane.number;
    if (cart.isOwn()) return lane.number = middle;
    std::array<double, 4> room;
    room.fill(std::numeric_limits<double>::max());
    for (std::size_t i = 0; i < room.size(); ++i)
        for (const auto& [owner, other] : lanesByOwner_)
            if (other.number > 0 && std::abs(other.number - float(i + 1)) < 1)
                room[i] = std::min(room[i], std::abs(other.freeAt.secondsLeft() - cart.arrivesAt.secondsLeft()));
    List<float> best;
    for (std::size_t i = 0; i < room.size(); ++i)
        if (room[i] == std::ranges::max(room)) best.push_back(float(i + 1));
    return lane.number = best[std::size_t(theRandom().between(0, int(best.size()) - 1))];
}

void EscortRoad::removeOtherCarts() {
    std::erase_if(lanesByOwner_, [](const auto& one) { return one.second.number != middle; });
}
