#pragma once
#include <string>

#include "data/ItemKind.h"
#include "data/OwnedItem.h"
#include "engine/List.h"
#include "net/Sender.h"
#include "ui/CostView.h"
#include "ui/Ui.h"

// What has to be fulfilled before something grows, and what is said if it is not.
struct Gate {
    bool isOpen;
    std::string closedMessage;
    Price price = {};

    Gate(bool isFulfilled, std::string message) : isOpen(isFulfilled), closedMessage(std::move(message)) {}
    Gate(const Price& requiredPrice) : Gate(requiredPrice.isPayable(), shortageText(requiredPrice.currency)) {
        price = requiredPrice;
    }
};
bool checkGates(const List<Gate>& gates);  // the first closed one speaks

// A step of growth, as soon as its gates are open. They are put together at the press, from what the player has then.
// Much gold is asked for first.
//     grow(*this, {Price{Currency::SilverBoost, cost}}, request::advanceHero, {{"op", "2"}, {"id", heroIndex_}},
//          {.keep = …, .onRead = …, .onFailure = …});
void takeGrowthStep(Scope& owner, const List<Gate>& gates, const RequestType& requestType, List<Json::Entry> values,
                    ReplyHandlers handlers);

// What somebody gives away for good is named before it goes, if he would miss it: things that were trained, heroes who
// complete a fate, or whatever else his page has to say about it. Without any loss it goes on at once.
void confirmLoss(Scope& owner, ItemKind kind, const List<InstanceId>& instanceIds, std::function<void()> then);
void confirmLoss(Scope& owner, const std::string& lossText,
                 std::function<void()> then);  // as a question; "": there is none

// What would be missed is judged by these lists. It goes on once they are up to date, and not without them, nor while
// an earlier step may still change them.
void whenUpToDate(Scope& owner, const List<ItemKind>& kinds, std::function<void()> then);

// What a step or an exchange takes of things with a life of their own is chosen by the servers. Where only those
// are left for it that he would miss, the player is asked whether he can spare them, by name, before it goes on.
void confirmUsingUp(Scope& owner, const List<ItemCost>& costs, const InstanceId& growingId, std::function<void()> then);
std::string lossQuestion(const List<OwnedItem>& items);  // what goes with all of these, as a question; "": nothing
List<OwnedItem> itemsEndingFates(const List<OwnedItem>& items);  // those who complete a fate that ends then
std::string itemNames(List<OwnedItem> items);                    // with their levels, the most trained first

// What the next step takes is asked once an earlier one is over: its answer may still come, though its page has closed.
void afterPendingStep(Scope& owner, std::function<void()> then);

inline constexpr const char* growthNotice = "growth.something";  // comes after each time

// It has grown: whatever shows it, its hero or his power hears of it. What the answer has left out comes without a
// value; it stays as it was until the list of such things has been asked for again.
void applyGrowth(ItemKind kind, const InstanceId& instanceId, List<Json::Entry> changedFields);

// What is to be fed lies on the places of growth/foods.
constexpr std::size_t maxFoodCount = 5;
void showFoodIcons(Ui& ui, const List<Item>& foods);
void showFoodIcons(Ui& ui, const OwnedItems& ownedItems, const List<InstanceId>& foods);  // by object
