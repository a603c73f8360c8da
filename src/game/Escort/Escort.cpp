#include "game/Escort/Escort.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Element.h"
#include "engine/Random.h"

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

std::vector<Cart> cartsFrom(const Value& reply) {
    std::vector<Cart> carts;
    const auto add = [&](const Value& one) {
        if (one.has("dartkey")) carts.emplace_back(one);
    };
    if (reply.isList())
        for (const Value& one : reply) add(one);
    else
        for (const auto& [key, one] : reply.entries()) add(one);
    return carts;
}

std::string cartName(int quality) {
    static constexpr const char* names[] = {"@lvsebc", "@lansebc", "@zisebc", "@jinsebc"};
    return tr(names[std::clamp(quality, 1, 4) - 1]);
}

Color cartColor(int quality, Ground ground) {
    return qualityColor(quality + 1, ground);
}

int escortRule(EscortRule rule) {
    return table("data_config_yabiao_config_yabiao").find(int(rule))["value"].toInt();
}

int Escorts::laneOf(const Cart& cart) {
    Lane& lane = lanes_[cart.owner.toString()];
    lane.arrives = cart.arrives;
    if (lane.number) return lane.number;
    std::vector<int> free;
    const double near = escortRule(EscortRule::Span) * 60.0;
    for (int number = 1; number <= lanes; ++number) {
        const auto taken = [&](const auto& other) {
            return other.second.number == number && std::abs(other.second.arrives.left() - cart.arrives.left()) < near;
        };
        if (std::ranges::none_of(lanes_, taken)) free.push_back(number);
    }
    if (free.empty()) return lane.number = theRandom().between(1, lanes);
    return lane.number = free[std::size_t(theRandom().between(0, int(free.size()) - 1))];
}
