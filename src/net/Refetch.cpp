/*
 * Finds which bags are outdated for some item kinds and fetches each of them once, as one batch
 * through `sendAll`. The reply handlers load the bags into the player's data before the caller's
 * function runs. `refetch` also takes requests that were put together elsewhere.
 * `refetchUntilComplete` repeats such batches in the background, with a pause before each, until
 * nothing is reported missing.
 */
#include "net/Refetch.h"

#include <set>

#include "data/Player.h"
#include "engine/Scope.h"
#include "net/requests/Bag.h"

namespace {

const RequestType* listRequestType(BagKind bag) {
    switch (bag) {
        case BagKind::Equipment:
            return &request::equipmentList;
        case BagKind::EquipmentFragment:
            return &request::equipmentFragmentList;
        case BagKind::Book:
            return &request::bookList;
        case BagKind::Soul:
            return &request::soulList;
        case BagKind::Spirit:
            return &request::spiritList;
        case BagKind::Prop:
            return &request::propList;
        case BagKind::Hero:
            return &request::heroList;
        case BagKind::Pet:
            return &request::petList;
        case BagKind::PetFragment:
            return &request::petFragmentList;
        case BagKind::Gift:
            return &request::giftList;
        case BagKind::Manual:
            return &request::manualList;
        case BagKind::ManualFragment:
            return &request::manualFragmentList;
        default:
            return nullptr;  // Fragments of books come with the book volumes.
    }
}

}  // namespace

List<Request> outdatedListRequests(const List<ItemKind>& kinds) {
    List<Request> requests;
    std::set<BagKind> requestedBags;
    const auto isOutdated = [](const Freshness* list) { return list->isOutdated(); };
    for (const ItemKind kind : kinds) {
        const RequestType* type = listRequestType(bagKindFor(kind));
        if (!type || std::ranges::none_of(player().freshnessOfBagWith(kind), isOutdated)) continue;
        // Kinds can share a bag. The bag is entered after the checks above, so that a skipped kind
        // doesn't keep a later one of the same bag from requesting it.
        if (!requestedBags.insert(bagKindFor(kind)).second) continue;
        requests.push_back({*type, {}, {.updateModels = [kind](const Json& reply) { player().loadBag(kind, reply); }}});
    }
    return requests;
}

void refetchOutdatedItems(Scope& owner, std::initializer_list<ItemKind> kinds, std::function<void()> onAllEnded) {
    refetch(owner, outdatedListRequests(kinds), std::move(onAllEnded));
}

void refetch(Scope& owner, List<Request> requests, std::function<void()> onAllEnded) {
    sendAll(owner, std::move(requests), [onAllEnded = std::move(onAllEnded)](const auto&) { onAllEnded(); });
}

void refetchUntilComplete(Scope& owner, std::function<List<Request>()> missingRequests,
                          std::function<void()> onEachRefetch) {
    constexpr double pauseSeconds = 5;
    // The chain ends here, without a last call of `onEachRefetch`.
    if (missingRequests().empty()) return;
    const auto refetchMissing = [=, &owner] {
        // This is asked anew because the data may have arrived during the pause. With an empty
        // list `refetch` still calls back, and the next check ends the chain.
        List<Request> requests = missingRequests();
        for (Request& request : requests) request.handlers.isBackground = true;
        // The next pause starts when this round has ended, so rounds don't overlap.
        refetch(owner, std::move(requests), [=, &owner] {
            onEachRefetch();
            refetchUntilComplete(owner, missingRequests, onEachRefetch);
        });
    };
    owner.runAfter(pauseSeconds, refetchMissing, {.usesRealTime = true});
}
