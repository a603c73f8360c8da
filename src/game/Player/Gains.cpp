#include "game/Player/Gains.h"

#include "data/Player.h"
#include "data/Price.h"
#include "game/Core/Heartbeat.h"
#include "game/Player/Bag.h"

namespace {

// The number of these pills comes with the list of spirits.
constexpr int spiritPill = 56;

long long sumOf(const List<ItemStack>& things, int item) {
    long long sum = 0;
    for (const ItemStack& thing : things)
        if (thing.id == item && bagKindFor(thing.kind) == BagKind::Prop) sum += thing.count;
    return sum;
}

Json moneyNow(const Json& heard, long long before, long long more) {
    return heard.isNull() && more > 0 ? Json(before + more) : Json();
}

}  // namespace

bool isMoney(const ItemStack& item) {
    return bagKindFor(item.kind) == BagKind::Prop &&
           (item.id == int(Currency::Gold) || item.id == int(Currency::Silver));
}

void addGains(const List<ItemStack>& items, const Json& pages) {
    const auto& [gold, silver] = player().replyMoney();
    player().setMoney({.gold = moneyNow(gold, player().gold(), sumOf(items, int(Currency::Gold))),
                       .silver = moneyNow(silver, player().silver(), sumOf(items, int(Currency::Silver)))});
    // Gifts are on two of the pages, so replies contain either all pages or none.
    if (pages.size() > 1 || !items.empty()) bag().load(pages);
    // The pages never contain all books.
    for (const ItemStack& thing : items)
        if (thing.kind == ItemKind::Book ||
            std::ranges::find(Bag::pages, bagKindFor(thing.kind)) == std::end(Bag::pages))
            player().markOutdated(thing.kind);
    if (sumOf(items, spiritPill) > 0) player().spirits().markOutdated();
    if (items.empty() || !std::ranges::all_of(items, isMoney)) heartbeat().refetchPlayer();
}

void addBattleGains(const Json& reply) {
    List<ItemStack> things = itemStacksFrom(reply["3"]);
    for (const ItemStack& coin : itemStacksFrom(reply["4"])) things.push_back(coin);
    addGains(things);
}
