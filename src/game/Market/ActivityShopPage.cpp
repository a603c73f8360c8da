/*
 * Implements two activity shops with one page class; the currency given to the constructor selects
 * the requests, the VIP rules and the texts. An embedded ShopPage calls back into the lambdas here
 * to read the offers and to form a purchase request. Each offer joins a server record, which knows
 * the counts, with a table row, which knows the item, price and limits. Reading a list also
 * updates the activity dates and the points in the purse.
 */
#include "game/Market/ActivityShopPage.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Activity/HubPages.h"
#include "game/Trade/ShopPage.h"
#include "net/requests/Activity.h"
#include "ui/HelpPopup.h"

namespace {

// The table has no limits for higher VIP levels.
constexpr int maxVipWithLimit = 15;

// Returns how often one player can buy the offer. The limit depends on the player's VIP level or on that of the offer,
// whichever is higher.
int maxPurchasesOf(const Json& row) {
    // The array is indexed by VIP level. A player of level 3 sees the limit of level 5 for an
    // offer with level 5, and a player of level 18 gets entry 15.
    return row["arr_sum2"][std::min(std::max(player().vipLevel(), row["vip"].toInt()), maxVipWithLimit)].toInt();
}

// Offers for gold require a VIP level. For points, the level only raises the limit.
ShopOffer offerFrom(const Json& record, const Json& row, Currency currency) {
    // In the points shop the discount and the required VIP level stay 0, even if the table row has
    // values for them.
    const bool costsGold = currency == Currency::Gold;
    // The id, the owned count and both remaining counts come from the server's record, the item
    // and price from the table. A missing `num` means one piece. A missing `num1` reads as 1 and
    // so sets no obstacle; an explicit 0 does.
    return {.id = record["id"].toInt(),
            .itemStack = {{.kind = ItemKind(row["type"].toInt()), .id = row["itemid"].toInt()}, row["num"].toLong(1)},
            .stackPrice = {.currency = currency, .basePrice = row["price"].toLong()},
            .discountedPriceTenths = costsGold ? row["discount"].toInt() : 0,
            .ownedCount = record["hasNum"].toLong(),
            .remainingPurchases = record["canBuyNum"].toInt(),
            .shownMaxPurchases = maxPurchasesOf(row),
            .limitPeriod = row["sale"].toInt() == 1 ? ShopOffer::Season : ShopOffer::Day,
            .remainingStock = record["leftNum"].toInt(),
            .shownMaxStock = row["sum1"].toInt(),
            .minVipLevel = costsGold ? row["vip"].toInt() : 0,
            .otherObstacleText = record["num1"].toInt(1) == 0 ? tr("@goumaics") : ""};
}

ShopConfig::RefusalOrNewList readResultAndCorrectOffer(const Json& reply, ShopOffer& offer) {
    // Both shops share this function, so the currency of the offer decides which text tells of the
    // new day. A reply without `isOtherDay` reads as 1 and is no refusal.
    const bool costsGold = offer.stackPrice.currency == Currency::Gold;
    // Here 0 means that a new day has begun; in other activities, 1 means that.
    if (reply["isOtherDay"].toInt(1) == 0)
        return {.refusalText = tr(costsGold ? "@treasuryOfNewDay" : "@WaresHaveChanged")};
    return {};
}
// These objects exist for the effect of their construction: each ties a hub page id to a builder
// with its currency.
const HubPageRegistrar goldShop{HubPageId::TimedShop, {.build = pageBuilder<ActivityShopPage>(Currency::Gold)}},
    pointsShop{HubPageId::PointsShop, {.build = pageBuilder<ActivityShopPage>(Currency::Points)}};

}  // namespace

ActivityShopPage::ActivityShopPage(Size size, Currency currency) : Page(size, "market/timed") {
    const bool costsGold = currency == Currency::Gold;
    // The dates are unknown until the first list arrives; showPeriod then shows the head.
    ui.setVisible("head", false);
    ui.setVisible("helpBtn", !costsGold);
    onTap("helpBtn", [this] { findOrOpen<HelpPopup>({.topic = HelpTopic::PointsShop}); });
    // The lambda outlives the constructor, so it holds the currency by value.
    const auto readOffers = [=, this](const Json& reply) {
        showPeriod(reply);
        purse().setAmount(Currency::Points, reply["point"]);
        List<ShopOffer> offers;
        // A record whose id is not in the table is left out, since its item and price would be
        // unknown.
        for (const Json& record : reply["toolsList"])
            if (const Json row = table("data_xianshishangdian_xianshishangdian").find(record["id"]); !row.isNull())
                offers.push_back(offerFrom(record, row, currency));
        return offers;
    };
    const auto purchaseRequest = [=](const ShopOffer& offer, int count) {
        return Request{costsGold ? request::buyInTimedShop : request::buyInPointsShop,
                       {{"id", offer.id}, {"count", count}}};
    };
    ui["page"].makeChild<ShopPage>(
        ui["page"].size(), ShopConfig{.listRequest = {costsGold ? request::timedShopOffers : request::pointsShopOffers},
                                      .readOffers = readOffers,
                                      .purchaseRequest = purchaseRequest,
                                      .readResultAndCorrectOffer = readResultAndCorrectOffer,
                                      .shownCurrencies = costsGold ? List<Currency>() : List<Currency>{currency},
                                      .usesBuyTexts = costsGold,
                                      .deductsPriceLocally = true});
}

void ActivityShopPage::showPeriod(const Json& reply) {
    ui.setText("datesLabel", tr("@ActivityTime1", dateRangeText(reply["sDate"], reply["eDate"])));
    // The countdown is optional in the reply. Without it the row is hidden and no countdown is
    // started. The value is in milliseconds, so 90000 gives 90 seconds.
    ui.setVisible("restRow", reply.has("countDown"));
    if (reply.has("countDown"))
        endCountdown_.showCountdownAndReportEnd(ui["restLabel"], TimePoint::in(reply["countDown"].toDouble() / 1000),
                                                {.timeFormat = DurationFormat::LongUnits});
    ui.setVisible("head", true);
}
