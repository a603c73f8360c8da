#include "game/Player/FullBags.h"

#include <set>

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Player/Bag.h"
#include "net/Refetch.h"
#include "net/Wire.h"
#include "net/requests/Bag.h"
#include "ui/GoldOffer.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

namespace {

// The page of a screen on which the player can make space in a bag.
struct Place {
    BagKind bag;
    ScreenId screen;
    int page = 1;
};
constexpr Place places[] = {
    {BagKind::Equipment, ScreenId::EquipmentScreen},
    {BagKind::Costume, ScreenId::EquipmentScreen, 2},
    {BagKind::EquipmentFragment, ScreenId::EquipmentScreen, 3},
    {BagKind::Prop, ScreenId::BagScreen},
    {BagKind::Book, ScreenId::BagScreen, 2},
    {BagKind::Gift, ScreenId::BagScreen, 3},
    {BagKind::Hero, ScreenId::HeroesScreen},
    {BagKind::Soul, ScreenId::HeroesScreen, 2},
    {BagKind::Spirit, ScreenId::SpiritsScreen, 2},
    {BagKind::Pet, ScreenId::PetsScreen},
    {BagKind::PetFragment, ScreenId::PetsScreen, 2},
    {BagKind::Manual, ScreenId::ManualsScreen},
    {BagKind::ManualFragment, ScreenId::ManualsScreen, 2},
    {BagKind::InnerBookFragment, ScreenId::TreasuresScreen},
    {BagKind::OuterBookFragment, ScreenId::TreasuresScreen},
};

void tidy(BagKind bag) {
    for (const Place& place : places)
        if (place.bag == bag) navigator().openNewScreen(place.screen, place.page);
}

struct Full {
    BagKind bag;
    int held;
};

Full fullFrom(const Json& told) {
    const auto which = BagKind(told["type"].toInt());
    bag().capacity(which).load({}, told["cost"], told["size"]);
    return {which, told["curCnt"].toInt()};
}

void resolve(const List<Full>& full, const std::function<void()>& done) {
    if (full.empty()) {
        if (done) done();
        return;
    }
    List<std::string> names;
    for (const Full& one : full) names.push_back(bagName(one.bag));
    const auto extendFirst = [=] {
        const Full first = full.front();
        offerBagSlots(first.bag, [=](bool bought) {
            if (!bought) return;
            const bool hasRoom = first.held < bag().capacity(first.bag).slotCount;
            resolve({full.begin() + hasRoom, full.end()}, done);
        });
    };
    openPopup<QuestionPopup>(
        {.text = fmt::format("{}{}", fmt::join(names, "、"), tr("@beibaobz")),
         .answers = {{tr("@zhenglibb"), [first = full.front().bag] { tidy(first); }}, {tr("@kuozhankj"), extendFirst}},
         .closeButton = QuestionPopup::CloseButton::OnlyCloses});
}

void offerRoom(BagKind which, const std::function<void(bool)>& over) {
    const BagCapacity& room = bag().capacity(which);
    const std::string name = bagName(which);
    const bool manuals = which == BagKind::Manual;
    if (room.extensionGold < 0) return showToast(manuals ? tr("@ManualRoomFull") : name + tr("@beibaozd"));
    const auto keep = [=](const Json& reply) { bag().capacity(which).load(reply["1"], reply["4"], reply["5"]); };
    const auto then = [=, more = room.extensionSlots](const Json&) {
        showToast(manuals ? tr("@ManualRoomExtended", more) : tr("@BagExtended", name, more));
        over(true);
    };
    const auto failed = [over](const RequestError& refusal) {
        showRequestError(refusal);
        over(false);
    };
    // The server expects the number of these bags as text.
    const bool onPage = std::ranges::count(Bag::pages, which) > 0;
    const auto buy = [=] {
        send(loginScope(), request::extendBag, {{"type", onPage ? Json(std::to_string(int(which))) : Json(which)}},
             {.updateModels = keep, .then = then, .onFailure = failed, .showsOwnErrors = true});
    };
    confirmPurchase(loginScope(),
                    {.text = parseMarkup(tr("@BagCostTips", name, room.extensionSlots)),
                     .goldPrice = room.extensionGold,
                     .requirement = Requirement::none(),
                     .onAccepted = buy,
                     .title = tr("@kuozhankj"),
                     .shortageErrorId = which == BagKind::Hero || which == BagKind::Manual ? 2300007 : 400004});
}

// Costumes and plain amounts need no slot.
bool mayNeedPlace(const ItemStack& thing) {
    return player().ownedItems(thing.kind) ? thing.kind != ItemKind::Costume : thing.row()["auto"].toInt() != 1;
}

// Props that the player already has go into the same stack.
int placesFor(const List<ItemStack>& things, BagKind which) {
    long long needed = 0;
    std::set<int> added;
    for (const ItemStack& thing : things) {
        if (bagKindFor(thing.kind) != which || !mayNeedPlace(thing)) continue;
        if (player().ownedItems(thing.kind))
            needed += thing.count;
        else
            needed += player().bagItems(which).count(thing.id) == 0 && added.insert(thing.id).second;
    }
    return int(std::min(needed, 10'000ll));
}

}  // namespace

void offerBagSlots(BagKind which, std::function<void(bool)> onDone) {
    refetch(loginScope(), {itemKindIn(which)}, [=] { offerRoom(which, onDone); });
}

void resolveFullBags(const Json& fullBags, std::function<void()> then) {
    List<Full> full;
    for (const Json& one : fullBags) full.push_back(fullFrom(one));
    if (full.empty()) return void(showAlert(tr("@shujuyc")));
    resolve(full, then);
}

void FullBags::load(const Json& bags, const Json& isAnyFull) {
    bags_ = std::make_shared<List<BagState>>();
    for (const Json& one : bags) {
        const Full full = fullFrom(one);
        bags_->push_back({full.bag, full.held});
    }
    isAnyFull_ = isAnyFull.toBool(!bags_->empty());
}

// The server's report holds until the player has made space since the first call.
bool FullBags::BagState::isFull(int neededSlots) {
    const int most = ::bag().capacity(kind).slotCount, room = most - ::bag().usedSlots(kind);
    if (!knownFreeSlots) knownFreeSlots = room;
    const int made = room - *knownFreeSlots;
    return made <= 0 || std::max(made, most > 0 ? room : 0) < neededSlots;
}

void FullBags::whenThereIsSpace(Scope& owner, const List<ItemStack>& items, std::function<void()> then,
                                Needed condition) const {
    if (!isAnyFull_) return then();
    List<BagKind> bags;
    const auto look = [&](BagKind which) {
        if (!std::ranges::count(bags, which)) bags.push_back(which);
    };
    if (items.empty())
        for (const BagState& one : *bags_) look(one.kind);
    for (const ItemStack& thing : items) {
        const BagKind which = bagKindFor(thing.kind);
        if (mayNeedPlace(thing) && (bags_->empty() || bags_->find(which, &BagState::kind))) look(which);
    }
    List<ItemKind> kinds;
    for (const BagKind which : bags) kinds.push_back(itemKindIn(which));
    refetch(owner, outdatedListRequests(kinds), [=, told = bags_, &owner, then = std::move(then)] {
        List<Full> full;
        for (const BagKind which : bags) {
            const int needed = items.empty() || condition == AnyItem ? 1 : placesFor(items, which);
            const int most = bag().capacity(which).slotCount, held = bag().usedSlots(which);
            const CheckedPointer<BagState> known = told->find(which, &BagState::kind);
            if (needed > 0 && (known ? known->isFull(needed) : most > 0 && most - held < needed))
                full.push_back({which, known ? known->usedSlots : held});
        }
        resolve(full, owner.onlyWhileAlive(then));
    });
}

List<FullBags::BagState> FullBags::stillFull() const {
    List<BagState> full;
    if (isAnyFull_)
        for (BagState& one : *bags_)
            if (one.isFull(1)) full.push_back(one);
    return full;
}

// All other errors that the table explains have nothing to do with bags.
static bool mayMeanBags(const RequestError& refusal) {
    constexpr int ofBags[] = {2300011, 2300012, 3900030, 3900031};
    return refusal.kind == RequestError::Rejected && !endsSession(refusal) &&
           (std::ranges::count(ofBags, refusal.errorCode) ||
            table("data_error_error").find(refusal.errorCode).isNull());
}

void FullBags::sendWhenThereIsSpace(Scope& owner, const RequestType& request, const List<Json::Entry>& values,
                                    const ReplyHandlers& handlers) const {
    ReplyHandlers all = handlers;
    all.onFailure = [=, *this, &owner, &request](RequestError refusal) {
        const bool unnamed = refusal.fullBags.size() == 0 && mayMeanBags(refusal);
        List<Full> full;
        List<Json> named;
        if (unnamed)
            for (const BagState& one : stillFull()) {
                full.push_back({one.kind, one.usedSlots});
                named.push_back(Json::object({{"type", int(one.kind)}, {"curCnt", one.usedSlots}}));
            }
        if (!full.empty()) refusal.fullBags = named;
        const auto again = owner.onlyWhileAlive(
            [=, *this, &owner, &request] { sendWhenThereIsSpace(owner, request, values, handlers); });
        if (handlers.onFailure) handlers.onFailure(refusal);
        if (!full.empty()) resolve(full, again);
    };
    ::send(owner, request, values, all);
}
