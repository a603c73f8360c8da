#include "game/Market/GroupBuyingPage.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Activity/HubPages.h"
#include "game/Recharge/RechargePopup.h"
#include "game/Trade/ShopPage.h"
#include "net/requests/Activity.h"
#include "ui/ActivityPeriod.h"

namespace {

constexpr int soldOut = 3700002, vipTooLow = 3700004;

// Keeps the chosen group when the page is built again after a resize or at midnight.
struct LastGroup {
    int number = 1;
};

bool isOpen(const Json& reply) {
    return reply["paystatus"].toInt() != 0;
}

List<ShopOffer> waresOf(const Json& reply, int group) {
    List<ShopOffer> all;
    for (const Json& offer : reply["activityGropBuyMap"][std::to_string(group)]) {
        const int vip = isOpen(reply) ? offer["vip"].toInt() : 0, left = offer["lastNum"].toInt();
        all.push_back({.id = offer["id"].toInt(),
                       .itemStack = {{.kind = ItemKind(offer["type"].toInt()), .id = offer["itemId"].toInt()},
                                     offer["num"].toLong(1)},
                       .price = {.basePrice = offer["salPrice"].toLong()},
                       .priceBefore = offer["price"].toLong(),
                       .isHighlighted = offer["showHalo"].toInt() == 1,
                       .ownedCount = -1,
                       .remainingPurchases = left,
                       .limitPeriod = ShopOffer::Day,
                       .obstacle = !isOpen(reply)                          ? tr("@huodongqjczbz")
                                   : left > 0 && player().vipLevel() < vip ? errorText(vipTooLow)
                                                                           : "",
                       .conditions = vip > 0 ? tr("@NeedVip", vip) : ""});
    }
    return all;
}

// The reply is a list of the group, the offer and its remaining count. A fifth entry is an error.
ShopConfig::PurchaseResult bought(const Json& reply, ShopOffer& ware) {
    if (reply.size() == 5) return {.refusalText = errorText(reply[4])};
    ware.remainingPurchases = reply[3].toInt();
    return {};
}
const HubPageRegistration groupBuying{HubPageId::GroupBuying, {.build = pageBuilder<GroupBuyingPage>()}};

}  // namespace

GroupBuyingPage::GroupBuyingPage(Size size) : Page(size, "market/group") {
    const int last = context().model<LastGroup>().number;
    ui.setVisible("head", false);
    tabs(
        {"btn_common", "btn_supper", "btn_vip"}, [this](int tab) { chooseGroup(tab + 1); }, last - 1);
    onTap("btn_charge", [this] { open<RechargePopup>(); });
    chooseGroup(last);
}

void GroupBuyingPage::chooseGroup(int group) {
    context().model<LastGroup>().number = group;
    if (shop_) shop_->destroy();
    const auto wares = [=, this](const Json& reply) {
        reply_ = reply;
        load(reply);
        return waresOf(reply, group);
    };
    const auto buy = [=, this](const ShopOffer& ware, int count) {
        reply_ = {};
        return Request{request::buyInGroup, {{"shoppingId", ware.id}, {"goodsCount", count}, {"groupType", group}}};
    };
    shop_ = ui["page"].makeChild<ShopPage>(ui["page"].size(), ShopConfig{.listRequest = {request::groupBuyingOffers},
                                                                         .knownList = reply_,
                                                                         .readOffers = wares,
                                                                         .purchaseRequest = buy,
                                                                         .readPurchase = bought,
                                                                         .isPurchase = true,
                                                                         .soldOutText = errorText(soldOut),
                                                                         .deductsPrice = true});
}

void GroupBuyingPage::load(const Json& reply) {
    ui.setVisible("head", true);
    ui.setText("datesLabel", tr("@ActivityTime", dateText(reply["startTime"]), dateText(reply["endTime"])));
    ui.setText("headingLabel", tr("@VIPdjdd"), paletteColor(isOpen(reply) ? "gold" : "grey"));
}
