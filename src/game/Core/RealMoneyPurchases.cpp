#include "game/Core/RealMoneyPurchases.h"

#include <algorithm>

#include "data/NoticeNames.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Clock.h"
#include "engine/Settings.h"
#include "engine/Utf8.h"
#include "game/Core/Platform.h"
#include "net/ConnectionDetails.h"
#include "net/PlayerStatsRefetch.h"
#include "net/Sender.h"
#include "net/requests/Shop.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"
#include "ui/UiController.h"

namespace {

// The payment server and the stores use different numbers for a product.
constexpr struct {
    std::string_view productId;
    int number, code;
} productCodes[] = {{"1_1", 1, 101}, {"1_2", 2, 102},    {"1_3", 3, 103},    {"1_4", 4, 104},
                    {"1_5", 5, 105}, {"1_6", 6, 106},    {"1_7", 7, 107},    {"1_8", 8, 108},
                    {"1_9", 9, 109}, {"1_10", 10, 1010}, {"1_11", 11, 1011}, {"", 0, 1}};

const auto& productCodesOf(const Product& product) {
    const auto* const fallback = std::end(productCodes) - 1;
    return *std::find_if(std::begin(productCodes), fallback,
                         [&](const auto& codes) { return codes.productId == product.productId; });
}

// The payment server expects an amount of gold, and this one stands for the month card.
constexpr int monthCardGold = 30000;
// The number of characters after the amount in a product's name, for example in "60元宝".
constexpr std::size_t unitLength = 2;

std::string goldAmountText(const Product& product) {
    if (product.productId == Product::monthCardId) return std::to_string(monthCardGold);
    return std::string(
        utf8::firstCharacters(product.name, std::max(utf8::characterCount(product.name), unitLength) - unitLength));
}

// Orders are saved and sent to the payment server with the number of their `Platform::PaymentOutcome`, or with
// `unknown` until the store has reported one.
constexpr int unknown = 0, success = int(Platform::PaymentOutcome::Success);

constexpr int paidState = 2;
// No other purchase can start while the store is opening.
constexpr double storeOpeningSeconds = 5;
constexpr double firstRetrySeconds = 5, maxRetrySeconds = 300;

// The setting with the orders that are neither paid nor given up, the newest last. It is saved at once, since the
// system may end the program while the store is open.
constexpr const char* openOrdersKey = "orders";
constexpr std::size_t maxOpenOrders = 20;
// An order without a result from the store blocks further purchases for this time.
constexpr double unansweredOrderSeconds = 300;
// A paid order blocks further purchases and is polled for this time.
constexpr double paidOrderSeconds = 86400;

std::string buyerId() {
    return fmt::format("{}@{}", player().loginDetails.account, connectionDetails().gameServerId.toString());
}

Json savedOrder(const std::string& orderId) {
    for (const Json order : settings()[openOrdersKey])
        if (order["id"].toString() == orderId) return order;
    return {};
}

void saveOrder(const std::string& orderId, const Json& newOrder) {
    List<Json> orders;
    for (const Json order : settings()[openOrdersKey])
        if (order["id"].toString() != orderId) orders.push_back(order);
    if (!newOrder.isNull()) orders.push_back(newOrder);
    if (orders.size() > maxOpenOrders) orders.erase(orders.begin());
    settings().set(openOrdersKey, orders);
    settings().save();
}

void forgetOrder(const std::string& orderId) {
    saveOrder(orderId, {});
}

// Returns the store's result, or nothing if the order is no longer open.
std::optional<int> savedOutcome(const std::string& orderId) {
    const Json order = savedOrder(orderId);
    return order.isNull() ? std::optional<int>() : order["outcome"].toInt();
}

double orderAgeSeconds(const Json& order) {
    return theClock().unixSeconds() - order["date"].toDouble();
}

}  // namespace

RealMoneyPurchases::RealMoneyPurchases() {
    scope_.onNotice(NoticeKey::purchaseEnded, [this](const std::any& notice) {
        const auto& result = std::any_cast<const Platform::PaymentResult&>(notice);
        saveOutcomeAndPoll(int(result.outcome), result.orderId);
    });
}

bool RealMoneyPurchases::isPurchasePending(const std::string& productId) const {
    for (const Json order : settings()[openOrdersKey]) {
        if (order["item"].toString() != productId || order["buyer"].toString() != buyerId()) continue;
        const int outcome = order["outcome"].toInt();
        if (outcome == success && orderAgeSeconds(order) < paidOrderSeconds) return true;
        if (outcome == unknown && orderAgeSeconds(order) < unansweredOrderSeconds) return true;
    }
    return false;
}

void RealMoneyPurchases::buy(const Product& product, OrderHandler onOrdered, OrderHandler onPaid) {
    // The servers would sell a second month card.
    const bool isPending = product.productId == Product::monthCardId && isPurchasePending(product.productId);
    if (orderIdWhileStoreOpens_ || isPending) return showToast(tr("@paymentUnderWay"));
    orderIdWhileStoreOpens_ = "";
    const auto giveUp = [this](const std::string& message = "") {
        orderIdWhileStoreOpens_.reset();
        showToast(message.empty() ? tr("@notOrdered") : message);
    };
    const auto then = [=, this](const Json& reply) {
        const std::string id = reply["orderId"].toString();
        if (id.empty()) return giveUp();
        ordersAwaitingStoreResult_.push_back({id, onPaid});
        orderIdWhileStoreOpens_ = id;
        saveOrder(id, Json::object({{"id", id},
                                    {"buyer", buyerId()},
                                    {"item", product.productId},
                                    {"date", theClock().unixSeconds()},
                                    {"outcome", unknown}}));
        const auto pollIfUnanswered = [this, order = ordersAwaitingStoreResult_.back()] {
            // The store has already reported a result.
            if (orderIdWhileStoreOpens_ != order.id) return;
            orderIdWhileStoreOpens_.reset();
            reportOutcomeAndPoll(order, unknown, firstRetrySeconds);
        };
        scope_.runAfter(storeOpeningSeconds, pollIfUnanswered, {.runsBelowOtherScenes = true, .usesRealTime = true});
        startPayment(product, id);
        if (onOrdered) onOrdered(id);
    };
    const auto onFailure = [=, this](const RequestError& error) {
        if (error.kind != RequestError::NoNetwork) return giveUp(error.reply["err"].toString());
        orderIdWhileStoreOpens_.reset();
        openPopup<QuestionPopup>(
            {.text = tr("@wufalj"), .onConfirmed = [=, this] { buy(product, onOrdered, onPaid); }});
    };
    const LoginDetails& login = player().loginDetails;
    send(scope_, request::createPaymentOrder,
         {{"account", login.account},
          {"serverId", connectionDetails().gameServerId},
          {"payitem", productCodesOf(product).number},
          {"pf", platform().packageName()},
          {"roleid", player().id()},
          {"rolename", login.loginOrRoleName},
          {"rolelevel", player().level()},
          {"roleviplevel", player().vipLevel()},
          {"roleaddgold", goldAmountText(product)},
          {"payprice", product.priceYuan}},
         {.then = then, .onFailure = onFailure, .callerShowsErrors = true});
}

void RealMoneyPurchases::startPayment(const Product& product, const std::string& orderId) {
    const LoginDetails& login = player().loginDetails;
    platform().startPayment(Json::object({{"orderId", orderId},
                                          {"payitemId", product.productId},
                                          {"productCode", productCodesOf(product).code},
                                          {"productName", product.name},
                                          {"price", product.priceYuan},
                                          {"basegold", product.goldAmount},
                                          {"Type", product.productId == Product::monthCardId ? "1" : "0"},
                                          {"account", login.account},
                                          {"roleId", player().id()},
                                          {"roleName", player().name()},
                                          {"zoneId", connectionDetails().gameServerId},
                                          {"zoneName", login.serverName.empty() ? "无" : login.serverName},
                                          {"partyName", "无帮派"},
                                          {"roleLevel", player().level()},
                                          {"roleVipLevel", player().vipLevel()},
                                          {"balance", player().gold()}}));
}

// If the store does not name the order, it must be the only open one. Otherwise all orders stay open and are polled.
void RealMoneyPurchases::saveOutcomeAndPoll(int outcome, const std::string& orderId) {
    auto order = std::ranges::find(ordersAwaitingStoreResult_, orderId, &PendingOrder::id);
    if (order == ordersAwaitingStoreResult_.end() && ordersAwaitingStoreResult_.size() == 1 && !savedOutcome(orderId))
        order = ordersAwaitingStoreResult_.begin();
    if (order == ordersAwaitingStoreResult_.end()) return;
    const PendingOrder answeredOrder = *order;
    ordersAwaitingStoreResult_.erase(order);
    if (answeredOrder.id == orderIdWhileStoreOpens_) orderIdWhileStoreOpens_.reset();
    const Json savedState = savedOrder(answeredOrder.id);
    // The order was already delivered.
    if (savedState.isNull()) return;
    saveOrder(answeredOrder.id, savedState.with({{"outcome", outcome}}));
    reportOutcomeAndPoll(answeredOrder, outcome, firstRetrySeconds);
}

bool RealMoneyPurchases::resumePollingOpenOrders() {
    const auto onPaid = [](const std::string&) {
        showToast(tr("@earlierPaid"));
        playerStatsRefetch().refetch();
        postNotice(NoticeKey::offersChanged);
    };
    bool hasOpenOrders = false;
    for (const Json order : settings()[openOrdersKey]) {
        if (order["buyer"].toString() != buyerId()) continue;
        hasOpenOrders = true;
        // The device's clock was set back.
        if (orderAgeSeconds(order) < 0)
            saveOrder(order["id"].toString(), order.with({{"date", theClock().unixSeconds()}}));
        reportOutcomeAndPoll({order["id"].toString(), onPaid}, order["outcome"].toInt(), firstRetrySeconds);
    }
    return hasOpenOrders;
}

void RealMoneyPurchases::markDelivered(const std::string& orderId) {
    forgetOrder(orderId);
}

// Paid orders and those without a result are polled until the payment server has answered, also after the next login.
// All other results are only reported once.
void RealMoneyPurchases::reportOutcomeAndPoll(const PendingOrder& order, int outcome, double nextRetrySeconds) {
    const auto retry = [=, this] {
        // Orders are only given up after many attempts, since the clock may have been set to a wrong year.
        const bool isLastRetryRate = nextRetrySeconds == maxRetrySeconds;
        if (isLastRetryRate && orderAgeSeconds(savedOrder(order.id)) > paidOrderSeconds) return forgetOrder(order.id);
        scope_.runAfter(
            nextRetrySeconds,
            [=, this] { reportOutcomeAndPoll(order, outcome, std::min(2 * nextRetrySeconds, maxRetrySeconds)); },
            {.runsBelowOtherScenes = true, .usesRealTime = true});
    };
    const bool mayBePaid = outcome == success || outcome == unknown;
    const auto then = [=](const Json& reply) {
        // The store has reported a result in the meantime, or the order was delivered.
        if (savedOutcome(order.id) != outcome) return;
        const bool isPaid = reply["status"].toInt() == paidState;
        if (isPaid || !mayBePaid) forgetOrder(order.id);
        if (isPaid && order.onPaid) order.onPaid(order.id);
        if (!isPaid && mayBePaid) retry();
    };
    const auto onFailure = [=](const RequestError& error) {
        if (error.kind != RequestError::Rejected) return retry();
        if (savedOutcome(order.id) == outcome) forgetOrder(order.id);
    };
    send(scope_, request::paymentOrderState, {{"token", order.id}, {"tokentype", outcome}},
         {.then = then, .onFailure = onFailure, .isBackground = true});
}
