#include "game/Player/OwnLineUp.h"

#include "data/Pets.h"
#include "data/Player.h"
#include "net/Refetch.h"
#include "net/requests/LineUp.h"

int manualTypeOfSlot(int slot) {
    return slot < LineUp::Manual + 2 ? 1 : 2;
}

int spiritKind(const Item& spirit) {
    return spirit.row()["pos"].toInt();
}

void OwnLineUp::load(const Json& reply) {
    if (!player().lineUpFreshness().acceptFullUpdate()) return markOutdated();
    // What a reply leaves out stays as it was.
    List<Json::Entry> kept;
    // The reply to `wearBestEquipment` may contain the costume in place of the manuals.
    const Json costume = reply["7"]["fashionId"];
    for (const char* key : {"1", "2", "3", "5", "6", "7"})
        if (!reply.has(key) || (*key == '7' && !costume.isNull())) kept.push_back({key, this->reply()[key]});
    static_cast<LineUp&>(*this) = LineUp(reply.with(kept));

    using enum ItemKind;
    List<OwnedItems::WornItem> heroSlots;
    std::map<ItemKind, List<OwnedItems::WornItem>> worn;
    int better = 0;
    for (const LineUpHero& hero : heroes()) {
        heroSlots.push_back({hero.instanceId, hero.lineUpSlot, 0, 0});
        for (const ::WornItem& one : hero.wornItems) {
            worn[one.kind].push_back({one.instanceId, one.lineUpSlot, one.equipmentSlot, one.wearerCardId});
            better += one.hasBetter && (one.kind == Equipment || one.kind == Book);
        }
    }
    player().heroes().setWornItems(heroSlots);
    for (const ItemKind kind : {Equipment, Book, Spirit, Pet, Manual})
        player().ownedItems(kind)->setWornItems(worn[kind]);
    // Costumes can also change without a line-up reply.
    if (!worn[Costume].empty()) player().costumes().setWornItems(worn[Costume]);
    if (!costume.isNull()) markCostumeWorn(reply["7"]["id"].toString());
    player().setBadgeCount(Badge::BetterEquipment, better);
}

List<Request> OwnLineUp::outdatedRequests(std::initializer_list<ItemKind> itemKinds) const {
    List<Request> questions = ::outdatedListRequests(itemKinds);
    if (!isOutdated()) return questions;
    const auto keep = [](const Json& reply) { ownLineUp().load(reply); };
    questions.push_back({request::lineUp, {}, {.updateModels = keep}});
    return questions;
}

void OwnLineUp::refetch(Scope& owner, std::initializer_list<ItemKind> itemKinds, std::function<void()> then) {
    ::refetch(owner, outdatedRequests(itemKinds), std::move(then));
}

void OwnLineUp::markCostumeWorn(const InstanceId& instanceId) {
    const CheckedPointer<const OwnedItem> costume = player().costumes().find(instanceId);
    player().setStats({.costumeId = costume ? costume->id : 0});
    player().costumes().setWornItems({{instanceId, 1, Costume, player().characterCardId()}});
}

void OwnLineUp::sendChange(Scope& owner, const RequestType& request, List<Json::Entry> values,
                           std::function<void(bool)> onDone) {
    const auto keep = [this](const Json& reply) {
        load(reply);
        // The power has changed, too.
        player().markOutdated();
    };
    const auto then = [onDone](const Json&) {
        if (onDone) onDone(true);
    };
    const auto failed = [=, this, &owner](const RequestError&) {
        refetch(owner, {}, [onDone] {
            if (onDone) onDone(false);
        });
    };
    send(owner, request, std::move(values), {.updateModels = keep, .then = then, .onFailure = failed});
}

void OwnLineUp::takeOff(Scope& owner, ItemKind kind, int lineUpSlot, int equipmentSlot,
                        std::function<void(bool)> onDone) {
    const auto isWorn = [=, this] {
        if (kind == ItemKind::Costume) return bool(player().costumes().inSlot(lineUpSlot));
        const CheckedPointer<const LineUpHero> hero = heroAt(lineUpSlot);
        return hero && hero->wornItem(kind, equipmentSlot);
    };
    // The server may have taken the item off although its reply was lost.
    const auto isOff = [=](bool done) {
        if (onDone) onDone(done || !isWorn());
    };
    if (kind != ItemKind::Costume)
        return sendChange(owner, request::wearItem, {{"pos", lineUpSlot}, {"subpos", equipmentSlot}}, isOff);
    wearCostume(owner, {}, isOff);
}

// The reply is empty, so the costume is marked here and the line-up is fetched.
void OwnLineUp::wearCostume(Scope& owner, const InstanceId& instanceId, std::function<void(bool)> onDone) {
    const auto keep = [=, this](const Json&) {
        markCostumeWorn(instanceId);
        player().markStrengthOutdated();
    };
    const auto then = [=, this, &owner](const Json&) {
        refetch(owner, {}, [onDone] {
            if (onDone) onDone(true);
        });
    };
    const auto failed = [=, this, &owner](const RequestError&) {
        refetch(owner, {ItemKind::Costume}, [onDone] {
            if (onDone) onDone(false);
        });
    };
    const Json id = instanceId.isEmpty() ? Json(0) : Json(instanceId);
    send(owner, request::wearCostume, {{"id", id}}, {.updateModels = keep, .then = then, .onFailure = failed});
}

bool OwnLineUp::hasUnwornItemFor(const LineUpHero& hero, ItemKind kind, int slot) const {
    const CheckedPointer<const OwnedItems> all = player().ownedItems(kind);
    const List<WornItem> worn = hero.wornItem(kind);
    const auto wears = [&](auto same) { return std::ranges::any_of(worn, same); };
    return all && std::ranges::any_of(all->all(), [=](const OwnedItem& thing) {
               if (thing.wearerCardId > 0 || thing.lineUpSlot > 0) return false;
               if (kind == ItemKind::Costume) return true;
               if (kind == ItemKind::Pet) return !isPetFood(thing);
               if (kind == ItemKind::Spirit)
                   return thing.row()["arr_nature"].size() > 0 &&
                          !wears([&](const WornItem& one) { return spiritKind(one) == spiritKind(thing); });
               if (kind != ItemKind::Manual) return thing.equipmentSlot == slot;
               return thing.row()["type"].toInt() == manualTypeOfSlot(slot) &&
                      !wears([&](const WornItem& one) { return one.id == thing.id; });
           });
}
