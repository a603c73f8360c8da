#pragma once
#include <functional>
#include <string>

#include "data/Item.h"
#include "data/Player.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "game/Player/Sale.h"
#include "net/Renew.h"

// What the player carries on the three pages of the bag: props, books and gifts, as player() has them.
class Bag {
public:
    static constexpr BAG_TYPE pages[] = {BAG_TYPE::daoju, BAG_TYPE::wuxue, BAG_TYPE::lipin};
    static constexpr long long mostAtOnce = 50;  // of one thing that is used

    void load(const Value& lists);  // of all pages, as a use brings them

    // Whoever changes the pages without being told how they are now marks them as outdated; whoever needs them renews
    // them first, which asks for no more than that.
    void outdate();
    void renew(Scope& asking, std::function<void()> then) { ::renew(asking, kinds, std::move(then)); }
    List<Question> questions() const { return outdated(kinds); }

    const List<Item>& items(BAG_TYPE page) const { return player().items(page).all(); }
    long long count(int item) const {
        return player().items(BAG_TYPE::daoju).count(item) + player().items(BAG_TYPE::lipin).count(item);
    }
    int held(BAG_TYPE bag) const;  // places that are taken
    Room& room(BAG_TYPE bag) { return player().room(bag); }

    List<Ware> wares(BAG_TYPE page, std::size_t most = SIZE_MAX) const;
    void sold(const List<Ware>& wares);

private:
    static constexpr std::initializer_list<ITEM_TYPE> kinds{ITEM_TYPE::wuxue, ITEM_TYPE::daoju, ITEM_TYPE::lipin};
};

inline Bag& bag() {
    return context().model<Bag>();
}
