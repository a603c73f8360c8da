#include "game/Recharge/Pay.h"

#include "data/Texts.h"
#include "game/Core/Heart.h"
#include "net/Sender.h"
#include "net/requests/Shop.h"
#include "ui/Toast.h"

namespace {

constexpr double askEvery = 2;
enum { Unknown = -1, Failed, Paid = 2 };  // anything else: not yet

void follow(Scope& asking, const std::string& order, const Payment& payment) {
    const auto again = [=, &asking] { follow(asking, order, payment); };
    const auto then = [=](const Value& reply) {
        const int result = reply["result"].toInt(1);
        const bool over = result == Unknown || result == Failed || result == Paid;
        if (over && !(result == Paid && payment.paid))  // who hears of it shows it
            toast(tr(result == Paid ? "@PaymentArrived" : result == Failed ? "@PaymentFailed" : "@OrderUnknown"));
        if (payment.told) payment.told();
        if (result == Paid && payment.paid) payment.paid();
        if (!over) again();
    };
    const auto ask = [=, &asking] {
        send(asking, request::paymentStatus, {{"payId", order}},
             {.then = then, .failed = [again](const Refusal&) { again(); }, .quiet = true});
    };
    asking.after(askEvery, ask, {.whileCovered = true});
}

}  // namespace

void payFor(Scope& asking, const Goods& goods, const Payment& payment) {
    const auto ordered = [=, &asking](const std::string& order) { follow(asking, order, payment); };
    const auto arrived = [there = asking.watch()](const std::string&) {
        heart().askForPlayer();
        if (!there()) toast(tr("@earlierPaid"));
    };
    purchases().buy(goods, asking.guard(ordered), arrived);
}
