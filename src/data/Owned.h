#pragma once
#include <string>
#include <vector>

#include "data/Thing.h"

// One of the player's own heroes, pieces of equipment, costumes, books, spirits, pets or manuals. All lists of the
// server tell these things the same way; what only one feature reads stands in `record`.
struct Owned : Thing {
    std::string object;  // its own id, by which requests name it
    int level = 0;
    int exp = 0;     // within the level
    int place = 0;   // in the line-up, from 1; 0: not there
    int slot = 0;    // of that place, where it is worn
    int wearer = 0;  // the card of the hero who wears it; 0: nobody
    bool locked = false;
    Value record;  // as the server sent it
};

// All that the player has of one kind. Each thing lives here alone: screens keep its object id and ask again.
class Belongings {
public:
    explicit Belongings(ITEM_TYPE kind) : kind_(kind) {}
    ITEM_TYPE kind() const { return kind_; }

    void load(const Value& list);       // all of them
    void update(const Value& records);  // one or several: new ones, or known ones with the keys that changed
    void remove(const Value& objects);  // one or several, by object id

    // Something else may have changed them on the server: whoever shows them asks for them first.
    void outdate() { outdated_ = true; }
    bool outdated() const { return outdated_; }

    const std::vector<Owned>& all() const { return all_; }  // in the order of the server
    const Owned* find(const Value& object) const;

private:
    ITEM_TYPE kind_;
    std::vector<Owned> all_;
    bool outdated_ = true;
};
