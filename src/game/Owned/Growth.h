#pragma once
#include <string>

#include "data/ItemKind.h"
#include "data/OwnedItem.h"
#include "engine/List.h"
#include "net/Sender.h"
#include "ui/CostView.h"
#include "ui/Ui.h"

// A condition for a growth step, and the message if it is not met.
struct Condition {
    bool isMet;
    std::string unmetMessage;
    Price requiredPrice = {};

    Condition(bool isFulfilled, std::string message) : isMet(isFulfilled), unmetMessage(std::move(message)) {}
    // The condition that the player can pay.
    Condition(const Price& priceToPay) : Condition(priceToPay.canTryToPay(), shortageText(priceToPay.currency)) {
        requiredPrice = priceToPay;
    }
};
// Returns whether all conditions are met; if not, a toast shows the message of the first unmet one.
bool checkConditions(const List<Condition>& conditions);

// Sends the request of a growth step if all conditions are met. Large amounts of gold have to be confirmed first.
//     confirmLargeCostAndSend(*this, {Price{Currency::Silver, cost}}, request::feedPet, {{"petId", petId}},
//                             {.updateModels = …, .then = …, .onFailure = …});
void confirmLargeCostAndSend(Scope& owner, const List<Condition>& conditions, const RequestType& requestType,
                             List<Json::Entry> values, ReplyHandlers handlers);

// Asks the player before items are given away that would be missed, because they were trained or complete a fate.
// Otherwise `then` is called without a question. The list of items is brought up to date first; see `bringUpToDate`.
void confirmLoss(Scope& owner, ItemKind kind, const List<InstanceId>& instanceIds, std::function<void()> then);
// An empty text means that nothing is lost.
void confirmLoss(Scope& owner, const std::string& lossText, std::function<void()> then);

// Requests the lists of these kinds if they are outdated, and calls `then` once they are up to date. If a request
// fails, `then` is not called. While a changing request is under way, the player is only told to wait, and `then` is
// not called either.
void bringUpToDate(Scope& owner, const List<ItemKind>& kinds, std::function<void()> then);

// The servers choose the items that a growth step uses up. If they have to take items that the player would miss, this
// asks first. `growingInstanceId` is the item that grows and is never used up. The lists are brought up to date before;
// see `bringUpToDate`.
void confirmUsingUp(Scope& owner, const List<ItemCost>& costs, const InstanceId& growingInstanceId,
                    std::function<void()> then);
// Returns the question whether to give these items away, or "" if none of them would be missed.
std::string lossQuestionIfAny(const List<OwnedItem>& items);
// Returns the heroes among the items that complete a fate, which would end without them.
List<OwnedItem> heroesEndingFates(const List<OwnedItem>& items);
// Lists the names with their levels, the most trained items first.
std::string namesOfMostTrained(List<OwnedItem> items);

// Calls `then` when no changing request is under way any more. Its reply may arrive after its page was closed.
void runAfterChangingRequests(Scope& owner, std::function<void()> then);

// This notice is posted after each growth step.
inline constexpr const char* growthNotice = "growth.something";

// Updates the item and what depends on it. Fields whose value is null were missing from the reply; they stay unchanged,
// and the list of items is marked as outdated.
void applyGrowth(ItemKind kind, const InstanceId& instanceId, List<Json::Entry> changedFields);

constexpr std::size_t maxFoodCount = 5;
// Shows the food on the slots of the layout growth/foods.
void showFoodIcons(Ui& ui, const List<Item>& foods);
void showFoodIcons(Ui& ui, const OwnedItems& ownedItems, const List<InstanceId>& foods);
