#pragma once
#include "engine/List.h"
#include "game/Gift/ClaimGift.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

class Navigator;

// What the server has laid aside for the player, and why.
struct StoredReward {
    Json rewardId;
    std::string title, message, timeText;
    List<ItemStack> items;
};

// Everything that is set aside, to be taken one by one or all together.
class RewardCentrePopup : public Popup {
public:
    struct Options {
        Json reply;
    };
    explicit RewardCentrePopup(Options options);

    void refetch() override;

protected:
    void onEnter() override;

private:
    void load(const Json& reply);
    void takeRewards(const RequestType& requestType, List<Json::Entry> values, const List<ItemStack>& items,
                     int remainingCount);

    List<StoredReward> rewards_;
    List<int> unknownKinds_;  // kinds that no table knows
    FullBags fullBags_;
    RowList<StoredReward> list_;
};

void addRewardCentre(Navigator& navigator);
