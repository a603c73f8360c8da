#include "game/Escort/Escort.h"

#include <array>
#include <limits>

#include "data/Player.h"
#include "data/SomeRows.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Element.h"
#include "engine/Random.h"

namespace {
const SomeRows someRules{"data_config_yabiao_config_yabiao", {"value"}};
constexpr float middle = 2.5f;
}  // namespace

Cart::Cart(const Value& told)
    : quality(std::clamp(told["quality"].toInt(Green), int(Green), int(Gold))),
      level(told["lv"].toInt(1)),
      name(told["name"].toString()),
      owner(told["roleId"]),
      key(told["dartkey"]),
      arrives(Moment::in(told["arriveTime"])) {}

bool Cart::own() const {
    return owner.toString() == player().id();
}

List<Cart> cartsFrom(const Value& reply) {
    List<Cart> carts;
    for (const auto& [key, one] : reply.entries())
        if (one.has("dartkey")) carts.emplace_back(one);
    return carts;
}

std::string cartName(int quality) {
    static constexpr const char* names[] = {"@lvsebc", "@lansebc", "@zisebc", "@jinsebc"};
    return tr(names[std::clamp(quality, 1, 4) - 1]);
}

Ink cartColor(int quality) {
    return qualityColor(quality + 1);
}

int escortRule(EscortRule rule) {
    return table("data_config_yabiao_config_yabiao").find(int(rule))["value"].toInt();
}

List<Reward> payFor(int quality, bool more) {
    const Value row = table("data_yabiao_jiangli_yabiao_jiangli").find(quality);
    const double share = more ? escortRule(EscortRule::Bonus) / 100.0 : 1;
    List<Reward> pay;
    for (int i = 0; i < int(row["rewardIds"].size()); ++i) {
        const long long amount = row["fix"][i].toLong() + (long long)(row["ratio"][i].toDouble() * player().level());
        pay.push_back({Thing::item(row["rewardIds"][i].toInt()), (long long)(double(amount) * share)});
    }
    return pay;
}

Moment payChanges() {
    constexpr double hour = 3600, day = 24 * hour;
    const std::tm now = gameTime().local();
    double next = day;
    for (const EscortRule rule : {EscortRule::Noon, EscortRule::Evening}) {
        const Value hours = table("data_config_yabiao_config_yabiao").find(int(rule))["value"];
        for (const int i : {0, 2}) {
            const double left =
                (hours[i].toInt() - now.tm_hour) * hour + (hours[i + 1].toInt() - now.tm_min) * 60 - now.tm_sec;
            next = std::min(next, left > 0 ? left : left + day);
        }
    }
    return Moment::in(next);
}

float Escorts::laneOf(const Cart& cart) {
    std::erase_if(lanes_, [](const auto& one) { return one.second.arrives.over(); });
    Lane& lane = lanes_[cart.owner.toString()];
    if (lane.key != cart.key.toString()) lane = {};
    lane.arrives = cart.arrives;
    lane.key = cart.key.toString();
    if (lane.number > 0) return lane.number;
    if (cart.own()) return lane.number = middle;
    std::array<double, 4> room;
    room.fill(std::numeric_limits<double>::max());
    for (std::size_t i = 0; i < room.size(); ++i)
        for (const auto& [owner, other] : lanes_)
            if (other.number > 0 && std::abs(other.number - float(i + 1)) < 1)
                room[i] = std::min(room[i], std::abs(other.arrives.left() - cart.arrives.left()));
    List<float> best;
    for (std::size_t i = 0; i < room.size(); ++i)
        if (room[i] == std::ranges::max(room)) best.push_back(float(i + 1));
    return lane.number = best[std::size_t(theRandom().between(0, int(best.size()) - 1))];
}

void Escorts::forgetOthers() {
    std::erase_if(lanes_, [](const auto& one) { return one.second.number != middle; });
}
