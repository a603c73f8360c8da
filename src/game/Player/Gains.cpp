/*
 * Brings the player's data up to date after items were received. Gold and silver can be computed
 * locally, while other gains make lists outdated or start a refetch. Battle rewards are first
 * merged into one list and then take the same path.
 */
#include "game/Player/Gains.h"

#include "data/Player.h"
#include "data/Price.h"
#include "game/Player/Bag.h"
#include "net/PlayerStatsRefetch.h"

namespace {

// The number of these pills comes with the list of spirits.
constexpr int spiritPillId = 56;

// An item with the same id whose kind belongs to another bag is not counted.
long long countOf(const List<ItemStack>& items, int itemId) {
    long long sum = 0;
    for (const ItemStack& item : items)
        if (item.id == itemId && bagKindFor(item.kind) == BagKind::Prop) sum += item.count;
    return sum;
}

// A balance of 500 and a gain of 30 give 530. The result is null if the server reported the
// balance or nothing was gained.
Json newBalance(const Json& reportedBalance, long long balanceBefore, long long gain) {
    return reportedBalance.isNull() && gain > 0 ? Json(balanceBefore + gain) : Json();
}

}  // namespace

bool isGoldOrSilver(const ItemStack& item) {
    return bagKindFor(item.kind) == BagKind::Prop &&
           (item.id == int(Currency::Gold) || item.id == int(Currency::Silver));
}

void applyGains(const List<ItemStack>& items, const Json& bagPages) {
    const auto& [gold, silver] = player().replyMoney();
    player().updateMoney({.gold = newBalance(gold, player().gold(), countOf(items, int(Currency::Gold))),
                          .silver = newBalance(silver, player().silver(), countOf(items, int(Currency::Silver)))});
    // Gifts are on two of the pages, so replies contain either all pages or none.
    if (bagPages.listSize() > 1 || !items.empty()) bag().loadPagesOrMarkOutdated(bagPages);
    // The pages never contain all books.
    for (const ItemStack& item : items)
        if (item.kind == ItemKind::Book || std::ranges::find(Bag::pages, bagKindFor(item.kind)) == std::end(Bag::pages))
            player().markItemsOutdated(item.kind);
    if (countOf(items, spiritPillId) > 0) player().spirits().markOutdated();
    // An empty list is tested separately, because `all_of` is true for it and would prevent the
    // refetch.
    if (items.empty() || !std::ranges::all_of(items, isGoldOrSilver)) playerStatsRefetch().refetch();
}

void applyBattleGains(const Json& reply) {
    List<ItemStack> items = itemStacksFrom(reply["3"]);
    for (const ItemStack& coin : itemStacksFrom(reply["4"])) items.push_back(coin);
    applyGains(items);
}
