#include "game/Shop/ItemShop.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "net/requests/Shop.h"

namespace {

// In this order; the servers sell more, which has places of its own.
constexpr int shown[] = {4015, 4007, 4008, 4016, 4901, 4001, 4002, 4003, 4004, 4006, 4029, 9501, 5844, 5845, 4077,
                         4076, 4078, 4079, 5849, 60,   4442, 4088, 4091, 4092, 4093, 58,   57,   3613, 3612};

// Nobody asks how many he has of what is used up as he gets it.
bool isUsedAtOnce(const Value& item) {
    return item["type"].toInt() == int(ITEM_TYPE::daoju) && item["effecttype"].toInt(-1) == 0 &&
           item["auto"].toInt() == 1;
}

Article wareOf(const Value& offer, const Value& state) {
    const Thing thing = Thing::item(offer["itemId"].toInt());
    return {.id = offer["id"].toInt(),
            .thing = {thing},
            .price = {.first = offer["price"].toLong(),
                      .rise = offer["addPrice"].toLong(),
                      .rises = offer["maxN"].toInt(),
                      .bought = state["hadBuy"].toInt(),
                      .unjudged = true},
            .held = isUsedAtOnce(thing.row()) ? -1 : state["hadCnt"].toLong(),
            .left = state["max"].toInt() < 0 ? Article::endless : state["cnt"].toInt(),
            .period = Article::Day,
            .told = offer};
}

List<Article> wares(const Value& reply) {
    List<Article> all;
    for (const int item : shown)
        for (std::size_t i = 0; i < std::min(reply["1"].size(), reply["2"].size()); ++i)
            if (reply["1"][i]["itemId"].toInt() == item) {
                all.push_back(wareOf(reply["1"][i], reply["2"][i]));
                break;
            }
    return all;
}

Question buy(const Article& ware, int count) {
    return {request::buy,
            {{"id", std::to_string(ware.id)},
             {"n", std::to_string(count)},
             {"coinType", ware.told["coinType"].toString()},
             {"coin", std::to_string(ware.price.of(count))}}};
}

Shop::Bought bought(const Value& reply, Article& ware) {
    ware.price.bought = reply["1"]["hadBuy"].toInt(ware.price.bought);
    return {};
}

}  // namespace

Shop itemShop() {
    return {.list = {request::shopList},
            .wares = wares,
            .buy = buy,
            .bought = bought,
            .buys = true,
            .soldOut = tr("@goumaidsx")};
}
