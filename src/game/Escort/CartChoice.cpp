/*
 * Lets the player draw or summon a cart and send it off. load() fills the popup from the server's
 * state, and came() updates it after each call, while start() builds the cart for the opener and
 * closes. quality_ is shared by all of these, with 0 for a cart that is not known yet. Replies
 * from another day and refusals lead back to renew().
 */
#include "game/Escort/CartChoice.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Owned/Growth.h"
#include "net/requests/Contest.h"
#include "ui/Draws.h"
#include "ui/Offer.h"
#include "ui/Toast.h"

namespace {

constexpr int best = Cart::Gold, carts = 4, rounds = 5;
constexpr int noEscorts = 3400006, isBest = 3400010, newDay = 3400011;
// Sent to the server as "tag": 1 for a draw, 2 for a summons.
enum Way { ByChance = 1, Summoned };

// "银币 40000 ×1.5"
std::string payText(const Reward& pay, bool bonus) {
    // The rule is a percentage: 150 becomes X1.5, and 200 becomes X2 without decimals.
    const std::string times = bonus ? fmt::format(" X{:g}", escortRule(EscortRule::Bonus) / 100.0) : "";
    return fmt::format("{} {}{}", pay.name(), pay.count, times);
}

}  // namespace

CartChoice::CartChoice(Options options) : Popup({.layout = "escort/choice"}), options_(std::move(options)) {
    ui.text("rulesLabel", table("data_ui_ui").find(9)["content"].toString());
    ui.text("summonLabel", std::to_string(escortRule(EscortRule::SummonPrice)));
    for (int quality = 1; quality <= best; ++quality)
        ui.text(fmt::format("name{}", quality), cartName(quality), cartColor(quality));
    onTap("refreshBtn", [this] {
        if (!mayCall()) return;
        const bool isGood = quality_ == Cart::Purple;  // only one is better
        givesUp(*this, isGood ? tr("@GivesUpCart", cartName(quality_)) : "", [this] { call(ByChance); });
    });
    onTap("summonBtn", [this] {
        offer(*this, {.text = tr("@zhaohuanjbc"),
                      .cost = escortRule(EscortRule::SummonPrice),
                      .needs = [this] { return mayCall(); },
                      .buy = [this] { call(Summoned); },
                      .unjudged = true});
    });
    onTap("startBtn", [this] { start(); });
    // Nothing is known before the first reply, so no cart is marked and the buttons stay off until
    // load() allows them.
    mark(0);
    for (const char* price : {"freeLabel", "priceRow"}) ui.show(price, false);
    allow(false);
    renew();
}

void CartChoice::renew() {
    fetch(*this, request::cartChoice, {}, [this](const Value& reply) { load(reply); });
}

void CartChoice::load(const Value& reply) {
    escorts_ = reply["detainTimes"].toInt();
    draws_ = reply["refreshTimes"].toInt();
    // Here 0 means that the bonus hour is on. A missing field counts as off.
    paysMore_ = reply["isInActivetime"].toInt(1) == 0;
    // load() runs after each renewal, so the previous timer has to go or several would renew side
    // by side. The extra second puts the fetch after the change of pay.
    nextHour_.stop();
    nextHour_ = after(payChanges().left() + 1, [this] { renew(); }, {.real = true});
    for (int quality = 1; quality <= best; ++quality) {
        int line = 0;
        for (const Reward& pay : payFor(quality))
            ui.text(fmt::format("pay{}_{}", quality, ++line), payText(pay, paysMore_));
    }
    ui.text("timesLabel",
            fmt::format("{}{}　　{}{}", tr("@yabiaocs"), escorts_, tr("@jiebiaocs"), reply["robTimes"].toInt()));
    // A missing or zero quality becomes 1, so after loading there is a cart that can be sent.
    mark(std::max(1, reply["lastQuality"].toInt()));
    showPrice();
    allow(true);
}

void CartChoice::mark(int quality) {
    // More than a picture: mayCall() and start() go by this value.
    quality_ = quality;
    for (int one = 1; one <= best; ++one) ui.show(fmt::format("chosen{}", one), one == quality);
}

void CartChoice::showPrice() {
    ui.show("freeLabel", draws_ == 0);
    ui.show("priceRow", draws_ > 0);
    ui.text("priceLabel", std::to_string(escortRule(EscortRule::DrawPrice)));
}

void CartChoice::allow(bool now) {
    for (const char* button : {"refreshBtn", "summonBtn", "startBtn"}) ui.enable(button, now);
}

bool CartChoice::isNewDay(const Value& reply) {
    // Here 0 means that the day has changed, and a missing field that it has not. On true the
    // caller must drop the reply, as the state is being fetched again.
    if (reply["isOtherDay"].toInt(1) != 0) return false;
    toast(errorText(newDay));
    renew();
    return true;
}

bool CartChoice::mayCall() const {
    return mayGrow({{quality_ < best, errorText(isBest)}});
}

// Until it is known which cart is there, none is called or sent.
Hold CartChoice::busy() {
    // call() and start() keep the result in their reply callbacks, which ties the hold to the
    // request.
    return hold({&ui.get<Button>("refreshBtn"), &ui.get<Button>("summonBtn"), &ui.get<Button>("startBtn")});
}

void CartChoice::call(int how) {
    send(request::callCart, {{"tag", how}},
         {.then = [=, this, busy = busy()](const Value& reply) { came(how, reply); },
          .failed = [this](const Refusal&) { renew(); }});
}

// A light runs around the carts and slows down on the one that comes.
void CartChoice::came(int how, const Value& reply) {
    if (isNewDay(reply)) return;
    const int quality = reply["quality"].toInt(1);
    draws_ = reply["refreshTimes"].toInt();
    showPrice();
    if (how == Summoned) return mark(quality);
    // Five rounds of four plus the way to the cart: for quality 3 this is 22 steps, and 22 % 4 + 1
    // is 3. Adding 0.5 rounds to the nearest cart, so 21.6 already marks the third.
    runAndRest(
        *this, carts * rounds + quality - 1, [this](double gone) { mark(int(gone + 0.5) % carts + 1); },
        [=, this] { mark(quality); });
}

void CartChoice::start() {
    if (quality_ == 0) return toast(tr("@xuanzebc"));
    if (escorts_ <= 0) return toast(errorText(noEscorts));
    const auto then = [this, busy = busy()](const Value& reply) {
        // In both cases the popup stays open and the opener is told nothing.
        if (isNewDay(reply) || reply["result"].toInt() != 1) return;
        Cart cart;
        cart.quality = quality_;
        cart.name = player().name();
        cart.level = player().level();
        const Value number = Value::parse(player().id());  // as on the road, where it is one
        // An id that does not parse is kept as text.
        cart.owner = number.isNull() ? Value(player().id()) : number;
        cart.key = reply["dartKey"];
        // Set before the opener is told, so that its callback can already read what is due.
        escorts().due = payFor(quality_, paysMore_);
        tell(options_.started, cart);
        close();
    };
    send(request::startEscort, {},
         {.then = then,
          .failed = [this](const Refusal&) { renew(); },
          .doubtful = [] { navigator().setState(GAME_STATE::STATE_YABIAO_SCENE); }});
}
