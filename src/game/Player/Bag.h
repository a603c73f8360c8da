#pragma once
#include <functional>
#include <string>

#include "data/BagItem.h"
#include "data/Player.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "game/Player/Sale.h"
#include "net/Refetch.h"

// The props, books and gifts on the three pages of the player's bag. The lists themselves belong to `player()`.
class Bag {
public:
    static constexpr BagKind pages[] = {BagKind::Prop, BagKind::Book, BagKind::Gift};
    // The limit applies to the items of one stack that are used at once.
    static constexpr long long maxCountPerUse = 50;

    // Takes over the lists of all pages, which replies to the use of an item contain.
    void loadPagesOrMarkOutdated(const Json& pageLists);

    // After a change whose reply does not contain the new lists, they have to be marked as outdated.
    // `refetchOutdated` only fetches outdated lists.
    void markOutdated();
    void refetchOutdated(Scope& owner, std::function<void()> onAllEnded) {
        refetchOutdatedItems(owner, kinds, std::move(onAllEnded));
    }
    List<Request> outdatedRequests() const { return outdatedListRequests(kinds); }

    const List<BagItem>& bagItems(BagKind bag) const { return player().bagItems(bag).all(); }
    long long propOrGiftCount(int itemId) const {
        return player().bagItems(BagKind::Prop).count(itemId) + player().bagItems(BagKind::Gift).count(itemId);
    }
    int usedSlots(BagKind bag) const;
    BagCapacityAndExtension& capacity(BagKind bag) { return player().bagCapacity(bag); }

    List<SaleOrFoodItem> sellableItems(BagKind page, std::size_t maxCount = SIZE_MAX) const;
    void removeSold(const List<SaleOrFoodItem>& soldItems);

private:
    static constexpr std::initializer_list<ItemKind> kinds{ItemKind::Book, ItemKind::Prop, ItemKind::Gift};
};

inline Bag& bag() {
    return context().model<Bag>();
}
