/*
 * Runs a shop page whose requests and rules come from a ShopConfig. loadAndShow turns a list reply
 * into offers_, from which the rows are filled. A tap on a row's button goes through
 * confirmPurchase to sendPurchase, which calculates the new offer in advance, lets the reply
 * correct it and puts it back into offers_. After a failure or refusal, the list is fetched again.
 * Any change of offers_ must be followed by rows_.refresh().
 */
#include "game/Trade/ShopPage.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Log.h"
#include "game/Player/Gains.h"
#include "ui/CountPopup.h"
#include "ui/ItemInfo.h"
#include "ui/QuestionPopup.h"
#include "ui/RewardsView.h"
#include "ui/Spending.h"
#include "ui/Toast.h"

namespace {

constexpr int maxPurchaseCount = 9999;

// The smallest limit counts. With 5 purchases and a stock of 3 left, the result is 3; without
// limits it is maxPurchaseCount. A negative remainder gives 0.
int maxCountOf(const ShopOffer& offer) {
    int maxCount = maxPurchaseCount;
    for (const int limit : {offer.remainingPurchases, offer.remainingStock})
        if (limit != ShopOffer::unlimited) maxCount = std::min(maxCount, limit);
    return std::max(maxCount, 0);
}

std::string limitPeriodText(const ShopOffer& offer) {
    // The order must match LimitPeriod, which starts at 1: Week is 3 and takes entry 2. An offer
    // without a period is logged and shown with the first text.
    constexpr const char* periods[] = {"@Total", "@ToDay", "@Week", "@ThisLot", "@ThisSeason"};
    if (!offer.limitPeriod) logDefect("shop offer \"{}\" has a limit without a period", offer.itemStack.name());
    return tr(periods[std::clamp(int(offer.limitPeriod), 1, int(std::size(periods))) - 1]);
}

std::string remainingAndMaxText(int remaining, int max) {
    return max > 0 ? fmt::format("{}/{}", remaining, max) : std::to_string(remaining);
}

std::string remainingText(const ShopOffer& offer, bool isPurchase) {
    if (offer.remainingPurchases == ShopOffer::unlimited) return "";
    // With 5 as the maximum and 2 remaining, the text says 3 of 5. If more remain than the
    // maximum, it says 0 instead of a negative number.
    if (offer.shownMaxPurchases > 0)
        return tr(isPurchase ? "@HasBought" : "@HasExchanged", limitPeriodText(offer),
                  std::max(0, offer.shownMaxPurchases - offer.remainingPurchases), offer.shownMaxPurchases);
    if (isPurchase && offer.limitPeriod == ShopOffer::Day) return tr("@TodayLeftTime", offer.remainingPurchases);
    return tr(isPurchase ? "@CanBuy" : "@CanExchange", limitPeriodText(offer), offer.remainingPurchases);
}

std::string obstacleText(const ShopOffer& offer) {
    // Only the first obstacle is named. An empty result means that nothing prevents the purchase.
    if (player().level() < offer.minLevel) return tr("@NeedLevel", offer.minLevel);
    return player().vipLevel() < offer.minVipLevel ? tr("@NeedVip", offer.minVipLevel) : offer.otherObstacleText;
}

// Returns the offer as it will be after so many purchases.
ShopOffer afterPurchases(ShopOffer offer, int count) {
    // unlimited is -1 and must not be reduced: after 2 purchases it would be -3, which maxCountOf
    // takes for a used-up limit.
    if (offer.remainingPurchases != ShopOffer::unlimited) offer.remainingPurchases -= count;
    if (offer.remainingStock != ShopOffer::unlimited) offer.remainingStock -= count;
    // No real player owns more; the limit keeps the sum from overflowing.
    constexpr double maxOwned = 1e15;
    // This tests whether there is a value, so an owned count of 0 is updated too. The product is
    // calculated as double, because it could overflow as an integer.
    if (offer.ownedCount)
        offer.ownedCount = (long long)std::clamp(
            double(*offer.ownedCount) + double(count) * double(offer.itemStack.count), 0., maxOwned);
    offer.stackPrice.alreadyBoughtCount += count;
    return offer;
}

}  // namespace

ShopPage::ShopPage(Size size, ShopConfig config) : Page(size, "trade/shop"), config_(std::move(config)) {
    ui.setVisible("purseNode", false);
    // Keeps the balances current when the purse changes elsewhere, or when the reply to
    // balanceRequest arrives after the list is shown.
    onNotice(Purse::minorCurrencyChangedNotice, [this] { showBalances(); });
    rows_.attachTo(ui["listView"],
                   {.records = [this] { return offers_; },
                    .layout = "trade/ware",
                    .fillRow = [this](Ui& row, const ShopOffer& offer) { fillRow(row, offer); },
                    .onPartTap = {{"iconSprite", [](const ShopOffer& offer) { showItemInfo(offer.itemStack); }},
                                  {"buyBtn", [this](const ShopOffer& offer) { confirmPurchase(offer); }}},
                    .emptyText = tr("@NothingHere")});
    // The list stays hidden until the offers are known, because an empty one says that there are none.
    ui.setVisible("listView", false);
    config_.knownListReply.isNull() ? refetch() : loadAndShow(config_.knownListReply);
}

void ShopPage::refetch() {
    fetchUntilSuccessful(
        *this, config_.listRequest.type, config_.listRequest.values, [this](const Json& reply) { loadAndShow(reply); },
        offers_.empty() ? config_.onFirstListRefused : Handler());
}

void ShopPage::loadAndShow(const Json& reply) {
    // No real offer contains more; the limit keeps sums from overflowing.
    constexpr long long maxStackCount = 1'000'000'000'000;
    offers_ = config_.readOffers(reply);
    // Even 9999 purchases of the largest stack are about 10^16 items, which fits into a long long.
    // Negative counts become 0.
    for (ShopOffer& offer : offers_) offer.itemStack.count = std::clamp(offer.itemStack.count, 0ll, maxStackCount);
    if (config_.balanceRequest) fetchUntilSuccessful(*this, config_.balanceRequest());
    showBalances();
    ui.setVisible("listView", true);
    rows_.refresh();
}

void ShopPage::showBalances() {
    RichString text;
    for (const Currency currency : config_.shownCurrencies) {
        if (!text.runs.empty()) text.runs.emplace_back("　　");
        for (const TextRun& run :
             {TextRun::image(currencyPictureName(currency)), TextRun(" " + currencyName(currency) + " "),
              TextRun(groupedDigits(purse()[currency]), paletteColor("gold"))})
            text.runs.push_back(run);
    }
    // This must come before the text is moved away in the next line.
    ui.setVisible("purseNode", !text.runs.empty());
    ui.get<RichText>("purseLabel").setText(std::move(text));
}

void ShopPage::fillRow(Ui& row, const ShopOffer& offer) const {
    row.setIcon("iconSprite", offer.itemStack, {.count = offer.itemStack.count, .hasGlow = offer.iconGlows});
    row.setVisible("saleSprite", offer.discountedPriceTenths > 0);
    row.setPicture("saleSprite", fmt::format("ribbon/corner?label={}折&text=16", offer.discountedPriceTenths));
    row.setText("nameLabel", offer.itemStack.name(), offer.itemStack.color());
    row.setText("leftLabel", remainingText(offer, config_.usesBuyTexts));
    row.setText("describeLabel",
                offer.descriptionOverride.empty() ? offer.itemStack.description() : offer.descriptionOverride);
    row.setPicture("priceIcon", currencyPictureName(offer.stackPrice.currency));
    row.setText("priceLabel", groupedDigits(offer.stackPrice.totalForNext()));
    row.setText("wasLabel", offer.priceBeforeDiscount > 0 ? tr("@PriceWas", offer.priceBeforeDiscount) : "");
    const std::string obstacle = obstacleText(offer);
    // If there is an obstacle, the gate label explains it or lists the conditions, and the stock
    // is left out.
    const bool showsStock = offer.remainingStock != ShopOffer::unlimited && obstacle.empty();
    const std::string stock = remainingAndMaxText(offer.remainingStock, offer.shownMaxStock);
    const std::string limit =
        tr(offer.limitPeriod == ShopOffer::Day ? "@Act_ServerDayItemLeft" : "@Act_ServerAllItemLeft");
    row.setText("stockLabel", !showsStock                    ? ""
                              : config_.stockTextKey.empty() ? limit + " " + stock
                                                             : tr(config_.stockTextKey, limitPeriodText(offer), stock));
    // The conditions replace the text of the obstacle, but the colour still shows whether there is
    // one.
    row.setText("gateLabel", offer.conditionsText.empty() ? obstacle : offer.conditionsText,
                paletteColor(obstacle.empty() ? "note" : "bad"));
    row.setText("buyBtn", tr(config_.usesBuyTexts ? "@BuyIt" : "@kfs_duihuan"));
    // A sold-out offer keeps its button if there is a toast for it, because confirmPurchase then
    // answers the tap.
    row.setEnabled("buyBtn", maxCountOf(offer) > 0 || !config_.soldOutToast.empty());
    // The grey button still works, so that a touch shows the reason.
    row["buyBtn"].setGreyscale(!obstacle.empty());
}

void ShopPage::confirmPurchase(const ShopOffer& offer) {
    int maxCount = maxCountOf(offer);
    // An offer with another obstacle is not treated as sold out here, so that the check below can
    // give the actual reason.
    if (maxCount == 0 && offer.otherObstacleText.empty()) {
        // More may be available by now.
        refetch();
        return showToast(config_.soldOutToast);
    }
    if (const std::string obstacle = obstacleText(offer); !obstacle.empty())
        return showToast(obstacle == offer.otherObstacleText && !config_.otherObstacleToast.empty()
                             ? config_.otherObstacleToast
                             : obstacle);
    // From here on, maxCount is at least 1, because with 0 one of the two checks above has
    // returned.
    const std::string name = offer.itemStack.name();
    // The loop below lowers maxCount until the whole purchase can be paid. This check comes first,
    // because the loop has no lower bound of its own and relies on a single purchase being
    // affordable.
    if (config_.limitsCountToBalance && !checkAffordable(offer.stackPrice)) return;
    while (config_.limitsCountToBalance && !offer.stackPrice.asSinglePurchase(maxCount).canTryToPay()) --maxCount;
    if (config_.buysOneAtATime) {
        // The capture copies the offer, although it is a reference here, so the handler does not
        // depend on the row's offer still existing. The balance is checked when the player pays,
        // not when the question opens.
        const auto pay = [=, this] {
            if (checkAffordable(offer.stackPrice)) sendPurchase(offer, 1);
        };
        // Only gold is worth a question; with other currencies, the tap buys at once.
        if (offer.stackPrice.currency != Currency::Gold) return pay();
        open<QuestionPopup>(
            {.text = parseMarkup(tr("@BuyItemCostTips", offer.stackPrice.totalForNext(), name)), .onConfirmed = pay});
        return;
    }
    const auto totalCountText = [countPerPurchase = offer.itemStack.count](int count) {
        return RichString(countPerPurchase > 1 ? tr("@MayBuyNumber", count * countPerPurchase) : "");
    };
    RichString text{{tr(config_.usesBuyTexts ? "@xuanzegm" : "@ExchangeNumber", name)}};
    // The owned count has priority over the limit, and is shown even if it is 0. A maxCount of
    // 9999 is only the general cap and is not mentioned.
    const std::string note = offer.ownedCount ? tr("@HaveTxt", *offer.ownedCount)
                             : maxCount == maxPurchaseCount
                                 ? ""
                                 : tr(config_.usesBuyTexts ? "@MostToBuy" : "@ArenaExchange", maxCount);
    if (!note.empty()) text.runs.emplace_back("\n" + note, paletteColor("note"), 20);
    open<CountPopup>({.title = tr(config_.usesBuyTexts ? "@BuyIt" : "@kfs_duihuan"),
                      .text = std::move(text),
                      .maxCount = maxCount,
                      .maxReachedMessageOverride = tr(config_.usesBuyTexts ? "@MaxBuyNumber" : "@MaxExchange"),
                      .noteFor = totalCountText,
                      .price = offer.stackPrice,
                      .onConfirmed = [=, this](int count) { sendPurchase(offer, count); }});
}

void ShopPage::sendPurchase(const ShopOffer& offer, int count) {
    struct Purchase {
        ShopOffer offer;
        ShopConfig::RefusalOrNewList result;
    };
    // Both handlers below share this object. updateModels writes the corrected offer and the
    // result into it, and then reads them, so updateModels must run first.
    const auto purchase = std::make_shared<Purchase>(Purchase{afterPurchases(offer, count), {}});
    const ItemStack items{offer.itemStack, count * offer.itemStack.count};
    // Captures copies of what it needs instead of the page, so the models can be updated without
    // it.
    const auto updateModels = [purchase, items, readResultAndCorrectOffer = config_.readResultAndCorrectOffer,
                               deductsPrice = config_.deductsPriceLocally,
                               cost = offer.stackPrice.asSinglePurchase(count)](const Json& reply) {
        if (readResultAndCorrectOffer) purchase->result = readResultAndCorrectOffer(reply, purchase->offer);
        // A refusal must end here, before the price is deducted and the items are added.
        if (!purchase->result.refusalText.empty()) return;
        if (deductsPrice) cost.deductFromPurse();
        applyGains({items});
    };
    const auto then = [=, this](const Json&) {
        // A new list is loaded first, so that the bought offer is then updated in that list and
        // not in the old one.
        if (!purchase->result.newListReply.isNull()) loadAndShow(purchase->result.newListReply);
        if (purchase->result.refusalText.empty()) return updateOffersAndShowPurchase(purchase->offer, count);
        showToast(purchase->result.refusalText);
        refetch();
    };
    Request request = config_.purchaseRequest(offer, count);
    // After a failure, the shown numbers may be out of date, so the list is fetched again.
    send(request.type, std::move(request.values),
         {.updateModels = updateModels, .then = then, .onFailure = [this](const RequestError&) { refetch(); }});
}

// Other offers may contain the same item, so its count changes there as well.
void ShopPage::updateOffersAndShowPurchase(const ShopOffer& updatedOffer, int count) {
    // updatedOffer must not refer to an element of offers_, because the removal below moves the
    // elements and the last line still reads it.
    for (ShopOffer& shownOffer : offers_) {
        if (shownOffer.id == updatedOffer.id) shownOffer = updatedOffer;
        if (shownOffer.itemStack.kind == updatedOffer.itemStack.kind &&
            shownOffer.itemStack.id == updatedOffer.itemStack.id)
            shownOffer.ownedCount = updatedOffer.ownedCount;
    }
    std::erase_if(offers_, [](const ShopOffer& shownOffer) {
        // Only exactly 0 counts as used up, so unlimited offers, which have -1, stay.
        return shownOffer.isRemovedAtPurchaseLimit && shownOffer.remainingPurchases == 0;
    });
    rows_.refresh();
    showPurchasedItem({updatedOffer.itemStack, count * updatedOffer.itemStack.count}, !config_.usesBuyTexts);
}

PageEntry shopTabEntry(std::string titleKey, const ShopConfig& config) {
    // The tab's only request is the list request, so its reply is the first one. ShopPage gets it
    // as knownListReply and does not fetch the list a second time. The settings are copied, so
    // build can be called repeatedly.
    const auto build = [config](Size size, const List<Json>& replies) {
        ShopConfig configWithList = config;
        configWithList.knownListReply = replies.at(0);
        return std::make_unique<ShopPage>(size, std::move(configWithList));
    };
    return {.titleKey = std::move(titleKey), .requests = {config.listRequest}, .build = build};
}
