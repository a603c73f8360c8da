#pragma once
#include <string>
#include <vector>

#include "data/Kinds.h"
#include "data/Owned.h"
#include "net/Sender.h"
#include "ui/Ui.h"

// What has to be fulfilled before something grows, and what is said if it is not.
struct Gate {
    bool open;
    std::string otherwise;
};
bool mayGrow(const std::vector<Gate>& gates);  // the first closed one speaks

// A step of growth, as soon as its gates are open. They are put together at the press, from what the player has then.
//     grow(*this, {{player().silver() >= cost, errorText(100005)}}, request::advanceHero, {{"op", "2"}, {"id", hero_}},
//          {.keep = …, .then = …, .failed = …});
void grow(Scope& asking, const std::vector<Gate>& gates, const Request& request, std::vector<Value::Entry> values,
          Answer answer);

// It has grown: whatever shows it, its hero or his power hears of it.
void hasGrown(ITEM_TYPE kind, const ObjectId& object, std::vector<Value::Entry> now);

// What is to be fed lies on the places of growth/foods.
constexpr std::size_t mostFoods = 5;
void showFoods(Ui& ui, const std::vector<Thing>& foods);
void showFoods(Ui& ui, const Belongings& from, const std::vector<ObjectId>& foods);  // by object
