#include "game/Trade/ExchangeShops.h"

#include "data/Tables.h"
#include "net/requests/Contest.h"

namespace {

using enum ExchangeShop;

struct Sort {
    ExchangeShop shop;
    int number;  // by which the servers know it; 0: they are not told
    Currency takes;
};
constexpr Sort sorts[] = {{ARENA_SHOP_TYPE, 0, Currency::Prestige},
                          {HUASHAN_SHOP_TYPE, 2, Currency::TrialStones},
                          {ENUM_KUAFU_SHOP_TYPE, 3, Currency::Fame},
                          {ENUM_GUILDBATTLE_SHOP_TYPE, 4, Currency::Exploits}};

void tell(Article& ware, const Value& offer) {
    ware.left = offer["num1"].toInt();
    ware.held = offer["had"].toLong();
}

// Only the arena's own page promises to tell it.
Question askForPrestige() {
    return {request::arena, {}, {.keep = [](const Value& reply) { purse().set(Currency::Prestige, reply["3"]); }}};
}

}  // namespace

Article exchangeWare(const Value& row, Currency currency) {
    return {.id = row["id"].toInt(),
            .thing = {{.kind = ITEM_TYPE(row["type"].toInt()), .id = row["item"].toInt()}, row["num"].toLong(1)},
            .price = {.currency = currency, .first = row["price"].toLong()},
            .level = row["level"].toInt()};
}

Shop exchangeShop(ExchangeShop shop) {
    const Sort sort = *std::ranges::find(sorts, shop, &Sort::shop);
    List<Value::Entry> where;
    if (sort.number) where = {{"shopType", sort.number}};
    const auto wares = [sort](const Value& reply) {
        if (sort.number) purse().set(sort.takes, reply["2"]);
        List<Article> all;
        for (const Value& offer : reply["1"]) {
            const Value row = table("data_shop_jingjichang_shop_jingjichang").find(offer["id"]);
            if (row.isNull()) continue;
            Article& ware = all.emplace_back(exchangeWare(row, sort.takes));
            ware.period = Article::Period(row["type1"].toInt(1));
            ware.leaves = ware.period == Article::InAll;
            tell(ware, offer);
        }
        return all;
    };
    const auto buy = [where](const Article& ware, int count) {
        List<Value::Entry> values = where;
        values.insert(values.end(), {{"id", ware.id}, {"num", count}});
        return Question{request::exchangeGoods, values};
    };
    const auto bought = [sort](const Value& reply, Article& ware) -> Shop::Bought {
        tell(ware, reply["1"]);
        purse().set(sort.takes, reply["3"]);
        return {};
    };
    Shop all{
        .list = {request::exchangeShop, where}, .wares = wares, .buy = buy, .bought = bought, .takes = {sort.takes}};
    if (shop == ARENA_SHOP_TYPE) all.purse = askForPrestige;
    return all;
}
