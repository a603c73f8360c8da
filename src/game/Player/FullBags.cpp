/*
 * Finds out which bags lack space, and lets the player tidy them up or buy slots before an action
 * continues. A server's list of full bags goes through `loadFullBags` to `resolveOneByOne`, which
 * offers slots for the first bag and calls itself until no bag is left; then the waiting action
 * runs. If the player declines, opens a bag's screen or fails to buy, that action is dropped.
 * `FullBagsReport` keeps such a report for later and compares it with the space gained since its
 * first check. Its copies share this state.
 */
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
struct BagPage {
    BagKind bag;
    ScreenId screen;
    int page = 1;
};
constexpr BagPage bagPages[] = {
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
    {BagKind::InnerBookFragment, ScreenId::BookVolumesScreen},
    {BagKind::OuterBookFragment, ScreenId::BookVolumesScreen},
};

// A bag without an entry in `bagPages` opens nothing.
void openBagPage(BagKind bag) {
    for (const BagPage& page : bagPages)
        if (page.bag == bag) navigator().openNewScreen(page.screen, page.page);
}

struct FullBag {
    BagKind bag;
    // This count is from the time when the bag was found full. It is not refreshed while the
    // player buys slots.
    int usedSlots;
};

// Takes over the capacities from a server's list of full bags, and returns these bags.
List<FullBag> loadFullBags(const Json& records) {
    List<FullBag> full;
    for (const Json& record : records) {
        const auto bagKind = BagKind(record["type"].toInt());
        bag().capacity(bagKind).load({}, record["cost"], record["size"]);
        full.push_back({bagKind, record["curCnt"].toInt()});
    }
    return full;
}

// The question names all bags, but both answers deal with the first one. The values are captured
// by copy, because the popup and the purchase outlast this call.
void resolveOneByOne(const List<FullBag>& full, const std::function<void()>& then) {
    // This ends the recursion. It also means that `then` runs at once, without a question, if no
    // bag was full to begin with.
    if (full.empty()) {
        if (then) then();
        return;
    }
    List<std::string> names;
    for (const FullBag& fullBag : full) names.push_back(bagName(fullBag.bag));
    const auto extendFirstBag = [=] {
        const FullBag first = full.front();
        offerBagSlots(first.bag, [=](bool isBought) {
            if (!isBought) return;
            // A single extension may not be enough. With 57 used slots, growing from 50 to 55
            // leaves the bag at the front and the player is asked again; at 60 slots it is
            // dropped, because `hasSpace` moves the start of the list by one.
            const bool hasSpace = first.usedSlots < bag().capacity(first.bag).slotCount;
            resolveOneByOne({full.begin() + hasSpace, full.end()}, then);
        });
    };
    openPopup<QuestionPopup>({.text = fmt::format("{}{}", fmt::join(names, "、"), tr("@beibaobz")),
                              .answers = {{tr("@zhenglibb"), [first = full.front().bag] { openBagPage(first); }},
                                          {tr("@kuozhankj"), extendFirstBag}},
                              .closeButton = QuestionPopup::CloseButton::OnlyCloses});
}

void offerSlots(BagKind bagKind, const std::function<void(bool)>& onDone) {
    const BagCapacityAndExtension& capacity = bag().capacity(bagKind);
    const std::string name = bagName(bagKind);
    const bool isManualBag = bagKind == BagKind::Manual;
    // A negative price means that the bag cannot grow any further. `onDone` is not called then, so
    // a waiting action does not continue.
    if (capacity.nextExtensionGoldPrice < 0)
        return showToast(isManualBag ? tr("@ManualRoomFull") : name + tr("@beibaozd"));
    // `resolveOneByOne` reads the slot count as soon as it hears of the purchase, so the new
    // capacity has to come from this reply.
    const auto updateModels = [=](const Json& reply) {
        bag().capacity(bagKind).load(reply["1"], reply["4"], reply["5"]);
    };
    // The number of added slots is copied beforehand, because `updateModels` loads new values into
    // the same capacity.
    const auto then = [=, addedSlots = capacity.nextExtensionSlots](const Json&) {
        showToast(isManualBag ? tr("@ManualRoomExtended", addedSlots) : tr("@BagExtended", name, addedSlots));
        onDone(true);
    };
    // The request is sent with `callerShowsErrors`, so the error has to be shown here.
    const auto onFailure = [onDone](const RequestError& refusal) {
        showRequestError(refusal);
        onDone(false);
    };
    // The server expects the number of these bags as text.
    const bool isNumberSentAsText = std::ranges::count(Bag::pages, bagKind) > 0;
    const auto buy = [=] {
        send(sessionScope(), request::extendBag,
             {{"type", isNumberSentAsText ? Json(std::to_string(int(bagKind))) : Json(bagKind)}},
             {.updateModels = updateModels, .then = then, .onFailure = onFailure, .callerShowsErrors = true});
    };
    offerPurchase(
        sessionScope(),
        {.questionWithoutPrice = parseMarkup(tr("@BagCostTips", name, capacity.nextExtensionSlots)),
         .goldPrice = capacity.nextExtensionGoldPrice,
         .requirement = Requirement::none(),
         .onAccepted = buy,
         .title = tr("@kuozhankj"),
         .shortageMessageOverride = bagKind == BagKind::Hero || bagKind == BagKind::Manual ? errorText(2300007) : ""});
}

// Costumes and plain amounts need no slot.
bool canNeedSlot(const ItemStack& item) {
    // Kinds that the player owns as single items take slots, except for costumes. For other kinds,
    // the item's table row decides.
    return player().ownedItems(item.kind) ? item.kind != ItemKind::Costume : item.row()["auto"].toInt() != 1;
}

// Props that the player already has go into the same stack.
int neededSlotsFor(const List<ItemStack>& items, BagKind bagKind) {
    // Three single items of one kind need 3 slots. Two stacks of the same new prop, with 5 and 7
    // pieces, need 1, because `newItems` accepts each id once. The sum is wide and capped at the
    // end, so that huge amounts still fit into an `int`.
    long long needed = 0;
    std::set<int> newItems;
    for (const ItemStack& item : items) {
        if (bagKindFor(item.kind) != bagKind || !canNeedSlot(item)) continue;
        if (player().ownedItems(item.kind))
            needed += item.count;
        else
            needed += player().bagItems(bagKind).count(item.id) == 0 && newItems.insert(item.id).second;
    }
    return int(std::min(needed, 10'000ll));
}

}  // namespace

void offerBagSlots(BagKind bagKind, std::function<void(bool)> onBoughtOrFailed) {
    // The offer waits for the refetch, so that it reads the price and capacity afterwards.
    refetchOutdatedItems(sessionScope(), {firstItemKindIn(bagKind)}, [=] { offerSlots(bagKind, onBoughtOrFailed); });
}

void askToMakeSpace(const Json& fullBags, std::function<void()> onSlotsBought) {
    const List<FullBag> full = loadFullBags(fullBags);
    // `resolveOneByOne` would treat an empty list as success and call `onSlotsBought` without any
    // slots bought.
    if (full.empty()) return void(showAlert(tr("@shujuyc")));
    resolveOneByOne(full, onSlotsBought);
}

void FullBagsReport::load(const Json& bags, const Json& isAnyFull) {
    // A new list is created instead of clearing the old one, which copies of an earlier report may
    // still share.
    reportedFullBags_ = std::make_shared<List<ReportedBag>>();
    for (const FullBag& full : loadFullBags(bags)) reportedFullBags_->push_back({full.bag, full.usedSlots});
    // Without an explicit flag, the report counts as full if it names at least one bag. An
    // explicit flag wins, so it can also report full bags without naming them.
    wasAnyReportedFull_ = isAnyFull.toBool(!reportedFullBags_->empty());
}

int FullBagsReport::ReportedBag::freeSlots() const {
    return bag().capacity(kind).slotCount - bag().usedSlots(kind);
}

void FullBagsReport::ReportedBag::rememberFirstCheck() {
    if (!freeSlotsAtFirstCheck) freeSlotsAtFirstCheck = freeSlots();
}

// At least one slot must have been gained since the first check, whatever the local count says.
// With 2 free slots then and 5 now, the gain is 3 and 4 needed slots are available, because all 5
// count. If the capacity is unknown, only the gain of 3 counts, and 4 are too many.
bool FullBagsReport::ReportedBag::stillLacksSlots(int neededSlots) const {
    const int gainedSlots = freeSlots() - freeSlotsAtFirstCheck.value_or(freeSlots());
    const bool isCapacityKnown = bag().capacity(kind).slotCount > 0;
    return gainedSlots <= 0 || std::max(gainedSlots, isCapacityKnown ? freeSlots() : 0) < neededSlots;
}

void FullBagsReport::resolveFullBagsThen(Scope& owner, const List<ItemStack>& itemsIfKnown, std::function<void()> then,
                                         SpaceCondition condition) const {
    // Before `load`, the flag is false, so the null list is not touched.
    if (!wasAnyReportedFull_) return then();
    List<BagKind> bags;
    const auto addBag = [&](BagKind bagKind) {
        if (!std::ranges::count(bags, bagKind)) bags.push_back(bagKind);
    };
    if (itemsIfKnown.empty())
        for (const ReportedBag& reportedBag : *reportedFullBags_) addBag(reportedBag.kind);
    for (const ItemStack& item : itemsIfKnown) {
        const BagKind bagKind = bagKindFor(item.kind);
        // If the report names bags, items for other bags are ignored. If it names none, the bag of
        // each item that can need a slot is checked.
        if (canNeedSlot(item) && (reportedFullBags_->empty() || reportedFullBags_->find(bagKind, &ReportedBag::kind)))
            addBag(bagKind);
    }
    List<ItemKind> kinds;
    for (const BagKind bagKind : bags) kinds.push_back(firstItemKindIn(bagKind));
    // The lists are refetched before slots are counted. The lambda holds the shared list instead
    // of `this`, so the report itself may be gone when the replies arrive.
    refetch(owner, outdatedListRequests(kinds), [=, reportedBags = reportedFullBags_, &owner, then = std::move(then)] {
        List<FullBag> full;
        for (const BagKind bagKind : bags) {
            const int neededSlots =
                itemsIfKnown.empty() || condition == AnyItem ? 1 : neededSlotsFor(itemsIfKnown, bagKind);
            const int slotCount = bag().capacity(bagKind).slotCount, usedSlots = bag().usedSlots(bagKind);
            // Nothing is asked about a bag if all its items join existing stacks, even if the
            // server reported it as full.
            if (neededSlots == 0) continue;
            const CheckedPointer<ReportedBag> reportedBag = reportedBags->find(bagKind, &ReportedBag::kind);
            // This must come before `stillLacksSlots`. On the first check the gain is 0, so a
            // reported bag counts as full. Other bags are judged by the local numbers: with 48 of
            // 50 slots used, 3 needed slots are too many.
            if (reportedBag) reportedBag->rememberFirstCheck();
            if (reportedBag ? reportedBag->stillLacksSlots(neededSlots)
                            : slotCount > 0 && slotCount - usedSlots < neededSlots)
                full.push_back({bagKind, reportedBag ? reportedBag->usedSlots : usedSlots});
        }
        resolveOneByOne(full, owner.onlyWhileAlive(then));
    });
}

List<FullBagsReport::ReportedBag> FullBagsReport::stillFull() const {
    List<ReportedBag> full;
    if (wasAnyReportedFull_)
        for (ReportedBag& reportedBag : *reportedFullBags_) {
            // The first check is stored in the shared list, although this method is const.
            reportedBag.rememberFirstCheck();
            if (reportedBag.stillLacksSlots(1)) full.push_back(reportedBag);
        }
    return full;
}

// All other errors that the table explains have nothing to do with bags.
static bool canMeanFullBags(const RequestError& refusal) {
    constexpr int fullBagErrors[] = {2300011, 2300012, 3900030, 3900031};
    return refusal.kind == RequestError::Rejected && !endsSession(refusal) &&
           (std::ranges::count(fullBagErrors, refusal.errorCode) ||
            table("data_error_error").find(refusal.errorCode).isNull());
}

// `owner` and `request` are captured by reference, so `request` must still exist when the reply
// arrives or the request is repeated.
void FullBagsReport::sendAndRetryAfterBagExtension(Scope& owner, const RequestType& request,
                                                   const List<Json::Entry>& values,
                                                   const ReplyHandlers& handlers) const {
    ReplyHandlers extendedHandlers = handlers;
    extendedHandlers.onFailure = [=, *this, &owner, &request](RequestError refusal) {
        // If the refusal names the bags itself, they are left to the caller's handler. Otherwise
        // the earlier report supplies them.
        const bool isBagUnnamed = refusal.fullBags.listSize() == 0 && canMeanFullBags(refusal);
        List<FullBag> full;
        List<Json> reportedBags;
        if (isBagUnnamed)
            for (const ReportedBag& reportedBag : stillFull()) {
                full.push_back({reportedBag.kind, reportedBag.usedSlots});
                reportedBags.push_back(
                    Json::object({{"type", int(reportedBag.kind)}, {"curCnt", reportedBag.usedSlots}}));
            }
        // The handler gets the bags in the form that `loadFullBags` reads, as if the server had
        // named them.
        if (!full.empty()) refusal.fullBags = reportedBags;
        // The repetition gets the original `handlers`, not the extended ones, so that the wrappers
        // do not pile up.
        const auto sendAgain = owner.onlyWhileAlive(
            [=, *this, &owner, &request] { sendAndRetryAfterBagExtension(owner, request, values, handlers); });
        // The caller's handler runs at each refusal and before the question appears.
        if (handlers.onFailure) handlers.onFailure(refusal);
        if (!full.empty()) resolveOneByOne(full, sendAgain);
    };
    ::send(owner, request, values, extendedHandlers);
}
