/*
 * Lays up to ten prizes in a ring and spins an arrow to the slot that the server names. The state
 * reply fills the ring, the countdown and the counts, and only then do the hidden parts appear. A
 * turn button leads through `confirmTurns` to `draws_`; the reply refreshes counts and prices
 * before the arrow starts, and the rewards are shown when it stops. The arrow's slot and its
 * offset within the slot are kept as fields, so that a rebuilt ring shows it at the same place.
 */
#include "game/Luck/PalaceWheelPage.h"

#include <cmath>
#include <numbers>

#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Picture.h"
#include "engine/Random.h"
#include "engine/Settings.h"
#include "game/Activity/HubPages.h"
#include "game/Market/BlackMarketPopup.h"
#include "game/Player/Gains.h"
#include "net/requests/Activity.h"
#include "ui/CostView.h"
#include "ui/HelpPopup.h"
#include "ui/ItemIcon.h"
#include "ui/PossibleRewardsPopup.h"
#include "ui/RewardsView.h"
#include "ui/Toast.h"

namespace {

constexpr int slotCount = 10, turnsInSeries = 10;
// Wheels of this type cost gold instead of tries.
constexpr int goldWheelType = 3;
// The arrow turns this often before it continues to the drawn slot.
constexpr double turnsBeforeResult = 2;
constexpr double turnsPerSlot = 1.0 / slotCount;
constexpr float defaultWidth = 450, iconSize = 60, nameHeight = 10;
const HubPageRegistrar wheel{HubPageId::PalaceWheel,
                             {.build = pageBuilder<PalaceWheelPage>(), .requiredFeature = Feature::PalaceWheel}};

}  // namespace

PalaceWheelPage::PalaceWheelPage(Size size) : Page(size, "luck/wheel"), draws_(*this) {
    for (const char* part : {"timeRow", "wheel", "footRow"}) ui.setVisible(part, false);
    onTap("helpBtn", [this] { findOrOpen<HelpPopup>({.topic = HelpTopic::PalaceWheel}); });
    onTap("marketBtn", [this] { open<BlackMarketPopup>(); });
    onNotice(Purse::minorCurrencyChangedNotice, [this] { showPointBalance(); });
    ui.setText("oneBtn", tr("@turnOnce"));
    ui.setText("tenBtn", tr("@turnTen"));
    onTap("oneBtn", [this] { confirmTurns(1); });
    onTap("tenBtn", [this] { confirmTurns(turnsInSeries); });
    refetch();
}

void PalaceWheelPage::refetch() {
    fetchUntilSuccessful(*this, request::palaceWheelState, {}, [this](const Json& reply) { loadAndShow(reply); });
}

// The wheel type and price must be stored before `loadAndShowTurnsAndPoints`, which reads them
// through `price`. `showSlots` comes earlier too, so that `arrow_` exists once `isLoaded_` lets a
// turn begin.
void PalaceWheelPage::loadAndShow(const Json& reply) {
    const Json state = reply["roleDataState"], activity = reply["activeData"];
    isGoldWheel_ = activity["type"].toInt() == goldWheelType;
    costGoldPerTurn_ = activity["price"].toInt();
    ui.setText("datesLabel", tr("@ActivityTime1", dateRangeText(state["startT"], state["endT"])));
    // `countDown` is in milliseconds: 90000 sets the end 90 seconds from now.
    endCountdown_.showCountdownAndReportEnd(ui["restLabel"], TimePoint::in(state["countDown"].toDouble() / 1000));
    showSlots(reply);
    loadAndShowTurnsAndPoints(state);
    for (const char* part : {"timeRow", "wheel", "footRow"}) ui.setVisible(part);
}

void PalaceWheelPage::showSlots(const Json& reply) {
    List<Json> slots(reply["rouletteState"].begin(), reply["rouletteState"].end());
    // The loop below takes slots by position, so the smallest id becomes slot 1. Slots beyond the
    // tenth are dropped, and a shorter list leaves part of the ring bare.
    std::ranges::sort(slots, {}, [](const Json& slot) { return slot["id"].toInt(); });
    const Json highlightedSlots = reply["activeData"]["sepcialPos"],
               highlightedItems = reply["activeData"]["sepcialPosGoods"];
    Node& ring = ui["ringNode"];
    ring.destroyChildren();
    // A ring of 300 by 360 gives a width of 300 and a scale of 2/3, so an icon of 60 appears 40
    // wide.
    const float width = std::min(ring.size().width, ring.size().height), scale = width / defaultWidth;
    ring.makeChild<Picture>("wheel/ground", Size{width, width}).place({.parentAnchor = Point{0.5f, 0.5f}});
    for (int slot = 1; slot <= std::min(slotCount, int(slots.size())); ++slot) {
        const bool isHighlighted = highlightedSlots.containsNumber(slot);
        // Highlighted items are looked up by slot and not by their order among the highlighted
        // ones: slot 4 takes entry 3 even if no other slot is highlighted.
        const Item item = Item::fromItemTable(
            (isHighlighted ? highlightedItems[slot - 1] : slots[std::size_t(slot) - 1]["itemDisplay"]).toInt());
        auto& icon = ring.makeChild<ItemIcon>(iconSize);
        icon.place({.offset = pointOnWheel(turnsPerSlot * (slot - 1), 0.72f) + Point{0, nameHeight * scale},
                    .anchor = Point{0.5f, 0.5f}});
        icon.setScale(scale);
        icon.showItem(item, {.hasGlow = isHighlighted, .showsName = true});
        icon.setName(fmt::format("slot{}", slot));
        onTap(icon, [this, slot] {
            send(request::palaceWheelSlotRewards, {{"id", slot}}, {.then = [this](const Json& preview) {
                     findOrOpen<PossibleRewardsPopup>(itemStacksInRow(preview, {"itemType", "itemId", "itemCnt"}));
                 }});
        });
    }
    arrow_ = ring.makeChild<Picture>("wheel/arrow");
    pointArrow(turnsPerSlot * (arrowSlotNumber_ - 1) + arrowTurnsFromSlotCenter_);
}

// Takes either `roleDataState` or the whole reply to a turn, so both must carry these fields at
// their top level.
void PalaceWheelPage::loadAndShowTurnsAndPoints(const Json& record) {
    remainingNonFreeTurns_ = record["surTimes"].toInt();
    remainingFreeTurns_ = record["freeTimes"].toInt();
    purse().setAmount(Currency::Points, record["credit"]);
    showPointBalance();
    ui.setText("triesLabel", std::to_string(remainingNonFreeTurns_));
    showDrawPrice(ui, "one", price(1));
    showDrawPrice(ui, "ten", price(turnsInSeries));
    isLoaded_ = true;
}

void PalaceWheelPage::showPointBalance() {
    ui.setText("scoreLabel", groupedDigits(purse()[Currency::Points]));
}

DrawPrice PalaceWheelPage::price(int turnCount) const {
    // Widened before the multiplication, so that the price of ten turns cannot overflow an int.
    const long long gold = isGoldWheel_ ? (long long)costGoldPerTurn_ * turnCount : 0;
    return {.cost = {Item::fromItemTable(ItemCost::goldId), gold},
            .textIfFreeNow = turnCount == 1 && remainingFreeTurns_ > 0 ? tr("@freeTries", remainingFreeTurns_) : "",
            .onlyServerChecksFunds = true};
}

void PalaceWheelPage::confirmTurns(int turnCount) {
    const auto requirement = [=, this] {
        if (!isLoaded_ || !endCountdown_.checkRunning()) return false;
        // Free and other turns count together: 2 and 7 are too few for a series of ten. The gold
        // wheel skips this count.
        const bool hasTurnsLeft = isGoldWheel_ || remainingNonFreeTurns_ + remainingFreeTurns_ >= turnCount;
        if (!hasTurnsLeft) showToast(tr("@tanbaocsbz"));
        return hasTurnsLeft;
    };
    const Json slotIndex = settings()["TANBAO_IDX"];
    // The price is captured now, because the counts that `price` reads change when the reply is
    // loaded.
    const auto updateModels = [cost = price(turnCount).moneyPrice()](const Json& reply) {
        cost.deductFromPurse();
        applyGains(itemStacksFrom(reply["itemAry"]));
    };
    const auto then = [=, this](const Json& reply) {
        loadAndShowTurnsAndPoints(reply);
        turnArrowThenShowRewards(reply["position"].toInt(), itemStacksFrom(reply["itemAry"]));
    };
    const auto onLostReply = [this] { refetch(); };
    draws_.confirmDraw(
        request::turnPalaceWheel, {{"num", turnCount}, {"indexId", slotIndex.isNull() ? Json(1) : slotIndex}},
        {.updateModels = updateModels, .then = then, .onLostReply = onLostReply}, requirement, price(turnCount));
}

// The arrow turns twice and continues to the slot. It stops at a random place within the slot.
void PalaceWheelPage::turnArrowThenShowRewards(int slotNumber, List<ItemStack> rewards) {
    // Must be read before the fields are overwritten. From slot 3 with offset 0.02 to slot 1 with
    // offset -0.03, the arrow starts at 0.22 and turns 2 - 0.03 - 0.22 = 1.75. It ends at 1.97,
    // the same place as -0.03.
    const double startTurns = turnsPerSlot * (arrowSlotNumber_ - 1) + arrowTurnsFromSlotCenter_;
    arrowSlotNumber_ = std::clamp(slotNumber, 1, slotCount);
    // At most 0.04 turns to either side, while a slot reaches 0.05 from its middle, so the arrow
    // stays off the borders.
    arrowTurnsFromSlotCenter_ = theRandom().between(-4, 4) * 0.01;
    const double turns =
        turnsBeforeResult + turnsPerSlot * (arrowSlotNumber_ - 1) + arrowTurnsFromSlotCenter_ - startTurns;
    spinToResult(
        *this, turns, [=, this](double passedTurns) { pointArrow(startTurns + passedTurns); },
        [=] { showRewards(rewards, tr("@huodejl")); });
}

void PalaceWheelPage::pointArrow(double turns) {
    arrow_->setPosition(pointOnWheel(turns, 0.36f));
    arrow_->setRotation(float(turns * 360));
}

// Zero turns lies on the y axis from the centre, a quarter turn on the x axis. The radius is a
// share of half the shorter side: 0.72 in a ring of 400 by 500 gives 144.
Point PalaceWheelPage::pointOnWheel(double turns, float radiusShare) {
    const Size availableSize = ui["ringNode"].size();
    const double angle = turns * 2 * std::numbers::pi,
                 radius = double(std::min(availableSize.width, availableSize.height) / 2 * radiusShare);
    return {availableSize.width / 2 + float(radius * std::sin(angle)),
            availableSize.height / 2 + float(radius * std::cos(angle))};
}
