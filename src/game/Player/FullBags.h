#pragma once
#include <functional>
#include <memory>
#include <optional>

#include "data/Kinds.h"
#include "data/Reward.h"
#include "data/Value.h"
#include "engine/List.h"
#include "engine/Scope.h"

// Offers the next places of a bag for gold, at the price of now. `over` comes when they are bought, and when that has
// failed.
void extendBag(BAG_TYPE bag, std::function<void(bool bought)> over);

// Something was refused because bags are full, and the server has listed them. The player may tidy up, or buy room in
// one after the other; `done` comes when all have room again. Who needs a screen for it guards it.
void resolveFullBags(const Value& bags, std::function<void()> done = {});

struct Answer;
struct Request;

// What servers tell of full bags along with other things. It holds until the player has made room.
class FullBags {
public:
    void load(const Value& bags, const Value& any = {});  // which are full, and whether any is: or one of both
    // Goes on if there is room for what is to be won: for `things`, or else in all bags that were told. Otherwise the
    // player reads which of them are full, and may tidy up or buy room.
    enum Wins { All, Some };  // of the things
    void whenRoom(Scope& asking, const List<Reward>& things, std::function<void()> then, Wins wins = All) const;
    // Sends what goes on then. Some servers refuse it all the same while any bag is full, also if nothing that is won
    // needs a place there: then the player is asked about these bags, and it is tried again once there is room.
    void send(Scope& asking, const Request& request, const List<Value::Entry>& values, const Answer& answer) const;

private:
    struct Told {
        BAG_TYPE bag;
        int held;
        std::optional<int> before = {};  // how much room the player's own list left when it was looked at first

        bool isFull(int needed);
    };
    List<Told> left() const;  // which are full still

    bool any_ = false;
    std::shared_ptr<List<Told>> told_;  // shared by all copies
};
