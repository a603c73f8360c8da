#include <algorithm>

#include "standin/Account.h"
#include "standin/Calendar.h"
#include "standin/Design.h"

// Shops that are open for some days: for gold, for the points that the wheel of the palace brings, and those where all
// buy together. A point is worth a piece of gold.
namespace {

using enum nbActivityShowType;

constexpr int soldOut = 3700002, notYet = 3700001, vipTooLow = 3700004, bought = 2400003;

Value kindOf(int item) {
    return design("data_item_item").find(item)["type"];
}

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
const char* const timedGoods = "data_xianshishangdian_xianshishangdian";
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

struct Rarity {
    int item, number, price, each, all;  // how many a day for one player, and for all
};
constexpr Rarity rarities[] = {{101, 1, 75, 5, 200},   {107, 1, 75, 5, 200},  {106, 1, 40, 5, 300},
                               {5849, 1, 60, 3, 200},  {4001, 1, 50, 5, 500}, {4003, 1, 40, 5, 500},
                               {4088, 10, 80, 5, 500}, {4008, 1, 50, 2, 300}, {4007, 1, 20, 3, 500}};

std::string wareOf(const Rarity& one) {
    return fmt::format("rare{}", one.item);
}

Value blackMarket(Account& account) {
    std::vector<Value> all;
    for (const Rarity& one : rarities)
        all.push_back(Value::object({{"id", one.item},
                                     {"itemId", one.item},
                                     {"type", kindOf(one.item)},
                                     {"num", one.number},
                                     {"price", one.price},
                                     {"serverLast", one.all - soldTo(account.all.shared(), wareOf(one))},
                                     {"serverLimit", one.all},
                                     {"selfBuy", soldTo(account, wareOf(one))},
                                     {"selfLimit", one.each}}));
    return Value::object({{"rtnObj", Value::object({{"jifen", account["credits"].toLong()},
                                                    {"blackShopList", all},
                                                    {"lastFlushTime", beginOf(today() + 1) - moment()}})}});
}

Value buyRarity(Account& account, const Value& asked) {
    needs(huanggongTanBao);
    const auto found = std::ranges::find(rarities, asked["id"].toInt(), &Rarity::item);
    if (found == std::end(rarities)) throw Refused{};
    const Rarity& one = *found;
    const long long number = asked["num"].toLong();
    const auto left = [&] {
        return std::min(one.each - soldTo(account, wareOf(one)), one.all - soldTo(account.all.shared(), wareOf(one)));
    };
    if (number < 1 || number > left()) throw Refused{bought};
    account.spend("credits", one.price * number);
    account.give(prize(kindOf(one.item), one.item, one.number * number));
    count(account, wareOf(one), number);
    return Value::array(
        {0, account["credits"], 0, one.all - soldTo(account.all.shared(), wareOf(one)), soldTo(account, wareOf(one))});
}

// What costs less because all buy it: a third off, and more for VIPs.
struct Bargain {
    int group, item, number, was, price, each, vip = 0;  // `each`: a day for one player
    bool shines = false;
};
constexpr Bargain bargains[] = {
    {1, 4007, 5, 100, 70, 3},
    {1, 4011, 20, 160, 110, 5},
    {1, 4088, 20, 160, 110, 5},
    {1, 4001, 3, 150, 100, 3},
    {2, 4001, 10, 500, 330, 2, 0, true},
    {2, 106, 10, 400, 270, 2, 0, true},
    {2, 5849, 5, 300, 200, 2},
    {2, 203, 30, 600, 400, 2},
    {3, 107, 10, 750, 450, 1, 1, true},
    {3, 4008, 10, 500, 300, 1, 2},
    {3, 4001, 20, 1000, 600, 1, 4, true},
    {3, 4093, 10, 600, 360, 1, 6},
};

std::string wareOf(const Bargain& one) {
    return fmt::format("bargain{}", &one - bargains);
}

long long leftOf(Account& account, const Bargain& one) {
    return one.each - soldTo(account, wareOf(one));
}

Value groupBuying(Account& account) {
    std::vector<Value> groups[3];
    for (const Bargain& one : bargains)
        groups[one.group - 1].push_back(Value::object({{"id", &one - bargains + 1},
                                                       {"itemId", one.item},
                                                       {"type", kindOf(one.item)},
                                                       {"num", one.number},
                                                       {"vip", one.vip},
                                                       {"showHalo", int(one.shines)},
                                                       {"lastNum", leftOf(account, one)},
                                                       {"price", one.was},
                                                       {"salPrice", one.price}}));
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
    const long long id = asked["shoppingId"].toLong(), number = asked["goodsCount"].toLong();
    if (id < 1 || id > std::ssize(bargains) || number < 1) throw Refused{};
    const Bargain& one = bargains[id - 1];
    const int refused = !runs(tuanGousai)                  ? notYet
                        : number > leftOf(account, one)    ? soldOut
                        : account["vip"].toInt() < one.vip ? vipTooLow
                                                           : 0;
    if (!refused) {
        account.spend("gold", one.price * number);
        account.give(prize(kindOf(one.item), one.item, one.number * number));
        count(account, wareOf(one), number);
    }
    std::vector<Value> told = {0, one.group, id, leftOf(account, one)};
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
