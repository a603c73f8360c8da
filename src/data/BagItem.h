#pragma once

#include "data/ItemKind.h"
#include "data/ItemStack.h"
#include "data/OwnedItem.h"
#include "engine/List.h"

// Things without a life of their own, which are counted: props, gifts, currencies, fragments. What the numbered columns
// of their table mean depends on the kind; here they have names.
struct BagItem : ItemStack {
    bool hasNoEffect = false;  // to use it now would change nothing, as the servers say

    BagItem() = default;
    explicit BagItem(int itemId, long long itemCount = 1) : ItemStack{Item::byId(itemId), itemCount} {}

    Json operator[](std::string_view column) const;  // of the item table

    // Fragments.
    long long requiredFragments() const;  // for a whole one
    bool hasEnoughFragments() const { return requiredFragments() > 0 && count >= requiredFragments(); }
    Item assembledItem() const;  // what they make; a costume is one for the player

    // How a prop or a gift is used.
    enum UseMode { UseDirectly, GiveToHero, RenamePlayer = 8, ChooseReward = 9, ChooseTreasure = 10, UseOneByOne = 98 };
    UseMode useMode() const;
    Item requiredKey() const;  // that opens it; without a number: none is needed

    List<ItemStack> contents() const;  // of a gift, or what one may choose from
};

// The items that the player has of one bag.
class BagItems : public Freshness {
public:
    void load(const Json& records);                  // as bags list them
    void changeCount(int itemId, long long change);  // also less than none: what is used up is gone
    long long count(int itemId) const;
    const List<BagItem>& all() const { return all_; }
    List<BagItem> sortedFragments() const;  // those that are known: first what makes a whole, then by quality and order

private:
    List<BagItem> all_;
};

// How many places a bag has, and what the next ones cost.
struct BagCapacity {
    int slotCount = 0;
    int extensionGold = -1;  // in gold; less than 0: there are no more
    int extensionSlots = 0;

    void load(const Json& newSlotCount, const Json& newExtensionGold,
              const Json& newExtensionSlots);  // whatever an answer tells of it
};

BagKind bagKindFor(ItemKind kind);  // in whose list such things stand
ItemKind itemKindIn(BagKind bag);   // what it is for
std::string bagName(BagKind bag);
