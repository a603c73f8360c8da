#pragma once
#include <functional>
#include <initializer_list>

#include "data/Player.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "game/Player/LineUp.h"
#include "net/Sender.h"

// The player's own line-up. Each request that changes it is answered with all of it, and `install` is the only way in:
// it also tells the lists of belongings who wears what now.
class OwnLineUp : public LineUp {
public:
    void install(const Value& reply);

    void outdate() { player().lineUp().outdate(); }
    bool outdated() const { return player().lineUp().outdated(); }

    // As for belongings: it is renewed before it is shown, perhaps with lists of things.
    void renew(Scope& asking, std::initializer_list<ITEM_TYPE> with, std::function<void()> then);
    List<Question> questions(std::initializer_list<ITEM_TYPE> with = {}) const;

    // Sends a request that changes it, and goes on once the answer is installed. After a lost answer it is asked for
    // anew: it may have been done all the same. `over` comes in any case, with whether it was done.
    void change(Scope& asking, const Request& request, List<Value::Entry> values,
                std::function<void(bool done)> over = {});

    void changeCostume(Scope& asking, const ObjectId& object, std::function<void(bool done)> over = {});  // "": none

    // Equipment, books, manuals and the costume; the others only change places.
    void takeOff(Scope& asking, ITEM_TYPE kind, int place, int slot, std::function<void(bool done)> over = {});

    // Whether something that nobody wears fits into a slot of his.
    bool hasFree(const LineUpHero& hero, ITEM_TYPE kind, int slot) const;

private:
    void wearCostume(const ObjectId& object);
};

int manualTypeIn(int slot);             // 1: talents, 2: skills
int sortOfSpirit(const Thing& spirit);  // what it does; of each sort a hero wears one

inline OwnLineUp& ownLineUp() {
    return context().model<OwnLineUp>();
}
