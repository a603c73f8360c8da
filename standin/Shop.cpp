#include "data/Price.h"
#include "standin/Account.h"
#include "standin/Design.h"
#include "standin/Opens.h"
#include "standin/Payments.h"
#include "standin/Welfare.h"

// What is sold for gold: single things, many of which get dearer during a day, and packs for those who have recharged.
namespace {

constexpr int gold = 1, notForSale = 0, soldOut = 3700002, tooDear = 0;

// Each dearer by `rise` than the one before, `rises` times a day. Below 0 the `limit` of a day is none, and where a row
// `allows` something, it is what his VIP level allows.
const Table& offers() {
    return design("data_goldshop");
}

Value offerOf(const Value& id) {
    const Value offer = offers().first([&](const Value& row) { return row["item"].toInt() == id.toInt(); });
    if (offer.isNull()) throw Refused{notForSale, "商店不出售此物"};
    return offer;
}

// How often he has bought it today, in one of the shops.
long long boughtToday(Account& account, const std::string& what) {
    return account.today("shopping")[what].toLong();
}

void count(Account& account, const std::string& what, long long number) {
    Account::Kept bought = account.today("shopping");
    bought = bought.with({{what, bought[what].toLong() + number}});
}

long long limitOf(Account& account, const Value& offer) {
    const std::string allows = offer["allows"].toString();
    return allows.empty() ? offer["limit"].toLong() : allowed(account, allows.c_str());
}

// Less than 0: as often as he likes.
long long leftOf(Account& account, const Value& offer) {
    const long long limit = limitOf(account, offer);
    return limit < 0 ? limit : std::max(0ll, limit - boughtToday(account, offer["item"].toString()));
}

long long priceOf(Account& account, const Value& offer, int number) {
    const Price price{.first = offer["price"].toLong(),
                      .rise = offer["rise"].toLong(),
                      .rises = offer["rises"].toInt(),
                      .bought = int(boughtToday(account, offer["item"].toString()))};
    return price.of(number);
}

Value single(Account& account, const Value& asked) {
    const Value offer = offerOf(asked["id"]);
    return Value::object({{"0", ""},
                          {"1", Value::object({{"gold", account["gold"]},
                                               {"cnt", leftOf(account, offer)},
                                               {"coin", priceOf(account, offer, 1)},
                                               {"id", offer["item"]},
                                               {"coinType", gold}})},
                          {"2", account.count(offer["item"].toInt())}});
}

Value list(Account& account) {
    std::vector<Value> goods, states;
    for (const Value& offer : offers().rows()) {
        goods.push_back(Value::object({{"id", offer["item"]},
                                       {"itemId", offer["item"]},
                                       {"price", offer["price"]},
                                       {"addPrice", offer["rise"]},
                                       {"maxN", offer["rises"]},
                                       {"coinType", gold}}));
        states.push_back(
            Value::object({{"max", limitOf(account, offer)},
                           {"cnt", leftOf(account, offer)},
                           {"hadBuy", boughtToday(account, offer["item"].toString())},
                           {"hadCnt", account.count(ITEM_TYPE(offer["type"].toInt()), offer["item"].toInt())}}));
    }
    return Value::object({{"0", ""}, {"1", goods}, {"2", states}});
}

Value buy(Account& account, const Value& asked) {
    const Value offer = offerOf(asked["id"]);
    const int number = asked["n"].toInt();
    const long long left = leftOf(account, offer);
    if (number < 1 || (left >= 0 && number > left)) throw Refused{soldOut};
    const long long price = priceOf(account, offer, number);
    if (asked["coin"].toLong() < price) throw Refused{tooDear, "价格已变动，请重新选择"};
    account.spend("gold", price);
    count(account, offer["item"].toString(), number);
    const Value use = design("data_uses").find(offer["item"]);
    if (asked["auto"].toInt() == 1 && !use.isNull())
        for (int i = 0; i < number; ++i) account.give(prizesIn(use, rewardColumns));
    else
        account.give(prizeIn(offer, number));
    return Value::object({{"0", ""},
                          {"1", Value::object({{"hadBuy", boughtToday(account, offer["item"].toString())}})},
                          {"2", account["gold"]},
                          {"3", account["silver"]}});
}

// The high shop opens its packs one after the other.
const Table& packs() {
    return design("data_packs");
}

std::string nameOf(const Value& pack) {
    return "pack" + pack["id"].toString();
}

Value mall(Account& account) {
    const long long charge = rechargedInAll(account);
    std::vector<Value> goods;
    for (const Value& pack : packs().rows()) {
        const long long left = pack["limit"].toLong() - boughtToday(account, nameOf(pack));
        goods.push_back(Value::object({{"id", pack["id"]},
                                       {"shopId", pack["id"]},
                                       {"rewardIds", Value::array({pack["item"]})},
                                       {"rewardNums", Value::array({pack["num"]})},
                                       {"price", pack["price"]},
                                       {"num", left},
                                       {"coinType", gold},
                                       {"description", fmt::format("累计充值{}元", pack["needs"].toLong())},
                                       {"status", charge < pack["needs"].toLong() ? 0
                                                  : left > 0                      ? 1
                                                                                  : 2}}));
    }
    return Value::object({{"charge", charge}, {"list", goods}});
}

Value buyInMall(Account& account, const Value& asked) {
    const Value pack = packs().find(asked["shopType"]);
    const int number = asked["n"].toInt();
    if (pack.isNull() || pack["item"].toInt() != asked["id"].toInt()) throw Refused{notForSale, "商店不出售此物"};
    if (rechargedInAll(account) < pack["needs"].toLong()) throw Refused{notForSale, "累计充值不足"};
    if (number < 1 || number > pack["limit"].toLong() - boughtToday(account, nameOf(pack))) throw Refused{soldOut};
    account.spend("gold", number * pack["price"].toLong());
    count(account, nameOf(pack), number);
    account.give(prizeIn(pack, number));
    return Value::object({{"0", ""}});
}

}  // namespace

const Keeps shopKeeps = {"shopping"};
const Answers shopAnswers = {
    {"shop.oList", single}, {"shop.list", list}, {"shop.buy", buy}, {"mall.info", mall}, {"mall.buy", buyInMall}};
