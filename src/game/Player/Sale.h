#pragma once
#include <functional>
#include <string>

#include "data/Kinds.h"
#include "data/Owned.h"
#include "data/Reward.h"
#include "engine/List.h"
#include "net/Sender.h"
#include "ui/Ui.h"

// Something that can be sold: a whole stack of items, or one thing with a life of its own.
struct Ware : Reward {
    ObjectId object;      // by which it is sold
    long long price = 0;  // of one
    int level = 0;
};

Ware wareOf(const Owned& thing, long long price);

// What it is, and what it brings.
void bindWare(Ui& row, const Ware& ware);  // public/sold_thing: silver
void bindFood(Ui& row, const Ware& ware);  // public/pick_row: experience to those who are fed with it

// How things of one kind are sold.
struct Sale {
    std::string title;  // of its page
    std::string none;   // said to those who have chosen nothing
    std::function<List<Ware>()> wares;
    std::function<bool()> any = [all = wares] { return !all().empty(); };  // a full bag finds it faster
    const Request& request;
    const char* key;                                                     // under which the request names them
    std::function<void(const List<Ware>&)> sold;                         // they are no longer the player's
    std::function<void(Scope& asking, std::function<void()> then)> ask;  // an answer was lost: what is there now?

    bool byStars = false;                      // all with so many stars can be chosen at once
    std::string layout = "public/sold_thing";  // of a row; its `checkSprite` shows whether it is chosen
    std::function<void(Ui&, const Ware&)> bind = bindWare;
    std::function<void(const Ware&)> look = {};  // tells more of it when its icon is touched

    std::function<Value(const Value& reply)> gained = [](const Value& reply) { return reply["1"]; };  // in silver
};

// Of things with a life of their own: what was sold leaves their list, which is asked for anew after a lost answer.
Sale saleOf(ITEM_TYPE kind, const std::string& none, std::function<List<Ware>()> wares, const Request& request,
            const char* key);
