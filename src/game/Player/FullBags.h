#pragma once
#include <functional>
#include <memory>
#include <optional>

#include "data/ItemKind.h"
#include "data/ItemStack.h"
#include "data/Json.h"
#include "engine/List.h"
#include "engine/Scope.h"

// Offers the next places of a bag for gold, at the price of now. `over` comes when they are bought, and when that has
// failed.
void offerBagSlots(BagKind bagKind, std::function<void(bool bought)> onDone);

// Something was refused because bags are full, and the server has listed them. The player may tidy up, or buy room in
// one after the other; `done` comes when all have room again. Who needs a screen for it guards it.
void resolveFullBags(const Json& fullBags, std::function<void()> then = {});

struct ReplyHandlers;
struct RequestType;

// What servers tell of full bags along with other things. It holds until the player has made room.
class FullBags {
public:
    void load(const Json& bags, const Json& isAnyFull = {});  // which are full, and whether any is: or one of both
    // Goes on if there is room for what is to be won: for `things`, or else in all bags that were told. Otherwise the
    // player reads which of them are full, and may tidy up or buy room.
    enum Needed { AllItems, AnyItem };  // of the things
    void whenThereIsSpace(Scope& owner, const List<ItemStack>& items, std::function<void()> then,
                          Needed condition = AllItems) const;
    // Sends what goes on then. Some servers refuse it all the same while any bag is full, also if nothing that is won
    // needs a place there: then the player is asked about these bags, and it is tried again once there is room.
    void sendWhenThereIsSpace(Scope& owner, const RequestType& request, const List<Json::Entry>& values,
                              const ReplyHandlers& handlers) const;

private:
    struct BagState {
        BagKind kind;
        int usedSlots;
        std::optional<int> knownFreeSlots = {};  // how much room the player's own list left when it was looked at first

        bool isFull(int neededSlots);
    };
    List<BagState> stillFull() const;  // which are full still

    bool isAnyFull_ = false;
    std::shared_ptr<List<BagState>> bags_;  // shared by all copies
};
