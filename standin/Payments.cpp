#include "standin/Payments.h"

#include <algorithm>

#include "standin/Design.h"
#include "standin/Endings.h"
#include "standin/Opens.h"
#include "standin/Social.h"
#include "standin/Welfare.h"

// The payment server with its orders, the screen where gold is bought, and the packs of the VIP levels.
namespace {

constexpr int notThere = 0, packTooHigh = 1900003, packBought = 3700002;
constexpr const char *products = "data_chongzhi_chongzhi", *levels = "data_viplevel_viplevel";
constexpr long long monthCardPrice = 30, monthCardGold = 30000;
constexpr int ofVipLevel = 3, ofFirstPayment = 11;  // among what is set aside
constexpr long long mostADay = 200;                 // in yuan: practice money is to be spent like any other
constexpr int monthCard = 11, ofGold = 1;           // kinds and numbers of what can be paid for
constexpr long long lateBy = 20'000;                // milliseconds until a payment arrives of which nobody has spoken
constexpr long long openFor = 300'000;              // as many, after which nobody will pay for what he has ordered

// How a payment has ended, as the game server tells it.
enum State { Unknown = -1, Failed, Pending, Paid };

Value orders(Account& account) {
    return account.all.shared()["orders"];
}

void setState(Account& account, const std::string& id, const std::vector<Value::Entry>& changes) {
    const Value all = orders(account);
    account.all.shared()["orders"] = all.with({{id, all[id].with(changes)}});
}

// Once, whoever asks for it and however often. It counts for the moment at which it was paid.
int settle(Account& account, const std::string& id) {
    const Value order = orders(account)[id];
    if (!order.isObject()) return Unknown;
    const bool due = order["paidAt"].toLong() > 0 && order["paidAt"].toLong() <= moment();
    if (order["state"].toInt() != Pending || !due) return order["state"].toInt();
    setState(account, id, {{"state", Paid}});
    const Then then(order["paidAt"].toLong());
    payFor(account.all.of(order["account"].toString()), order["item"].toString());
    return Paid;
}

// The day on which somebody paid ends after what he has paid for has arrived, though nobody has asked for his orders.
constexpr long long aMoment = 2;  // milliseconds
long long lastArrival(Account& account) {
    long long first = never;
    for (const auto& [id, order] : orders(account).entries())
        if (const long long paid = order["paidAt"].toLong(); paid > 0 && order["state"].toInt() == Pending)
            first = std::min(first, beginOf(dayOf(paid) + 1) - aMoment);
    return first;
}

void settleOrders(Account& account) {
    for (const auto& [id, order] : orders(account).entries()) settle(account, id.toString());
}

}  // namespace

void settleAll(Account& account) {
    for (const auto& [id, order] : orders(account).entries())
        if (order["account"].toString() == account.name) settle(account, id.toString());
}

namespace {

long long priceOf(int number) {
    return number == monthCard ? monthCardPrice : design(products).find(number)["coinnum"].toLong();
}

// What he has paid today, and what he is about to pay for.
long long orderedToday(Account& payer) {
    long long sum = payer.doneToday("pay");
    for (const auto& [id, order] : orders(payer).entries()) {
        if (order["account"].toString() != payer.name || order["state"].toInt() != Pending) continue;
        const bool isOpen = moment() - order["at"].toLong() < openFor;
        if (isOpen || order["paidAt"].toLong() > 0) sum += order["price"].toLong();
    }
    return sum;
}

Value create(Account& account, const Value& asked) {
    Account& payer = account.all.of(bare(asked["account"]));
    settleAll(payer);
    const long long known = priceOf(asked["payitem"].toInt());
    const long long price = known > 0 ? known : asked["payprice"].toLong();  // some shops have numbers of their own
    if (price > mostADay)
        throw Refused{notThere, fmt::format("练习环境每日最多充值{}元，无法购买{}元的商品", mostADay, price)};
    if (orderedToday(payer) + price > mostADay)
        throw Refused{notThere, fmt::format("练习环境每日最多充值{}元，明日再来吧", mostADay)};
    const long long number = account.all.shared()["orderCount"].toLong() + 1;
    account.all.shared()["orderCount"] = number;
    const std::string id = fmt::format("JH{:08}", number);
    account.all.shared()["orders"] =
        orders(account).with({{id, Value::object({{"account", payer.name},
                                                  {"item", fmt::format("{}_{}", ofGold, asked["payitem"].toInt())},
                                                  {"price", price},
                                                  {"at", moment()},
                                                  {"state", Pending}})}});
    return Value::object({{"errCode", 0}, {"rtnObj", Value::object({{"orderId", id}})}});
}

// The phone's shop has taken the money, or not; a late payment arrives though nobody says so, and on the same day.
void close(Account& account, const std::string& id, std::string_view outcome) {
    const Value order = orders(account)[id];
    if (order["state"].toInt() != Pending || order["paidAt"].toLong() > 0) return;
    if (outcome == "paid" || outcome == "late")
        setState(
            account, id,
            {{"paidAt", outcome == "late" ? std::min(moment() + lateBy, beginOf(today() + 1) - aMoment) : moment()}});
    else
        setState(account, id, {{"state", Failed}});
}

Value shopSays(Account& account, const Value& asked) {
    const std::string id = asked["order"].toString();
    close(account, id, asked["outcome"].toString());
    settle(account, id);
    return Value::object({});
}

// Whoever asks passes on what the shop has told him: its own word may have got lost.
Value orderState(Account& account, const Value& asked) {
    constexpr const char* outcomes[] = {"", "paid", "failed", "cancelled"};
    const int outcome = asked["tokentype"].toInt();
    if (outcome > 0 && outcome < int(std::size(outcomes))) close(account, asked["token"].toString(), outcomes[outcome]);
    return Value::object(
        {{"err", ""},
         {"rtnObj", Value::object({{"status", std::to_string(std::max(
                                                  int(Failed), settle(account, asked["token"].toString())))}})}});
}

Value status(Account& account, const Value& asked) {
    return Value::object({{"result", settle(account, asked["payId"].toString())}});
}

const Value& orNothing(const Value& object) {
    static const Value nothing = Value::object({});
    return object.isObject() ? object : nothing;
}

Value vipRow(int level) {
    for (const Value& row : design(levels).rows())
        if (row["vip"].toInt() == level) return row;
    return {};
}

Value recharge(Account& account, const Value&, const Value& told) {
    settleAll(account);
    const int vip = account["vip"].toInt();
    const Value next = vipRow(vip + 1);
    std::vector<Value> list;
    for (const Value& row : design(products).rows())
        list.push_back(Value::object({{"index", row["index"]},
                                      {"type", ofGold},
                                      {"cnt", orNothing(account["packsPaid"])[row["index"].toString()].toInt()},
                                      {"coinnum", row["coinnum"]}}));
    return told.with(
        {{"vipData", Value::object({{"level", vip},
                                    {"curExp", rechargedInAll(account)},
                                    {"curExpLimit", next.isNull() ? rechargedInAll(account) : next["exp"].toLong()}})},
         {"list", list},
         {"yueData", Value::object({{"isCanBuy", int(mayBuyMonthCard(account))},
                                    {"type", fmt::format("{}_{}", ofGold, monthCard)},
                                    {"cost", monthCardPrice},
                                    {"goldget", monthCardGold},
                                    {"days", monthCardDays(account)}})},
         {"frist", int(!hasPaid(account))},
         {"curGold", account["gold"]}});
}

Value packs(Account& account) {
    settleAll(account);
    const Value bought = account["vipPacks"];
    return Value::object(
        {{"getLevelGiftAry", bought.isList() ? bought : Value::array({})}, {"curVipLevel", account["vip"].toInt()}});
}

Value buyPack(Account& account, const Value& asked) {
    const int level = asked["vipLv"].toInt();
    const Value row = vipRow(level);
    if (row["open"].toInt() != 1) throw Refused{notThere, "没有这个礼包"};
    if (level > account["vip"].toInt()) throw Refused{packTooHigh};
    if (isAmong(account["vipPacks"], level)) throw Refused{packBought};
    account.spend("gold", row["new_price"].toLong());
    account.give(thingsIn(row, {"arr_type1", "arr_item1", "arr_num1"}));
    account["vipPacks"].add(level);
    return Value::object({{"result", 1}, {"gold", account["gold"]}, {"silver", account["silver"]}});
}

}  // namespace

// Who began with a VIP level has paid for it before anybody counted.
long long rechargedInAll(Account& account) {
    return std::max(account["recharged"].toLong(), vipRow(account["vip"].toInt())["exp"].toLong());
}

bool hasPaid(Account& account) {
    return rechargedInAll(account) > 0;
}

void payFor(Account& account, const std::string& item) {
    const int number = Value(item.substr(item.find('_') + 1)).toInt();
    const Value product = design(products).find(number);
    const bool isCard = number == monthCard;
    if (!isCard && product.isNull()) return;
    const Value before = orNothing(account["packsPaid"]);
    const bool first = !hasPaid(account);
    const int times = before[std::to_string(number)].toInt();
    const long long gold = isCard ? monthCardGold : product["basegold"].toLong();
    const long long more = isCard ? 0 : product[times == 0 ? "firstgold" : "chixugold"].toLong();
    account["gold"] = account["gold"].toLong() + gold + more;
    account["packsPaid"] = before.with({{std::to_string(number), times + 1}});
    const long long price = priceOf(number);
    account["recharged"] = rechargedInAll(account) + price;
    account.did("pay", price);
    const int places = allowed(account, "heroes");
    for (const Value& row : design(levels).rows()) {
        if (row["exp"].toLong() > account["recharged"].toLong() || row["vip"].toInt() <= account["vip"].toInt())
            continue;
        account["vip"] = row["vip"];
        setAside(account, ofVipLevel, thingsIn(row, {"arr_type1", "arr_item1", "arr_num1"}), {row["vip"]});
    }
    account.enlarge(BAG_TYPE::xiake, allowed(account, "heroes") - places);
    if (isCard) startMonthCard(account);
    if (first) setAside(account, ofFirstPayment, thingsIn(design("data_yueka_yueka").find(1)));
}

const Keeps paymentsKeeps = {"vipPacks", "packsPaid", "recharged", "orders", "orderCount"};
const Endings paymentsEndings = {{lastArrival, settleOrders}};
const Answers paymentsAnswers = {{"generateOrder.php", create}, {"shopSays", shopSays}, {"queryOrder", orderState},
                                 {"iap.main", recharge},        {"iap.status", status}, {"iap.vipLvGiftList", packs},
                                 {"iap.vipLvGiftGet", buyPack}};
