#include "game/Guild/GuildShopScene.h"

#include "data/ItemStack.h"
#include "data/Modes.h"
#include "data/Texts.h"
#include "game/Guild/BuildingHead.h"
#include "game/Player/Guild.h"
#include "game/Trade/ShopPage.h"
#include "net/requests/Guild.h"
#include "ui/Countdown.h"

namespace {

constexpr auto gem = GuildShopPage::Gems, prop = GuildShopPage::Props;
constexpr int notOpenYet = 2900031;

ShopOffer wareOf(const Json& told, GuildShopPage sort) {
    ShopOffer ware{
        .id = told["id"].toInt(),
        .itemStack = {{.kind = ItemKind(told["type"].toInt()), .id = told["itemId"].toInt()}, told["num"].toLong(1)},
        .price = {.currency = Currency::Contribution, .basePrice = told["cost"].toLong()},
        .ownedCount = told["had"].toLong()};
    // Each member can buy a treasure once, as long as the guild has any left.
    if (sort == gem) {
        ware.limitPeriod = ShopOffer::Batch;
        ware.remainingPurchases = told["hasBuy"].toInt(1) == 0 ? 0 : 1;
        ware.remainingStock = told["exchange"].toInt();
        return ware;
    }
    ware.remainingPurchases = told["exchange"].toInt();
    ware.limitPeriod = told["exchangeType"].toInt() == 1 ? ShopOffer::Day : ShopOffer::Total;
    const int level = told["openLevel"].toInt();
    if (ownGuild().buildingLevel(GuildBuilding::Shop) < level)
        ware.obstacle = tr("@Shop") + std::to_string(level) + tr("@GuildShopUnlock");
    return ware;
}

List<ShopOffer> waresOf(const Json& told, GuildShopPage sort) {
    if (told.has("lastContribute")) purse().setAmount(Currency::Contribution, told["lastContribute"]);
    List<std::pair<long long, ShopOffer>> all;
    for (const Json& one : told[sort == gem ? "shopListA" : "shopListB"])
        all.emplace_back(one["openLevel"].toInt() * 65535ll + one["id"].toInt(), wareOf(one, sort));
    if (sort == prop) std::ranges::stable_sort(all, {}, &std::pair<long long, ShopOffer>::first);
    List<ShopOffer> wares;
    for (auto& [order, ware] : all) wares.push_back(std::move(ware));
    return wares;
}

ShopConfig shopOf(GuildShopPage sort) {
    const auto buy = [sort](const ShopOffer& ware, int count) {
        return Request{request::buyInGuildShop, {{"id", ware.id}, {"count", count}, {"type", int(sort)}}};
    };
    const auto bought = [sort](const Json& reply, ShopOffer& ware) -> ShopConfig::PurchaseResult {
        if (reply["isrefresh"].toInt() == 1) return {.refusalText = tr("@WaresHaveChanged")};
        purse().setAmount(Currency::Contribution, reply["lastContribute"]);
        if (sort == prop) ware.remainingPurchases = reply["leftNum"].toInt();
        for (const Json& one : reply["shopListA"])
            if (sort == gem && one["id"].toInt() == ware.id) ware = wareOf(one, sort);
        if (reply.has("hadNum")) ware.ownedCount = reply["hadNum"].toLong();
        const bool tellsAll = reply[sort == gem ? "shopListA" : "shopListB"].size() > 0;
        return {.newList = tellsAll ? reply : Json()};
    };
    return {.listRequest = {request::guildShopOffers, {{"shopflag", int(sort)}, {"unionId", ownGuild().id()}}},
            .readOffers = [sort](const Json& reply) { return waresOf(reply, sort); },
            .purchaseRequest = buy,
            .readPurchase = bought,
            .shownCurrencies = {Currency::Contribution},
            .lockedText = errorText(notOpenYet),
            .stockText = "@GuildStockLeft",
            .buysOneAtATime = sort == gem};
}

}  // namespace

GuildShopScene::GuildShopScene(int page, const Json& reply) : GuildScene({.contentLayout = "guild/shop"}) {
    ownGuild().update({.funds = reply["unionCurrentMoney"]});
    purse().setAmount(Currency::Contribution, reply["lastContribute"]);
    ownGuild().setBuildingLevel(GuildBuilding::Shop, reply["shopLevel"]);
    const auto shop = [this](GuildShopPage sort) {
        return [=, this](Size size, const List<Json>&) {
            ui.setVisible("restRow", sort == gem);  // Goods are never replaced.
            return std::make_unique<ShopPage>(size, shopOf(sort));
        };
    };
    pageContainer_ = &addPages({{"@GuildTreasures", {}, shop(gem)}, {"@GuildGoods", {}, shop(prop)}},
                               int(page == int(prop) ? prop : gem));
    showBuildingHeader(*this, ui, GuildBuilding::Shop, [this](const Json&) { refetchTreasures(); });
    scheduleTreasureChange(reply["surplusTime"]);
}

// A higher level of the shop unlocks more offers.
void GuildShopScene::refetchTreasures() {
    if (Page* page = pageContainer_->page()) page->refetch();
}

// `seconds` is the time until the treasures are replaced.
void GuildShopScene::scheduleTreasureChange(const Json& seconds) {
    const auto others = [this](const Json& reply) {
        scheduleTreasureChange(std::max(10, reply["leftTime"].toInt()));
        refetchTreasures();
    };
    startCountdown(ui["rest_time"], TimePoint::in(seconds), Request{request::guildShopTime, {}, {.then = others}});
}
