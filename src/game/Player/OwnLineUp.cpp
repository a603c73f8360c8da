/*
 * Applies server replies to the player's line-up and sends the requests that change it. `load`
 * merges a reply into the stored line-up, then passes the worn items on to the hero and item lists
 * and counts the better items for a badge. A successful `sendChange` ends in `load`, while a
 * failed one refetches before it reports false, so callers can compare with the fetched state.
 * Costume changes take their own way: they update the costume list directly, mark the line-up as
 * outdated and fetch it afterwards.
 */
#include "game/Player/OwnLineUp.h"

#include "data/Pets.h"
#include "data/Player.h"
#include "net/Refetch.h"
#include "net/requests/LineUp.h"

namespace {

// Returns 1 for manuals with talents, 2 for manuals with skills, and 0 for the slots of other items.
int manualTypeOfSlot(int slotNumberOnHero) {
    // The two slots from `LineUp::Manual` on give 1, and all later numbers give 2. For instance,
    // `LineUp::Manual + 1` gives 1 and `LineUp::Manual + 2` gives 2.
    return slotNumberOnHero < LineUp::Manual ? 0 : slotNumberOnHero < LineUp::Manual + 2 ? 1 : 2;
}

}  // namespace

bool fitsSlot(const OwnedItem& item, int slotNumberOnHero) {
    switch (item.kind) {
        case ItemKind::Costume:
            return slotNumberOnHero == LineUp::Costume;
        case ItemKind::Pet:
            // Pet food has the kind Pet as well, so the slot number alone would let it through.
            return slotNumberOnHero == LineUp::Pet && !isPetFood(item);
        case ItemKind::Spirit:
            // Spirits without properties can only be fed to others.
            return slotNumberOnHero >= LineUp::Spirit && slotNumberOnHero < LineUp::Pet &&
                   item.row()["arr_nature"].listSize() > 0;
        case ItemKind::Manual:
            // Slots before the manuals give type 0 here, so a manual of type 1 or 2 does not fit
            // them.
            return item.row()["type"].toInt() == manualTypeOfSlot(slotNumberOnHero);
        default:
            // Items of the remaining kinds carry their slot number themselves, whether they are
            // worn or not.
            return item.wornOrFittingSlotNumber == slotNumberOnHero;
    }
}

int spiritKind(const Item& spirit) {
    return spirit.row()["pos"].toInt();
}

void OwnLineUp::load(const Json& reply) {
    // A refused reply changes nothing here. The mark makes the next refetch ask for the line-up
    // again.
    if (!player().lineUpFreshness().acceptNewerFullUpdate()) return markOutdated();
    // What a reply leaves out stays as it was.
    List<Json::Entry> keptEntries;
    // The reply to `wearBestEquipment` may contain the costume in place of the manuals.
    const Json costume = reply["7"]["fashionId"];
    // The old parts must be collected before the assignment below replaces the stored reply. If
    // "7" holds a costume, the old "7" is kept in its place, even though the reply has that key.
    for (const char* key : {"1", "2", "3", "5", "6", "7"})
        if (!reply.has(key) || (*key == '7' && !costume.isNull())) keptEntries.push_back({key, this->reply()[key]});
    // This replaces only the base part, and everything below reads the heroes from the merged
    // result.
    static_cast<LineUp&>(*this) = LineUp(reply.with(keptEntries));

    using enum ItemKind;
    List<OwnedItems::SlotAssignment> heroSlots;
    std::map<ItemKind, List<OwnedItems::SlotAssignment>> itemSlotsByKind;
    int betterItemCount = 0;
    for (const LineUpHero& hero : heroes()) {
        // A hero has no slot on another hero and no wearer, hence the two zeros.
        heroSlots.push_back({hero.instanceId, hero.lineUpSlotNumber, 0, 0});
        for (const WornItem& wornItem : hero.wornItems) {
            itemSlotsByKind[wornItem.kind].push_back({wornItem.instanceId, wornItem.lineUpSlotNumber,
                                                      wornItem.wornOrFittingSlotNumber, wornItem.wearerCardId});
            // The condition counts as 0 or 1. Better spirits, pets, manuals and costumes do not
            // add to the badge.
            betterItemCount += wornItem.isBetterItemOwned && (wornItem.kind == Equipment || wornItem.kind == Book);
        }
    }
    player().heroes().setWornItems(heroSlots);
    // A kind that no hero wears gets an empty list here, so the call is made for it as well.
    for (const ItemKind kind : {Equipment, Book, Spirit, Pet, Manual})
        player().ownedItems(kind)->setWornItems(itemSlotsByKind[kind]);
    // Costumes can also change without a line-up reply.
    if (!itemSlotsByKind[Costume].empty()) player().costumes().setWornItems(itemSlotsByKind[Costume]);
    // This comes after the costumes of the line-up were set, so the costume named in the reply has
    // the last word.
    if (!costume.isNull()) updatePlayersWornCostume(reply["7"]["id"].toString());
    player().setBadgeCount(Badge::BetterEquipment, betterItemCount);
}

List<Request> OwnLineUp::outdatedLineUpAndItemRequests(std::initializer_list<ItemKind> itemKinds) const {
    List<Request> requests = ::outdatedListRequests(itemKinds);
    if (!isOutdated()) return requests;
    // This method is const but `load` is not, so the handler reaches the model through
    // `ownLineUp()`.
    const auto updateModels = [](const Json& reply) { ownLineUp().load(reply); };
    requests.push_back({request::lineUp, {}, {.updateModels = updateModels}});
    return requests;
}

void OwnLineUp::refetchOutdatedLineUpAndItems(Scope& owner, std::initializer_list<ItemKind> itemKinds,
                                              std::function<void()> onAllEnded) {
    ::refetch(owner, outdatedLineUpAndItemRequests(itemKinds), std::move(onAllEnded));
}

// An id that is not among the player's costumes, as when the costume is taken off, sets the
// costume in the stats to 0.
void OwnLineUp::updatePlayersWornCostume(const InstanceId& instanceId) {
    const CheckedPointer<const OwnedItem> costume = player().costumes().find(instanceId);
    player().updateStats({.costumeId = costume ? costume->id : 0});
    // The player's own character is entered as the wearer, in line-up slot 1.
    player().costumes().setWornItems({{instanceId, 1, Costume, player().characterCardId()}});
}

// The handlers hold `owner` by reference, so it must still exist when they run.
void OwnLineUp::sendChange(Scope& owner, const RequestType& request, List<Json::Entry> values,
                           std::function<void(bool)> onEnded) {
    const auto updateModels = [this](const Json& reply) {
        load(reply);
        // The power has changed, too.
        player().markStatsOutdated();
    };
    const auto then = [onEnded](const Json&) {
        if (onEnded) onEnded(true);
    };
    // `onEnded` waits for the refetch. Its false means that the request failed, not that the
    // line-up is unchanged.
    const auto onFailure = [=, this, &owner](const RequestError&) {
        refetchOutdatedLineUpAndItems(owner, {}, [onEnded] {
            if (onEnded) onEnded(false);
        });
    };
    send(owner, request, std::move(values), {.updateModels = updateModels, .then = then, .onFailure = onFailure});
}

void OwnLineUp::takeOff(Scope& owner, ItemKind kind, int lineUpSlotNumber, int slotNumberOnHero,
                        std::function<void(bool)> onEnded) {
    // This is evaluated only when `onSent` runs, so it sees the line-up after the refetch and not
    // the one at the time of the tap.
    const auto isWorn = [=, this] {
        if (kind == ItemKind::Costume) return bool(player().costumes().inSlot(lineUpSlotNumber));
        const CheckedPointer<const LineUpHero> hero = heroAt(lineUpSlotNumber);
        return hero && hero->wornItem(kind, slotNumberOnHero);
    };
    // The server may have taken the item off although its reply was lost.
    const auto onSent = [=](bool isDone) {
        // If the request failed but the slot turns out to be empty afterwards, the caller still
        // gets true.
        if (onEnded) onEnded(isDone || !isWorn());
    };
    // The request names only the slot and no item, which is how it differs from putting something
    // on.
    if (kind != ItemKind::Costume)
        return sendChange(owner, request::wearItem, {{"pos", lineUpSlotNumber}, {"subpos", slotNumberOnHero}}, onSent);
    changePlayerCostume(owner, {}, onSent);
}

// The reply is empty, so the worn costume is updated here and the line-up is fetched.
void OwnLineUp::changePlayerCostume(Scope& owner, const InstanceId& instanceIdOrEmptyToTakeOff,
                                    std::function<void(bool)> onEnded) {
    // The line-up must be marked before `then` runs, because the refetch there skips a line-up
    // that is not outdated.
    const auto updateModels = [=, this](const Json&) {
        updatePlayersWornCostume(instanceIdOrEmptyToTakeOff);
        player().markLineUpAndStatsOutdated();
    };
    const auto then = [=, this, &owner](const Json&) {
        refetchOutdatedLineUpAndItems(owner, {}, [onEnded] {
            if (onEnded) onEnded(true);
        });
    };
    // The costume list is included here because `takeOff` looks there to find out whether the
    // costume is still worn.
    const auto onFailure = [=, this, &owner](const RequestError&) {
        refetchOutdatedLineUpAndItems(owner, {ItemKind::Costume}, [onEnded] {
            if (onEnded) onEnded(false);
        });
    };
    // The request expresses "no costume" as the number 0 and not as an empty text.
    const Json id = instanceIdOrEmptyToTakeOff.isEmpty() ? Json(0) : Json(instanceIdOrEmptyToTakeOff);
    send(owner, request::wearCostume, {{"id", id}},
         {.updateModels = updateModels, .then = then, .onFailure = onFailure});
}

// Without a list for the kind the result is false. What the hero wears matters only for spirits
// and manuals.
bool OwnLineUp::hasUnwornItemFor(const LineUpHero& hero, ItemKind kind, int slotNumberOnHero) const {
    const CheckedPointer<const OwnedItems> ownedItems = player().ownedItems(kind);
    const List<WornItem> wornItems = hero.wornItemsOf(kind);
    const auto isWorn = [&](auto isSame) { return std::ranges::any_of(wornItems, isSame); };
    return ownedItems && std::ranges::any_of(ownedItems->all(), [=](const OwnedItem& item) {
               // An item that anyone wears is ruled out, not only one worn by this hero.
               if (item.wearerCardId > 0 || item.lineUpSlotNumber > 0 || !fitsSlot(item, slotNumberOnHero))
                   return false;
               // The comparison covers all spirits of the hero, so one of the same kind in another
               // slot also rules the item out.
               if (kind == ItemKind::Spirit)
                   return !isWorn([&](const WornItem& wornItem) { return spiritKind(wornItem) == spiritKind(item); });
               // A second copy of a manual that the hero already wears does not count, although it
               // has a different instance id.
               return kind != ItemKind::Manual ||
                      !isWorn([&](const WornItem& wornItem) { return wornItem.id == item.id; });
           });
}
