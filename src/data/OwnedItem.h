#pragma once
#include <string>

#include "data/Freshness.h"
#include "data/Item.h"
#include "data/ItemKind.h"
#include "engine/List.h"

// The server's id of an owned item. Some ids are numbers and others are texts, and requests must send them back in the
// same form.
class InstanceId {
public:
    InstanceId() = default;
    InstanceId(const Json& value) : value_(value), text_(value.toString()) {}
    InstanceId(const std::string& text) : InstanceId(Json(text)) {}
    InstanceId(const char* text) : InstanceId(Json(text)) {}

    operator const Json&() const { return value_; }
    const std::string& text() const { return text_; }
    bool isEmpty() const { return text_.empty(); }
    friend bool operator==(const InstanceId& a, const InstanceId& b) { return a.text_ == b.text_; }
    friend auto operator<=>(const InstanceId& a, const InstanceId& b) { return a.text_ <=> b.text_; }

private:
    Json value_;
    std::string text_;
};

// A hero, pet, spirit, book, manual, costume or piece of equipment with an id, a level and experience of its own. The
// fields are those that all kinds have in common. Values that only one feature needs are read from `record`.
struct OwnedItem : Item {
    InstanceId instanceId;
    int level = 0;
    int experienceSinceLevelUp = 0;
    int lineUpSlotNumber = 0;  // The first slot is 1. It is 0 outside of the line-up.
    // The slot in which a hero wears the item. Equipment and books always have the slot in which they fit.
    int wornOrFittingSlotNumber = 0;
    int wearerCardId = 0;  // It is 0 if no hero wears the item.
    bool isLockedByPlayer = false;
    Json record;  // as the server sent it

    OwnedItem() = default;
    OwnedItem(ItemKind itemKind, const Json& serverRecord);

    int completedRefiningCycles() const;      // Only books can be refined.
    List<std::string> propertyTexts() const;  // 生命+120
};

// Property ids and values of an item at a level, from the tables.
List<std::pair<int, double>> itemTablePropertiesAt(const Item& item, int level);

// Servers send the base values of books and equipment as lists. These are the property ids in the order of the lists.
inline constexpr int bookBasePropertyIds[] = {31, 32, 33, 34, 77, 78};
inline constexpr int equipmentBasePropertyIds[] = {21, 22, 23, 24, 77, 78};

// All of the player's items of one kind. Screens keep the ids of items, not references: each reply may replace the
// items.
class OwnedItems : public Freshness {
public:
    explicit OwnedItems(ItemKind kind) : kind_(kind) {}
    ItemKind kind() const { return kind_; }

    void load(const Json& records);
    // Takes one or several records. The record of a known item needs only the keys that changed.
    void addOrUpdate(const Json& records);

    struct SlotAssignment {
        InstanceId instanceId;
        int lineUpSlotNumber, slotNumberOnHero, wearerCardId;
    };
    // Items that are missing in the list are worn by no hero any more.
    void setWornItems(const List<SlotAssignment>& wornItems);

    const List<OwnedItem>& all() const { return all_; }
    CheckedPointer<const OwnedItem> find(const InstanceId& instanceId) const {
        return all_.find(instanceId, &OwnedItem::instanceId);
    }
    // Returns the item that the hero in this slot wears. Use this for kinds of which a hero has only one.
    CheckedPointer<const OwnedItem> inSlot(int lineUpSlotNumber) const;

private:
    // `Player::removeOwnedItems` calls `remove` and marks as outdated what depends on the items.
    friend class Player;
    void remove(const Json& instanceIds);

    ItemKind kind_;
    List<OwnedItem> all_;
};
