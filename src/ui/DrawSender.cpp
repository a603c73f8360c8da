/*
 * Sends paid draws to the server and works out what a draw brought when its reply is lost. A draw
 * passes the requirement, the confirmation of the price and the requirement again, and is sent
 * once outdated item lists have been fetched. A snapshot of the items is taken just before
 * sending; after a lost reply it is kept in itemsBeforeLostDraw_ and compared with newer lists,
 * either by a repeated background fetch or at the start of the next draw. isDrawing_ spans the
 * time from the fetch to the reply. The price display and the animation of a spinning wheel are
 * independent of this.
 */
#include "ui/DrawSender.h"

#include "data/Player.h"
#include "engine/Palette.h"
#include "engine/Picture.h"
#include "engine/SceneManager.h"
#include "net/Refetch.h"
#include "ui/Badges.h"
#include "ui/CostView.h"
#include "ui/Popup.h"
#include "ui/RewardsView.h"
#include "ui/Spending.h"
#include "ui/Wallet.h"

namespace {

constexpr double accelerationSeconds = 0.4, decelerationSeconds = 1.5;
// The pause before outdated lists are requested again.
constexpr double retrySeconds = 3;

// Returns the share of the distance that is covered after a share of the time.
double coveredShare(double timeShare) {
    // Speeding up takes 0.4 of 1.9 seconds, about 0.21 of the time, and covers the same share of
    // the distance. Both formulas give that value there and have the same slope, so the movement
    // has no jump. After half of the time, about 0.68 of the distance is covered.
    constexpr double accelerationShare = accelerationSeconds / (accelerationSeconds + decelerationSeconds);
    return timeShare < accelerationShare ? timeShare * timeShare / accelerationShare
                                         : 1 - (1 - timeShare) * (1 - timeShare) / (1 - accelerationShare);
}

// Covers the screen while a wheel spins. A touch or a key ends the animation.
class InputShield : public Widget {
public:
    explicit InputShield(Size size) : Widget(size) {
        setTouchable(true);
        setZOrder(zLevel::popup);
    }
    bool touchBegan(const Touch&) override { return true; }
    void touchEnded(const Touch&) override { stopOwnActions(*this); }
    // The mouse wheel is swallowed but does not end the animation.
    bool handleWheel(float) override { return true; }
    bool handleKey(Key) override {
        stopOwnActions(*this);
        return true;
    }

private:
    // Holding the pause as a member ties it to the life of the shield, so no path has to end it by
    // hand.
    const std::shared_ptr<void> walletPause_ = pauseWalletUpdates();
};

}  // namespace

// A free draw or one paid with other items gives a base price of 0, which makes confirmDraw fall
// back on the price in the handlers. The currency is gold where the cost is not money, because the
// field needs some value.
Price DrawPrice::moneyPrice() const {
    const bool isMoney = cost.id == ItemCost::goldId || cost.id == ItemCost::silverId;
    return {.currency = Currency(isMoney ? cost.id : ItemCost::goldId),
            .basePrice = isMoney && textIfFreeNow.empty() ? cost.count : 0,
            .onlyServerChecksFunds = onlyServerChecksFunds};
}

void showDrawPrice(Ui& ui, const std::string& namePrefix, const DrawPrice& price) {
    const bool isFree = !price.textIfFreeNow.empty();
    // The text for a free draw wins over the other text, and either one wins over the cost. A draw
    // that is free now can therefore keep its usual cost in the same object.
    const std::string& text = isFree ? price.textIfFreeNow : price.otherPriceText;
    const bool hasItemCost = text.empty() && price.cost.count > 0;
    ui.setVisible(namePrefix + "Cost", hasItemCost || !text.empty());
    ui.setVisible(namePrefix + "Coin", hasItemCost);
    if (hasItemCost)
        ui.setPicture(namePrefix + "Coin", price.cost.id == ItemCost::goldId ? "coin/gold"
                                           : price.cost.id == ItemCost::silverId
                                               ? "coin/silver"
                                               : price.cost.iconName() + "?w=26&h=26");
    ui.setText(namePrefix + "Price", hasItemCost ? std::to_string(price.cost.count) : text,
               paletteColor(isFree ? "good" : "gold"));
    setBadge(ui[namePrefix + "Btn"], isFree);
}

// Only the kinds in this list are compared after a lost reply, so a new kind that draws can bring
// has to be added here. Prop also brings gold and silver into the comparison.
DrawSender::DrawSender(Widget& screen)
    : DrawSender(screen,
                 {ItemKind::Prop, ItemKind::Gift, ItemKind::Book, ItemKind::Equipment, ItemKind::EquipmentFragment,
                  ItemKind::Hero, ItemKind::Soul, ItemKind::Spirit, ItemKind::Pet, ItemKind::PetFragment},
                 [](const List<DrawnItem>& items) {
                     showRewards({items.begin(), items.end()});
                 }) {}

void DrawSender::confirmDraw(const RequestType& requestType, const List<Json::Entry>& values,
                             const ReplyHandlers& handlers, const Requirement& requirement, const DrawPrice& price) {
    // The confirmation and the fetch may outlast the screen, so each step is wrapped to run only
    // while it exists. The request type is captured by reference and has to live until the request
    // is sent, as a global constant does.
    const auto sendDrawIfOpen = screen_.onlyWhileAlive(
        [=, this, &requestType] { this->recoverOrSendDraw(requestType, values, handlers, price); });
    const auto confirmAndSend = screen_.onlyWhileAlive([=, this] {
        confirmLargeSpending(screen_,
                             price.moneyPrice().totalForNext() > 0 ? price.moneyPrice() : handlers.priceToDeduct,
                             [=] { requirement.checkThenCall(sendDrawIfOpen); });
    });
    // The requirement comes first so that the player is not asked to confirm a price for a draw
    // that is impossible anyway.
    if (!isDrawing_) requirement.checkThenCall(confirmAndSend);
}

void DrawSender::recoverOrSendDraw(const RequestType& requestType, const List<Json::Entry>& values,
                                   const ReplyHandlers& handlers, const DrawPrice& price) {
    // confirmDraw has looked at this flag before the confirmation, but another draw may have
    // started since then.
    if (isDrawing_) return;
    isDrawing_ = true;
    // If the reply gets lost, the items from before the draw are needed to find out what it brought.
    refetch(screen_, outdatedListRequests(possibleItemKinds_), [=, this, &requestType] {
        // The player has not seen the result of the last draw yet. If the lists could not be fetched, it stays unknown.
        if (itemsBeforeLostDraw_ && (!outdatedListRequests(possibleItemKinds_).empty() || showRecoveredItems())) {
            // The player gets to see the recovered items instead of paying for another draw. If
            // the lists show no gain, the code goes on and sends the new draw.
            isDrawing_ = false;
            return;
        }
        // The page's handlers are wrapped, not replaced. Each wrapper clears isDrawing_ before it
        // calls the page, so the page can start the next draw from its own handler.
        ReplyHandlers allHandlers = handlers;
        allHandlers.then = [=, this](const Json& reply) {
            isDrawing_ = false;
            if (handlers.then) handlers.then(reply);
        };
        allHandlers.onFailure = [=, this](const RequestError& error) {
            isDrawing_ = false;
            // A page without onFailure gets a rejection through its own onLostReply. The wrapped
            // one is not called, so no search for lost items starts.
            if (handlers.onFailure) handlers.onFailure(error);
            if (!handlers.onFailure && error.kind == RequestError::Rejected && handlers.onLostReply)
                handlers.onLostReply();
        };
        // If the old items were not known, all items would seem to be new.
        allHandlers.onLostReply = [=, this, wasUpToDate = isInventoryUpToDate(), itemsBefore = inventory()] {
            // The captures above were filled when this closure was made, before the request went
            // out, and so describe the time before the draw.
            isDrawing_ = false;
            if (handlers.onLostReply) handlers.onLostReply();
            if (!wasUpToDate) return;
            itemsBeforeLostDraw_ = itemsBefore;
            // A free draw took nothing, so nothing may be added back in showRecoveredItems.
            lostDrawCost_ = price.textIfFreeNow.empty() ? price.cost : ItemStack{{}, 0};
            recoverLostDraw();
        };
        send(screen_, requestType, values, allHandlers);
    });
}

// The stats count as well, because the inventory includes the player's gold and silver.
bool DrawSender::isInventoryUpToDate() const {
    return outdatedListRequests(possibleItemKinds_).empty() && !player().hasOutdatedStats();
}

// Items stored one by one give one entry each with a count of 1 and their instance ID; the others
// give one entry per merged stack. The merging matters for the comparison: unmerged stacks of 5
// and 3 of one item would each have 8 subtracted.
List<DrawnItem> DrawSender::inventory() const {
    List<DrawnItem> counts;
    if (std::ranges::count(possibleItemKinds_, ItemKind::Prop))
        counts = {{{Item::fromItemTable(ItemCost::goldId), player().gold()}},
                  {{Item::fromItemTable(ItemCost::silverId), player().silver()}}};
    for (const ItemKind kind : possibleItemKinds_) {
        if (const CheckedPointer<const OwnedItems> belongings = player().ownedItems(kind)) {
            for (const OwnedItem& item : belongings->all()) counts.push_back({{item, 1}, item.instanceId});
            continue;
        }
        const List<BagItem>& bagItems = player().bagItems(bagKindFor(kind)).all();
        for (const ItemStack& stack : mergedStacks({bagItems.begin(), bagItems.end()})) counts.push_back({stack});
    }
    return counts;
}

void DrawSender::recoverLostDraw() {
    List<Request> requests = outdatedListRequests(possibleItemKinds_);
    for (Request& request : requests) request.handlers.isBackground = true;
    refetch(screen_, std::move(requests), [this] {
        // The next draw may have shown the result in the meantime, and then the retries end here.
        if (!itemsBeforeLostDraw_) return;
        if (isInventoryUpToDate())
            showRecoveredItems();
        else
            screen_.runAfter(retrySeconds, [this] { recoverLostDraw(); }, {.usesRealTime = true});
    });
}

// Must only be called while itemsBeforeLostDraw_ has a value. It takes the snapshot out, so a
// result is shown once at most. With 100 gold before, a cost of 10 and 93 gold now, the difference
// is -7, and adding the cost gives 3 gold won.
bool DrawSender::showRecoveredItems() {
    List<DrawnItem> gainedItems = inventory();
    const auto itemsBefore = std::exchange(itemsBeforeLostDraw_, {});
    for (const DrawnItem& oldItem : *itemsBefore)
        for (DrawnItem& item : gainedItems)
            if (item.kind == oldItem.kind && item.id == oldItem.id && item.instanceId == oldItem.instanceId)
                item.count -= oldItem.count;
    // No change at all means that the draw did not take place. This has to be tested before the
    // cost is added back, or the unspent cost would look like a gain.
    if (std::ranges::all_of(gainedItems, [](const DrawnItem& item) { return item.count == 0; })) return false;
    for (DrawnItem& item : gainedItems)
        if (item.kind == lostDrawCost_.kind && item.id == lostDrawCost_.id) item.count += lostDrawCost_.count;
    // Old items have dropped to 0 and used ones below it; what remains was gained.
    std::erase_if(gainedItems, [](const DrawnItem& item) { return item.count <= 0; });
    if (!gainedItems.empty()) onItemsRecovered_(gainedItems);
    return !gainedItems.empty();
}

void spinToResult(Widget& screen, double distance, std::function<void(double)> onMove, std::function<void()> onDone,
                  double restSeconds) {
    // The shield belongs to the top scene and not to `screen`, so both callbacks are guarded in
    // case the screen goes away first.
    InputShield& shield = scenes().topScene()->makeChild<InputShield>(scenes().topScene()->size());
    auto move = screen.onlyWhileAlive(std::move(onMove));
    // An animation that was cut short has stopped somewhere on the way, so the full distance is
    // reported before `onDone`. The shield goes first and no longer blocks what `onDone` may open.
    const auto finish = [=, &shield, onDone = screen.onlyWhileAlive(std::move(onDone))]() mutable {
        shield.destroy();
        move(distance);
        onDone();
    };
    const auto spin = tween(accelerationSeconds + decelerationSeconds,
                            [=](Node&, float share) mutable { move(distance * coveredShare(double(share))); });
    shield.runAction(shield, sequence(spin, wait(restSeconds)), finish);
}
