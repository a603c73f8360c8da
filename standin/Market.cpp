#include <algorithm>

#include "standin/Account.h"
#include "standin/Calendar.h"
#include "standin/Design.h"

// Shops that are open for some days: for gold, for the points that the wheel of the palace brings, and those where all
// buy together. A point is worth a piece of gold.
namespace {

using enum nbActivityShowType;

constexpr int soldOut = 3700002, notYet = 3700001, vipTooLow = 3700004, bought = 2400003;

// How often something was bought today, by one player or by all.
long long soldTo(Account& buyer, const std::string& ware) {
    return buyer.today("market")[ware].toLong();
}

void count(Account& account, const std::string& ware, long long number) {
    for (Account* buyer : {&account, &account.all.shared()}) {
        Account::Kept sold = buyer->today("market");
        sold = sold.with({{ware, sold[ware].toLong() + number}});
    }
}

// The goods of the timed shops. Those with high numbers are for points.
constexpr const char *timedGoods = "data_xianshishangdian_xianshishangdian", *rarities = "data_blackmarket",
                     *bargains = "data_bargains";
constexpr int firstForPoints = 101;

std::string wareOf(const Value& row) {
    return "timed" + row["id"].toString();
}

long long leftFor(Account& account, const Value& row) {
    const int vip = std::max(account["vip"].toInt(), row["vip"].toInt());
    return std::max(0ll, row["arr_sum2"][std::min(vip, 15)].toLong() - soldTo(account, wareOf(row)));
}

long long leftForAll(Account& account, const Value& row) {
    return std::max(0ll, row["sum1"].toLong() - soldTo(account.all.shared(), wareOf(row)));
}

Value timedShop(Account& account, nbActivityShowType activity) {
    std::vector<Value> all;
    for (const Value& row : design(timedGoods).rows())
        if ((row["id"].toInt() >= firstForPoints) == (activity == creditShop))
            all.push_back(
                Value::object({{"id", row["id"]},
                               {"canBuyNum", leftFor(account, row)},
                               {"leftNum", leftForAll(account, row)},
                               {"hasNum", account.count(ITEM_TYPE(row["type"].toInt()), row["itemid"].toInt())},
                               {"num1", 1}}));
    account["marketSeen"] = today();
    return Value::object({{"toolsList", all},
                          {"sDate", seasonOf(activity).from},
                          {"eDate", lastMoment(activity)},
                          {"countDown", leftOf(activity)}});
}

Value inCheckBagList(const Value& full) {
    return Value::object({{"isOtherDay", 1}, {"checkBagList", full}});
}

Value buyTimed(Account& account, const Value& asked, nbActivityShowType activity) {
    needs(activity);
    if (account["marketSeen"].toLong() != today()) return Value::object({{"isOtherDay", 0}});
    const Value row = design(timedGoods).find(asked["id"]);
    const long long number = asked["count"].toLong();
    if ((row["id"].toInt() >= firstForPoints) != (activity == creditShop)) throw Refused{};
    if (number < 1 || number > std::min(leftFor(account, row), leftForAll(account, row))) throw Refused{soldOut};
    if (activity == xianshiShop && account["vip"].toInt() < row["vip"].toInt()) throw Refused{};
    const Value wares = prize(row["type"], row["itemid"], row["num"].toLong() * number);
    account.spend(activity == creditShop ? Name("credits") : "gold", row["price"].toLong() * number);
    account.give(wares);
    count(account, wareOf(row), number);
    return inCheckBagList(Value::array({}));
}

Value pointsShop(Account& account) {
    return timedShop(account, creditShop).with({{"point", account["credits"].toLong()}});
}
Value buyForPoints(Account& account, const Value& asked) {
    return buyTimed(account, asked, creditShop);
}
Value goldShop(Account& account) {
    return timedShop(account, xianshiShop);
}
Value buyForGold(Account& account, const Value& asked) {
    return buyTimed(account, asked, xianshiShop);
}

// A day there are so many of each rarity for `each` player, and so many for `all`.
std::string rarity(const Value& row) {
    return "rare" + row["item"].toString();
}

long long rarityLeftForAll(Account& account, const Value& row) {
    return row["all"].toLong() - soldTo(account.all.shared(), rarity(row));
}

Value blackMarket(Account& account) {
    std::vector<Value> all;
    for (const Value& row : design(rarities).rows())
        all.push_back(Value::object({{"id", row["id"]},
                                     {"itemId", row["item"]},
                                     {"type", row["type"]},
                                     {"num", row["num"]},
                                     {"price", row["price"]},
                                     {"serverLast", rarityLeftForAll(account, row)},
                                     {"serverLimit", row["all"]},
                                     {"selfBuy", soldTo(account, rarity(row))},
                                     {"selfLimit", row["each"]}}));
    return Value::object({{"rtnObj", Value::object({{"jifen", account["credits"].toLong()},
                                                    {"blackShopList", all},
                                                    {"lastFlushTime", beginOf(today() + 1) - moment()}})}});
}

Value buyRarity(Account& account, const Value& asked) {
    needs(huanggongTanBao);
    const Value row = design(rarities).find(asked["id"]);
    const long long number = asked["num"].toLong(), left = std::min(row["each"].toLong() - soldTo(account, rarity(row)),
                                                                    rarityLeftForAll(account, row));
    if (row.isNull()) throw Refused{};
    if (number < 1 || number > left) throw Refused{bought};
    account.spend("credits", row["price"].toLong() * number);
    account.give(prizeIn(row, number));
    count(account, rarity(row), number);
    return Value::array({0, account["credits"], 0, rarityLeftForAll(account, row), soldTo(account, rarity(row))});
}

// What costs less because all buy it: a third off, and more for VIPs.
std::string bargain(const Value& row) {
    return "bargain" + row["id"].toString();
}

long long bargainsLeft(Account& account, const Value& row) {
    return row["each"].toLong() - soldTo(account, bargain(row));
}

Value groupBuying(Account& account) {
    std::vector<Value> groups[3];
    for (const Value& row : design(bargains).rows())
        groups[std::clamp(row["group"].toInt(), 1, 3) - 1].push_back(
            Value::object({{"id", row["id"]},
                           {"itemId", row["item"]},
                           {"type", row["type"]},
                           {"num", row["num"]},
                           {"vip", row["vip"]},
                           {"showHalo", row["shines"]},
                           {"lastNum", bargainsLeft(account, row)},
                           {"price", row["was"]},
                           {"salPrice", row["price"]}}));
    const Season season = seasonOf(tuanGousai);
    return Value::object(
        {{"0", ""},
         {"rtnObj",
          Value::object({{"activityGropBuyMap", Value::object({{"1", groups[0]}, {"2", groups[1]}, {"3", groups[2]}})},
                         {"paystatus", int(runs(tuanGousai))},
                         {"startTime", dateOf(season.from)},
                         {"endTime", dateOf(season.to)}})}});
}

Value buyBargain(Account& account, const Value& asked) {
    const Value row = design(bargains).find(asked["shoppingId"]);
    const long long number = asked["goodsCount"].toLong();
    if (row.isNull() || number < 1) throw Refused{};
    const int refused = !runs(tuanGousai)                             ? notYet
                        : number > bargainsLeft(account, row)         ? soldOut
                        : account["vip"].toInt() < row["vip"].toInt() ? vipTooLow
                                                                      : 0;
    if (!refused) {
        account.spend("gold", row["price"].toLong() * number);
        account.give(prizeIn(row, number));
        count(account, bargain(row), number);
    }
    std::vector<Value> told = {0, row["group"], row["id"], bargainsLeft(account, row)};
    if (refused) told.emplace_back(refused);
    return Value::object({{"0", ""}, {"rtnObj", told}});
}

}  // namespace

const Keeps marketKeeps = {"market", "marketSeen"};
const Answers marketAnswers = {{"activity.integralShop", pointsShop},
                               {"activity.integralExchange", {buyForPoints, inCheckBagList}},
                               {"activity.enterLimitShop", goldShop},
                               {"activity.exchangeLimitGoods", {buyForGold, inCheckBagList}},
                               {"activity.blackShopEnter", blackMarket},
                               {"activity.buyBlackShopGoods", buyRarity},
                               {"activity.getGroupBuyingItemInfo", groupBuying},
                               {"activity.buyGroupBuyingItem", buyBargain}};
