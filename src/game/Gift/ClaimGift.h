#pragma once
#include <functional>
#include <string>

#include "data/ItemStack.h"
#include "engine/List.h"
#include "game/Player/FullBags.h"
#include "net/Sender.h"

struct ClaimOptions {
    List<ItemStack> items;
    // Reads the received items from the reply, if it contains them. Otherwise `items` are used.
    std::function<List<ItemStack>(const Json& reply)> receivedItems = {};
    // Updates models. It is also called after the screen was closed.
    std::function<void(const Json& reply)> updateModels = {};
    // This function is called only while the screen is open, before the rewards are shown.
    std::function<void(const Json& reply)> onBeforeRewards = {};
    // This function is called if the gift may already be claimed or gone.
    std::function<void()> refetchAfterFailure = {};
    // This text replaces the usual title of the rewards popup.
    std::string rewardsTitle = {};
    // This function replaces the usual rewards popup.
    std::function<void(const List<ItemStack>& items, const std::string& title)> showRewardsOverride = {};
    // Shows rejections as a popup instead of a toast.
    bool showsErrorPopup = false;
    // The full bags that the server reported with the gifts.
    FullBagsReport reportedFullBags = {};
};
// Claims a gift: adds the items to the player's and shows them. If a bag is full, the player has to free space first.
void claimGift(Scope& owner, const RequestType& requestType, List<Json::Entry> values, ClaimOptions options);
