#pragma once
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "data/Item.h"
#include "engine/Context.h"
#include "game/Core/Sale.h"
#include "net/Sender.h"

// How many places a bag has, and what the next ones cost.
struct Room {
    int places = 0;
    int cost = -1;  // in gold; less than 0: there are no more
    int more = 0;
};

// What the player carries on the three pages of the bag, and the room in all his bags. The books of the second page
// live in player().books().
class Bag {
public:
    static constexpr BAG_TYPE pages[] = {BAG_TYPE::daoju, BAG_TYPE::wuxue, BAG_TYPE::lipin};

    void load(BAG_TYPE page, const Value& reply);  // of the request for it
    void load(const Value& lists);                 // of all pages, as a use brings them

    // Whoever changes the pages without being told how they are now marks them as outdated; whoever needs them renews
    // them first, which asks for no more than that.
    void outdate();
    void outdate(const Refusal& refusal);  // only if there was no answer: it may have been done all the same
    void renew(Scope& asking, std::function<void()> then);  // also if it fails; the player has read why
    std::vector<Question> questions() const;                // that renew them

    const std::vector<Item>& items(BAG_TYPE page) const { return (page == BAG_TYPE::lipin ? gifts_ : props_).all(); }
    long long count(int item) const { return props_.count(item) + gifts_.count(item); }
    int held(BAG_TYPE page) const;  // places that are taken
    Room& room(BAG_TYPE bag) { return rooms_[bag]; }

    std::vector<Ware> wares(BAG_TYPE page) const;
    void sold(const std::vector<Ware>& wares);

private:
    Items props_, gifts_;
    std::map<BAG_TYPE, Room> rooms_;
};

inline Bag& bag() {
    return context().model<Bag>();
}
