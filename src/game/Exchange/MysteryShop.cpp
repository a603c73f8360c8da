/*
 * Surrounds an embedded ShopPage with a button that changes its wares. The readOffers callback
 * passes a reply through load() before wares() turns it into offers, so the refresh state and the
 * offers come from the same reply. show() draws the button's price from that state,
 * startFreeCountdown() waits for the next free refresh, and refreshOffers() hands its own reply to
 * the ShopPage.
 */
#include "game/Exchange/MysteryShop.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Activity/HubPages.h"
#include "game/Core/Navigator.h"
#include "game/Trade/ShopPage.h"
#include "net/requests/Activity.h"
#include "ui/Countdown.h"
#include "ui/DrawController.h"
#include "ui/Spending.h"
#include "ui/Toast.h"

namespace {

// Ids for errorText(): the first when no gold refresh remains, the second when a refresh without
// gold leaves gold as the next cost.
constexpr int noMoreToday = 2400005, costsGoldNow = 2400010;

// Reads the list under key "1". A ware without a count is a single item.
List<ShopOffer> wares(const Json& reply) {
    List<ShopOffer> all;
    for (const Json& ware : reply["1"])
        all.push_back({.id = ware["id"].toInt(),
                       .itemStack = {{.kind = ItemKind(ware["type"].toInt()), .id = ware["itemId"].toInt()},
                                     ware["num"].toLong(1)},
                       .price = {.currency = Currency(ware["money"].toInt()), .basePrice = ware["price"].toLong()},
                       .ownedCount = -1,
                       .remainingPurchases = ware["upLimit"].toInt(),
                       .limitPeriod = ShopOffer::Batch});
    return all;
}

// The count is ignored and only the id is sent, which fits buysOneAtATime in the constructor.
Request buy(const ShopOffer& ware, int) {
    return {request::buyInMysteryShop, {{"id", ware.id}}};
}

// The reply carries new balances for the two jades only, so a price in gold or silver is deducted
// here. Jade is set, not deducted, so that it is not charged twice.
ShopConfig::PurchaseResult bought(const Json& reply, ShopOffer& ware) {
    const Currency paid = ware.price.currency;
    if (paid == Currency::Gold || paid == Currency::Silver) ware.price.deductFromPurse();
    purse().setAmount(Currency::SoulJade, reply["2"]);
    purse().setAmount(Currency::SpiritJade, reply["4"]);
    ware.remainingPurchases = reply["3"].toInt(ware.remainingPurchases);
    return {};
}
const HubPageRegistration mysteryShop{HubPageId::MysteryShop,
                                      {.build = pageBuilder<MysteryShop>(), .requiredFeature = Feature::MysteryShop}};

}  // namespace

MysteryShop::MysteryShop(Size size) : Page(size, "exchange/mystery") {
    ui.setText("changeBtn", tr("@ChangeWares"));
    // load() enables the button; before that the cost of a refresh is not known.
    ui.setEnabled("changeBtn", false);
    onTap("changeBtn", [this] { refreshOffers(); });
    onTap("lianhuaBtn", [] { navigator().goToScreen(ScreenId::FurnaceScreen); });
    show();
    ShopConfig shop{.listRequest = {request::mysteryShopOffers}, .purchaseRequest = buy, .readPurchase = bought};
    shop.readOffers = [this](const Json& reply) {
        load(reply);
        return wares(reply);
    };
    shop.shownCurrencies = {Currency::SoulJade, Currency::SpiritJade};
    shop.isPurchase = shop.buysOneAtATime = true;
    shop_ = ui["page"].makeChild<ShopPage>(ui["page"].size(), std::move(shop));
}

void MysteryShop::refetch() {
    shop_->refetch();
}

void MysteryShop::load(const Json& reply) {
    purse().setAmount(Currency::SoulJade, reply["3"]);
    purse().setAmount(Currency::SpiritJade, reply["9"]);
    // The clamp keeps the cast inside the enum: 7 becomes Gold and -1 becomes Nothing. A reply
    // without the key keeps the current cost.
    refreshCost_ = RefreshCost(std::clamp(reply["5"].toInt(refreshCost_), int(Nothing), int(Gold)));
    freeRefreshCount_ = reply["4"].toInt(freeRefreshCount_);
    refreshPriceGold_ = reply["6"].toInt();
    maxFreeRefreshes_ = reply["7"].toInt();
    // A reply without this key leaves the earlier count, or the lack of one, as it was.
    if (reply.has("8")) remainingGoldRefreshes_ = reply["8"].toInt();
    startFreeCountdown(reply["2"]);
    ui.setEnabled("changeBtn", true);
    show();
}

// Works from the members alone, so it must run again after each change to them. The constructor
// calls it before any reply, when there is no price to draw.
void MysteryShop::show() {
    DrawPrice price;
    if (refreshCost_ == Gold)
        price.cost = {Item::byId(int(Currency::Gold)), refreshPriceGold_};
    else if (freeRefreshCount_ > 0)
        (refreshCost_ == Token ? price.otherPriceText : price.freeText) =
            tr(refreshCost_ == Token ? "@ChangeTokens" : "@freeTries", freeRefreshCount_);
    showDrawPrice(ui, "change", price);
    // Without a known limit the gold text is left out. With 3 free refreshes of at most 3 the
    // label says that no more can gather, and in other cases it is blanked.
    ui.setText("leftLabel", refreshCost_ == Gold && remainingGoldRefreshes_
                                ? tr("@GoldChangesLeft", *remainingGoldRefreshes_)
                            : refreshCost_ == Free && freeRefreshCount_ >= maxFreeRefreshes_ ? tr("@MostFreeChanges")
                                                                                             : "");
}

// Asks the server for the new number of free refreshes when the countdown ends.
void MysteryShop::startFreeCountdown(const Json& seconds) {
    // Any running countdown is stopped first, so the label never has two, and zero or negative
    // seconds leave it empty.
    stopCountdown(ui["waitLabel"]);
    ui.setText("waitLabel", "");
    if (seconds.toInt() <= 0) return;
    const auto then = [this](const Json& reply) {
        // A count of zero changes nothing, so a cost of Token or Gold stays in force.
        if (const int free = reply["2"].toInt(); free > 0) {
            refreshCost_ = Free;
            freeRefreshCount_ = free;
        }
        // The reply also brings the next waiting time, so the countdown renews itself until that
        // is zero or less.
        startFreeCountdown(reply["1"]);
        show();
    };
    startCountdown(ui["waitLabel"], TimePoint::in(seconds),
                   Request{request::mysteryShopRefreshTime, {}, {.then = then}},
                   {.textTemplate = tr("@NextFreeChange")});
}

void MysteryShop::refreshOffers() {
    const bool costs = refreshCost_ == Gold;
    // An unknown limit does not block the refresh; the server decides then.
    if (costs && remainingGoldRefreshes_ && *remainingGoldRefreshes_ <= 0) return showToast(errorText(noMoreToday));
    const Price price{.basePrice = costs ? refreshPriceGold_ : 0};
    const auto then = [=, this](const Json& reply) {
        // This uses the cost from the time of the tap, since loading the reply replaces
        // refreshCost_. It comes first so that a count in the reply can overwrite it: 3 becomes 2,
        // or whatever key "8" says.
        if (costs && remainingGoldRefreshes_) --*remainingGoldRefreshes_;
        shop_->load(reply);
        if (!costs && refreshCost_ == Gold) showToast(errorText(costsGoldNow));
    };
    confirmSpending(*this, price, [=, this] {
        // After a failure the state is fetched again, as the cost or the limit shown may be out of
        // date.
        send(request::refreshMysteryShop, {},
             {.then = then, .onFailure = [this](const RequestError&) { refetch(); }, .priceToDeduct = price});
    });
}
