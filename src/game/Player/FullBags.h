#pragma once
#include <functional>

#include "data/Kinds.h"
#include "data/Reward.h"
#include "data/Value.h"
#include "engine/List.h"
#include "engine/Scope.h"

// Offers the next places of a bag for gold, at the price of now. `over` comes when they are bought, and when that has
// failed.
void extendBag(BAG_TYPE bag, std::function<void(bool bought)> over);

// A bag has no place for what comes next. The player reads so, and may tidy up or buy room; `done` comes when it has
// some.
void resolveFullBag(BAG_TYPE bag, std::function<void()> done);

// Something was refused because bags are full, and the server has listed them. The player may tidy up, or buy room in
// one after the other; `done` comes when all have room again. Who needs a screen for it guards it.
void resolveFullBags(const Value& bags, std::function<void()> done = {});

// What servers tell of full bags along with other things, long before it matters. By then the player may have sold
// something, or bought room: it is a reason to look, and the bags themselves say how full they are.
class FullBags {
public:
    void load(const Value& told);  // a list of them, or only whether there are any
    // Goes on if there is room for what is to be won: for `things`, or else in all bags that were told. Otherwise the
    // player reads which of them are full, and may tidy up or buy room.
    void whenRoom(Scope& asking, const List<Reward>& things, std::function<void()> then) const;

private:
    bool any_ = false;
    List<BAG_TYPE> bags_;
};
