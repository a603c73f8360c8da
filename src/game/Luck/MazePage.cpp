/*
 * Shows eight buried treasures that the player can dig up singly or together, or exchange for new
 * ones with gold. The fields are the single source of the display: replies fill them, and the
 * refresh methods redraw the buttons and slots from them. A refill redraws the slots only through
 * the flip animation, and a dig holds back its new marks until its celebration has ended. Each
 * paid request has one handler for the player's data and one for the page. Both leave a reply from
 * a changed day unused, and the page is then fetched again.
 */
#include "game/Luck/MazePage.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Activity/HubPages.h"
#include "game/Player/Gains.h"
#include "net/requests/Activity.h"
#include "ui/Animations.h"
#include "ui/Celebration.h"
#include "ui/CostView.h"
#include "ui/HelpPopup.h"
#include "ui/ItemIcon.h"
#include "ui/ItemInfo.h"
#include "ui/Landscape.h"
#include "ui/PossibleRewardsPopup.h"
#include "ui/QuestionPopup.h"
#include "ui/RewardsView.h"
#include "ui/Toast.h"
#include "ui/Wallet.h"

namespace {

constexpr int allDugError = 1500803, vipRequiredError = 1500804;
constexpr int maxFreeDigs = 3;

// Turns an index from 0 into a node name from 1, so index 7 gives "slot8".
std::string numberedName(const char* prefix, int index) {
    return fmt::format("{}{}", prefix, index + 1);
}
const HubPageRegistrar maze{HubPageId::Maze, {.build = pageBuilder<MazePage>()}};

}  // namespace

MazePage::MazePage(Size size) : Page(size, "luck/maze"), draws_(*this) {
    showLandscape(ui, "caveSprite", "luck/cave");
    // Nothing is shown before loadAndShow has filled the fields.
    ui.setVisible("all", false);
    // The popup opens only if the named pool contains items.
    onTap("extraBtn", [this] {
        if (const List<ItemStack> items = poolItems(possibleTreasuresPoolId_); !items.empty())
            findOrOpen<PossibleRewardsPopup>(items);
    });
    onTap("helpBtn", [this] { findOrOpen<HelpPopup>({.topic = HelpTopic::Maze}); });
    ui.setText("oneBtn", tr("@digOne"));
    ui.setText("allBtn", tr("@digAll"));
    onTap("oneBtn", [this] { confirmDigging(One); });
    onTap("allBtn", [this] { confirmDigging(All); });
    ui.setText("refillBtn", tr("@refill"));
    onTap("refillBtn", [this] { confirmRefill(); });
    // Each handler keeps its own slot number but reads the treasure at the touch, so it stays
    // right after a refill.
    for (int slot = 0; slot < slotCount; ++slot)
        onTap(numberedName("slot", slot), [this, slot] { showItemInfo(treasures_[std::size_t(slot)]); });
    refetch();
}

// Also called when a reply is lost, when a new day has begun and when the timer for the free dig
// ends, so it must be able to replace the whole state.
void MazePage::refetch() {
    fetchUntilSuccessful(*this, request::mazeState, {}, [this](const Json& reply) { loadAndShow(reply); });
}

void MazePage::loadAndShow(const Json& reply) {
    // Allows digging and refilling, whose prices are 0 until now.
    isLoaded_ = true;
    possibleTreasuresPoolId_ = reply["libId"];
    refillCostGold_ = reply["refreshCost"].toInt();
    ui.setText("datesLabel", dateRangeText(reply["startT"], reply["endT"]));
    endCountdown_.showCountdownAndReportEnd(ui["restLabel"], TimePoint::in(reply["nowTime"].toDouble() / 1000));
    // Clears the dug marks, so it has to run before the loop that sets them. That loop takes
    // numbers from 1 to 8 and skips others, so 3 marks index 2 and 9 marks nothing.
    loadTreasuresAsUndug(reply["treasuryMap"]);
    for (const Json& slot : reply["hasGetAry"])
        if (const int slotNumber = slot.toInt(); slotNumber >= 1 && slotNumber <= slotCount)
            isDug_[std::size_t(slotNumber) - 1] = true;
    // Redraws the page at its end, and therefore follows the treasures and marks.
    loadAndShowDigOptions(reply);
    ui.setVisible("all", true);
}

// A dig's reply comes here directly, without loadAndShow, so this reads only counts, prices and
// the waiting time. availableFreeDigs_ must be set before the timer is scheduled, which depends on
// it.
void MazePage::loadAndShowDigOptions(const Json& reply) {
    remainingGoldDigs_ = reply["surGoldTimes"].toInt();
    availableFreeDigs_ = reply["freeTimes"].toInt();
    oneDigCostGold_ = reply["digOneGold"].toInt();
    allDigsCostGold_ = reply["digAllGold"].toInt();
    scheduleRefetchAtFreeDig(reply["remainFreeDigTime"]);
    showState();
}

// The next free dig becomes available while the page is open, so the page is fetched then.
void MazePage::scheduleRefetchAtFreeDig(const Json& millisecondsUntilFreeDig) {
    // Each reply replaces the earlier timer, also when no new one is needed.
    freeDigTimer_.stop();
    // The server sends milliseconds: 5000 become 5 seconds, and the fetch follows after 6, when
    // the free dig is already due. At three free digs no fetch is planned.
    const double remainingSeconds = millisecondsUntilFreeDig.toDouble() / 1000;
    if (remainingSeconds > 0 && availableFreeDigs_ < maxFreeDigs)
        freeDigTimer_ = runAfter(remainingSeconds + 1, [this] { refetch(); }, {.usesRealTime = true});
}

// Reads the keys "1" to "8". A missing or empty entry becomes an empty stack, which overwrites the
// earlier treasure.
void MazePage::loadTreasuresAsUndug(const Json& treasures) {
    isDug_ = {};
    for (int slot = 0; slot < slotCount; ++slot) {
        const List<ItemStack> items = itemStacksFrom(treasures[std::to_string(slot + 1)]);
        treasures_[std::size_t(slot)] = items.empty() ? ItemStack() : items.front();
    }
}

// Redraws the slots at once. A refill calls the two halves separately instead, so that the slots
// change during the flip.
void MazePage::showState() {
    refreshDigOptions();
    for (int slot = 0; slot < slotCount; ++slot) refreshTreasureSlot(slot);
}

// Depends on the prices and counts, but also on isDug_ through obstacleText, so it has to run
// again whenever the marks change.
void MazePage::refreshDigOptions() {
    showDrawPrice(ui, "one", price(One));
    showDrawPrice(ui, "all", price(All));
    showDrawPrice(ui, "refill", {.cost = {Item::fromItemTable(ItemCost::goldId), refillCostGold_}});
    ui.setText("triesLabel", tr("@jinrisyybwbcs") + std::to_string(remainingGoldDigs_) + tr("@Next"));
    ui.setVisible("vipLabel", player().vipLevel() == 0);
    // The grey buttons still work, so that a touch shows the reason.
    ui["oneBtn"].setGreyscale(!obstacleText(One).empty());
    ui["allBtn"].setGreyscale(!obstacleText(All).empty());
}

// Sets the slot and its dug mark together, so one call brings both in line with the fields. A
// treasure with id 0 hides both.
void MazePage::refreshTreasureSlot(int slotIndex) {
    const ItemStack& treasure = treasures_[std::size_t(slotIndex)];
    const bool isDug = isDug_[std::size_t(slotIndex)];
    const bool isKnown = treasure.id != 0;
    ui.setVisible(numberedName("slot", slotIndex), isKnown);
    ui.setVisible(numberedName("dug", slotIndex), isKnown && isDug);
    if (isKnown)
        ui.setIcon(numberedName("slot", slotIndex), treasure,
                   {.count = treasure.count, .isGrey = isDug, .showsName = true});
}

// Expects the new treasures in treasures_ while the nodes still show the old ones. Each card is
// redrawn by the callback of its own flip.
void MazePage::flipToNewTreasures() {
    for (int slot = 0; slot < slotCount; ++slot) {
        runAction(ui[numberedName("slot", slot)], flipCard([this, slot] { refreshTreasureSlot(slot); }));
        // The mark only turns along with its slot. Its callback is empty because
        // refreshTreasureSlot already updates the mark.
        runAction(ui[numberedName("dug", slot)], flipCard([] {}));
    }
}

// The missing VIP level is reported before an empty field, and only for digging all. A single dig
// is refused only when none of the eight marks is false.
std::string MazePage::obstacleText(DigCount digCount) const {
    if (digCount == All && player().vipLevel() == 0) return errorText(vipRequiredError);
    return std::ranges::count(isDug_, false) == 0 ? errorText(allDugError) : "";
}

// The free text belongs to a single dig with at least one free dig left. The gold cost is filled
// in either way.
DrawPrice MazePage::price(DigCount digCount) const {
    return {.cost = {Item::fromItemTable(ItemCost::goldId), digCount == One ? oneDigCostGold_ : allDigsCostGold_},
            .textIfFreeNow = digCount == One && availableFreeDigs_ > 0 ? tr("@freeTries", availableFreeDigs_) : "",
            .onlyServerChecksFunds = true};
}

// At midnight new treasures are hidden, and a request from before has no effect.
bool MazePage::handleNewDay(const Json& reply) {
    if (reply["isOtherDay"].toInt() != 1) return false;
    // The question stays open over the old treasures, and closing it fetches the new ones. Callers
    // must stop when this method returns true, because their reply belongs to the day before.
    open<QuestionPopup>({.text = tr("@treasuryOfNewDay")}).setCloseHandler([this] { refetch(); });
    return true;
}

void MazePage::confirmRefill() {
    const DrawPrice price{.cost = {Item::fromItemTable(ItemCost::goldId), refillCostGold_},
                          .onlyServerChecksFunds = true};
    // Copies the price at the touch and does not use the page. If the day has changed, the refill
    // did not count and no gold is deducted.
    const auto updateModels = [cost = price.moneyPrice()](const Json& reply) {
        if (reply["isOtherDay"].toInt() != 1) cost.deductFromPurse();
    };
    // The fields are filled first and the display follows. showState would be wrong here, as it
    // would reveal the new treasures before the cards flip.
    const auto then = [this](const Json& reply) {
        if (handleNewDay(reply)) return;
        oneDigCostGold_ = reply["digOneGold"].toInt();
        allDigsCostGold_ = reply["digAllGold"].toInt();
        loadTreasuresAsUndug(reply["treasuryMap"]);
        refreshDigOptions();
        flipToNewTreasures();
    };
    // If the reply is lost, the gold may or may not be spent, so the state is fetched again.
    draws_.confirmDraw(
        request::refillMaze, {{"type", 1}},
        {.updateModels = updateModels, .then = then, .onLostReply = [this] { refetch(); }},
        [this] { return isLoaded_; }, price);
}

void MazePage::confirmDigging(DigCount digCount) {
    // Before the first load this refuses without a word. Later the toast gives the same reason
    // that turns the button grey.
    const auto requirement = [=, this] {
        if (!isLoaded_) return false;
        const std::string reason = obstacleText(digCount);
        if (!reason.empty()) showToast(reason);
        return reason.empty();
    };
    // The constant hides the method of the same name even in its own initializer, hence this->.
    const DrawPrice price = this->price(digCount);
    // Collects the items of every slot in the reply, then deducts the cost and adds the items.
    // This needs no page state, and on a new day it changes nothing.
    const auto updateModels = [cost = price.moneyPrice()](const Json& reply) {
        if (reply["isOtherDay"].toInt() == 1) return;
        List<ItemStack> items;
        for (const auto& [slot, treasure] : reply["treasuryMap"].entries())
            for (const ItemStack& found : itemStacksFrom(treasure)) items.push_back(found);
        cost.deductFromPurse();
        applyGains(items);
    };
    const auto then = [=, this](const Json& reply) {
        if (handleNewDay(reply)) return;
        // The message appears when the last free dig is used, from 1 before to 0 in the reply. It
        // has to come before loadAndShowDigOptions, which replaces the old count.
        if (availableFreeDigs_ == 1 && reply["freeTimes"].toInt() == 0) showToast(tr("@FreeTimeOver"));
        // A copy holds the marks after the dig, so a redraw during the celebration still uses the
        // old ones.
        auto isDugAfter = isDug_;
        // After digging all, each slot counts as dug, whether or not the reply lists it.
        if (digCount == All) isDugAfter.fill(true);
        // The effect plays on the ground unless a single dig names a slot. The key "5" then moves
        // it to "slot5".
        Node* effectNode = &ui["groundNode"];
        List<ItemStack> found;
        for (const auto& [slot, treasure] : reply["treasuryMap"].entries()) {
            const int slotNumber = Json(slot).toInt();
            // A number outside 1 to 8 would reach past the array, so its entry is left out of both
            // the marks and the shown rewards.
            if (slotNumber < 1 || slotNumber > slotCount) continue;
            isDugAfter[std::size_t(slotNumber) - 1] = true;
            if (digCount == One) effectNode = &ui[numberedName("slot", slotNumber - 1)];
            for (const ItemStack& item : itemStacksFrom(treasure)) found.push_back(item);
        }
        // The page holds the pause as a member, so it also lets go of it if it is destroyed before
        // the celebration ends.
        walletPause_ = pauseWalletUpdates();
        // The handler outlives this function, so it takes copies of the finds, marks and reply.
        playBlockingCelebration(*this, *effectNode, "xiakejinjie_qishou", "u_zhaomu", [this, found, isDugAfter, reply] {
            // The marks come first, because loadAndShowDigOptions redraws the slots and the grey
            // buttons from them.
            isDug_ = isDugAfter;
            loadAndShowDigOptions(reply);
            // Lets go of the wallet before the rewards open.
            walletPause_ = nullptr;
            showRewards(found, tr("@RewardList"));
        });
    };
    const auto onLostReply = [this] { refetch(); };
    // Sends 1 for a single dig and 2 for all, so the values of DigCount are part of the request
    // and must not be renumbered.
    draws_.confirmDraw(request::digInMaze, {{"type", int(digCount)}},
                       {.updateModels = updateModels, .then = then, .onLostReply = onLostReply}, requirement, price);
}
