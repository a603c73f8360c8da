/*
 * Takes a purchase from the order to the goods. createOrder stores a pending order in the shared
 * account, recordOutcome notes when it was paid or that it failed, and deliverIfPaid marks a due
 * order as paid and has deliverPurchase add gold, VIP levels and rewards. The recharge screen, the
 * list of VIP packs and createOrder deliver the account's due orders before they go on, and a
 * deadline catches the rest. Recorded pay deeds and pending orders together keep a payer within
 * the daily limit.
 */
#include "standin/Payments.h"

#include <algorithm>

#include "standin/DeadlineRegistration.h"
#include "standin/DesignTables.h"
#include "standin/MonthCard.h"
#include "standin/RewardCentre.h"
#include "standin/Rewards.h"
#include "standin/Social.h"
#include "standin/Unlocks.h"

// The payment server with its orders, the screen where gold is bought, and the packs of the VIP levels.
namespace {

constexpr const char *productTable = "data_chongzhi_chongzhi", *vipTable = "data_viplevel_viplevel";
// Reasons of data_lingjiang_lingjiang.
constexpr int vipLevelReason = 3, firstPaymentReason = 11;
// In yuan. The limit keeps practice money as valuable as any other.
constexpr long long maxYuanPerDay = 200;
constexpr int monthCardProduct = 11, goldProductKind = 1;
// In milliseconds: when a payment arrives that nobody has reported.
constexpr long long latePaymentMs = 20'000;
// In milliseconds: after this time an unpaid order no longer counts.
constexpr long long openOrderMs = 300'000;

// The state of an order, as the game server reports it.
enum OrderState { Unknown = -1, Failed, Pending, Paid };

Json orders(const Account& account) {
    return account.accounts().shared()["orders"];
}

void changeOrder(Account& account, const std::string& id, const std::vector<Json::Entry>& changes) {
    const Json all = orders(account);
    account.accounts().shared()["orders"] = all.with({{id, all[id].with(changes)}});
}

// Delivers an order if it has been paid, once. It counts for the time at which it was paid.
int deliverIfPaid(Account& account, const std::string& id) {
    const Json order = orders(account)[id];
    if (!order.isObject()) return Unknown;
    // A late payment has a paidAt in the future and stays pending until the clock gets there.
    const bool due = order["paidAt"].toLong() > 0 && order["paidAt"].toLong() <= nowMs();
    if (order["state"].toInt() != Pending || !due) return order["state"].toInt();
    // Saved before the delivery, so that a second query for the same order finds it paid and gives
    // nothing more.
    changeOrder(account, id, {{"state", Paid}});
    // While this lives, the clock shows the time of payment, so the deed recorded by
    // deliverPurchase falls on the day the money was paid.
    const ClockSetBack then(order["paidAt"].toLong());
    // The goods go to the account that ordered, which need not be the one whose request led here.
    deliverPurchase(account.accounts().account(order["account"].toString()), order["item"].toString());
    return Paid;
}

// recordOutcome caps late payments at the moment of the delivery deadline, 2 ms before the next
// day starts, so such an order is already due when the deadline comes.
constexpr long long marginMs = 2;
// Paid orders are delivered before their day ends, even if the client has not asked for them.
long long nextDeliveryDeadlineMs(const Account& account) {
    long long first = never;
    for (const auto& [id, order] : orders(account).entries())
        if (const long long paid = order["paidAt"].toLong(); paid > 0 && order["state"].toInt() == Pending)
            first = std::min(first, startOfDayMs(dayOfMs(paid) + 1) - marginMs);
    return first;
}

void deliverAllOrders(Account& account) {
    for (const auto& [id, order] : orders(account).entries()) deliverIfPaid(account, id.toString());
}

}  // namespace

void deliverOpenOrders(Account& account) {
    for (const auto& [id, order] : orders(account).entries())
        if (order["account"].toString() == account.name) deliverIfPaid(account, id.toString());
}

namespace {

long long priceInYuan(int number) {
    return number == monthCardProduct ? monthCardYuan : designTable(productTable).find(number)["coinnum"].toLong();
}

// The sum of today's payments and open orders, in yuan.
long long orderedYuanToday(const Account& payer) {
    long long sum = payer.todaysDeedCount("pay");
    for (const auto& [id, order] : orders(payer).entries()) {
        // Orders marked paid are skipped because their deed is already in the sum. A pending one
        // counts for 5 minutes, or longer once paidAt is set, since its deed follows at delivery.
        if (order["account"].toString() != payer.name || order["state"].toInt() != Pending) continue;
        const bool isOpen = nowMs() - order["at"].toLong() < openOrderMs;
        if (isOpen || order["paidAt"].toLong() > 0) sum += order["price"].toLong();
    }
    return sum;
}

Json createOrder(Account& account, const Json& parameters) {
    Account& payer = account.accounts().account(accountWithoutServer(parameters["account"]));
    deliverOpenOrders(payer);
    const long long known = priceInYuan(parameters["payitem"].toInt());
    const long long price = known > 0 ? known : parameters["payprice"].toLong();  // Some shops have ids of their own.
    // A price above the limit by itself gets its own message, as waiting for tomorrow would not
    // help.
    if (price > maxYuanPerDay)
        throw RequestRefused{fmt::format("练习环境每日最多充值{}元，无法购买{}元的商品", maxYuanPerDay, price)};
    // With 120 yuan paid today and an open order of 60, one of 30 is refused, since 210 is above
    // 200, while one of 20 just fits.
    if (orderedYuanToday(payer) + price > maxYuanPerDay)
        throw RequestRefused{fmt::format("练习环境每日最多充值{}元，明日再来吧", maxYuanPerDay)};
    // The counter is shared by the accounts, so ids do not repeat: number 42 becomes JH00000042.
    const long long number = account.accounts().shared()["orderCount"].toLong() + 1;
    account.accounts().shared()["orderCount"] = number;
    const std::string id = fmt::format("JH{:08}", number);
    account.accounts().shared()["orders"] = orders(account).with(
        {{id, Json::object({{"account", payer.name},
                            {"item", fmt::format("{}_{}", goldProductKind, parameters["payitem"].toInt())},
                            {"price", price},
                            {"at", nowMs()},
                            {"state", Pending}})}});
    return Json::object({{"errCode", 0}, {"rtnObj", Json::object({{"orderId", id}})}});
}

// Saves whether the phone's shop has taken the money. A late payment arrives without a report, but on the same day.
void recordOutcome(Account& account, const std::string& id, std::string_view outcome) {
    const Json order = orders(account)[id];
    // The first outcome stands. The shop's report and the client's may both arrive, and the second
    // changes nothing.
    if (order["state"].toInt() != Pending || order["paidAt"].toLong() > 0) return;
    // Ten seconds before the day ends, 20 seconds more would fall on the next day, so a late
    // payment is moved to 2 ms before the end. Texts other than paid and late fail the order.
    if (outcome == "paid" || outcome == "late")
        changeOrder(
            account, id,
            {{"paidAt", outcome == "late" ? std::min(nowMs() + latePaymentMs, startOfDayMs(currentDay() + 1) - marginMs)
                                          : nowMs()}});
    else
        changeOrder(account, id, {{"state", Failed}});
}

Json handleShopReport(Account& account, const Json& parameters) {
    const std::string id = parameters["order"].toString();
    recordOutcome(account, id, parameters["outcome"].toString());
    deliverIfPaid(account, id);
    return Json::object({});
}

// The client reports what the shop has told it, because the shop's own report may have been lost.
Json handleOrderQuery(Account& account, const Json& parameters) {
    constexpr const char* outcomes[] = {"", "paid", "failed", "cancelled"};
    const int outcome = parameters["tokentype"].toInt();
    if (outcome > 0 && outcome < int(std::size(outcomes)))
        recordOutcome(account, parameters["token"].toString(), outcomes[outcome]);
    // Unknown is -1 and is raised to 0, so the client sees an order that does not exist as failed.
    return Json::object(
        {{"err", ""},
         {"rtnObj",
          Json::object({{"status", std::to_string(std::max(
                                       int(Failed), deliverIfPaid(account, parameters["token"].toString())))}})}});
}

Json orderStatusReply(Account& account, const Json& parameters) {
    return Json::object({{"result", deliverIfPaid(account, parameters["payId"].toString())}});
}

// The reference may point to the argument itself. A caller with a temporary value must use it
// within the same expression or copy it.
const Json& orEmptyObject(const Json& object) {
    static const Json nothing = Json::object({});
    return object.isObject() ? object : nothing;
}

Json rechargeReply(Account& account, const Json&, const Json& fileReply) {
    // Runs before the values are read, so that the reply already shows the delivered gold and VIP
    // level.
    deliverOpenOrders(account);
    const int vip = account["vip"].toInt();
    // Above the highest level there is no row; the limit in the reply then equals the total paid.
    const Json next = vipRow(vip + 1);
    std::vector<Json> list;
    for (const Json& row : designTable(productTable).rows())
        list.push_back(Json::object({{"index", row["index"]},
                                     {"type", goldProductKind},
                                     {"cnt", orEmptyObject(account["packsPaid"])[row["index"].toString()].toInt()},
                                     {"coinnum", row["coinnum"]}}));
    return fileReply.with({{"vipData", Json::object({{"level", vip},
                                                     {"curExp", totalRechargedYuan(account)},
                                                     {"curExpLimit", next.isNull() ? totalRechargedYuan(account)
                                                                                   : next["exp"].toLong()}})},
                           {"list", list},
                           {"yueData", Json::object({{"isCanBuy", int(canBuyMonthCard(account))},
                                                     {"type", monthCardProductId},
                                                     {"cost", monthCardYuan},
                                                     {"goldget", monthCardGold},
                                                     {"days", remainingMonthCardDays(account)}})},
                           {"frist", int(!hasEverPaid(account))},
                           {"curGold", account["gold"]}});
}

Json vipPacksReply(Account& account) {
    deliverOpenOrders(account);
    const Json bought = account["vipPacks"];
    return Json::object(
        {{"getLevelGiftAry", bought.isList() ? bought : Json::array({})}, {"curVipLevel", account["vip"].toInt()}});
}

Json buyVipPack(Account& account, const Json& parameters) {
    const int level = parameters["vipLv"].toInt();
    const Json row = vipRow(level);
    if (row["open"].toInt() != 1) throw RequestRefused{"没有这个礼包"};
    if (level > account["vip"].toInt()) throw RequestRefused{ErrorCode::VipLevelTooLow};
    if (isAmong(account["vipPacks"], level)) throw RequestRefused{ErrorCode::NoPurchasesLeft};
    account.pay("gold", row["new_price"].toLong());
    account.addRewards(rewardCentreItemsFrom(row, {"arr_type1", "arr_item1", "arr_num1"}));
    account["vipPacks"].append(level);
    return Json::object({{"result", 1}, {"gold", account["gold"]}, {"silver", account["silver"]}});
}

}  // namespace

Json vipRow(long long level) {
    return designTable(vipTable).firstWhere([=](const Json& row) { return row["vip"].toLong() == level; });
}

// Accounts that began with a VIP level count as having paid for it.
long long totalRechargedYuan(const Account& account) {
    // An account that began at a level worth 100 yuan and has paid nothing counts 100, so its
    // first 30 yuan make 130 instead of 30.
    return std::max(account["recharged"].toLong(), vipRow(account["vip"].toInt())["exp"].toLong());
}

bool hasEverPaid(const Account& account) {
    return totalRechargedYuan(account) > 0;
}

void deliverPurchase(Account& account, const std::string& productId) {
    // The number follows the underscore: 1_6 gives 6. Without an underscore find yields npos, npos
    // + 1 is 0, and the whole text is read.
    const int number = Json(productId.substr(productId.find('_') + 1)).toInt();
    const Json product = designTable(productTable).find(number);
    const bool isCard = number == monthCardProduct;
    if (!isCard && product.isNull()) return;
    const Json before = orEmptyObject(account["packsPaid"]);
    // Must be asked before recharged is raised below, after which the account counts as having
    // paid.
    const bool first = !hasEverPaid(account);
    const int times = before[std::to_string(number)].toInt();
    const long long gold = isCard ? monthCardGold : product["basegold"].toLong();
    // The extra gold depends on how often this very product was bought: firstgold the first time,
    // chixugold from then on.
    const long long more = isCard ? 0 : product[times == 0 ? "firstgold" : "chixugold"].toLong();
    account["gold"] += gold + more;
    account["packsPaid"] = before.with({{std::to_string(number), times + 1}});
    const long long price = priceInYuan(number);
    account["recharged"] = totalRechargedYuan(account) + price;
    account.recordDeed("pay", price);
    // Taken before the VIP level rises, so that the bag is extended by the difference: from 50 to
    // 60 places means 10 more.
    const int places = vipLimit(account, "heroes");
    // Goes up level by level, so a payment that jumps from VIP 0 to 2 brings the rewards of both 1
    // and 2. This needs rows in ascending order, because a raised vip skips the lower ones.
    for (const Json& row : designTable(vipTable).rows()) {
        if (row["exp"].toLong() > account["recharged"].toLong() || row["vip"].toInt() <= account["vip"].toInt())
            continue;
        account["vip"] = row["vip"];
        addToRewardCentre(account, vipLevelReason, rewardCentreItemsFrom(row, {"arr_type1", "arr_item1", "arr_num1"}),
                          {row["vip"]});
    }
    account.extendBag(BagKind::Hero, vipLimit(account, "heroes") - places);
    if (isCard) activateMonthCard(account);
    if (first)
        addToRewardCentre(account, firstPaymentReason, rewardCentreItemsFrom(designTable("data_yueka_yueka").find(1)));
}

// orders and orderCount live in the shared account, the others in the player's own.
const StoredNamesRegistration paymentsStoredNames = {"vipPacks", "packsPaid", "recharged", "orders", "orderCount"};
const DeadlineRegistration paymentsDeadlines = {{nextDeliveryDeadlineMs, deliverAllOrders}};
const HandlerRegistration paymentsHandlers = {{"generateOrder.php", createOrder}, {"shopSays", handleShopReport},
                                              {"queryOrder", handleOrderQuery},   {"iap.main", rechargeReply},
                                              {"iap.status", orderStatusReply},   {"iap.vipLvGiftList", vipPacksReply},
                                              {"iap.vipLvGiftGet", buyVipPack}};
