#pragma once
#include <functional>
#include <string>

#include "data/ItemStack.h"
#include "engine/List.h"
#include "game/Player/FullBags.h"
#include "net/Sender.h"

// Taking a gift, wherever it waits: the player has what it brings and sees it. Full bags come first, and the gift once
// there is room. After a refusal it can be tried again.
struct ClaimOptions {
    List<ItemStack> items;
    std::function<List<ItemStack>(const Json& reply)> receivedItems = {};  // where the answer says what it was
    std::function<void(const Json& reply)> onTaken = {};          // what else has changed; also when the screen is gone
    std::function<void(const Json& reply)> onBeforeRewards = {};  // on the screen, before the things are shown
    std::function<void()> refetch = {};                           // it may have been taken, or be gone: to be looked up
    std::string rewardsTitle = {};                                // over the things; else the usual one
    // Shows the things; else the usual popup does.
    std::function<void(const List<ItemStack>& things, const std::string& title)> presentRewards = {};
    bool showsErrorPopup = false;  // a refusal has to be read
    FullBags fullBags = {};        // as the servers have told along with the gifts
};
void claimGift(Scope& owner, const RequestType& requestType, List<Json::Entry> values, ClaimOptions options);
