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
            return nullptr;  // Fragments of books come with the treasures.
    }
}

}  // namespace

List<Request> outdatedListRequests(const List<ItemKind>& kinds) {
    List<Request> requests;
    std::set<BagKind> requestedBags;
    const auto isOutdated = [](const Freshness* list) { return list->isOutdated(); };
    for (const ItemKind kind : kinds) {
        const RequestType* type = listRequestType(bagKindFor(kind));
        if (!type || std::ranges::none_of(player().freshnessOf(kind), isOutdated)) continue;
        if (!requestedBags.insert(bagKindFor(kind)).second) continue;
        requests.push_back({*type, {}, {.updateModels = [kind](const Json& reply) { player().loadBag(kind, reply); }}});
    }
    return requests;
}

void refetch(Scope& owner, std::initializer_list<ItemKind> kinds, std::function<void()> then) {
    refetch(owner, outdatedListRequests(kinds), std::move(then));
}

void refetch(Scope& owner, List<Request> requests, std::function<void()> then) {
    sendAll(owner, std::move(requests), [then = std::move(then)](const auto&) { then(); });
}

void refetchUntilComplete(Scope& asking, std::function<List<Request>()> missing, std::function<void()> then) {
    constexpr double pauseSeconds = 5;
    if (missing().empty()) return;
    const auto ask = [=, &asking] {
        List<Request> questions = missing();
        for (Request& question : questions) question.handlers.isBackground = true;
        refetch(asking, std::move(questions), [=, &asking] {
            then();
            refetchUntilComplete(asking, missing, then);
        });
    };
    asking.runAfter(pauseSeconds, ask, {.usesRealTime = true});
}
