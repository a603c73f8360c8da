#pragma once
#include <functional>
#include <set>
#include <string>

#include "engine/Lifetime.h"
#include "engine/List.h"
#include "game/Gift/ClaimGift.h"

class Node;
class CollectedRewardsPopup;

// Lets the player claim several gifts with one confirmation: the popup with the first rewards offers to claim the
// remaining ones and collects all rewards. Each gift is claimed by its own request.
class GiftClaimSeries {
public:
    struct Callbacks {
        std::function<List<int>()> idsClaimableWithoutChoice;
        // This function has to call `prepareClaim`.
        std::function<void(int giftId)> claimGift;
    };
    // The series ends when the list is destroyed.
    void configure(Node& list, Callbacks callbacks);

    void prepareClaim(ClaimOptions& options, int giftId);

private:
    List<int> untriedIdsWithoutChoice() const;
    void openOrContinueSeries(const List<ItemStack>& items, const std::string& title);
    void claimNextGift();

    Callbacks callbacks_;
    WeakRef<Node> list_;
    WeakRef<CollectedRewardsPopup> popup_;
    // The player has tried to claim these gifts since the popup opened, with or without success.
    std::set<int> triedIds_;
};
