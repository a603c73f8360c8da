/*
 * Hosts a ShopPage and adds the reroll of its offers. Replies reach this page through the
 * readOffers callback, which first stores the reroll state in loadAndShowRerollState() and then
 * returns the offers. That state decides what the button shows and what confirmReroll() charges. A
 * finished reroll gives its reply to the embedded page, and the countdown to the next free reroll
 * updates the same state in between.
 */
#include "game/Exchange/MysteryShopPage.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Activity/HubPages.h"
#include "game/Core/Navigator.h"
#include "game/Trade/ShopPage.h"
#include "net/requests/Activity.h"
#include "ui/Countdown.h"
#include "ui/DrawSender.h"
#include "ui/Spending.h"
#include "ui/Toast.h"

namespace {

// Both are ids for errorText(). One refuses a reroll when the gold limit is used up, the other
// tells the player that the next reroll costs gold.
constexpr int noRerollLeftError = 2400005, costsGoldMessage = 2400010;

// Turns the records under key "1" into offers; a record without "num" stands for one item.
List<ShopOffer> offersFrom(const Json& reply) {
    List<ShopOffer> all;
    for (const Json& record : reply["1"])
        all.push_back(
            {.id = record["id"].toInt(),
             .itemStack = {{.kind = ItemKind(record["type"].toInt()), .id = record["itemId"].toInt()},
                           record["num"].toLong(1)},
             .stackPrice = {.currency = Currency(record["money"].toInt()), .basePrice = record["price"].toLong()},
             .ownedCount = std::nullopt,
             .remainingPurchases = record["upLimit"].toInt(),
             .limitPeriod = ShopOffer::Batch});
    return all;
}

// The second argument, unused here, has no place in the request: a purchase names only the offer,
// and the constructor sets buysOneAtATime.
Request purchaseRequest(const ShopOffer& offer, int) {
    return {request::buyInMysteryShop, {{"id", offer.id}}};
}

// Gold and silver are deducted locally because the reply has no balance for them. The jades take
// the balances from the reply, whatever was paid. The offer is changed in place, and its remaining
// purchases stay as they were if the reply lacks key "3".
ShopConfig::RefusalOrNewList readResultAndCorrectOffer(const Json& reply, ShopOffer& offer) {
    const Currency currency = offer.stackPrice.currency;
    if (currency == Currency::Gold || currency == Currency::Silver) offer.stackPrice.deductFromPurse();
    purse().setAmount(Currency::SoulJade, reply["2"]);
    purse().setAmount(Currency::SpiritJade, reply["4"]);
    offer.remainingPurchases = reply["3"].toInt(offer.remainingPurchases);
    return {};
}
const HubPageRegistrar mysteryShop{HubPageId::MysteryShop,
                                   {.build = pageBuilder<MysteryShopPage>(), .requiredFeature = Feature::MysteryShop}};

}  // namespace

MysteryShopPage::MysteryShopPage(Size size) : Page(size, "exchange/mystery") {
    ui.setText("changeBtn", tr("@ChangeWares"));
    // Stays disabled until loadAndShowRerollState() has stored a cost, so a reroll cannot start
    // from the initial Unknown.
    ui.setEnabled("changeBtn", false);
    onTap("changeBtn", [this] { confirmReroll(); });
    onTap("lianhuaBtn", [] { navigator().goToScreen(ScreenId::FurnaceScreen); });
    showRerollPrice();
    ShopConfig shop{.listRequest = {request::mysteryShopOffers},
                    .purchaseRequest = purchaseRequest,
                    .readResultAndCorrectOffer = readResultAndCorrectOffer};
    // The order matters little to the offers, but both steps belong here: this callback is how the
    // reroll state gets its values from a list reply.
    shop.readOffers = [this](const Json& reply) {
        loadAndShowRerollState(reply);
        return offersFrom(reply);
    };
    shop.shownCurrencies = {Currency::SoulJade, Currency::SpiritJade};
    shop.usesBuyTexts = shop.buysOneAtATime = true;
    embeddedShopPage_ = ui["page"].makeChild<ShopPage>(ui["page"].size(), std::move(shop));
}

void MysteryShopPage::refetch() {
    embeddedShopPage_->refetch();
}

// Keys "5" and "4" fall back to the current values if they are missing.
void MysteryShopPage::loadAndShowRerollState(const Json& reply) {
    purse().setAmount(Currency::SoulJade, reply["3"]);
    purse().setAmount(Currency::SpiritJade, reply["9"]);
    // Numbers outside the enum are pulled to its ends before the cast, so 9 is treated as Gold and
    // -2 as Unknown.
    rerollCost_ = RerollCost(std::clamp(reply["5"].toInt(rerollCost_), int(Unknown), int(Gold)));
    freeRerollOrTokenCount_ = reply["4"].toInt(freeRerollOrTokenCount_);
    rerollPriceGold_ = reply["6"].toInt();
    maxFreeRerolls_ = reply["7"].toInt();
    // The limit is optional: until a reply has sent one, it stays empty and confirmReroll() does
    // not check it.
    if (reply.has("8")) remainingGoldRerolls_ = reply["8"].toInt();
    startFreeRerollCountdown(reply["2"]);
    ui.setEnabled("changeBtn", true);
    showRerollPrice();
}

// Draws the button's price and the label beside it from the stored state, so whoever changes that
// state has to call this afterwards.
void MysteryShopPage::showRerollPrice() {
    DrawPrice price;
    if (rerollCost_ == Gold)
        price.cost = {Item::fromItemTable(int(Currency::Gold)), rerollPriceGold_};
    else if (freeRerollOrTokenCount_ > 0 && rerollCost_ == Token)
        price.otherPriceText = tr("@ChangeTokens", freeRerollOrTokenCount_);
    else if (freeRerollOrTokenCount_ > 0)
        price.textIfFreeNow = tr("@freeTries", freeRerollOrTokenCount_);
    showDrawPrice(ui, "change", price);
    // With a maximum of 3, a count of 3 under Free gives the text for a full stock, while 2 gives
    // an empty label.
    ui.setText("leftLabel", rerollCost_ == Gold && remainingGoldRerolls_
                                ? tr("@GoldChangesLeft", *remainingGoldRerolls_)
                            : rerollCost_ == Free && freeRerollOrTokenCount_ >= maxFreeRerolls_ ? tr("@MostFreeChanges")
                                                                                                : "");
}

// Asks the server for the new number of free rerolls when the countdown ends.
void MysteryShopPage::startFreeRerollCountdown(const Json& seconds) {
    // Stopping and clearing come before the early return, so a reply without a waiting time also
    // removes an old countdown.
    stopCountdown(ui["waitLabel"]);
    ui.setText("waitLabel", "");
    if (seconds.toInt() <= 0) return;
    const auto then = [this](const Json& reply) {
        // Only a positive count switches the cost to Free. Otherwise the token or gold cost
        // remains until another reply changes it.
        if (const int freeRerolls = reply["2"].toInt(); freeRerolls > 0) {
            rerollCost_ = Free;
            freeRerollOrTokenCount_ = freeRerolls;
        }
        // Restarts with the waiting time from this reply, which makes a chain of countdowns that
        // ends at zero seconds.
        startFreeRerollCountdown(reply["1"]);
        showRerollPrice();
    };
    startCountdown(ui["waitLabel"], TimePoint::in(seconds), Request{request::mysteryShopRerollTime, {}, {.then = then}},
                   {.textTemplate = tr("@NextFreeChange")});
}

// The cost is fixed in a local at the tap, and the check, the price and the reply handler all use
// that value.
void MysteryShopPage::confirmReroll() {
    const bool costsGold = rerollCost_ == Gold;
    if (costsGold && remainingGoldRerolls_ && *remainingGoldRerolls_ <= 0)
        return showToast(errorText(noRerollLeftError));
    // Free and token rerolls have a price of 0, so no gold is deducted for them.
    const Price price{.basePrice = costsGold ? rerollPriceGold_ : 0};
    const auto then = [=, this](const Json& reply) {
        // Counts down before the reply is loaded, because a fresh limit in the reply must win over
        // the local guess. With 1 left this gives 0, and the next tap is refused.
        if (costsGold && remainingGoldRerolls_) --*remainingGoldRerolls_;
        embeddedShopPage_->loadAndShow(reply);
        // Here rerollCost_ already holds the cost of the next reroll, so this fires just when the
        // change to gold happens.
        if (!costsGold && rerollCost_ == Gold) showToast(errorText(costsGoldMessage));
    };
    confirmLargeSpending(*this, price, [=, this] {
        // If the request fails, the list is fetched anew to bring the cost, the limit and the
        // offers back in step with the server.
        send(request::rerollMysteryShop, {},
             {.then = then, .onFailure = [this](const RequestError&) { refetch(); }, .priceToDeduct = price});
    });
}
