/*
 * Mirrors the server's gathering state and answers questions about owned spirits, prices and free
 * slots. outdatedRequests gathers what has to be fetched, and the load methods write replies into
 * this model and the player's spirits. They pass the spirits on first and then ask the freshness
 * check whether their own fields may be overwritten.
 */
#include "game/Spirit/SpiritGathering.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "net/Refetch.h"
#include "net/requests/Bag.h"
#include "net/requests/Pet.h"

namespace {

// Keeps the way within 1 to 5 whatever the reply holds: 0 becomes 1, and 7 becomes 5.
int wayIn(const Json& told) {
    return std::clamp(told.toInt(), 1, gatheringWayCount);
}

}  // namespace

List<Request> SpiritGathering::outdatedRequests() {
    List<Request> questions;
    // The spirit list also brings the stored experience, so it is needed if either model is
    // outdated. If just the spirits are, the second request is left out.
    if (isOutdated() || player().spirits().isOutdated()) {
        const auto keep = [](const Json& reply) {
            player().loadBag(ItemKind::Spirit, reply);
            spiritGathering().storedExperience_ = reply["7"].toLong();
        };
        questions.push_back({request::spiritList, {}, {.updateModels = keep}});
    }
    if (isOutdated())
        questions.push_back({request::spiritGatheringState, {}, {.updateModels = [](const Json& reply) {
                                 spiritGathering().loadGathered(reply);
                             }}});
    return questions;
}

void SpiritGathering::refetch(Scope& owner, std::function<void()> then) {
    ::refetch(owner, outdatedRequests(), std::move(then));
}

void SpiritGathering::loadGathered(const Json& reply) {
    if (reply["1"].size() > 0) player().spirits().update(reply["1"]);
    // A refused update leaves the way and the pills alone, but the spirits above have been passed
    // on already.
    if (!acceptFullUpdate()) return;
    nextWay_ = wayIn(reply["2"]);
    pillCount_ = reply["4"].toLong();
}

void SpiritGathering::loadRaisedWay(const Json& reply) {
    // The server has used one of the pills.
    if (pillCount_ > 0) player().markOutdated(ItemKind::Prop);
    if (!acceptFullUpdate()) return;
    nextWay_ = wayIn(reply["1"]);
    pillCount_ = reply["3"].toLong();
}

void SpiritGathering::loadBulkGathering(const Json& reply) {
    player().spirits().update(reply["1"]["need"]);
    // The partial update leaves pillCount_ as it was, because this reply sets just the experience
    // and the way.
    if (!acceptPartialUpdate()) return;
    storedExperience_ = reply["0"].toLong();
    nextWay_ = wayIn(reply["2"]);
}

void SpiritGathering::loadExchange(const Json& reply) {
    player().spirits().update(reply["1"]);
    if (acceptPartialUpdate()) storedExperience_ = reply["0"].toLong();
}

std::set<InstanceId> ownedSpiritIds() {
    std::set<InstanceId> held;
    for (const OwnedItem& spirit : player().spirits().all()) held.insert(spirit.instanceId);
    return held;
}

// Filters a copy of the list, so the player's own spirits stay untouched. With ids {1, 2} known
// and 1, 2, 3 owned, the result is 3.
List<OwnedItem> spiritsGainedSince(const std::set<InstanceId>& knownSpirits) {
    List<OwnedItem> all = player().spirits().all();
    std::erase_if(all, [&](const OwnedItem& spirit) { return knownSpirits.contains(spirit.instanceId); });
    return all;
}

long long gatheringCostSilver(int way) {
    return table("data_collect_collect").find(way)["price"].toLong();
}

int freeSpiritSlots() {
    // The result is negative if more spirits are owned than there are slots.
    return player().bagCapacity(BagKind::Spirit).slotCount - int(player().spirits().all().size());
}

long long tenSpiritsCostSilver() {
    return table("data_config_config").onlyRow()["collTenSilver"].toLong();
}
