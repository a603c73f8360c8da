/*
 * Offers pills for stamina or energy, either from the player's stock or bought and used at once.
 * The constructor and each failure lead to renew, which fetches the shop offer, and show stores it
 * and enables the buttons that make sense. Both use and buy send a request, add the gain to the
 * player's stats and close the popup.
 */
#include "game/Owned/PillBox.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Core/Heart.h"
#include "game/Player/Bag.h"
#include "net/requests/Bag.h"
#include "net/requests/Shop.h"
#include "ui/CountBox.h"
#include "ui/Paying.h"

namespace {

void fill(int pill, int gain) {
    // The gain is added on top of the present value, so callers pass the difference and not the
    // new total.
    if (pill == PillBox::Energy)
        player().set({.energy = player().energy().now + gain});
    else
        player().set({.stamina = player().stamina().now + gain});
}

}  // namespace

PillBox::PillBox(const Options& options) : Popup({.layout = "public/pill"}), pill_(options.pill) {
    const bool energy = options.pill == Energy;
    ui.text("titleLabel", tr(energy ? "@EnergyShort" : "@StaminaShort"));
    ui.icon("iconSprite", pill_);
    ui.text("nameLabel", pill_.name(), pill_.color());
    ui.text("gainLabel", tr(energy ? "@EnergyGain" : "@StaminaGain", pill_["para2"].toInt()));
    onTap("useBtn", [this] { use(); });
    onTap("buyBtn", [this] { buy(); });
    renew();
}

void PillBox::renew() {
    // Both buttons stay disabled until show has stored a reply, since use depends on held_ and buy
    // on offer_.
    ui.enable("useBtn", false);
    ui.enable("buyBtn", false);
    fetch(*this, request::shopOffer, {{"id", pill_.id}}, [this](const Value& reply) { show(reply); });
}

void PillBox::show(const Value& reply) {
    offer_ = reply["1"];
    held_ = reply["2"].toLong();
    ui.text("heldLabel", tr("@HaveTxt", held_));
    ui.text("priceLabel", offer_["coin"].toString());
    ui.enable("useBtn", held_ > 0);
    // The purchase request needs the ID of the offer, so an offer without one cannot be bought.
    ui.enable("buyBtn", offer_.has("id"));
}

void PillBox::use() {
    open<CountBox>({.title = pill_.name(),
                    .text = tr("@HaveTxt", held_),
                    .most = int(std::min(held_, Bag::mostAtOnce)),
                    .done = [this](int count) { use(count); }});
}

void PillBox::use(int count) {
    // The total gain for all used pills comes from the reply, whereas buy takes the gain of a
    // single pill from its own data. The stock in the bag has changed too, so it is marked as
    // outdated.
    const auto keep = [pill = pill_.id](const Value& reply) {
        bag().outdate();
        fill(pill, reply["2"][0]["n"].toInt());
    };
    send(request::useItem, {{"id", pill_.id}, {"num", count}},
         {.keep = keep, .then = [this](const Value&) { close(); }, .failed = [this](const Refusal&) { lost(); }});
}

void PillBox::buy() {
    const long long price = offer_["coin"].toLong();
    if (!mayPay({.first = price})) return;
    const auto keep = [pill = pill_.id, gain = pill_["para2"].toInt()](const Value&) { fill(pill, gain); };
    send(request::buy, {{"id", offer_["id"]}, {"n", 1}, {"coinType", offer_["coinType"]}, {"coin", price}, {"auto", 1}},
         {.keep = keep, .then = [this](const Value&) { close(); }, .failed = [this](const Refusal&) { lost(); }});
}

// Without an answer it may have been done all the same: how much is there now?
void PillBox::lost() {
    // The bag, the player and the offer are all requested anew, because each could have changed.
    // The popup stays open for another try.
    bag().outdate();
    heart().askForPlayer();
    renew();
}
