#include "game/Player/Sale.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "net/Renew.h"
#include "ui/ItemIcon.h"
#include "ui/ItemInfo.h"
#include "ui/Stars.h"

Ware wareOf(const Owned& thing, long long price) {
    return {{thing, 1}, thing.object, price, thing.level};
}

void bindWare(Ui& row, const Ware& ware) {
    row.icon("iconSprite", ware, {.count = ware.count});
    row.text("nameLabel", ware.name(), ware.color());
    row.text("descLabel", ware.describe());
    row.text("priceLabel", countText(ware.price));
}

void bindFood(Ui& row, const Ware& ware) {
    row.icon("iconSprite", ware);
    row.text("nameLabel", ware.name(), ware.color());
    row.get<Stars>("stars").set(ware.quality());
    row.text("descLabel", (ware.level > 0 ? levelText(ware.level) + "　" : "") + tr("@ExpAdd", ware.price));
}

Sale saleOf(ITEM_TYPE kind, const std::string& none, std::function<List<Ware>()> wares, const Request& request,
            const char* key) {
    return {.title = bagName(bagOf(kind)),
            .none = none,
            .wares = std::move(wares),
            .request = request,
            .key = key,
            .sold =
                [kind](const List<Ware>& sold) {
                    for (const Ware& ware : sold) player().lose(kind, ware.object);
                },
            .ask =
                [kind](Scope& asking, std::function<void()> then) {
                    player().outdate(kind);
                    renew(asking, {kind}, std::move(then));
                },
            .byStars = true,
            .look =
                [kind](const Ware& ware) {
                    if (const Maybe<const Owned> thing = player().belongings(kind)->find(ware.object)) showInfo(*thing);
                },
            .gained = [](const Value& reply) { return reply["1"][0]; }};
}
