#pragma once
#include <functional>
#include <string>

#include "data/BagItem.h"
#include "data/Player.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "game/Player/Sale.h"
#include "net/Refetch.h"

// What the player carries on the three pages of the bag: props, books and gifts, as player() has them.
class Bag {
public:
    static constexpr BagKind pages[] = {BagKind::Prop, BagKind::Book, BagKind::Gift};
    static constexpr long long maxUseCount = 50;  // of one thing that is used

    void load(const Json& pageLists);  // of all pages, as a use brings them

    // Whoever changes the pages without being told how they are now marks them as outdated; whoever needs them renews
    // them first, which asks for no more than that.
    void markOutdated();
    void refetch(Scope& owner, std::function<void()> then) { ::refetch(owner, kinds, std::move(then)); }
    List<Request> outdatedRequests() const { return outdatedListRequests(kinds); }

    const List<BagItem>& items(BagKind page) const { return player().bagItems(page).all(); }
    long long count(int itemId) const {
        return player().bagItems(BagKind::Prop).count(itemId) + player().bagItems(BagKind::Gift).count(itemId);
    }
    int usedSlots(BagKind bag) const;  // places that are taken
    BagCapacity& capacity(BagKind bag) { return player().bagCapacity(bag); }

    List<SellableItem> sellableItems(BagKind page, std::size_t maxCount = SIZE_MAX) const;
    void removeSold(const List<SellableItem>& soldItems);

private:
    static constexpr std::initializer_list<ItemKind> kinds{ItemKind::Book, ItemKind::Prop, ItemKind::Gift};
};

inline Bag& bag() {
    return context().model<Bag>();
}
