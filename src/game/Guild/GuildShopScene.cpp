/*
 * Feeds two shop pages, treasures and goods, from the server's replies and keeps them current.
 * `shopConfig` hands a `ShopPage` the callbacks for one of them: `offersFrom` reads a full list
 * through `offerFrom`, and after a purchase the same `offerFrom` may rebuild a single offer. The
 * purse and the guild are shared state that the constructor updates before it adds the pages,
 * because the goods are checked against the building level stored there. A repeating countdown and
 * the building header both lead to `refetchShownPage`.
 */
#include "game/Guild/GuildShopScene.h"

#include "data/ItemStack.h"
#include "data/Modes.h"
#include "data/Texts.h"
#include "game/Guild/BuildingHeader.h"
#include "game/Player/Guild.h"
#include "game/Trade/ShopPage.h"
#include "net/requests/Guild.h"
#include "ui/Countdown.h"

namespace {

constexpr auto treasures = GuildShopPage::Treasures, goods = GuildShopPage::Goods;
constexpr int notOpenYet = 2900031;

ShopOffer offerFrom(const Json& record, GuildShopPage page) {
    ShopOffer offer{.id = record["id"].toInt(),
                    .itemStack = {{.kind = ItemKind(record["type"].toInt()), .id = record["itemId"].toInt()},
                                  record["num"].toLong(1)},
                    .stackPrice = {.currency = Currency::Contribution, .basePrice = record["cost"].toLong()},
                    .ownedCount = record["had"].toLong()};
    // Each member can buy a treasure once, as long as the guild has any left.
    if (page == treasures) {
        offer.limitPeriod = ShopOffer::Batch;
        // The limit is 1 or 0. Without a `hasBuy` field the treasure counts as not yet bought; a 0
        // in it means that the member's one purchase is gone.
        offer.remainingPurchases = record["hasBuy"].toInt(1) == 0 ? 0 : 1;
        offer.remainingStock = record["exchange"].toInt();
        return offer;
    }
    // For goods, `exchange` limits the buyer, whereas for treasures it is the stock of the guild.
    // An `exchangeType` of 1 makes it a daily limit, and other values a total one.
    offer.remainingPurchases = record["exchange"].toInt();
    offer.limitPeriod = record["exchangeType"].toInt() == 1 ? ShopOffer::Day : ShopOffer::Total;
    const int level = record["openLevel"].toInt();
    // With the shop at level 3, an offer with `openLevel` 5 gets the obstacle text naming level 5,
    // and one with `openLevel` 3 gets none.
    if (ownGuild().buildingLevel(GuildBuilding::Shop) < level)
        offer.otherObstacleText = tr("@Shop") + std::to_string(level) + tr("@GuildShopUnlock");
    return offer;
}

List<ShopOffer> offersFrom(const Json& reply, GuildShopPage page) {
    // The check keeps a reply without this field from overwriting the known amount.
    if (reply.has("lastContribute")) purse().setAmount(Currency::Contribution, reply["lastContribute"]);
    List<std::pair<long long, ShopOffer>> all;
    // Level and id are packed into one sort key. Level 2 with id 40 gives 131110 and level 3 with
    // id 12 gives 196617, so the level decides first, provided that ids stay below 65535. The `ll`
    // makes the product a `long long`.
    for (const Json& record : reply[page == treasures ? "shopListA" : "shopListB"])
        all.emplace_back(record["openLevel"].toInt() * 65535ll + record["id"].toInt(), offerFrom(record, page));
    // Treasures keep the order in which the server sent them.
    if (page == goods) std::ranges::stable_sort(all, {}, &std::pair<long long, ShopOffer>::first);
    List<ShopOffer> offers;
    for (auto& [order, offer] : all) offers.push_back(std::move(offer));
    return offers;
}

ShopConfig shopConfig(GuildShopPage page) {
    // The callbacks copy `page`, since they are called after this function has returned.
    const auto purchaseRequest = [page](const ShopOffer& offer, int count) {
        return Request{request::buyInGuildShop, {{"id", offer.id}, {"count", count}, {"type", int(page)}}};
    };
    const auto readResultAndCorrectOffer = [page](const Json& reply, ShopOffer& offer) -> ShopConfig::RefusalOrNewList {
        // When the wares have changed, the reply is not read any further, so purse and offer stay
        // as they were.
        if (reply["isrefresh"].toInt() == 1) return {.refusalText = tr("@WaresHaveChanged")};
        purse().setAmount(Currency::Contribution, reply["lastContribute"]);
        if (page == goods) offer.remainingPurchases = reply["leftNum"].toInt();
        // A treasure is rebuilt from its own record in the reply, if there is one. Goods take just
        // their new limit from `leftNum`.
        for (const Json& record : reply["shopListA"])
            if (page == treasures && record["id"].toInt() == offer.id) offer = offerFrom(record, page);
        // Must come after the loop, because a rebuilt offer takes its owned count from `had`.
        if (reply.has("hadNum")) offer.ownedCount = reply["hadNum"].toLong();
        // An empty list does not count as a new one; the page then gets an empty `Json` and the
        // corrected offer stands.
        const bool hasFullList = reply[page == treasures ? "shopListA" : "shopListB"].listSize() > 0;
        return {.newListReply = hasFullList ? reply : Json()};
    };
    return {.listRequest = {request::guildShopOffers, {{"shopflag", int(page)}, {"unionId", ownGuild().id()}}},
            .readOffers = [page](const Json& reply) { return offersFrom(reply, page); },
            .purchaseRequest = purchaseRequest,
            .readResultAndCorrectOffer = readResultAndCorrectOffer,
            .shownCurrencies = {Currency::Contribution},
            .otherObstacleToast = errorText(notOpenYet),
            .stockTextKey = "@GuildStockLeft",
            .buysOneAtATime = page == treasures};
}

}  // namespace

GuildShopScene::GuildShopScene(int initialShopPage, const Json& reply)
    : BaseGuildScene({.contentLayout = "guild/shop"}) {
    ownGuild().applyUpdate({.funds = reply["unionCurrentMoney"]});
    purse().setAmount(Currency::Contribution, reply["lastContribute"]);
    ownGuild().setBuildingLevel(GuildBuilding::Shop, reply["shopLevel"]);
    const auto buildShop = [this](GuildShopPage shopPage) {
        return [=, this](Size size, const List<Json>&) {
            ui.setVisible("restRow", shopPage == treasures);  // Goods are never replaced.
            return std::make_unique<ShopPage>(size, shopConfig(shopPage));
        };
    };
    // Any initial page other than goods falls back to treasures.
    pageArea_ = &addPages({{"@GuildTreasures", {}, buildShop(treasures)}, {"@GuildGoods", {}, buildShop(goods)}},
                          int(initialShopPage == int(goods) ? goods : treasures));
    setUpBuildingHeader(*this, ui, GuildBuilding::Shop, [this](const Json&) { refetchShownPage(); });
    startTreasureCountdown(reply["surplusTime"]);
}

// A higher level of the shop unlocks more offers.
void GuildShopScene::refetchShownPage() {
    if (Page* page = pageArea_->page()) page->refetch();
}

void GuildShopScene::startTreasureCountdown(const Json& secondsUntilReplacement) {
    const auto onChanged = [this](const Json& reply) {
        // The reply starts the next round, which makes the countdown endless. At least 10 seconds
        // pass between requests: a `leftTime` of 3 becomes 10, while 600 is kept.
        startTreasureCountdown(std::max(10, reply["leftTime"].toInt()));
        refetchShownPage();
    };
    startCountdown(ui["rest_time"], TimePoint::in(secondsUntilReplacement),
                   Request{request::guildShopTime, {}, {.then = onChanged}});
}
