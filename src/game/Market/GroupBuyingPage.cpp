/*
 * Presents the group buying activity as three tabs, each with an embedded ShopPage for one group
 * of offers. The reply to the list request contains every group; `knownOffersReply_` keeps it so
 * that changing the tab can reuse it until something is bought. chooseGroup is the centre: it
 * remembers the group, replaces the shop page and gives it callbacks for that group. The dates and
 * heading are filled in when a page reads its offers.
 */
#include "game/Market/GroupBuyingPage.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Activity/HubPages.h"
#include "game/Recharge/RechargePopup.h"
#include "game/Trade/ShopPage.h"
#include "net/requests/Activity.h"
#include "ui/ActivityCountdown.h"

namespace {

constexpr int soldOutError = 3700002, vipTooLowError = 3700004;

// Keeps the chosen group when the page is built again after a resize or at midnight.
struct LastShownGroup {
    // The default is the first group. The server's map uses the same numbers as keys, written as
    // text, so group 1 is found under "1".
    int number = 1;
};

bool isPurchasePossible(const Json& reply) {
    return reply["paystatus"].toInt() != 0;
}

List<ShopOffer> offersOf(const Json& reply, int group) {
    List<ShopOffer> offers;
    for (const Json& offer : reply["activityGropBuyMap"][std::to_string(group)]) {
        // Outside the purchase period the required level is set to 0, which also removes the VIP
        // condition from the offer's text.
        const int minVip = isPurchasePossible(reply) ? offer["vip"].toInt() : 0,
                  remainingPurchases = offer["lastNum"].toInt();
        // At most one obstacle is named. A closed activity outranks a low VIP level, and the level
        // is mentioned only while purchases remain: an offer for level 4 with 0 remaining gives a
        // player of level 1 no VIP error. The price before the discount is passed along beside the
        // actual one.
        offers.push_back({.id = offer["id"].toInt(),
                          .itemStack = {{.kind = ItemKind(offer["type"].toInt()), .id = offer["itemId"].toInt()},
                                        offer["num"].toLong(1)},
                          .stackPrice = {.basePrice = offer["salPrice"].toLong()},
                          .priceBeforeDiscount = offer["price"].toLong(),
                          .iconGlows = offer["showHalo"].toInt() == 1,
                          .ownedCount = std::nullopt,
                          .remainingPurchases = remainingPurchases,
                          .limitPeriod = ShopOffer::Day,
                          .otherObstacleText = !isPurchasePossible(reply) ? tr("@huodongqjczbz")
                                               : remainingPurchases > 0 && player().vipLevel() < minVip
                                                   ? errorText(vipTooLowError)
                                                   : "",
                          .conditionsText = minVip > 0 ? tr("@NeedVip", minVip) : ""});
    }
    return offers;
}

// The reply is a list of the group, the offer and its remaining count. A fifth entry is an error.
ShopConfig::RefusalOrNewList readResultAndCorrectOffer(const Json& reply, ShopOffer& offer) {
    // A reply of five entries must be caught first, since its last entry is the error code; the
    // offer's count is then left unchanged.
    if (reply.listSize() == 5) return {.refusalText = errorText(reply[4])};
    offer.remainingPurchases = reply[3].toInt();
    return {};
}
// Constructing this object registers the page with the hub, so nothing else here refers to it.
const HubPageRegistrar groupBuying{HubPageId::GroupBuying, {.build = pageBuilder<GroupBuyingPage>()}};

}  // namespace

GroupBuyingPage::GroupBuyingPage(Size size) : Page(size, "market/group") {
    // Read before the page is built up, because chooseGroup writes to the same model.
    const int lastGroup = context().model<LastShownGroup>().number;
    // The head has no dates to show until a reply has been read; showPeriod reveals it.
    ui.setVisible("head", false);
    setUpTabs(
        {"btn_common", "btn_supper", "btn_vip"}, [this](int tab) { chooseGroup(tab + 1); }, lastGroup - 1);
    onTap("btn_charge", [this] { open<RechargePopup>(); });
    // Fills the page for the first time. Later calls come from the tabs, whose index 0 stands for
    // group 1.
    chooseGroup(lastGroup);
}

void GroupBuyingPage::chooseGroup(int groupNumber) {
    context().model<LastShownGroup>().number = groupNumber;
    // On the first call there is no page yet. Afterwards the previous one is destroyed before its
    // successor is added to the same node.
    if (embeddedShopPage_) embeddedShopPage_->destroy();
    // The callbacks hold the group number by value, as they run long after this method has
    // returned.
    const auto readOffers = [=, this](const Json& reply) {
        // The complete reply is stored, not just this group's part, so that the other tabs can be
        // built from it.
        knownOffersReply_ = reply;
        showPeriod(reply);
        return offersOf(reply, groupNumber);
    };
    const auto purchaseRequest = [=, this](const ShopOffer& offer, int count) {
        // The remaining counts change with a purchase, so the stored reply is dropped as soon as
        // the request is made. The next change of tab then fetches fresh counts, whether or not
        // the purchase succeeded.
        knownOffersReply_ = {};
        return Request{request::buyInGroup,
                       {{"shoppingId", offer.id}, {"goodsCount", count}, {"groupType", groupNumber}}};
    };
    // The stored reply is handed over as it is at this moment. It is empty on the first call and
    // after a purchase, and then the list request is needed.
    embeddedShopPage_ = ui["page"].makeChild<ShopPage>(
        ui["page"].size(), ShopConfig{.listRequest = {request::groupBuyingOffers},
                                      .knownListReply = knownOffersReply_,
                                      .readOffers = readOffers,
                                      .purchaseRequest = purchaseRequest,
                                      .readResultAndCorrectOffer = readResultAndCorrectOffer,
                                      .usesBuyTexts = true,
                                      .soldOutToast = errorText(soldOutError),
                                      .deductsPriceLocally = true});
}

void GroupBuyingPage::showPeriod(const Json& reply) {
    ui.setVisible("head", true);
    ui.setText("datesLabel", tr("@ActivityTime", dateText(reply["startTime"]), dateText(reply["endTime"])));
    // The heading is the same in both cases; its colour alone tells whether purchases are
    // possible.
    ui.setText("headingLabel", tr("@VIPdjdd"), paletteColor(isPurchasePossible(reply) ? "gold" : "grey"));
}
