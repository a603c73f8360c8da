/*
 * Shows the running time of an activity above an embedded ShopPage and supplies that page with its
 * offers. One constructor serves both currencies: `forGold` selects the list and purchase
 * requests, and the callbacks carry that choice on. A list reply passes through `wares`, which
 * fills the head, stores the point balance and builds the offers from reply and table. A purchase
 * passes through `buy` and then `bought`, which can turn the reply into a refusal.
 */
#include "game/Market/TimedShopPage.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Activity/HubPages.h"
#include "game/Trade/ShopPage.h"
#include "net/requests/Activity.h"
#include "ui/HelpPopup.h"

namespace {

// The table has no limits for higher VIP levels.
constexpr int highestVip = 15;

// Returns how often one player can buy the offer. The limit depends on the player's VIP level or on that of the offer,
// whichever is higher.
int mostOf(const Json& row) {
    // The VIP level serves as an index into `arr_sum2`, so it must not pass the last entry. For
    // example, levels 4 and 7 select entry 7, and level 20 selects entry 15.
    return row["arr_sum2"][std::min(std::max(player().vipLevel(), row["vip"].toInt()), highestVip)].toInt();
}

// Offers for gold require a VIP level. For points, the level only raises the limit.
ShopOffer wareOf(const Json& offer, const Json& row, Currency takes) {
    const bool forGold = takes == Currency::Gold;
    // The reply tells what this player has and may still buy, while the row gives price, item and
    // limits. For points, a discount in the row is ignored. Only an explicit 0 in `num1` sets the
    // obstacle text, because a missing field reads as 1.
    return {.id = offer["id"].toInt(),
            .itemStack = {{.kind = ItemKind(row["type"].toInt()), .id = row["itemid"].toInt()}, row["num"].toLong(1)},
            .price = {.currency = takes, .basePrice = row["price"].toLong()},
            .discountTenths = forGold ? row["discount"].toInt() : 0,
            .ownedCount = offer["hasNum"].toLong(),
            .remainingPurchases = offer["canBuyNum"].toInt(),
            .maxPurchases = mostOf(row),
            .limitPeriod = row["sale"].toInt() == 1 ? ShopOffer::Season : ShopOffer::Day,
            .remainingStock = offer["leftNum"].toInt(),
            .maxStock = row["sum1"].toInt(),
            .minVip = forGold ? row["vip"].toInt() : 0,
            .obstacle = offer["num1"].toInt(1) == 0 ? tr("@goumaics") : ""};
}

ShopConfig::PurchaseResult bought(const Json& reply, ShopOffer& ware) {
    const bool forGold = ware.price.currency == Currency::Gold;
    // Here 0 means that a new day has begun; in other activities, 1 means that.
    if (reply["isOtherDay"].toInt(1) == 0)
        return {.refusalText = tr(forGold ? "@treasuryOfNewDay" : "@WaresHaveChanged")};
    // An empty result accepts the purchase. A reply without `isOtherDay` also ends here, as its
    // fallback is 1.
    return {};
}
const HubPageRegistration goldShop{HubPageId::TimedShop, {.build = pageBuilder<TimedShopPage>(Currency::Gold)}},
    pointsShop{HubPageId::PointsShop, {.build = pageBuilder<TimedShopPage>(Currency::Points)}};

}  // namespace

TimedShopPage::TimedShopPage(Size size, Currency takes) : Page(size, "market/timed") {
    const bool forGold = takes == Currency::Gold;
    // There are no dates before the first reply, so showPeriod() reveals the head later.
    ui.setVisible("head", false);
    ui.setVisible("helpBtn", !forGold);
    onTap("helpBtn", [this] { openOnce<HelpPopup>({.topic = HelpTopic::PointsShop}); });
    const auto wares = [=, this](const Json& reply) {
        showPeriod(reply);
        purse().setAmount(Currency::Points, reply["point"]);
        List<ShopOffer> all;
        // Offers that the table does not know are skipped, since they would have neither item nor
        // price.
        for (const Json& offer : reply["toolsList"])
            if (const Json row = table("data_xianshishangdian_xianshishangdian").find(offer["id"]); !row.isNull())
                all.push_back(wareOf(offer, row, takes));
        return all;
    };
    // The lambda copies `forGold`, because it is called after the constructor has returned.
    const auto buy = [=](const ShopOffer& ware, int count) {
        return Request{forGold ? request::buyInTimedShop : request::buyInPointsShop,
                       {{"id", ware.id}, {"count", count}}};
    };
    ui["page"].makeChild<ShopPage>(
        ui["page"].size(), ShopConfig{.listRequest = {forGold ? request::timedShopOffers : request::pointsShopOffers},
                                      .readOffers = wares,
                                      .purchaseRequest = buy,
                                      .readPurchase = bought,
                                      .shownCurrencies = forGold ? List<Currency>() : List<Currency>{takes},
                                      .isPurchase = forGold,
                                      .deductsPrice = true});
}

void TimedShopPage::showPeriod(const Json& reply) {
    ui.setText("datesLabel", tr("@ActivityTime1", dateRangeText(reply["sDate"], reply["eDate"])));
    // The reply may lack a countdown, and then only the dates are shown. A value of 5000 is passed
    // to the timer as 5.
    ui.setVisible("restRow", reply.has("countDown"));
    if (reply.has("countDown"))
        period_.showCountdown(ui["restLabel"], TimePoint::in(reply["countDown"].toDouble() / 1000),
                              {.timeFormat = DurationFormat::LongUnits});
    ui.setVisible("head", true);
}
