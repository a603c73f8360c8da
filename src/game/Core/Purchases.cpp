#include "game/Core/Purchases.h"

#include <algorithm>

#include "data/Notices.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Clock.h"
#include "engine/Settings.h"
#include "engine/Utf8.h"
#include "game/Core/Heart.h"
#include "game/Core/Platform.h"
#include "net/Connection.h"
#include "net/Sender.h"
#include "net/requests/Shop.h"
#include "ui/Ask.h"
#include "ui/Screen.h"
#include "ui/Toast.h"

namespace {

// Each thing has one number at the payment server and another one in the shops.
constexpr struct {
    std::string_view item;
    int number, code;
} items[] = {{"1_1", 1, 101}, {"1_2", 2, 102}, {"1_3", 3, 103}, {"1_4", 4, 104},    {"1_5", 5, 105},    {"1_6", 6, 106},
             {"1_7", 7, 107}, {"1_8", 8, 108}, {"1_9", 9, 109}, {"1_10", 10, 1010}, {"1_11", 11, 1011}, {"", 0, 1}};

const auto& itemOf(const Goods& goods) {
    const auto* const other = std::end(items) - 1;
    return *std::find_if(std::begin(items), other, [&](const auto& item) { return item.item == goods.item; });
}

constexpr int monthCardGold = 30000;  // stands for the card where gold is expected
constexpr std::size_t unit = 2;       // characters of a name, behind the amount

std::string amountOf(const Goods& goods) {
    if (goods.item == Goods::monthCard) return std::to_string(monthCardGold);
    return std::string(utf8::cut(goods.name, std::max(utf8::count(goods.name), unit) - unit));
}

// How the shop's word is passed on to the payment server.
constexpr int unknown = 0, success = 1;
constexpr std::pair<std::string_view, int> outcomes[] = {
    {"SDKDOSDKCOM_PAY_SUCCESS", success}, {"SDKDOSDKCOM_PAY_FAILED", 2}, {"SDKDOSDKCOM_PAY_CANCEL", 3}};

constexpr int paidState = 2;
constexpr double shopOpens = 5;                       // seconds, in which nothing else can be bought
constexpr double firstPause = 5, longestPause = 300;  // between two questions after an order

// The orders that are neither paid nor given up, the newest last. They are kept at once: the shop may take the player
// out of the program, and the system may end it then.
constexpr const char* openOrders = "orders";
constexpr std::size_t mostOpen = 20;
constexpr double patience = 300;      // seconds, after which an order of which nobody spoke stands in nobody's way
constexpr double longestWay = 86400;  // as many for one that was paid for; then nobody asks for it any more, either

std::string buyer() {
    return fmt::format("{}@{}", player().session.account, connection().server.toString());
}

Value orderOf(const std::string& id) {
    for (const Value order : settings()[openOrders])
        if (order["id"].toString() == id) return order;
    return {};
}

void remember(const std::string& id, const Value& now) {
    List<Value> orders;
    for (const Value order : settings()[openOrders])
        if (order["id"].toString() != id) orders.push_back(order);
    if (!now.isNull()) orders.push_back(now);
    if (orders.size() > mostOpen) orders.erase(orders.begin());
    settings().set(openOrders, orders);
    settings().flush();
}

void forget(const std::string& id) {
    remember(id, {});
}

// What the shop has said of it, if it is still open.
std::optional<int> outcomeOf(const std::string& id) {
    const Value order = orderOf(id);
    return order.isNull() ? std::optional<int>() : order["outcome"].toInt();
}

double ageOf(const Value& order) {
    return theClock().date() - order["date"].toDouble();
}

}  // namespace

Purchases::Purchases() {
    scope_.on(NoticeKey::CommonUpdate_PAY_RESULT, [this](const std::any& told) {
        const auto& result = std::any_cast<const Platform::PaymentResult&>(told);
        close(result.status, result.order);
    });
}

bool Purchases::awaits(const std::string& item) const {
    for (const Value order : settings()[openOrders]) {
        if (order["item"].toString() != item || order["buyer"].toString() != buyer()) continue;
        const int outcome = order["outcome"].toInt();
        if (outcome == success && ageOf(order) < longestWay) return true;
        if (outcome == unknown && ageOf(order) < patience) return true;
    }
    return false;
}

void Purchases::buy(const Goods& goods, Told ordered, Told paid) {
    const bool again = goods.item == Goods::monthCard && awaits(goods.item);  // the servers would sell it once more
    if (buying_ || again) return toast(tr("@paymentUnderWay"));
    buying_ = "";
    const auto giveUp = [this](const std::string& why = "") {
        buying_.reset();
        toast(why.empty() ? tr("@notOrdered") : why);
    };
    const auto then = [=, this](const Value& reply) {
        const std::string id = reply["orderId"].toString();
        if (id.empty()) return giveUp();
        open_.push_back({id, paid});
        buying_ = id;
        remember(id, Value::object({{"id", id},
                                    {"buyer", buyer()},
                                    {"item", goods.item},
                                    {"date", theClock().date()},
                                    {"outcome", unknown}}));
        const auto silent = [this, order = open_.back()] {
            if (buying_ != order.id) return;  // the shop has spoken
            buying_.reset();
            ask(order, unknown, firstPause);
        };
        scope_.after(shopOpens, silent, {.whileCovered = true, .real = true});
        hand(goods, id);
        if (ordered) ordered(id);
    };
    const auto failed = [=, this](const Refusal& refusal) {
        if (refusal.why != Refusal::NoNetwork) return giveUp(refusal.reply["err"].toString());
        buying_.reset();
        openPopup<Ask>({.text = tr("@wufalj"), .yes = [=, this] { buy(goods, ordered, paid); }});
    };
    const Session& session = player().session;
    send(scope_, request::createOrder,
         {{"account", session.account},
          {"serverId", connection().server},
          {"payitem", itemOf(goods).number},
          {"pf", platform().package()},
          {"roleid", player().id()},
          {"rolename", session.loginName},
          {"rolelevel", player().level()},
          {"roleviplevel", player().vip()},
          {"roleaddgold", amountOf(goods)},
          {"payprice", goods.price}},
         {.then = then, .failed = failed, .ownWords = true});
}

void Purchases::hand(const Goods& goods, const std::string& id) {
    const Session& session = player().session;
    platform().pay(Value::object({{"orderId", id},
                                  {"payitemId", goods.item},
                                  {"productCode", itemOf(goods).code},
                                  {"productName", goods.name},
                                  {"price", goods.price},
                                  {"basegold", goods.gold},
                                  {"Type", goods.item == Goods::monthCard ? "1" : "0"},
                                  {"account", session.account},
                                  {"roleId", player().id()},
                                  {"roleName", player().name()},
                                  {"zoneId", connection().server},
                                  {"zoneName", session.serverName.empty() ? "无" : session.serverName},
                                  {"partyName", "无帮派"},
                                  {"roleLevel", player().level()},
                                  {"roleVipLevel", player().vip()},
                                  {"balance", player().gold()}}));
}

// Which one the shop speaks of is clear if it says so, or if there is only one. Else all stay open, and are asked for.
void Purchases::close(const std::string& status, const std::string& id) {
    const auto outcome = std::ranges::find(outcomes, status, [](const auto& one) { return one.first; });
    auto order = std::ranges::find(open_, id, &Order::id);
    if (order == open_.end() && open_.size() == 1 && !outcomeOf(id)) order = open_.begin();
    if (order == open_.end() || outcome == std::end(outcomes)) return;
    const Order closed = *order;
    open_.erase(order);
    if (closed.id == buying_) buying_.reset();
    const Value known = orderOf(closed.id);
    if (known.isNull()) return;  // it was asked for meanwhile, and has arrived
    remember(closed.id, known.with({{"outcome", outcome->second}}));
    ask(closed, outcome->second, firstPause);
}

bool Purchases::resume() {
    const auto paid = [this](const std::string&) {
        toast(tr("@earlierPaid"));
        heart().askForPlayer();
        post(offersChanged);
    };
    bool any = false;
    for (const Value order : settings()[openOrders]) {
        if (order["buyer"].toString() != buyer()) continue;
        any = true;
        if (ageOf(order) < 0)  // the clock was set back
            remember(order["id"].toString(), order.with({{"date", theClock().date()}}));
        ask({order["id"].toString(), paid}, order["outcome"].toInt(), firstPause);
    }
    return any;
}

void Purchases::arrived(const std::string& id) {
    forget(id);
}

// What the shop took money for, or never spoke of, is asked for until the payment server has it or knows nothing of it,
// also after the next login. All else only has to be told.
void Purchases::ask(const Order& order, int outcome, double pause) {
    const auto again = [=, this] {
        const bool patient = pause == longestPause;  // a clock may have been set a year ahead since then
        if (patient && ageOf(orderOf(order.id)) > longestWay) return forget(order.id);
        scope_.after(pause, [=, this] { ask(order, outcome, std::min(2 * pause, longestPause)); },
                     {.whileCovered = true, .real = true});
    };
    const bool waits = outcome == success || outcome == unknown;
    const auto then = [=](const Value& reply) {
        if (outcomeOf(order.id) != outcome) return;  // the shop has spoken since then, or it was counted already
        const bool paid = reply["status"].toInt() == paidState;
        if (paid || !waits) forget(order.id);
        if (paid && order.paid) order.paid(order.id);
        if (!paid && waits) again();
    };
    const auto failed = [=](const Refusal& refusal) {
        if (refusal.why != Refusal::Refused) return again();
        if (outcomeOf(order.id) == outcome) forget(order.id);
    };
    send(scope_, request::orderState, {{"token", order.id}, {"tokentype", outcome}},
         {.then = then, .failed = failed, .quiet = true});
}
