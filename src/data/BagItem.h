#pragma once

#include "data/ItemKind.h"
#include "data/ItemStack.h"
#include "data/OwnedItem.h"
#include "engine/List.h"

// A stack of props, gifts, currency or fragments. Their table has numbered columns whose meaning depends on the kind;
// these functions name them.
struct BagItem : ItemStack {
    bool hasNoEffectNow = false;  // The server says that using the item now would change nothing.

    BagItem() = default;
    explicit BagItem(int itemId, long long itemCount = 1) : ItemStack{Item::fromItemTable(itemId), itemCount} {}

    Json operator[](std::string_view column) const;

    // These three are for fragments. A fragment of a costume makes the costume for the player's own character.
    long long fragmentsPerAssembly() const;
    bool hasEnoughFragments() const { return fragmentsPerAssembly() > 0 && count >= fragmentsPerAssembly(); }
    Item assembledItem() const;

    enum UseMode { UseDirectly, GiveToHero, RenamePlayer = 8, ChooseReward = 9, ChooseTreasure = 10, UseOneByOne = 98 };
    UseMode useMode() const;
    Item requiredKey() const;  // The id is 0 if the item opens without a key.

    // What a gift contains, or what the player may choose from.
    List<ItemStack> contentsOrChoices() const;
};

// The items in one bag of the player.
class BagContents : public Freshness {
public:
    void load(const Json& records);
    void changeCount(int itemId, long long change);  // A negative change uses items up.
    long long count(int itemId) const;
    const List<BagItem>& all() const { return all_; }

    // Complete sets come first, then the better quality. Fragments that the tables don't know are left out.
    List<BagItem> fragmentsReadyFirst() const;

private:
    List<BagItem> all_;
};

// How many slots a bag has, and what the next extension brings.
struct BagCapacityAndExtension {
    int slotCount = 0;
    int nextExtensionGoldPrice = -1;  // It is below 0 if the bag can't be extended any further.
    int nextExtensionSlots = 0;

    // Values that a reply doesn't mention stay as they are.
    void load(const Json& newSlotCount, const Json& newGoldPrice, const Json& newSlotsPerExtension);
};

BagKind bagKindFor(ItemKind kind);
ItemKind firstItemKindIn(BagKind bag);
std::string bagName(BagKind bag);
