#pragma once
#include <functional>
#include <initializer_list>

#include "data/Player.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "game/Player/LineUp.h"
#include "net/Sender.h"

// The player's own line-up. Each request that changes it is answered with all of it, and `install` is the only way in:
// it also tells the lists of belongings who wears what now.
class OwnLineUp : public LineUp {
public:
    void load(const Json& reply);

    void markOutdated() { player().lineUpFreshness().markOutdated(); }
    bool isOutdated() const { return player().lineUpFreshness().isOutdated(); }

    // As for belongings: it is renewed before it is shown, perhaps with lists of things.
    void refetch(Scope& owner, std::initializer_list<ItemKind> itemKinds, std::function<void()> then);
    List<Request> outdatedRequests(std::initializer_list<ItemKind> itemKinds = {}) const;

    // Sends a request that changes it, and goes on once the answer is installed. After a lost answer it is asked for
    // anew: it may have been done all the same. `over` comes in any case, with whether it was done.
    void sendChange(Scope& owner, const RequestType& request, List<Json::Entry> values,
                    std::function<void(bool done)> onDone = {});

    void wearCostume(Scope& owner, const InstanceId& instanceId,
                     std::function<void(bool done)> onDone = {});  // "": none

    // Equipment, books, manuals and the costume; the others only change places.
    void takeOff(Scope& owner, ItemKind kind, int lineUpSlot, int equipmentSlot,
                 std::function<void(bool done)> onDone = {});

    // Whether something that nobody wears fits into a slot of his.
    bool hasUnwornItemFor(const LineUpHero& hero, ItemKind kind, int slot) const;

private:
    void markCostumeWorn(const InstanceId& instanceId);
};

int manualTypeOfSlot(int slot);      // 1: talents, 2: skills
int spiritKind(const Item& spirit);  // what it does; of each sort a hero wears one

inline OwnLineUp& ownLineUp() {
    return context().model<OwnLineUp>();
}
