#include "game/Trade/ShopPage.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Log.h"
#include "game/Player/Gains.h"
#include "ui/CountPopup.h"
#include "ui/ItemInfo.h"
#include "ui/QuestionPopup.h"
#include "ui/RewardView.h"
#include "ui/Spending.h"
#include "ui/Toast.h"

namespace {

constexpr int maxPurchaseCount = 9999;

int maxCountOf(const ShopOffer& offer) {
    int most = maxPurchaseCount;
    for (const int limit : {offer.remainingPurchases, offer.remainingStock})
        if (limit != ShopOffer::unlimited) most = std::min(most, limit);
    return std::max(most, 0);
}

std::string limitPeriodText(const ShopOffer& offer) {
    constexpr const char* periods[] = {"@Total", "@ToDay", "@Week", "@ThisLot", "@ThisSeason"};
    if (!offer.limitPeriod) logMissing("the period of {} is missing", offer.itemStack.name());
    return tr(periods[std::clamp(int(offer.limitPeriod), 1, int(std::size(periods))) - 1]);
}

std::string remainingOfMax(int left, int most) {
    return most > 0 ? fmt::format("{}/{}", left, most) : std::to_string(left);
}

std::string remainingText(const ShopOffer& offer, bool buys) {
    if (offer.remainingPurchases == ShopOffer::unlimited) return "";
    if (offer.maxPurchases > 0)
        return tr(buys ? "@HasBought" : "@HasExchanged", limitPeriodText(offer),
                  std::max(0, offer.maxPurchases - offer.remainingPurchases), offer.maxPurchases);
    if (buys && offer.limitPeriod == ShopOffer::Day) return tr("@TodayLeftTime", offer.remainingPurchases);
    return tr(buys ? "@CanBuy" : "@CanExchange", limitPeriodText(offer), offer.remainingPurchases);
}

std::string obstacleText(const ShopOffer& offer) {
    if (player().level() < offer.minLevel) return tr("@NeedLevel", offer.minLevel);
    return player().vipLevel() < offer.minVip ? tr("@NeedVip", offer.minVip) : offer.obstacle;
}

// Returns the offer as it will be after so many purchases.
ShopOffer sold(ShopOffer ware, int count) {
    if (ware.remainingPurchases != ShopOffer::unlimited) ware.remainingPurchases -= count;
    if (ware.remainingStock != ShopOffer::unlimited) ware.remainingStock -= count;
    // No real player owns more; the limit keeps the sum from overflowing.
    constexpr double most = 1e15;
    if (ware.ownedCount >= 0)
        ware.ownedCount =
            (long long)std::clamp(double(ware.ownedCount) + double(count) * double(ware.itemStack.count), 0., most);
    ware.price.boughtCount += count;
    return ware;
}

}  // namespace

ShopPage::ShopPage(Size size, ShopConfig shop) : Page(size, "trade/shop"), config_(std::move(shop)) {
    ui.setVisible("purseNode", false);
    onNotice(Purse::changedNotice, [this] { showBalances(); });
    rows_.attachTo(ui["listView"],
                   {.records = [this] { return offers_; },
                    .layout = "trade/ware",
                    .fillRow = [this](Ui& row, const ShopOffer& ware) { fillRow(row, ware); },
                    .onPartTap = {{"iconSprite", [](const ShopOffer& ware) { showItemInfo(ware.itemStack); }},
                                  {"buyBtn", [this](const ShopOffer& ware) { chooseCount(ware); }}},
                    .emptyText = tr("@NothingHere")});
    // The list stays hidden until the offers are known, because an empty one says that there are none.
    ui.setVisible("listView", false);
    config_.knownList.isNull() ? refetch() : load(config_.knownList);
}

void ShopPage::refetch() {
    fetchWithRetries(
        *this, config_.listRequest.type, config_.listRequest.values, [this](const Json& reply) { load(reply); },
        offers_.empty() ? config_.onListRefused : Handler());
}

void ShopPage::load(const Json& reply) {
    // No real offer contains more; the limit keeps sums from overflowing.
    constexpr long long mostPieces = 1'000'000'000'000;
    offers_ = config_.readOffers(reply);
    for (ShopOffer& ware : offers_) ware.itemStack.count = std::clamp(ware.itemStack.count, 0ll, mostPieces);
    if (config_.balanceRequest) fetchWithRetries(*this, config_.balanceRequest());
    showBalances();
    ui.setVisible("listView", true);
    rows_.refresh();
}

void ShopPage::showBalances() {
    RichString words;
    for (const Currency currency : config_.shownCurrencies) {
        if (!words.runs.empty()) words.runs.emplace_back("　　");
        for (const TextRun& piece :
             {TextRun::image(currencyPictureName(currency)), TextRun(" " + currencyName(currency) + " "),
              TextRun(fmt::format("{}", fmt::group_digits(purse()[currency])), paletteColor("gold"))})
            words.runs.push_back(piece);
    }
    ui.setVisible("purseNode", !words.runs.empty());
    ui.get<RichText>("purseLabel").setText(std::move(words));
}

void ShopPage::fillRow(Ui& row, const ShopOffer& offer) const {
    row.setIcon("iconSprite", offer.itemStack, {.count = offer.itemStack.count, .hasGlow = offer.isHighlighted});
    row.setVisible("saleSprite", offer.discountTenths > 0);
    row.setPicture("saleSprite", fmt::format("ribbon/corner?label={}折&text=16", offer.discountTenths));
    row.setText("nameLabel", offer.itemStack.name(), offer.itemStack.color());
    row.setText("leftLabel", remainingText(offer, config_.isPurchase));
    row.setText("describeLabel", offer.description.empty() ? offer.itemStack.description() : offer.description);
    row.setPicture("priceIcon", currencyPictureName(offer.price.currency));
    row.setText("priceLabel", fmt::format("{}", fmt::group_digits(offer.price.total())));
    row.setText("wasLabel", offer.priceBefore > 0 ? tr("@PriceWas", offer.priceBefore) : "");
    const std::string gate = obstacleText(offer);
    const bool counted = offer.remainingStock != ShopOffer::unlimited && gate.empty();
    const std::string stock = remainingOfMax(offer.remainingStock, offer.maxStock);
    const std::string limit =
        tr(offer.limitPeriod == ShopOffer::Day ? "@Act_ServerDayItemLeft" : "@Act_ServerAllItemLeft");
    row.setText("stockLabel", !counted                    ? ""
                              : config_.stockText.empty() ? limit + " " + stock
                                                          : tr(config_.stockText, limitPeriodText(offer), stock));
    row.setText("gateLabel", offer.conditions.empty() ? gate : offer.conditions,
                paletteColor(gate.empty() ? "note" : "bad"));
    row.setText("buyBtn", tr(config_.isPurchase ? "@BuyIt" : "@kfs_duihuan"));
    row.setEnabled("buyBtn", maxCountOf(offer) > 0 || !config_.soldOutText.empty());
    // The grey button still works, so that a touch shows the reason.
    row["buyBtn"].setGreyscale(!gate.empty());
}

void ShopPage::chooseCount(const ShopOffer& offer) {
    int most = maxCountOf(offer);
    if (most == 0 && offer.obstacle.empty()) {
        // More may be available by now.
        refetch();
        return showToast(config_.soldOutText);
    }
    if (const std::string gate = obstacleText(offer); !gate.empty())
        return showToast(gate == offer.obstacle && !config_.lockedText.empty() ? config_.lockedText : gate);
    const std::string name = offer.itemStack.name();
    if (config_.limitsCountToBalance && !checkAffordable(offer.price)) return;
    while (config_.limitsCountToBalance && !offer.price.combined(most).isPayable()) --most;
    if (config_.buysOneAtATime) {
        const auto pay = [=, this] {
            if (checkAffordable(offer.price)) buy(offer, 1);
        };
        if (offer.price.currency != Currency::Gold) return pay();
        open<QuestionPopup>(
            {.text = parseMarkup(tr("@BuyItemCostTips", offer.price.total(), name)), .onConfirmed = pay});
        return;
    }
    const auto pieces = [each = offer.itemStack.count](int count) {
        return RichString(each > 1 ? tr("@MayBuyNumber", count * each) : "");
    };
    RichString text{{tr(config_.isPurchase ? "@xuanzegm" : "@ExchangeNumber", name)}};
    const std::string note = offer.ownedCount >= 0 ? tr("@HaveTxt", offer.ownedCount)
                             : most == maxPurchaseCount
                                 ? ""
                                 : tr(config_.isPurchase ? "@MostToBuy" : "@ArenaExchange", most);
    if (!note.empty()) text.runs.emplace_back("\n" + note, paletteColor("note"), 20);
    open<CountPopup>({.title = tr(config_.isPurchase ? "@BuyIt" : "@kfs_duihuan"),
                      .text = std::move(text),
                      .maxCount = most,
                      .maxReachedMessage = tr(config_.isPurchase ? "@MaxBuyNumber" : "@MaxExchange"),
                      .noteFor = pieces,
                      .price = offer.price,
                      .onConfirmed = [=, this](int count) { buy(offer, count); }});
}

void ShopPage::buy(const ShopOffer& offer, int count) {
    struct Deal {
        ShopOffer now;
        ShopConfig::PurchaseResult told;
    };
    const auto deal = std::make_shared<Deal>(Deal{sold(offer, count), {}});
    const ItemStack things{offer.itemStack, count * offer.itemStack.count};
    const auto keep = [deal, things, bought = config_.readPurchase, silent = config_.deductsPrice,
                       cost = offer.price.combined(count)](const Json& reply) {
        if (bought) deal->told = bought(reply, deal->now);
        if (!deal->told.refusalText.empty()) return;
        if (silent) cost.deductFromPurse();
        addGains({things});
    };
    const auto then = [=, this](const Json&) {
        if (!deal->told.newList.isNull()) load(deal->told.newList);
        if (deal->told.refusalText.empty()) return showPurchase(deal->now, count);
        showToast(deal->told.refusalText);
        refetch();
    };
    Request question = config_.purchaseRequest(offer, count);
    send(question.type, std::move(question.values),
         {.updateModels = keep, .then = then, .onFailure = [this](const RequestError&) { refetch(); }});
}

// Other offers may contain the same item, so its count changes there as well.
void ShopPage::showPurchase(const ShopOffer& offer, int count) {
    for (ShopOffer& ware : offers_) {
        if (ware.id == offer.id) ware = offer;
        if (ware.itemStack.kind == offer.itemStack.kind && ware.itemStack.id == offer.itemStack.id)
            ware.ownedCount = offer.ownedCount;
    }
    std::erase_if(offers_,
                  [](const ShopOffer& ware) { return ware.disappearsWhenUsedUp && ware.remainingPurchases == 0; });
    rows_.refresh();
    showPurchasedItem({offer.itemStack, count * offer.itemStack.count}, !config_.isPurchase);
}

PageEntry shopTabEntry(std::string title, const ShopConfig& config) {
    const auto build = [config](Size size, const List<Json>& replies) {
        ShopConfig known = config;
        known.knownList = replies.at(0);
        return std::make_unique<ShopPage>(size, std::move(known));
    };
    return {.title = std::move(title), .requests = {config.listRequest}, .build = build};
}
