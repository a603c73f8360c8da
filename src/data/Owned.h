#pragma once
#include <string>

#include "data/Freshness.h"
#include "data/Kinds.h"
#include "data/Thing.h"
#include "engine/List.h"

// By which the servers name one thing of the player's. Some ids are numbers and some are texts, and they want to hear
// them as they told them.
class ObjectId {
public:
    ObjectId() = default;
    ObjectId(const Value& told) : told_(told), text_(told.toString()) {}
    ObjectId(const std::string& text) : ObjectId(Value(text)) {}
    ObjectId(const char* text) : ObjectId(Value(text)) {}

    operator const Value&() const { return told_; }
    const std::string& text() const { return text_; }
    bool empty() const { return text_.empty(); }
    friend bool operator==(const ObjectId& a, const ObjectId& b) { return a.text_ == b.text_; }
    friend auto operator<=>(const ObjectId& a, const ObjectId& b) { return a.text_ <=> b.text_; }

private:
    Value told_;
    std::string text_;
};

// One of the player's own heroes, pieces of equipment, costumes, books, spirits, pets or manuals. All lists of the
// server tell these things the same way; what only one feature reads stands in `record`.
struct Owned : Thing {
    ObjectId object;
    int level = 0;
    int exp = 0;     // within the level
    int place = 0;   // in the line-up, from 1; 0: not there
    int slot = 0;    // of that place, where it is worn; equipment and books have the one where they fit
    int wearer = 0;  // the card of the hero who wears it; 0: nobody
    bool locked = false;
    Value record;  // as the server sent it

    Owned() = default;
    Owned(ITEM_TYPE kind, const Value& record);

    int refined() const;                   // of a book: how often
    List<std::string> properties() const;  // what it gives, as it is now: 生命+120
};

// What its row says that a thing gives at a level: properties and values. Records may leave it out.
List<std::pair<int, double>> valuesAt(const Thing& thing, int level);

// The properties that the base values of a skill book and of a piece of equipment stand for.
inline constexpr int BASE_PROP_MAPPPING[] = {31, 32, 33, 34, 77, 78};
inline constexpr int EQUIP_BASE_PROP_MAPPPING[] = {21, 22, 23, 24, 77, 78};

// All that the player has of one kind. Each thing lives here alone: screens keep its object id and ask again.
class Belongings : public Freshness {
public:
    explicit Belongings(ITEM_TYPE kind) : kind_(kind) {}
    ITEM_TYPE kind() const { return kind_; }

    void load(const Value& list);       // all of them
    void update(const Value& records);  // one or several: new ones, or known ones with the keys that changed

    // Who wears what, in all of the line-up; nobody wears the others.
    struct Worn {
        ObjectId object;
        int place, slot, wearer;
    };
    void wear(const List<Worn>& all);

    const List<Owned>& all() const { return all_; }  // in the order of the server
    Maybe<const Owned> find(const ObjectId& object) const { return all_.find(object, &Owned::object); }
    Maybe<const Owned> at(int place, int slot = 0) const;  // without a slot: where each place has one

private:
    friend class Player;                // by `lose`, which knows who else hears of it
    void remove(const Value& objects);  // one or several, by object id

    ITEM_TYPE kind_;
    List<Owned> all_;
};
