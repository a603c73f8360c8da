/*
 * Sells a truce for a token or gold. `begin` checks the means, sends the request, books the new
 * end of the truce in the treasures model and tells the opener.
 */
#include "game/Treasure/TruceBox.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Treasure/Treasures.h"
#include "net/requests/Contest.h"
#include "ui/Paying.h"
#include "ui/Toast.h"

namespace {
constexpr int price = 20;
// The values are sent as "t" in the request.
enum Payment { Token = 1, Gold };
}  // namespace

TruceBox::TruceBox(Options options) : Popup({.layout = "treasure/truce"}), options_(std::move(options)) {
    ui.text("heldLabel", tr("@HaveTxt", treasures().tokens));
    ui.text("priceLabel", std::to_string(price));
    onTap("tokenBtn", [this] { begin(Token); });
    onTap("goldBtn", [this] { begin(Gold); });
}

void TruceBox::begin(int with) {
    if (with == Gold && !mayPay({.first = price})) return;
    if (with == Token && treasures().tokens <= 0) return toast(tr("@PropNumberEnough"));
    // If a truce runs already, nothing is booked, no token is used and the box stays open for
    // another choice.
    const auto runsAlready = [](const Value& reply) { return reply["4"].toInt() == 1; };
    const auto keep = [=](const Value& reply) {
        if (runsAlready(reply)) return;
        treasures().truce = Moment::in(reply["2"]);
        if (with == Gold) return;
        --treasures().tokens;
        player().outdate(ITEM_TYPE::daoju);
    };
    // Also used when the outcome is in doubt, since the truce may have begun all the same.
    const auto over = [this] {
        tell(options_.changed);
        close();
    };
    const auto then = [=](const Value& reply) {
        if (runsAlready(reply)) return toast(tr("@NoFightTime"));
        toast(tr("@SuccessFourNoFight"));
        over();
    };
    send(request::useTruce, {{"t", std::to_string(with)}}, {.keep = keep, .then = then, .doubtful = over});
}
