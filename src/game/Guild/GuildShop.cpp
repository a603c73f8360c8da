/*
 * Turns server replies about the guild's shop into articles for a `ShopPage` and gives that page
 * its ways to fetch, buy and correct them. `shopOf` ties these together for one sort: `waresOf`
 * reads a whole list, `wareOf` one entry, and `bought` adjusts the article just paid for. The
 * constructor first stores funds, contribution and shop level in the shared guild and purse,
 * because `wareOf` compares that level with what an article needs. A countdown asks the server
 * when the treasures change and renews the open page.
 */
#include "game/Guild/GuildShop.h"

#include "data/Modes.h"
#include "data/Reward.h"
#include "data/Texts.h"
#include "game/Guild/BuildingHead.h"
#include "game/Player/Guild.h"
#include "game/Trade/ShopPage.h"
#include "net/requests/Guild.h"
#include "ui/Countdown.h"

namespace {

constexpr auto gem = GUILD_SHOP_TYPE::gem, prop = GUILD_SHOP_TYPE::prop;
constexpr int notOpenYet = 2900031;

Article wareOf(const Value& told, GUILD_SHOP_TYPE sort) {
    Article ware{
        .id = told["id"].toInt(),
        .thing = {{.kind = ITEM_TYPE(told["type"].toInt()), .id = told["itemId"].toInt()}, told["num"].toLong(1)},
        .price = {.currency = Currency::Contribution, .first = told["cost"].toLong()},
        .held = told["had"].toLong()};
    if (sort == gem) {  // once for each member, as long as the guild has any
        ware.period = Article::Lot;
        // A missing `hasBuy` reads as 1 and leaves one purchase; 0 leaves none.
        ware.left = told["hasBuy"].toInt(1) == 0 ? 0 : 1;
        ware.stock = told["exchange"].toInt();
        return ware;
    }
    // Here `exchange` is what the buyer may still take, not the guild's stock as for gems, so
    // `stock` keeps its default.
    ware.left = told["exchange"].toInt();
    ware.period = told["exchangeType"].toInt() == 1 ? Article::Day : Article::InAll;
    const int level = told["openLevel"].toInt();
    if (ownGuild().level(GUILD_BUILD_TYPE::shop) < level)
        ware.closed = tr("@Shop") + std::to_string(level) + tr("@GuildShopUnlock");
    return ware;
}

List<Article> waresOf(const Value& told, GUILD_SHOP_TYPE sort) {
    if (told.has("lastContribute")) purse().set(Currency::Contribution, told["lastContribute"]);
    List<std::pair<long long, Article>> all;
    // The key puts the level before the id, as long as ids stay below 65535: level 1 with id 900
    // gives 66435 and comes before level 2 with id 7, which gives 131077.
    for (const Value& one : told[sort == gem ? "shopListA" : "shopListB"])
        all.emplace_back(one["openLevel"].toInt() * 65535ll + one["id"].toInt(), wareOf(one, sort));
    if (sort == prop) std::ranges::stable_sort(all, {}, &std::pair<long long, Article>::first);
    List<Article> wares;
    for (auto& [order, ware] : all) wares.push_back(std::move(ware));
    return wares;
}

Shop shopOf(GUILD_SHOP_TYPE sort) {
    const auto buy = [sort](const Article& ware, int count) {
        return Question{request::buyGuildGoods, {{"id", ware.id}, {"count", count}, {"type", int(sort)}}};
    };
    const auto bought = [sort](const Value& reply, Article& ware) -> Shop::Bought {
        // A refusal returns before the purse or the article is touched.
        if (reply["isrefresh"].toInt() == 1) return {.refused = tr("@WaresHaveChanged")};
        purse().set(Currency::Contribution, reply["lastContribute"]);
        if (sort == prop) ware.left = reply["leftNum"].toInt();
        for (const Value& one : reply["shopListA"])
            if (sort == gem && one["id"].toInt() == ware.id) ware = wareOf(one, sort);
        // This has to follow the loop, which replaces the whole article and with it `held`.
        if (reply.has("hadNum")) ware.held = reply["hadNum"].toLong();
        const bool tellsAll = reply[sort == gem ? "shopListA" : "shopListB"].size() > 0;
        return {.list = tellsAll ? reply : Value()};
    };
    return {.list = {request::guildShop, {{"shopflag", int(sort)}, {"unionId", ownGuild().id()}}},
            .wares = [sort](const Value& reply) { return waresOf(reply, sort); },
            .buy = buy,
            .bought = bought,
            .takes = {Currency::Contribution},
            .closed = errorText(notOpenYet),
            .stockLeft = "@GuildStockLeft",
            .oneByOne = sort == gem};
}

}  // namespace

GuildShop::GuildShop(int page, const Value& reply) : GuildScene({.content = "guild/shop"}) {
    ownGuild().set({.funds = reply["unionCurrentMoney"]});
    purse().set(Currency::Contribution, reply["lastContribute"]);
    ownGuild().setLevel(GUILD_BUILD_TYPE::shop, reply["shopLevel"]);
    const auto shop = [this](GUILD_SHOP_TYPE sort) {
        return [=, this](Size size, const List<Value>&) {
            ui.show("restRow", sort == gem);  // only the treasures are replaced
            return std::make_unique<ShopPage>(size, shopOf(sort));
        };
    };
    // A page number other than that of `prop` opens the gems.
    room_ = &pages({{"@GuildTreasures", {}, shop(gem)}, {"@GuildGoods", {}, shop(prop)}},
                   int(page == int(prop) ? prop : gem));
    showBuilding(*this, ui, GUILD_BUILD_TYPE::shop, [this](const Value&) { renewWares(); });
    waitForOthers(reply["surplusTime"]);
}

// A level opens other goods.
void GuildShop::renewWares() {
    // Without an open page there is nothing to renew.
    if (Page* page = room_->page()) page->renew();
}

// The treasures are others then, whichever page is open.
void GuildShop::waitForOthers(const Value& seconds) {
    // Each reply starts the next countdown, so the cycle goes on by itself. The floor of 10
    // seconds keeps a `leftTime` of 0 from asking again at once; 45 stays 45.
    const auto others = [this](const Value& reply) {
        waitForOthers(std::max(10, reply["leftTime"].toInt()));
        renewWares();
    };
    countDown(ui["rest_time"], Moment::in(seconds), Question{request::guildShopTime, {}, {.then = others}});
}
