/*
 * Offers one fixed kind of pill against a lack of stamina, either from the player's stock or from
 * the shop. The offer is requested on opening, and its reply fills the labels and decides which
 * buttons work. Using and buying then run alike: a successful reply is booked on the player's data
 * and closes the popup, while a failure requests the numbers again and leaves it open.
 */
#include "game/Campaign/StaminaBox.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Bag/Bag.h"
#include "game/Core/Heart.h"
#include "net/requests/Bag.h"
#include "net/requests/Shop.h"
#include "ui/CountBox.h"
#include "ui/Toast.h"

namespace {
constexpr int staminaPill = 4007;
}

StaminaBox::StaminaBox(Options) : Popup({.layout = "campaign/stamina"}), pill_(staminaPill) {
    ui.icon("iconSprite", pill_);
    ui.text("nameLabel", pill_.name(), pill_.color());
    ui.text("gainLabel", tr("@StaminaGain", pill_["para2"].toInt()));
    // Neither button may work before show() has run, as held_ and offer_ are not filled until
    // then.
    ui.enable("useBtn", false);
    ui.enable("buyBtn", false);
    onTap("useBtn", [this] { use(); });
    onTap("buyBtn", [this] { buy(); });
    send(request::shopOffer, {{"id", staminaPill}}, {.then = [this](const Value& reply) { show(reply); }});
}

void StaminaBox::show(const Value& reply) {
    offer_ = reply["1"];
    held_ = reply["2"].toLong();
    ui.text("heldLabel", tr("@HaveTxt", held_));
    ui.text("priceLabel", offer_["coin"].toString());
    ui.enable("useBtn", held_ > 0);
    ui.enable("buyBtn", offer_.has("id"));
}

void StaminaBox::use() {
    open<CountBox>(
        {.title = pill_.name(), .text = tr("@HaveTxt", held_), .most = int(held_), .done = [this](int count) {
             use(count);
         }});
}

void StaminaBox::use(int count) {
    // The lambda does not capture the popup, so the gain is booked on the shared bag and player
    // alone.
    const auto keep = [](const Value& reply) {
        bag().outdate();
        player().set({.stamina = player().stamina().now + reply["2"][0]["n"].toInt()});
    };
    send(request::useItem, {{"id", staminaPill}, {"num", count}},
         {.keep = keep, .then = [this](const Value&) { close(); }, .failed = [this](const Refusal&) { lost(); }});
}

void StaminaBox::buy() {
    const long long price = offer_["coin"].toLong();
    // Both numbers come from the same reply, so the price is compared with the gold reported
    // there, not with player().
    if (offer_["gold"].toLong() < price) return toast(tr("@PriceEnough"));
    const auto keep = [gain = pill_["para2"].toInt()](const Value& reply) {
        player().setMoney({.gold = reply["2"], .silver = reply["3"]});
        player().set({.stamina = player().stamina().now + gain});
    };
    send(request::buy, {{"id", offer_["id"]}, {"n", 1}, {"coinType", offer_["coinType"]}, {"coin", price}, {"auto", 1}},
         {.keep = keep, .then = [this](const Value&) { close(); }, .failed = [this](const Refusal&) { lost(); }});
}

// Without an answer it may have been done all the same: how much is there now?
void StaminaBox::lost() {
    bag().outdate();
    heart().askForPlayer();
    send(request::shopOffer, {{"id", staminaPill}}, {.then = [this](const Value& reply) { show(reply); }});
}
