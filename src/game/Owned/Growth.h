#pragma once
#include <string>

#include "data/Kinds.h"
#include "data/Owned.h"
#include "engine/List.h"
#include "net/Sender.h"
#include "ui/CostView.h"
#include "ui/Ui.h"

// What has to be fulfilled before something grows, and what is said if it is not.
struct Gate {
    bool open;
    std::string otherwise;
    Price price = {};

    Gate(bool isOpen, std::string said) : open(isOpen), otherwise(std::move(said)) {}
    Gate(const Price& asked) : Gate(asked.payable(), shortageOf(asked.currency)) { price = asked; }
};
bool mayGrow(const List<Gate>& gates);  // the first closed one speaks

// A step of growth, as soon as its gates are open. They are put together at the press, from what the player has then.
// Much gold is asked for first.
//     grow(*this, {Price{Currency::Silver, cost}}, request::advanceHero, {{"op", "2"}, {"id", hero_}},
//          {.keep = …, .then = …, .failed = …});
void grow(Scope& asking, const List<Gate>& gates, const Request& request, List<Value::Entry> values, Answer answer);

// What somebody gives away for good is named before it goes, if he would miss it: things that were trained, heroes who
// complete a fate, or whatever else his page has to say about it. Without any loss it goes on at once.
void givesUp(Scope& asking, ITEM_TYPE kind, const List<ObjectId>& things, std::function<void()> then);
void givesUp(Scope& asking, const std::string& loss, std::function<void()> then);  // as a question; "": there is none

// What would be missed is judged by these lists. It goes on once they are up to date, and not without them, nor while
// an earlier step may still change them.
void whenKnown(Scope& asking, const List<ITEM_TYPE>& kinds, std::function<void()> then);

// What a step or an exchange takes of things with a life of their own is chosen by the servers. Where only those
// are left for it that he would miss, the player is asked whether he can spare them, by name, before it goes on.
void useUp(Scope& asking, const List<Cost>& things, const ObjectId& grows, std::function<void()> then);
std::string lossOf(const List<Owned>& things);      // what goes with all of these, as a question; "": nothing
List<Owned> fatedAmong(const List<Owned>& things);  // those who complete a fate that ends then
std::string namesOf(List<Owned> things);            // with their levels, the most trained first

// What the next step takes is asked once an earlier one is over: its answer may still come, though its page has closed.
void afterStep(Scope& asking, std::function<void()> then);

inline constexpr const char* somethingGrew = "growth.something";  // comes after each time

// It has grown: whatever shows it, its hero or his power hears of it. What the answer has left out comes without a
// value; it stays as it was until the list of such things has been asked for again.
void hasGrown(ITEM_TYPE kind, const ObjectId& object, List<Value::Entry> now);

// What is to be fed lies on the places of growth/foods.
constexpr std::size_t mostFoods = 5;
void showFoods(Ui& ui, const List<Thing>& foods);
void showFoods(Ui& ui, const Belongings& from, const List<ObjectId>& foods);  // by object
