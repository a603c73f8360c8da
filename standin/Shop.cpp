#include "data/Price.h"
#include "standin/Account.h"
#include "standin/Design.h"
#include "standin/Opens.h"
#include "standin/Payments.h"

// What is sold for gold: single things, many of which get dearer during a day, and packs for those who have recharged.
namespace {

constexpr int gold = 1, notForSale = 0, soldOut = 3700002, tooDear = 0;

struct Offer {
    int item;
    long long price, rise = 0;
    int rises = 0;
    int limit = 20;                  // a day; less than 0: as often as he likes
    const char* allows = nullptr;    // or as his VIP level does
    std::optional<Name> fills = {};  // what one of it adds to, if it is used at once
};
constexpr Offer offers[] = {
    {.item = 4007, .price = 20, .rise = 10, .rises = 8, .allows = "stamina", .fills = Name("physVal")},
    {.item = 4008, .price = 20, .rise = 10, .rises = 8, .allows = "energy", .fills = Name("resisVal")},
    {.item = 4016, .price = 100, .rise = 50, .rises = 4, .allows = "stages"},
    {.item = 4901, .price = 10},
    {.item = 4001, .price = 50},
    {.item = 4002, .price = 40, .allows = "goldChests"},
    {.item = 4003, .price = 40},
    {.item = 4004, .price = 20, .allows = "silverChests"},
    {.item = 4006, .price = 20},
    {.item = 4029, .price = 200, .limit = -1},
    {.item = 9501, .price = 500, .rise = 100, .rises = 5, .limit = 5},
    {.item = 5844, .price = 40},
    {.item = 5845, .price = 40},
    {.item = 4077, .price = 8},
    {.item = 4076, .price = 8},
    {.item = 4078, .price = 20},
    {.item = 4079, .price = 20},
    {.item = 5849, .price = 60, .rise = 10, .rises = 5, .limit = 10},
    {.item = 60, .price = 8, .allows = "petFood"},
    {.item = 4442, .price = 8},
    {.item = 4088, .price = 8},
    {.item = 4091, .price = 20},
    {.item = 4092, .price = 20},
    {.item = 4093, .price = 60, .rise = 10, .rises = 5, .limit = 10},
    {.item = 58, .price = 100, .limit = 5},
    {.item = 57, .price = 40, .rise = 10, .rises = 5, .limit = 10},
    {.item = 3613, .price = 100, .rise = 20, .rises = 5, .limit = 10},
    {.item = 3612, .price = 20}};

const Offer& offerOf(const Value& id) {
    for (const Offer& offer : offers)
        if (offer.item == id.toInt()) return offer;
    throw Refused{notForSale, "商店不出售此物"};
}

// How often he has bought it today, in one of the shops.
long long boughtToday(Account& account, const std::string& what) {
    return account.today("shopping")[what].toLong();
}

void count(Account& account, const std::string& what, long long number) {
    Account::Kept bought = account.today("shopping");
    bought = bought.with({{what, bought[what].toLong() + number}});
}

long long limitOf(Account& account, const Offer& offer) {
    return offer.allows ? allowed(account, offer.allows) : offer.limit;
}

// Less than 0: as often as he likes.
long long leftOf(Account& account, const Offer& offer) {
    const long long limit = limitOf(account, offer);
    return limit < 0 ? limit : std::max(0ll, limit - boughtToday(account, std::to_string(offer.item)));
}

long long priceOf(Account& account, const Offer& offer, int number) {
    const Price price{.first = offer.price,
                      .rise = offer.rise,
                      .rises = offer.rises,
                      .bought = int(boughtToday(account, std::to_string(offer.item)))};
    return price.of(number);
}

Value single(Account& account, const Value& asked) {
    const Offer& offer = offerOf(asked["id"]);
    return Value::object({{"0", ""},
                          {"1", Value::object({{"gold", account["gold"]},
                                               {"cnt", leftOf(account, offer)},
                                               {"coin", priceOf(account, offer, 1)},
                                               {"id", offer.item},
                                               {"coinType", gold}})},
                          {"2", account.count(offer.item)}});
}

Value list(Account& account) {
    std::vector<Value> goods, states;
    for (const Offer& offer : offers) {
        goods.push_back(Value::object({{"id", offer.item},
                                       {"itemId", offer.item},
                                       {"price", offer.price},
                                       {"addPrice", offer.rise},
                                       {"maxN", offer.rises},
                                       {"coinType", gold}}));
        const auto kind = ITEM_TYPE(design("data_item_item").find(offer.item)["type"].toInt());
        states.push_back(Value::object({{"max", limitOf(account, offer)},
                                        {"cnt", leftOf(account, offer)},
                                        {"hadBuy", boughtToday(account, std::to_string(offer.item))},
                                        {"hadCnt", account.count(kind, offer.item)}}));
    }
    return Value::object({{"0", ""}, {"1", goods}, {"2", states}});
}

Value buy(Account& account, const Value& asked) {
    const Offer& offer = offerOf(asked["id"]);
    const int number = asked["n"].toInt();
    const long long left = leftOf(account, offer);
    if (number < 1 || (left >= 0 && number > left)) throw Refused{soldOut};
    const long long price = priceOf(account, offer, number);
    if (asked["coin"].toLong() < price) throw Refused{tooDear, "价格已变动，请重新选择"};
    account.spend("gold", price);
    count(account, std::to_string(offer.item), number);
    const Value item = design("data_item_item").find(offer.item);
    if (asked["auto"].toInt() == 1 && offer.fills)
        account[*offer.fills] = account[*offer.fills].toLong() + item["para2"].toLong() * number;
    else
        account.give(prize(item["type"], offer.item, number));
    return Value::object({{"0", ""},
                          {"1", Value::object({{"hadBuy", boughtToday(account, std::to_string(offer.item))}})},
                          {"2", account["gold"]},
                          {"3", account["silver"]}});
}

// The high shop opens its packs one after the other.
struct Pack {
    int shop, item, number;
    long long price;
    int limit;        // a day
    long long needs;  // yuan that were recharged in all
};
constexpr Pack packs[] = {{1, 4011, 50, 400, 5, 30},     {2, 4088, 50, 400, 5, 60},    {3, 60, 50, 400, 5, 100},
                          {4, 4442, 50, 400, 5, 200},    {5, 4079, 20, 400, 5, 300},   {6, 4078, 20, 400, 5, 300},
                          {7, 4093, 10, 600, 3, 500},    {8, 5849, 10, 600, 3, 1000},  {9, 9501, 5, 2500, 2, 2000},
                          {10, 3613, 20, 2000, 2, 3000}, {11, 4015, 1, 13888, 1, 5000}};

std::string nameOf(const Pack& pack) {
    return fmt::format("pack{}", pack.shop);
}

Value mall(Account& account) {
    const long long charge = rechargedInAll(account);
    std::vector<Value> goods;
    for (const Pack& pack : packs) {
        const long long left = pack.limit - boughtToday(account, nameOf(pack));
        goods.push_back(Value::object({{"id", pack.shop},
                                       {"shopId", pack.shop},
                                       {"rewardIds", Value::array({pack.item})},
                                       {"rewardNums", Value::array({pack.number})},
                                       {"price", pack.price},
                                       {"num", left},
                                       {"coinType", gold},
                                       {"description", fmt::format("累计充值{}元", pack.needs)},
                                       {"status", charge < pack.needs ? 0
                                                  : left > 0          ? 1
                                                                      : 2}}));
    }
    return Value::object({{"charge", charge}, {"list", goods}});
}

Value buyInMall(Account& account, const Value& asked) {
    const auto pack = std::ranges::find(packs, asked["shopType"].toInt(), &Pack::shop);
    const int number = asked["n"].toInt();
    if (pack == std::end(packs) || pack->item != asked["id"].toInt()) throw Refused{notForSale, "商店不出售此物"};
    if (rechargedInAll(account) < pack->needs) throw Refused{notForSale, "累计充值不足"};
    if (number < 1 || number > pack->limit - boughtToday(account, nameOf(*pack))) throw Refused{soldOut};
    account.spend("gold", number * pack->price);
    count(account, nameOf(*pack), number);
    account.give(
        prize(design("data_item_item").find(pack->item)["type"], pack->item, (long long)number * pack->number));
    return Value::object({{"0", ""}});
}

}  // namespace

const Keeps shopKeeps = {"shopping"};
const Answers shopAnswers = {
    {"shop.oList", single}, {"shop.list", list}, {"shop.buy", buy}, {"mall.info", mall}, {"mall.buy", buyInMall}};
