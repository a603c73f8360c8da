#include "standin/Account.h"
#include "standin/Design.h"

// Single things that are offered where somebody lacks them, and bought for gold.
namespace {

struct Offer {
    int id, price;
    const char* fills = nullptr;  // what one of it adds to, if it is used at once
};
constexpr Offer offers[] = {{4007, 20, "physVal"}, {4008, 20, "resisVal"}};

const Offer& offerOf(const Value& id) {
    for (const Offer& offer : offers)
        if (offer.id == id.toInt()) return offer;
    throw Refused{-2, "that is not for sale"};
}

Value offer(Account& account, const Value& asked, const Value&) {
    const auto& [id, price, fills] = offerOf(asked["id"]);
    return Value::object(
        {{"0", ""},
         {"1", Value::object({{"gold", account["gold"]}, {"cnt", 10}, {"coin", price}, {"id", id}, {"coinType", 1}})},
         {"2", account.count(id)}});
}

Value buy(Account& account, const Value& asked, const Value&) {
    const auto& [id, price, fills] = offerOf(asked["id"]);
    const long long number = std::max(asked["n"].toLong(1), 1ll);
    account.spend("gold", price * number);
    if (asked["auto"].toInt() == 1 && fills)
        account[fills] = account[fills].toLong() + design("data_item_item").find(id)["para2"].toLong() * number;
    else
        account.give(Value::object({{"t", ITEM_TYPE::daoju}, {"id", id}, {"n", number}}));
    return Value::object({{"0", ""}, {"2", account["gold"]}, {"3", account["silver"]}});
}

}  // namespace

const Answers modules::Shop = {{"shop.oList", offer}, {"shop.buy", buy}};
