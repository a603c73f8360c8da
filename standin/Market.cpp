/*
 * Sells wares of short-lived shops from design tables, each with daily limits. A listing reads the
 * table rows and subtracts what was sold today; a purchase checks shop and limits, then takes
 * payment, hands out the goods and books the sale, in that order. All shops share the record
 * "market", in which a prefix keeps their wares apart. It is kept both in the buyer's account and
 * in the shared one, so one function counts against the limit for a player and against the limit
 * for all.
 */
#include <algorithm>
#include <optional>

#include "standin/Account.h"
#include "standin/Calendar.h"
#include "standin/DesignTables.h"

// Shops that are open for some days: for gold, for points from the palace wheel, and group buying. A point is worth one
// gold.
namespace {

using enum HubPageId;

// How often a ware was bought today, by one player or, for the shared account, by all.
long long soldCount(const Account& buyer, const std::string& ware) {
    return buyer.todaysValue("market")[ware].toLong();
}

// Books a sale once for the buyer and once for everybody. Purchases call it last, after payment
// and rewards, and then read the remainders for their reply.
void addSales(Account& account, const std::string& ware, long long number) {
    for (Account* buyer : {&account, &account.accounts().shared()}) {
        Account::StoredValue sold = buyer->todaysValue("market");
        // The assignment to the stored value is what changes the account. Other wares keep their
        // counts: with 2 sold and a number of 3, only this ware becomes 5.
        sold = sold.with({{ware, sold[ware].toLong() + number}});
    }
}

constexpr const char *timedShopTable = "data_xianshishangdian_xianshishangdian", *blackMarketTable = "data_blackmarket",
                     *groupBuyingTable = "data_bargains";
// Goods of the timed shop with ids from here on are paid with points.
constexpr int firstPointsGoodsId = 101;

// Row 101 is counted as "timed101", which cannot meet the "rare" and "bargain" keys in the same
// record.
std::string timedSalesKey(const Json& row) {
    return "timed" + row["id"].toString();
}

long long remainingForPlayer(const Account& account, const Json& row) {
    // A player below the ware's VIP level is shown the amount for the lowest level that may buy
    // it: VIP 2 looking at a ware for VIP 5 gets entry 5.
    const int vip = std::max(account["vip"].toInt(), row["vip"].toInt());
    // Levels above 15 use entry 15, the last index asked for. The floor of zero matters if more
    // was bought than the limit now allows.
    return std::max(0ll, row["arr_sum2"][std::min(vip, 15)].toLong() - soldCount(account, timedSalesKey(row)));
}

long long remainingForAll(const Account& account, const Json& row) {
    return std::max(0ll, row["sum1"].toLong() - soldCount(account.accounts().shared(), timedSalesKey(row)));
}

Json timedShopReply(Account& account, HubPageId activity) {
    std::vector<Json> all;
    // Both shops live in one table and are told apart by id: 100 belongs to the gold shop, 101 to
    // the points shop.
    for (const Json& row : designTable(timedShopTable).rows())
        if ((row["id"].toInt() >= firstPointsGoodsId) == (activity == PointsShop))
            all.push_back(
                Json::object({{"id", row["id"]},
                              {"canBuyNum", remainingForPlayer(account, row)},
                              {"leftNum", remainingForAll(account, row)},
                              {"hasNum", account.itemCount(ItemKind(row["type"].toInt()), row["itemid"].toInt())},
                              {"num1", 1}}));
    // Listing the goods is a precondition of buying: buyFromTimedShop compares this day with the
    // current one.
    account["marketSeen"] = currentDay();
    return Json::object({{"toolsList", all},
                         {"sDate", activitySeason(activity).beginsAtMs},
                         {"eDate", lastShownMs(activity)},
                         {"countDown", remainingMsOf(activity)}});
}

// In spite of the key's name, `isOtherDay` is 0 if the day has changed since the client listed the goods.
Json fullBagsForTimedShop(const Json& full) {
    // Registered beside both purchase handlers of the timed shops; a successful purchase sends the
    // same form with an empty list.
    return Json::object({{"isOtherDay", 1}, {"checkBagList", full}});
}

Json buyFromTimedShop(Account& account, const Json& parameters, HubPageId activity) {
    requireActivity(activity);
    // The counts start anew each day, so remainders listed on another day no longer hold. This is
    // an ordinary reply, not a refusal, and nothing has been charged yet.
    if (account["marketSeen"].toLong() != currentDay()) return Json::object({{"isOtherDay", 0}});
    const Json row = designTable(timedShopTable).find(parameters["id"]);
    const long long number = parameters["count"].toLong();
    // The ware must belong to the shop that was asked, because the shop alone decides below
    // whether its price is taken in gold or in points.
    if ((row["id"].toInt() >= firstPointsGoodsId) != (activity == PointsShop)) throw RequestRefused{};
    // The tighter limit decides: with 5 left for the player and 3 for all, 3 can be bought. A
    // number below 1 would make price, goods and sales zero or negative.
    if (number < 1 || number > std::min(remainingForPlayer(account, row), remainingForAll(account, row)))
        throw RequestRefused{ErrorCode::NoPurchasesLeft};
    // Needed although the limits were checked, since remainingForPlayer grants an amount to
    // players below the ware's VIP level too.
    if (activity == TimedShop && account["vip"].toInt() < row["vip"].toInt()) throw RequestRefused{};
    // A row may sell several pieces at once: with num 5, buying 3 gives 15.
    const Json wares = itemRecord(row["type"], row["itemid"], row["num"].toLong() * number);
    // Paying comes before rewards and sales, so if it throws, neither goods nor a count are added.
    account.pay(activity == PointsShop ? StoredName("credits") : "gold", row["price"].toLong() * number);
    account.addRewards(wares);
    addSales(account, timedSalesKey(row), number);
    return fullBagsForTimedShop(Json::array({}));
}

Json pointsShopReply(Account& account) {
    return timedShopReply(account, PointsShop).with({{"point", account["credits"].toLong()}});
}
Json buyFromPointsShop(Account& account, const Json& parameters) {
    return buyFromTimedShop(account, parameters, PointsShop);
}
Json goldShopReply(Account& account) {
    return timedShopReply(account, TimedShop);
}
Json buyFromGoldShop(Account& account, const Json& parameters) {
    return buyFromTimedShop(account, parameters, TimedShop);
}

// The black market. Its table limits each ware per day, for one player (`each`) and for all together (`all`).
std::string blackMarketSalesKey(const Json& row) {
    // Counted by item and not by row id, so rows that offer the same item would share one count.
    return "rare" + row["item"].toString();
}

long long remainingBlackMarketGoods(const Account& account, const Json& row) {
    return row["all"].toLong() - soldCount(account.accounts().shared(), blackMarketSalesKey(row));
}

Json blackMarketReply(const Account& account) {
    std::vector<Json> all;
    for (const Json& row : designTable(blackMarketTable).rows())
        all.push_back(Json::object({{"id", row["id"]},
                                    {"itemId", row["item"]},
                                    {"type", row["type"]},
                                    {"num", row["num"]},
                                    {"price", row["price"]},
                                    {"serverLast", remainingBlackMarketGoods(account, row)},
                                    {"serverLimit", row["all"]},
                                    {"selfBuy", soldCount(account, blackMarketSalesKey(row))},
                                    {"selfLimit", row["each"]}}));
    // lastFlushTime is a span, not a moment: the milliseconds until the next day begins and the
    // counts start anew, so 3,600,000 one hour before.
    return Json::object({{"rtnObj", Json::object({{"jifen", account["credits"].toLong()},
                                                  {"blackShopList", all},
                                                  {"lastFlushTime", startOfDayMs(currentDay() + 1) - nowMs()}})}});
}

Json buyFromBlackMarket(Account& account, const Json& parameters) {
    // The black market has no activity of its own and sells only while the palace wheel runs.
    requireActivity(PalaceWheel);
    const Json row = designTable(blackMarketTable).find(parameters["id"]);
    // The smaller remainder counts: with 5 for each player, 2 of them bought, and 1 left for all,
    // only 1 can still be bought.
    const long long number = parameters["num"].toLong(),
                    left = std::min(row["each"].toLong() - soldCount(account, blackMarketSalesKey(row)),
                                    remainingBlackMarketGoods(account, row));
    if (row.isNull()) throw RequestRefused{};
    if (number < 1 || number > left) throw RequestRefused{ErrorCode::NoExchangesLeft};
    account.pay("credits", row["price"].toLong() * number);
    account.addRewards(itemRecordFromRow(row, number));
    addSales(account, blackMarketSalesKey(row), number);
    // The client reads this list by position. Credits and counts are read after the sale was
    // booked, so they are already the new ones.
    return Json::array({0, account["credits"], 0, remainingBlackMarketGoods(account, row),
                        soldCount(account, blackMarketSalesKey(row))});
}

// Group buying: goods are a third cheaper, and more for VIPs.
std::string groupBuyingSalesKey(const Json& row) {
    return "bargain" + row["id"].toString();
}

// Here only the limit for one player counts; there is none for all together.
long long remainingGroupBuyingGoods(const Account& account, const Json& row) {
    return row["each"].toLong() - soldCount(account, groupBuyingSalesKey(row));
}

Json groupBuyingReply(const Account& account) {
    std::vector<Json> groups[3];
    // Group numbers outside 1 to 3 go to the nearest group, so 0 is listed in group 1 and 7 in
    // group 3. The reply's price is the former one from the column "was"; salPrice is what
    // buyWithGroup charges.
    for (const Json& row : designTable(groupBuyingTable).rows())
        groups[std::clamp(row["group"].toInt(), 1, 3) - 1].push_back(
            Json::object({{"id", row["id"]},
                          {"itemId", row["item"]},
                          {"type", row["type"]},
                          {"num", row["num"]},
                          {"vip", row["vip"]},
                          {"showHalo", row["shines"]},
                          {"lastNum", remainingGroupBuyingGoods(account, row)},
                          {"price", row["was"]},
                          {"salPrice", row["price"]}}));
    // The list is also sent while group buying is closed; paystatus then is 0.
    const Season season = activitySeason(GroupBuying);
    return Json::object(
        {{"0", ""},
         {"rtnObj",
          Json::object({{"activityGropBuyMap", Json::object({{"1", groups[0]}, {"2", groups[1]}, {"3", groups[2]}})},
                        {"paystatus", int(isActivityRunning(GroupBuying))},
                        {"startTime", dateText(season.beginsAtMs)},
                        {"endTime", dateText(season.endsAtMs)}})}});
}

// An unknown ware or a number below 1 throws. Other refusals found here are sent inside a normal
// reply, together with the ware's remainder.
Json buyWithGroup(Account& account, const Json& parameters) {
    const Json row = designTable(groupBuyingTable).find(parameters["shoppingId"]);
    const long long number = parameters["goodsCount"].toLong();
    if (row.isNull() || number < 1) throw RequestRefused{};
    // Only the first reason that applies is told, and with any reason nothing is paid, given or
    // counted.
    std::optional<ErrorCode> refusal;
    if (!isActivityRunning(GroupBuying))
        refusal = ErrorCode::GroupBuyingNotOpen;
    else if (number > remainingGroupBuyingGoods(account, row))
        refusal = ErrorCode::NoPurchasesLeft;
    else if (account["vip"].toInt() < row["vip"].toInt())
        refusal = ErrorCode::VipLevelTooLowForGroupBuying;
    if (!refusal) {
        account.pay("gold", row["price"].toLong() * number);
        account.addRewards(itemRecordFromRow(row, number));
        addSales(account, groupBuyingSalesKey(row), number);
    }
    // Four elements mean success, a fifth is the error code. The remainder is read after the sale,
    // so it is lower by the number bought, or unchanged after a refusal.
    std::vector<Json> result = {0, row["group"], row["id"], remainingGroupBuyingGoods(account, row)};
    if (refusal) result.emplace_back(*refusal);
    return Json::object({{"0", ""}, {"rtnObj", result}});
}

}  // namespace

const StoredNamesRegistration marketStoredNames = {"market", "marketSeen"};
const HandlerRegistration marketHandlers = {{"activity.integralShop", pointsShopReply},
                                            {"activity.integralExchange", {buyFromPointsShop, fullBagsForTimedShop}},
                                            {"activity.enterLimitShop", goldShopReply},
                                            {"activity.exchangeLimitGoods", {buyFromGoldShop, fullBagsForTimedShop}},
                                            {"activity.blackShopEnter", blackMarketReply},
                                            {"activity.buyBlackShopGoods", buyFromBlackMarket},
                                            {"activity.getGroupBuyingItemInfo", groupBuyingReply},
                                            {"activity.buyGroupBuyingItem", buyWithGroup}};
