#pragma once
#include <functional>
#include <set>

#include "data/OwnedItem.h"
#include "engine/List.h"
#include "net/Sender.h"

// The state of gathering spirits. The spirits themselves are in `player().spirits()`.
class SpiritGatheringState : public Freshness {
public:
    // Returns the requests for this state and the list of spirits, as far as they are outdated.
    List<Request> outdatedStateAndSpiritRequests();
    void refetchOutdated(Scope& owner, std::function<void()> onAllEnded);

    // Takes over new spirits and the way that brings the next one.
    void loadGathered(const Json& reply);
    // Takes over a better way after a pill was used.
    void loadRaisedWay(const Json& reply);
    // Takes over many new spirits at once and the experience from those that were not kept.
    void loadBulkGathering(const Json& reply);
    // Takes over the food pills that the player has bought for experience.
    void loadBoughtFoodPills(const Json& reply);

    // There are five ways, numbered from 1. Higher ones bring better spirits.
    int nextWayNumber() const { return nextWayNumber_; }
    // Each pill leads to a better way.
    long long gatheringPillCount() const { return gatheringPillCount_; }
    // The experience comes from spirits that were not kept in bulk gathering.
    long long storedExperience() const { return storedExperience_; }

private:
    int nextWayNumber_ = 1;
    long long gatheringPillCount_ = 0, storedExperience_ = 0;
};

inline SpiritGatheringState& spiritGathering() {
    return context().model<SpiritGatheringState>();
}

// After a lost reply, these functions find out which spirits are new.
std::set<InstanceId> ownedSpiritIds();
List<OwnedItem> spiritsGainedSince(const std::set<InstanceId>& knownSpirits);

constexpr int gatheringWayCount = 5;
long long silverCostPerSpirit(int wayNumber);
long long tenSpiritsCostSilver();
int freeSpiritSlots();
