/*
 * Shows the wares of one of three groups at a time and lets the player buy them. One reply covers
 * all the groups, so it is kept in `told_` and handed to the next ShopPage when the player turns
 * to another tab. Buying empties `told_`, because its counts are then out of date. Each turn
 * throws away the old ShopPage and makes a new one whose callbacks are bound to the chosen group.
 */
#include "game/Market/GroupBuying.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Activity/ActivityPages.h"
#include "game/Recharge/RechargeBox.h"
#include "game/Trade/ShopPage.h"
#include "net/requests/Activity.h"
#include "ui/Period.h"

namespace {

constexpr int soldOut = 3700002, vipTooLow = 3700004;

// The group that the player has turned to last: another window and a new day build the page anew.
struct LastGroup {
    // Groups count from 1, as in the server's map, while tabs count from 0; hence the + 1 and - 1
    // in the constructor.
    int number = 1;
};

bool isOpen(const Value& reply) {
    // A missing status reads as 0 and therefore as closed.
    return reply["paystatus"].toInt() != 0;
}

List<Article> waresOf(const Value& reply, int group) {
    List<Article> all;
    for (const Value& offer : reply["activityGropBuyMap"][std::to_string(group)]) {
        // While buying is closed the VIP level is taken as 0, so no ware shows a VIP term that
        // would not matter now.
        const int vip = isOpen(reply) ? offer["vip"].toInt() : 0, left = offer["lastNum"].toInt();
        // The closed text comes before the VIP text. The VIP text needs some wares to be left:
        // with none left, a player of level 2 gets no such text for a ware of level 5, though its
        // terms still name the level.
        all.push_back({.id = offer["id"].toInt(),
                       .thing = {{.kind = ITEM_TYPE(offer["type"].toInt()), .id = offer["itemId"].toInt()},
                                 offer["num"].toLong(1)},
                       .price = {.first = offer["salPrice"].toLong()},
                       .was = offer["price"].toLong(),
                       .shines = offer["showHalo"].toInt() == 1,
                       .held = -1,
                       .left = left,
                       .period = Article::Day,
                       .closed = !isOpen(reply)                     ? tr("@huodongqjczbz")
                                 : left > 0 && player().vip() < vip ? errorText(vipTooLow)
                                                                    : "",
                       .terms = vip > 0 ? tr("@NeedVip", vip) : ""});
    }
    return all;
}

// The answer is a list: the group, the ware and how many are left, and behind them why it was refused.
Shop::Bought bought(const Value& reply, Article& ware) {
    // A refusal is known by the length of the answer, so it must be checked before the count is
    // read; the ware then stays as it was.
    if (reply.size() == 5) return {.refused = errorText(reply[4])};
    ware.left = reply[3].toInt();
    return {};
}
const ActivityPage groupBuying{nbActivityShowType::tuanGousai, {.build = makePage<GroupBuying>()}};

}  // namespace

GroupBuying::GroupBuying(Size size) : Page(size, "market/group") {
    // The number lives in the context and not in the page, so a page built anew opens on the same
    // group.
    const int last = context().model<LastGroup>().number;
    ui.show("head", false);
    tabs(
        {"btn_common", "btn_supper", "btn_vip"}, [this](int tab) { turnTo(tab + 1); }, last - 1);
    onTap("btn_charge", [this] { open<RechargeBox>(); });
    // The first ShopPage is made by this call; the tabs above are just told which of them is
    // marked.
    turnTo(last);
}

void GroupBuying::turnTo(int group) {
    context().model<LastGroup>().number = group;
    // The reference is empty on the first turn. Later the old page has to go, or two would lie in
    // the same place.
    if (shop_) shop_->remove();
    // The group is captured by value, so each page goes on reading its own part of the reply.
    const auto wares = [=, this](const Value& reply) {
        told_ = reply;
        load(reply);
        return waresOf(reply, group);
    };
    const auto buy = [=, this](const Article& ware, int count) {
        // This happens when the request is formed, before the outcome is known. Even after a
        // refusal, the next turn asks the server again.
        told_ = {};
        return Question{request::buyInGroup, {{"shoppingId", ware.id}, {"goodsCount", count}, {"groupType", group}}};
    };
    // An empty `told_` means that nothing is known yet, and the page has to ask for the list.
    shop_ = ui["page"].make<ShopPage>(ui["page"].size(), Shop{.list = {request::groupBuying},
                                                              .known = told_,
                                                              .wares = wares,
                                                              .buy = buy,
                                                              .bought = bought,
                                                              .buys = true,
                                                              .soldOut = errorText(soldOut),
                                                              .silent = true});
}

void GroupBuying::load(const Value& reply) {
    ui.show("head", true);
    ui.text("datesLabel", tr("@ActivityTime", dateText(reply["startTime"]), dateText(reply["endTime"])));
    ui.text("headingLabel", tr("@VIPdjdd"), palette(isOpen(reply) ? "gold" : "grey"));
}
