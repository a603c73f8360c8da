#pragma once
#include <functional>
#include <set>

#include "data/OwnedItem.h"
#include "engine/List.h"
#include "net/Sender.h"

// How far the player has come in gathering spirits. The spirits themselves are in player().spirits().
class SpiritGathering : public Freshness {
public:
    // All of it and the spirits, as far as they are outdated.
    List<Request> outdatedRequests();
    void refetch(Scope& owner, std::function<void()> then);

    // What replies tell.
    void loadGathered(const Json& reply);       // new spirits, and where the next one comes from
    void loadRaisedWay(const Json& reply);      // the next one comes from higher up
    void loadBulkGathering(const Json& reply);  // many at once, of which some have become experience
    void loadExchange(const Json& reply);       // that experience has become spirits again

    int nextWay() const { return nextWay_; }            // of the five to gather them, the one that is next
    long long pillCount() const { return pillCount_; }  // that lead higher up
    long long storedExperience() const { return storedExperience_; }  // experience of those that were not kept

private:
    int nextWay_ = 1;
    long long pillCount_ = 0, storedExperience_ = 0;
};

inline SpiritGathering& spiritGathering() {
    return context().model<SpiritGathering>();
}

// Those that have come since: an answer may get lost after all was done.
std::set<InstanceId> ownedSpiritIds();
List<OwnedItem> spiritsGainedSince(const std::set<InstanceId>& knownSpirits);

constexpr int gatheringWayCount = 5;
long long gatheringCostSilver(int way);  // of one spirit, in silver
long long tenSpiritsCostSilver();
int freeSpiritSlots();
