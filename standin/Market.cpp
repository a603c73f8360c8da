#include <algorithm>

#include "standin/Account.h"
#include "standin/Calendar.h"
#include "standin/Design.h"

// Shops that are open for some days: for gold, for points from the palace wheel, and group buying. A point is worth one
// gold.
namespace {

using enum HubPageId;

constexpr int soldOut = 3700002, notYet = 3700001, vipTooLow = 3700004, bought = 2400003;

// How often a ware was bought today, by one player or, for the shared account, by all.
long long soldTo(Account& buyer, const std::string& ware) {
    return buyer.todaysValue("market")[ware].toLong();
}

void count(Account& account, const std::string& ware, long long number) {
    for (Account* buyer : {&account, &account.accounts.shared()}) {
        Account::StoredValue sold = buyer->todaysValue("market");
        sold = sold.with({{ware, sold[ware].toLong() + number}});
    }
}

constexpr const char *timedGoods = "data_xianshishangdian_xianshishangdian", *rarities = "data_blackmarket",
                     *bargains = "data_bargains";
// Goods of the timed shop with ids from here on are paid with points.
constexpr int firstForPoints = 101;

std::string wareOf(const Json& row) {
    return "timed" + row["id"].toString();
}

long long leftFor(Account& account, const Json& row) {
    const int vip = std::max(account["vip"].toInt(), row["vip"].toInt());
    return std::max(0ll, row["arr_sum2"][std::min(vip, 15)].toLong() - soldTo(account, wareOf(row)));
}

long long leftForAll(Account& account, const Json& row) {
    return std::max(0ll, row["sum1"].toLong() - soldTo(account.accounts.shared(), wareOf(row)));
}

Json timedShop(Account& account, HubPageId activity) {
    std::vector<Json> all;
    for (const Json& row : designTable(timedGoods).rows())
        if ((row["id"].toInt() >= firstForPoints) == (activity == PointsShop))
            all.push_back(
                Json::object({{"id", row["id"]},
                              {"canBuyNum", leftFor(account, row)},
                              {"leftNum", leftForAll(account, row)},
                              {"hasNum", account.itemCount(ItemKind(row["type"].toInt()), row["itemid"].toInt())},
                              {"num1", 1}}));
    account["marketSeen"] = currentDay();
    return Json::object({{"toolsList", all},
                         {"sDate", activitySeason(activity).beginsAtMs},
                         {"eDate", lastShownMoment(activity)},
                         {"countDown", remainingMsOf(activity)}});
}

Json inCheckBagList(const Json& full) {
    return Json::object({{"isOtherDay", 1}, {"checkBagList", full}});
}

Json buyTimed(Account& account, const Json& asked, HubPageId activity) {
    requireActivity(activity);
    if (account["marketSeen"].toLong() != currentDay()) return Json::object({{"isOtherDay", 0}});
    const Json row = designTable(timedGoods).find(asked["id"]);
    const long long number = asked["count"].toLong();
    if ((row["id"].toInt() >= firstForPoints) != (activity == PointsShop)) throw RequestRefused{};
    if (number < 1 || number > std::min(leftFor(account, row), leftForAll(account, row))) throw RequestRefused{soldOut};
    if (activity == TimedShop && account["vip"].toInt() < row["vip"].toInt()) throw RequestRefused{};
    const Json wares = itemRecord(row["type"], row["itemid"], row["num"].toLong() * number);
    account.pay(activity == PointsShop ? StoredName("credits") : "gold", row["price"].toLong() * number);
    account.addRewards(wares);
    count(account, wareOf(row), number);
    return inCheckBagList(Json::array({}));
}

Json pointsShop(Account& account) {
    return timedShop(account, PointsShop).with({{"point", account["credits"].toLong()}});
}
Json buyForPoints(Account& account, const Json& asked) {
    return buyTimed(account, asked, PointsShop);
}
Json goldShop(Account& account) {
    return timedShop(account, TimedShop);
}
Json buyForGold(Account& account, const Json& asked) {
    return buyTimed(account, asked, TimedShop);
}

// The black market. Its table limits each ware per day, for one player (`each`) and for all together (`all`).
std::string rarity(const Json& row) {
    return "rare" + row["item"].toString();
}

long long rarityLeftForAll(Account& account, const Json& row) {
    return row["all"].toLong() - soldTo(account.accounts.shared(), rarity(row));
}

Json blackMarket(Account& account) {
    std::vector<Json> all;
    for (const Json& row : designTable(rarities).rows())
        all.push_back(Json::object({{"id", row["id"]},
                                    {"itemId", row["item"]},
                                    {"type", row["type"]},
                                    {"num", row["num"]},
                                    {"price", row["price"]},
                                    {"serverLast", rarityLeftForAll(account, row)},
                                    {"serverLimit", row["all"]},
                                    {"selfBuy", soldTo(account, rarity(row))},
                                    {"selfLimit", row["each"]}}));
    return Json::object({{"rtnObj", Json::object({{"jifen", account["credits"].toLong()},
                                                  {"blackShopList", all},
                                                  {"lastFlushTime", startOfDayMs(currentDay() + 1) - nowMs()}})}});
}

Json buyRarity(Account& account, const Json& asked) {
    requireActivity(PalaceHunt);
    const Json row = designTable(rarities).find(asked["id"]);
    const long long number = asked["num"].toLong(), left = std::min(row["each"].toLong() - soldTo(account, rarity(row)),
                                                                    rarityLeftForAll(account, row));
    if (row.isNull()) throw RequestRefused{};
    if (number < 1 || number > left) throw RequestRefused{bought};
    account.pay("credits", row["price"].toLong() * number);
    account.addRewards(itemRecordFromRow(row, number));
    count(account, rarity(row), number);
    return Json::array({0, account["credits"], 0, rarityLeftForAll(account, row), soldTo(account, rarity(row))});
}

// Group buying: goods are a third cheaper, and more for VIPs.
std::string bargain(const Json& row) {
    return "bargain" + row["id"].toString();
}

long long bargainsLeft(Account& account, const Json& row) {
    return row["each"].toLong() - soldTo(account, bargain(row));
}

Json groupBuying(Account& account) {
    std::vector<Json> groups[3];
    for (const Json& row : designTable(bargains).rows())
        groups[std::clamp(row["group"].toInt(), 1, 3) - 1].push_back(
            Json::object({{"id", row["id"]},
                          {"itemId", row["item"]},
                          {"type", row["type"]},
                          {"num", row["num"]},
                          {"vip", row["vip"]},
                          {"showHalo", row["shines"]},
                          {"lastNum", bargainsLeft(account, row)},
                          {"price", row["was"]},
                          {"salPrice", row["price"]}}));
    const Season season = activitySeason(GroupBuying);
    return Json::object(
        {{"0", ""},
         {"rtnObj",
          Json::object({{"activityGropBuyMap", Json::object({{"1", groups[0]}, {"2", groups[1]}, {"3", groups[2]}})},
                        {"paystatus", int(isActivityRunning(GroupBuying))},
                        {"startTime", dateText(season.beginsAtMs)},
                        {"endTime", dateText(season.endsAtMs)}})}});
}

Json buyBargain(Account& account, const Json& asked) {
    const Json row = designTable(bargains).find(asked["shoppingId"]);
    const long long number = asked["goodsCount"].toLong();
    if (row.isNull() || number < 1) throw RequestRefused{};
    const int refused = !isActivityRunning(GroupBuying)               ? notYet
                        : number > bargainsLeft(account, row)         ? soldOut
                        : account["vip"].toInt() < row["vip"].toInt() ? vipTooLow
                                                                      : 0;
    if (!refused) {
        account.pay("gold", row["price"].toLong() * number);
        account.addRewards(itemRecordFromRow(row, number));
        count(account, bargain(row), number);
    }
    std::vector<Json> told = {0, row["group"], row["id"], bargainsLeft(account, row)};
    if (refused) told.emplace_back(refused);
    return Json::object({{"0", ""}, {"rtnObj", told}});
}

}  // namespace

const StoredNamesRegistration marketKeeps = {"market", "marketSeen"};
const HandlerRegistration marketAnswers = {{"activity.integralShop", pointsShop},
                                           {"activity.integralExchange", {buyForPoints, inCheckBagList}},
                                           {"activity.enterLimitShop", goldShop},
                                           {"activity.exchangeLimitGoods", {buyForGold, inCheckBagList}},
                                           {"activity.blackShopEnter", blackMarket},
                                           {"activity.buyBlackShopGoods", buyRarity},
                                           {"activity.getGroupBuyingItemInfo", groupBuying},
                                           {"activity.buyGroupBuyingItem", buyBargain}};
