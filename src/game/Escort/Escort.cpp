/*
 * Turns server records into carts, reads the escort tables and hands out the lanes of the road.
 * Rewards and bonus hours are calculated afresh from the tables on each call. Only the lane
 * reservations last: they are kept by owner, so a cart that is read again from a later reply finds
 * its old lane.
 */
#include "game/Escort/Escort.h"

#include <array>
#include <limits>

#include "data/OptionalColumnsRegistrar.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Palette.h"
#include "engine/Random.h"

namespace {
const OptionalColumnsRegistrar optionalColumns{"data_config_yabiao_config_yabiao", {"value"}};
// Other carts get whole numbers, so comparing with exactly this value is enough to recognise the
// player's own lane.
constexpr float middleLane = 2.5f;
}  // namespace

// A missing quality counts as Green, and a value outside 1 to 4 is clamped. The arrival time comes
// as seconds from now.
Cart::Cart(const Json& record)
    : tier(std::clamp(record["quality"].toInt(Green), int(Green), int(Gold))),
      ownerLevel(record["lv"].toInt(1)),
      ownerName(record["name"].toString()),
      ownerId(record["roleId"]),
      cartKey(record["dartkey"]),
      arrivesAt(TimePoint::in(record["arriveTime"])) {}

bool Cart::isOwn() const {
    // Compared as text, because the id may be a number or a string in the Json.
    return ownerId.toString() == player().id();
}

List<Cart> cartsFrom(const Json& reply) {
    List<Cart> carts;
    for (const auto& [key, record] : reply.entries())
        if (record.has("dartkey")) carts.emplace_back(record);
    return carts;
}

std::string cartName(int tier) {
    static constexpr const char* names[] = {"@lvsebc", "@lansebc", "@zisebc", "@jinsebc"};
    return tr(names[std::clamp(tier, 1, 4) - 1]);
}

AdaptiveColor cartColor(int tier) {
    return qualityColor(tier + 1);
}

int escortSetting(EscortSetting setting) {
    // Suits only rows with a single number. The rows of bonus hours hold lists and are read
    // directly in nextBonusChangeAt.
    return table("data_config_yabiao_config_yabiao").find(int(setting))["value"].toInt();
}

List<ItemStack> escortRewards(int tier, bool hasBonus) {
    const Json row = table("data_yabiao_jiangli_yabiao_jiangli").find(tier);
    const double share = hasBonus ? escortSetting(EscortSetting::BonusFactorPercent) / 100.0 : 1;
    List<ItemStack> rewards;
    for (int i = 0; i < int(row["rewardIds"].listSize()); ++i) {
        // Both steps drop fractions. With fix 100, ratio 2.5 and level 31 the amount is 100 + 77 =
        // 177; a bonus factor of 150 percent makes it 265.
        const long long amount = row["fix"][i].toLong() + (long long)(row["ratio"][i].toDouble() * player().level());
        rewards.push_back({Item::fromItemTable(row["rewardIds"][i].toInt()), (long long)(double(amount) * share)});
    }
    return rewards;
}

TimePoint nextBonusChangeAt() {
    constexpr double hour = 3600, day = 24 * hour;
    const std::tm now = serverClock().timeInPhoneZone();
    double nextSeconds = day;
    for (const EscortSetting setting : {EscortSetting::NoonBonusHours, EscortSetting::EveningBonusHours}) {
        const Json hours = table("data_config_yabiao_config_yabiao").find(int(setting))["value"];
        // Each row holds start hour, start minute, end hour and end minute, so 0 and 2 are where
        // the two times begin.
        for (const int i : {0, 2}) {
            const double secondsLeft =
                (hours[i].toInt() - now.tm_hour) * hour + (hours[i + 1].toInt() - now.tm_min) * 60 - now.tm_sec;
            // A time that is past or exactly now counts for tomorrow, so the result is never zero.
            // At 12:30, 12:00 is -1800 + 86400 = 84600 seconds away and 14:00 is 5400, so 5400
            // wins.
            nextSeconds = std::min(nextSeconds, secondsLeft > 0 ? secondsLeft : secondsLeft + day);
        }
    }
    return TimePoint::in(nextSeconds);
}

float EscortRoadState::assignLaneNumber(const Cart& cart) {
    std::erase_if(laneReservationsByOwner_, [](const auto& one) { return one.second.freeAt.hasPassed(); });
    LaneReservation& reservation = laneReservationsByOwner_[cart.ownerId.toString()];
    // The same cart keeps its lane, while a new key resets the lane to 0, which means that none is
    // assigned yet.
    if (reservation.cartKey != cart.cartKey.toString()) reservation = {};
    reservation.freeAt = cart.arrivesAt;
    reservation.cartKey = cart.cartKey.toString();
    if (reservation.laneNumber > 0) return reservation.laneNumber;
    if (cart.isOwn()) return reservation.laneNumber = middleLane;
    std::array<double, 4> gapSeconds;
    gapSeconds.fill(std::numeric_limits<double>::max());
    // Finds for each lane the smallest difference in arrival time. A cart in lane 2 counts for
    // lane 2 only, the player's own in 2.5 for lanes 2 and 3. If the nearest carts differ by 200,
    // 100 and 100 seconds in lanes 1 to 3 and lane 4 is empty, lane 4 keeps the maximum and wins.
    // Ties are drawn at random.
    for (std::size_t i = 0; i < gapSeconds.size(); ++i)
        for (const auto& [owner, other] : laneReservationsByOwner_)
            if (other.laneNumber > 0 && std::abs(other.laneNumber - float(i + 1)) < 1)
                gapSeconds[i] =
                    std::min(gapSeconds[i], std::abs(other.freeAt.secondsFromNow() - cart.arrivesAt.secondsFromNow()));
    List<float> widestLanes;
    for (std::size_t i = 0; i < gapSeconds.size(); ++i)
        if (gapSeconds[i] == std::ranges::max(gapSeconds)) widestLanes.push_back(float(i + 1));
    return reservation.laneNumber = widestLanes[std::size_t(theRandom().between(0, int(widestLanes.size()) - 1))];
}

void EscortRoadState::freeLanesOfOtherPlayers() {
    std::erase_if(laneReservationsByOwner_, [](const auto& one) { return one.second.laneNumber != middleLane; });
}
