#include "game/Exchange/MysteryShopPage.h"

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

constexpr int noRefreshLeftError = 2400005, costsGoldMessage = 2400010;

List<ShopOffer> offersFrom(const Json& reply) {
    List<ShopOffer> all;
    for (const Json& record : reply["1"])
        all.push_back(
            {.id = record["id"].toInt(),
             .itemStack = {{.kind = ItemKind(record["type"].toInt()), .id = record["itemId"].toInt()},
                           record["num"].toLong(1)},
             .stackPrice = {.currency = Currency(record["money"].toInt()), .basePrice = record["price"].toLong()},
             .ownedCount = -1,
             .remainingPurchases = record["upLimit"].toInt(),
             .limitPeriod = ShopOffer::Batch});
    return all;
}

Request purchaseRequest(const ShopOffer& offer, int) {
    return {request::buyInMysteryShop, {{"id", offer.id}}};
}

ShopConfig::PurchaseResult loadPurchase(const Json& reply, ShopOffer& offer) {
    const Currency currency = offer.stackPrice.currency;
    if (currency == Currency::Gold || currency == Currency::Silver) offer.stackPrice.deductFromPurse();
    purse().setAmount(Currency::SoulJade, reply["2"]);
    purse().setAmount(Currency::SpiritJade, reply["4"]);
    offer.remainingPurchases = reply["3"].toInt(offer.remainingPurchases);
    return {};
}
const HubPageRegistration hubPageRegistration{
    HubPageId::MysteryShop, {.build = pageBuilder<MysteryShopPage>(), .requiredFeature = Feature::MysteryShop}};

}  // namespace

MysteryShopPage::MysteryShopPage(Size size) : Page(size, "exchange/mystery") {
    ui.setText("changeBtn", tr("@ChangeWares"));
    ui.setEnabled("changeBtn", false);
    onTap("changeBtn", [this] { confirmRefresh(); });
    onTap("lianhuaBtn", [] { navigator().goToScreen(ScreenId::FurnaceScreen); });
    showRefreshPrice();
    ShopConfig shop{
        .listRequest = {request::mysteryShopOffers}, .purchaseRequest = purchaseRequest, .readPurchase = loadPurchase};
    shop.readOffers = [this](const Json& reply) {
        load(reply);
        return offersFrom(reply);
    };
    shop.shownCurrencies = {Currency::SoulJade, Currency::SpiritJade};
    shop.usesBuyTexts = shop.buysOneAtATime = true;
    shop_ = ui["page"].makeChild<ShopPage>(ui["page"].size(), std::move(shop));
}

void MysteryShopPage::refetch() {
    shop_->refetch();
}

void MysteryShopPage::load(const Json& reply) {
    purse().setAmount(Currency::SoulJade, reply["3"]);
    purse().setAmount(Currency::SpiritJade, reply["9"]);
    refreshCost_ = RefreshCost(std::clamp(reply["5"].toInt(refreshCost_), int(Unknown), int(Gold)));
    freeRefreshOrTokenCount_ = reply["4"].toInt(freeRefreshOrTokenCount_);
    refreshPriceGold_ = reply["6"].toInt();
    maxFreeRefreshes_ = reply["7"].toInt();
    if (reply.has("8")) remainingGoldRefreshes_ = reply["8"].toInt();
    startFreeRefreshCountdown(reply["2"]);
    ui.setEnabled("changeBtn", true);
    showRefreshPrice();
}

void MysteryShopPage::showRefreshPrice() {
    DrawPrice price;
    if (refreshCost_ == Gold)
        price.cost = {Item::fromItemTable(int(Currency::Gold)), refreshPriceGold_};
    else if (freeRefreshOrTokenCount_ > 0 && refreshCost_ == Token)
        price.otherPriceText = tr("@ChangeTokens", freeRefreshOrTokenCount_);
    else if (freeRefreshOrTokenCount_ > 0)
        price.freeNowText = tr("@freeTries", freeRefreshOrTokenCount_);
    showDrawPrice(ui, "change", price);
    ui.setText("leftLabel",
               refreshCost_ == Gold && remainingGoldRefreshes_ ? tr("@GoldChangesLeft", *remainingGoldRefreshes_)
               : refreshCost_ == Free && freeRefreshOrTokenCount_ >= maxFreeRefreshes_ ? tr("@MostFreeChanges")
                                                                                       : "");
}

// Asks the server for the new number of free refreshes when the countdown ends.
void MysteryShopPage::startFreeRefreshCountdown(const Json& seconds) {
    stopCountdown(ui["waitLabel"]);
    ui.setText("waitLabel", "");
    if (seconds.toInt() <= 0) return;
    const auto then = [this](const Json& reply) {
        if (const int freeRefreshes = reply["2"].toInt(); freeRefreshes > 0) {
            refreshCost_ = Free;
            freeRefreshOrTokenCount_ = freeRefreshes;
        }
        startFreeRefreshCountdown(reply["1"]);
        showRefreshPrice();
    };
    startCountdown(ui["waitLabel"], TimePoint::in(seconds),
                   Request{request::mysteryShopRefreshTime, {}, {.then = then}},
                   {.textTemplate = tr("@NextFreeChange")});
}

void MysteryShopPage::confirmRefresh() {
    const bool costsGold = refreshCost_ == Gold;
    if (costsGold && remainingGoldRefreshes_ && *remainingGoldRefreshes_ <= 0)
        return showToast(errorText(noRefreshLeftError));
    const Price price{.basePrice = costsGold ? refreshPriceGold_ : 0};
    const auto then = [=, this](const Json& reply) {
        if (costsGold && remainingGoldRefreshes_) --*remainingGoldRefreshes_;
        shop_->load(reply);
        if (!costsGold && refreshCost_ == Gold) showToast(errorText(costsGoldMessage));
    };
    confirmLargeSpending(*this, price, [=, this] {
        send(request::refreshMysteryShop, {},
             {.then = then, .onFailure = [this](const RequestError&) { refetch(); }, .priceToDeduct = price});
    });
}
