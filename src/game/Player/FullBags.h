#pragma once
#include <functional>
#include <memory>
#include <optional>

#include "data/ItemKind.h"
#include "data/ItemStack.h"
#include "data/Json.h"
#include "engine/List.h"
#include "engine/Scope.h"

// Offers the next slots of a bag at the current gold price. `onBoughtOrFailed` is called after the purchase or its
// failure, but not if the player declines or the bag cannot grow.
void offerBagSlots(BagKind bagKind, std::function<void(bool bought)> onBoughtOrFailed);

// Handles a request that was refused because of full bags, which the server lists. The player can make space or buy
// slots, one bag after the other. `onSlotsBought` is called once the bought slots give space in all bags; the caller
// guards it with its own scope.
void askToMakeSpace(const Json& fullBags, std::function<void()> onSlotsBought = {});

struct ReplyHandlers;
struct RequestType;

// A server's report of full bags. It holds until the player has made space.
class FullBagsReport {
public:
    // Servers send the list of full bags, whether any bag is full, or both.
    void load(const Json& bags, const Json& isAnyFull = {});

    enum SpaceCondition { AllItems, AnyItem };
    // Calls `then` if there is space for the items or, if they are not known, if no reported bag is full. Otherwise the
    // player is told which bags are full, and can make space or buy slots.
    void resolveFullBagsThen(Scope& owner, const List<ItemStack>& itemsIfKnown, std::function<void()> then,
                             SpaceCondition condition = AllItems) const;
    // Sends a request for rewards. Some servers refuse it while any bag is full, even if the rewards need no slot
    // there. Then the player is asked about these bags, and the request is repeated once they have space.
    void sendAndRetryAfterBagExtension(Scope& owner, const RequestType& request, const List<Json::Entry>& values,
                                       const ReplyHandlers& handlers) const;

private:
    struct ReportedBag {
        BagKind kind;
        int usedSlots;
        // This is set when the bag is first checked.
        std::optional<int> freeSlotsAtFirstCheck = {};

        int freeSlots() const;
        void rememberFirstCheck();
        // The server's report holds until the player has made space since the first check.
        bool stillLacksSlots(int neededSlots) const;
    };
    List<ReportedBag> stillFull() const;

    bool wasAnyReportedFull_ = false;
    // All copies share the list.
    std::shared_ptr<List<ReportedBag>> reportedFullBags_;
};
