#pragma once
#include <functional>
#include <set>
#include <string>

#include "engine/Lifetime.h"
#include "engine/List.h"
#include "game/Gift/ClaimGift.h"

class Node;
class CollectedRewardsPopup;

// Gifts that wait side by side, so that a whole page of them needs one confirmation. The popup that shows what the
// first one brought offers to claim the others, and adds up what they bring. Each is claimed as if its button were
// touched.
class GiftSeries {
public:
    struct Options {
        std::function<List<int>()> claimableIds;  // the ids of the gifts that need nothing but a touch
        std::function<void(int gift)> claimGift;  // joins the series
    };
    void configure(Node& list, Options options);  // the series ends with the list that shows the gifts

    void addClaim(ClaimOptions& options, int giftId);

private:
    List<int> unclaimedIds() const;
    void collectRewards(const List<ItemStack>& items, const std::string& title);
    void claimNextGift();

    Options options_;
    WeakRef<Node> list_;
    WeakRef<CollectedRewardsPopup> popup_;
    std::set<int> claimedIds_;  // since the popup opened, whatever became of them
};
