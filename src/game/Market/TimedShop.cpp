/*
 * Joins the offers of a server reply with their table rows and hands the resulting articles to an
 * embedded ShopPage. The currency given to the constructor decides the requests, the help button,
 * the discount and the VIP demand. ShopPage works through callbacks: `wares` reads a list reply
 * and also updates the dates and the points, `buy` forms the purchase request, and `bought` judges
 * its reply.
 */
#include "game/Market/TimedShop.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Activity/ActivityPages.h"
#include "game/Trade/ShopPage.h"
#include "net/requests/Activity.h"
#include "ui/HelpBox.h"

namespace {

constexpr int highestVip = 15;  // with a limit of its own

// How often each player may have it. He has the limit of his VIP level, or that of the ware.
int mostOf(const Value& row) {
    // A VIP 3 player gets entry 5 of `arr_sum2` for a ware of VIP 5. At VIP 18 the cap leads to
    // entry 15.
    return row["arr_sum2"][std::min(std::max(player().vip(), row["vip"].toInt()), highestVip)].toInt();
}

// The VIP level of a ware is asked of those who pay with gold. For points it only raises the limit.
Article wareOf(const Value& offer, const Value& row, Currency takes) {
    const bool forGold = takes == Currency::Gold;
    // Counts that change come from the reply, fixed terms from the table row. Without `num` the
    // ware is a single item, and without `num1` it stays open, since the fallback is 1 and only 0
    // closes it.
    return {.id = offer["id"].toInt(),
            .thing = {{.kind = ITEM_TYPE(row["type"].toInt()), .id = row["itemid"].toInt()}, row["num"].toLong(1)},
            .price = {.currency = takes, .first = row["price"].toLong()},
            .discount = forGold ? row["discount"].toInt() : 0,
            .held = offer["hasNum"].toLong(),
            .left = offer["canBuyNum"].toInt(),
            .most = mostOf(row),
            .period = row["sale"].toInt() == 1 ? Article::Season : Article::Day,
            .stock = offer["leftNum"].toInt(),
            .mostStock = row["sum1"].toInt(),
            .vip = forGold ? row["vip"].toInt() : 0,
            .closed = offer["num1"].toInt(1) == 0 ? tr("@goumaics") : ""};
}

Shop::Bought bought(const Value& reply, Article& ware) {
    const bool forGold = ware.price.currency == Currency::Gold;
    // A reply without this field falls back to 1 and so passes as a successful purchase.
    if (reply["isOtherDay"].toInt(1) == 0) return {.refused = tr(forGold ? "@treasuryOfNewDay" : "@WaresHaveChanged")};
    return {};
}
const ActivityPage goldShop{nbActivityShowType::xianshiShop, {.build = makePage<TimedShop>(Currency::Gold)}},
    pointsShop{nbActivityShowType::creditShop, {.build = makePage<TimedShop>(Currency::Points)}};

}  // namespace

TimedShop::TimedShop(Size size, Currency takes) : Page(size, "market/timed") {
    const bool forGold = takes == Currency::Gold;
    // The head stays hidden until showTimes() has dates to put into it.
    ui.show("head", false);
    ui.show("helpBtn", !forGold);
    onTap("helpBtn", [this] { openOnce<HelpBox>({.about = Help::PointsShop}); });
    const auto wares = [=, this](const Value& reply) {
        showTimes(reply);
        purse().set(Currency::Points, reply["point"]);
        List<Article> all;
        // An offer whose id has no table row is left out, because its item and price come from
        // that row.
        for (const Value& offer : reply["toolsList"])
            if (const Value row = table("data_xianshishangdian_xianshishangdian").find(offer["id"]); !row.isNull())
                all.push_back(wareOf(offer, row, takes));
        return all;
    };
    const auto buy = [=](const Article& ware, int count) {
        return Question{forGold ? request::buyLimitedGoods : request::buyForPoints,
                        {{"id", ware.id}, {"count", count}}};
    };
    ui["page"].make<ShopPage>(ui["page"].size(), Shop{.list = {forGold ? request::limitedShop : request::pointsShop},
                                                      .wares = wares,
                                                      .buy = buy,
                                                      .bought = bought,
                                                      .takes = forGold ? List<Currency>() : List<Currency>{takes},
                                                      .buys = forGold,
                                                      .silent = true});
}

void TimedShop::showTimes(const Value& reply) {
    ui.text("datesLabel", tr("@ActivityTime1", datesText(reply["sDate"], reply["eDate"])));
    ui.show("restRow", reply.has("countDown"));
    // `countDown` is divided by 1000, so 90000 is passed on as 90. Without the field, the row
    // stays hidden and the period is not started.
    if (reply.has("countDown"))
        period_.show(ui["restLabel"], Moment::in(reply["countDown"].toDouble() / 1000), {.style = TimeStyle::Words});
    ui.show("head", true);
}
