#pragma once
#include <string>

#include "data/Freshness.h"
#include "data/Item.h"
#include "data/ItemKind.h"
#include "engine/List.h"

// By which the servers name one thing of the player's. Some ids are numbers and some are texts, and they want to hear
// them as they told them.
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

// One of the player's own heroes, pieces of equipment, costumes, books, spirits, pets or manuals. All lists of the
// server tell these things the same way; what only one feature reads stands in `record`.
struct OwnedItem : Item {
    InstanceId instanceId;
    int level = 0;
    int experience = 0;     // within the level
    int lineUpSlot = 0;     // in the line-up, from 1; 0: not there
    int equipmentSlot = 0;  // of that place, where it is worn; equipment and books have the one where they fit
    int wearerCardId = 0;   // the card of the hero who wears it; 0: nobody
    bool isLocked = false;
    Json record;  // as the server sent it

    OwnedItem() = default;
    OwnedItem(ItemKind itemKind, const Json& serverRecord);

    int refinementCount() const;              // of a book: how often
    List<std::string> propertyTexts() const;  // what it gives, as it is now: 生命+120
};

// What its row says that a thing gives at a level: properties and values. Records may leave it out.
List<std::pair<int, double>> propertyValuesAt(const Item& item, int level);

// The properties that the base values of a skill book and of a piece of equipment stand for.
inline constexpr int bookBasePropertyIds[] = {31, 32, 33, 34, 77, 78};
inline constexpr int equipmentBasePropertyIds[] = {21, 22, 23, 24, 77, 78};

// All that the player has of one kind. Each thing lives here alone: screens keep its object id and ask again.
class OwnedItems : public Freshness {
public:
    explicit OwnedItems(ItemKind kind) : kind_(kind) {}
    ItemKind kind() const { return kind_; }

    void load(const Json& records);    // all of them
    void update(const Json& records);  // one or several: new ones, or known ones with the keys that changed

    // Who wears what, in all of the line-up; nobody wears the others.
    struct WornItem {
        InstanceId instanceId;
        int lineUpSlot, equipmentSlot, wearerCardId;
    };
    void setWornItems(const List<WornItem>& wornItems);

    const List<OwnedItem>& all() const { return all_; }  // in the order of the server
    CheckedPointer<const OwnedItem> find(const InstanceId& instanceId) const {
        return all_.find(instanceId, &OwnedItem::instanceId);
    }
    CheckedPointer<const OwnedItem> inSlot(int lineUpSlot,
                                           int equipmentSlot = 0) const;  // without a slot: where each place has one

private:
    friend class Player;                   // by `lose`, which knows who else hears of it
    void remove(const Json& instanceIds);  // one or several, by object id

    ItemKind kind_;
    List<OwnedItem> all_;
};
