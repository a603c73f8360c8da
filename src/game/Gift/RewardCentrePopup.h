#pragma once
#include "engine/List.h"
#include "game/Gift/ClaimGift.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

class Navigator;

// A reward that the server keeps for the player, with the reason.
struct StoredReward {
    Json rewardId;
    std::string title, message, storedAtText;
    List<ItemStack> items;
};

// Lists all stored rewards, which can be claimed one by one or together.
class RewardCentrePopup : public Popup {
public:
    // `reply` answers `request::rewardCentreList`.
    explicit RewardCentrePopup(const Json& reply);

    void refetch() override;

protected:
    void onEnterActiveScene() override;

private:
    void loadAndShow(const Json& reply);
    void claimAndClose(const RequestType& requestType, List<Json::Entry> values, const List<ItemStack>& items,
                       int remainingCount);

    List<StoredReward> rewards_;
    // Kinds that no table contains. They are reported when the popup appears.
    List<int> unknownRewardKinds_;
    FullBagsReport fullBags_;
    RowList<StoredReward> list_;
};

void registerRewardCentre(Navigator& navigator);
