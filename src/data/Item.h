#pragma once

#include "data/Kinds.h"
#include "data/Owned.h"
#include "data/Reward.h"
#include "engine/List.h"

// Things without a life of their own, which are counted: props, gifts, currencies, fragments. What the numbered columns
// of their table mean depends on the kind; here they have names.
struct Item : Reward {
    bool idle = false;  // to use it now would change nothing, as the servers say

    Item() = default;
    explicit Item(int which, long long many = 1) : Reward{Thing::item(which), many} {}

    Value operator[](std::string_view column) const;  // of the item table

    // Fragments.
    long long needed() const;  // for a whole one
    bool complete() const { return needed() > 0 && count >= needed(); }
    Thing whole() const;  // what they make; a costume is one for the player

    // How a prop or a gift is used.
    enum Use { Plainly, ToGive, ToRename = 8, ToChoose = 9, ToChooseTreasure = 10, OneByOne = 98 };
    Use use() const;
    Thing key() const;  // that opens it; without a number: none is needed

    List<Reward> contents() const;  // of a gift, or what one may choose from
};

// The items that the player has of one bag.
class Items : public Freshness {
public:
    void load(const Value& list);       // as bags list them
    void add(int id, long long count);  // also less than none: what is used up is gone
    long long count(int id) const;
    const List<Item>& all() const { return all_; }
    List<Item> fragments() const;  // those that are known: first what makes a whole, then by quality and order

private:
    List<Item> all_;
};

// How many places a bag has, and what the next ones cost.
struct Room {
    int places = 0;
    int cost = -1;  // in gold; less than 0: there are no more
    int more = 0;

    void hear(const Value& places, const Value& cost, const Value& more);  // whatever an answer tells of it
};

BAG_TYPE bagOf(ITEM_TYPE kind);  // in whose list such things stand
ITEM_TYPE kindIn(BAG_TYPE bag);  // what it is for
std::string bagName(BAG_TYPE bag);
