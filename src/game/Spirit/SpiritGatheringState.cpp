/*
 * Holds the next way, the pill count and the stored experience as the server reports them, and
 * compares spirit lists before and after a request. A refetch asks for what is outdated, and each
 * reply lands in a load method or in the handler of the spirit list. Full and partial replies pass
 * different freshness checks before they change the fields here.
 */
#include "game/Spirit/SpiritGatheringState.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "net/Refetch.h"
#include "net/requests/Bag.h"
#include "net/requests/Pet.h"

namespace {

// Values outside the range are moved to its nearest end, so nextWayNumber_ stays a number from 1
// to gatheringWayCount.
int wayFrom(const Json& record) {
    return std::clamp(record.toInt(), 1, gatheringWayCount);
}

}  // namespace

List<Request> SpiritGatheringState::outdatedStateAndSpiritRequests() {
    List<Request> requests;
    if (isOutdated() || player().spirits().isOutdated()) {
        // The spirit list fills two models: the player's bag and the experience stored here. That
        // is why an outdated state alone is enough to request it.
        const auto updateModels = [](const Json& reply) {
            player().loadBag(ItemKind::Spirit, reply);
            spiritGathering().storedExperience_ = reply["7"].toLong();
        };
        requests.push_back({request::spiritList, {}, {.updateModels = updateModels}});
    }
    if (isOutdated())
        requests.push_back({request::spiritGatheringState, {}, {.updateModels = [](const Json& reply) {
                                spiritGathering().loadGathered(reply);
                            }}});
    return requests;
}

void SpiritGatheringState::refetchOutdated(Scope& owner, std::function<void()> onAllEnded) {
    ::refetch(owner, outdatedStateAndSpiritRequests(), std::move(onAllEnded));
}

void SpiritGatheringState::loadGathered(const Json& reply) {
    // Spirits are added before the check below, so they arrive even if the rest of the reply is
    // refused. An empty list is not passed on.
    if (reply["1"].listSize() > 0) player().spirits().addOrUpdate(reply["1"]);
    if (!acceptNewerFullUpdate()) return;
    nextWayNumber_ = wayFrom(reply["2"]);
    gatheringPillCount_ = reply["4"].toLong();
}

void SpiritGatheringState::loadRaisedWay(const Json& reply) {
    // The server has used one of the pills.
    if (gatheringPillCount_ > 0) player().markItemsOutdated(ItemKind::Prop);
    if (!acceptNewerFullUpdate()) return;
    nextWayNumber_ = wayFrom(reply["1"]);
    gatheringPillCount_ = reply["3"].toLong();
}

void SpiritGatheringState::loadBulkGathering(const Json& reply) {
    player().spirits().addOrUpdate(reply["1"]["need"]);
    // The pill count is not part of this reply and keeps its value.
    if (!acceptNewerPartialUpdate()) return;
    storedExperience_ = reply["0"].toLong();
    nextWayNumber_ = wayFrom(reply["2"]);
}

void SpiritGatheringState::loadBoughtFoodPills(const Json& reply) {
    player().spirits().addOrUpdate(reply["1"]);
    // Just the experience is taken over here; the next way and the pill count stay as they are.
    if (acceptNewerPartialUpdate()) storedExperience_ = reply["0"].toLong();
}

// Call this before a request and pass the result to spiritsGainedSince afterwards. The set holds
// ids and not pointers, so it stays valid when the spirits are reloaded.
std::set<InstanceId> ownedSpiritIds() {
    std::set<InstanceId> ids;
    for (const OwnedItem& spirit : player().spirits().all()) ids.insert(spirit.instanceId);
    return ids;
}

List<OwnedItem> spiritsGainedSince(const std::set<InstanceId>& knownSpirits) {
    List<OwnedItem> newSpirits = player().spirits().all();
    std::erase_if(newSpirits, [&](const OwnedItem& spirit) { return knownSpirits.contains(spirit.instanceId); });
    return newSpirits;
}

long long silverCostPerSpirit(int wayNumber) {
    return table("data_collect_collect").find(wayNumber)["price"].toLong();
}

int freeSpiritSlots() {
    // Counts the spirits as they are now, so the result is out of date after the next gathering.
    return player().bagCapacity(BagKind::Spirit).slotCount - int(player().spirits().all().size());
}

long long tenSpiritsCostSilver() {
    return table("data_config_config").onlyRow()["collTenSilver"].toLong();
}
