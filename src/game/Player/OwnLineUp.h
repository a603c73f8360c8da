#pragma once
#include <functional>
#include <initializer_list>

#include "data/Player.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "game/Player/LineUp.h"
#include "net/Sender.h"

// The player's own line-up. Requests that change it are answered with the whole line-up, except for changes of the
// costume. `load` also updates which of the player's items are worn.
class OwnLineUp : public LineUp {
public:
    void load(const Json& reply);

    void markOutdated() { player().lineUpFreshness().markOutdated(); }
    bool isOutdated() const { return player().lineUpFreshness().isOutdated(); }

    // Fetches the line-up and the lists of `itemKinds`, as far as they are outdated.
    void refetchOutdatedLineUpAndItems(Scope& owner, std::initializer_list<ItemKind> itemKinds,
                                       std::function<void()> onAllEnded);
    List<Request> outdatedLineUpAndItemRequests(std::initializer_list<ItemKind> itemKinds = {}) const;

    // Sends a request that changes the line-up. If the reply is lost, the line-up is fetched, because the change may
    // have been made. `onEnded` is called in any case.
    void sendChange(Scope& owner, const RequestType& request, List<Json::Entry> values,
                    std::function<void(bool done)> onEnded = {});

    // An empty id takes the costume off.
    void changePlayerCostume(Scope& owner, const InstanceId& instanceIdOrEmptyToTakeOff,
                             std::function<void(bool done)> onEnded = {});

    // Works for equipment, books, manuals and the costume. Items of other kinds can only be replaced.
    void takeOff(Scope& owner, ItemKind kind, int lineUpSlotNumber, int slotNumberOnHero,
                 std::function<void(bool done)> onEnded = {});

    bool hasUnwornItemFor(const LineUpHero& hero, ItemKind kind, int slotNumberOnHero) const;

private:
    void updatePlayersWornCostume(const InstanceId& instanceId);
};

// Returns whether a slot is meant for the item, whatever the hero already wears.
bool fitsSlot(const OwnedItem& item, int slotNumberOnHero);
// A hero can wear one spirit of each kind.
int spiritKind(const Item& spirit);

inline OwnLineUp& ownLineUp() {
    return context().model<OwnLineUp>();
}
