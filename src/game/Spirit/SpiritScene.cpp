/*
 * Lets the player gather spirits singly or by ten, use a pill or open bulk gathering, and shows
 * the spirits on two pages. Single, tenfold and pill requests share one path: the reply goes into
 * spiritGathering(), outdated data is fetched again, and the owned ids are compared with
 * seenSpirits_ to find what is new. refresh brings both lists, the numbers and the wheel up to
 * date and takes the next snapshot of ids.
 */
#include "game/Spirit/SpiritScene.h"

#include "data/Levels.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Effect.h"
#include "game/Core/Navigator.h"
#include "game/Owned/Growth.h"
#include "game/Spirit/BulkGatheringPopup.h"
#include "game/Spirit/GatheringWaysPopup.h"
#include "game/Spirit/GatheringWheel.h"
#include "game/Spirit/NewSpiritsToast.h"
#include "game/Spirit/SpiritGatheringState.h"
#include "game/Spirit/SpiritGrowth.h"
#include "game/Spirit/SpiritRows.h"
#include "net/Refetch.h"
#include "net/requests/Pet.h"
#include "ui/FeatureLock.h"
#include "ui/RichText.h"

namespace {

using enum Feature;

constexpr int spiritsInSeries = 10;
// Up to ten new spirits are shown in two lines.
constexpr float newSpiritsLineHeight = 146;
// Serves to look up the error text, which is shown before a request is sent if fewer than ten
// slots are free.
constexpr int noSpaceForTenError = 2300011;
// From this level on, players are no longer told that a VIP level unlocks the gathering of ten.
constexpr int minLevelWithoutVipHint = 50;

List<OwnedItem> unwornSpirits() {
    List<OwnedItem> spirits = player().spirits().all();
    // The order of the remaining spirits is kept. revealNewSpirits relies on this when it scrolls
    // to the last row.
    std::erase_if(spirits, [](const OwnedItem& spirit) { return spirit.lineUpSlotNumber > 0; });
    return spirits;
}

// Sorts worn spirits first, then those that could be worn, then food.
List<OwnedItem> sortedSpirits() {
    List<OwnedItem> spirits = player().spirits().all();
    // The tuple is compared from left to right, so a worn spirit of quality 2 comes before an
    // unworn one of quality 5. The level counts for worn spirits only: two unworn ones of quality
    // 4 with levels 9 and 2 are equal here and keep the player's order.
    std::ranges::stable_sort(spirits, std::greater(), [](const OwnedItem& spirit) {
        const bool isWorn = spirit.wearerCardId > 0;
        return std::tuple(isWorn, !isFoodPill(spirit), spirit.quality(), isWorn ? spirit.level : 0);
    });
    return spirits;
}

}  // namespace

SpiritScene::SpiritScene(int pageIndex) : BaseScene({.contentLayout = "spirit/spirits"}) {
    Node& wheelArea = ui["wheelNode"];
    const auto showWayName = [this](int way) {
        ui.setText("spiritName", table("data_juyuan_juyuan").find(way)["name"].toString(), qualityColor(way));
    };
    wheel_ = wheelArea.addChild(std::make_unique<GatheringWheel>(wheelArea.size(), showWayName),
                                {.parentAnchor = Point{0.5f, 0.5f}});
    // Sets the wheel to the stored way before showPage refreshes at the end, so that opening the
    // scene needs no turn.
    wheel_->showWayAtOnce(spiritGathering().nextWayNumber());

    unwornSpirits_.attachTo(ui["spiritList"],
                            {.records = unwornSpirits,
                             .layout = "spirit/cell",
                             .fillRow = [](Ui& cell, const OwnedItem& spirit) { fillSpiritCell(cell, spirit); },
                             .onRowTap = [this](const OwnedItem& spirit) { openOwnSpiritInfo(*this, spirit); },
                             .emptyText = tr("@NoSpirits"),
                             .columnCount = spiritsPerLine,
                             .gap = 4,
                             .hasArrows = true});
    const auto openFeeding = [this](const OwnedItem& spirit) {
        // Belongs to the button that fillSpiritRow turns grey at the highest level: a tap there
        // ends in this check and opens no feeding scene.
        if (checkConditions({{spirit.level < spiritLevels.maxLevel(), tr("@zhenqidjzd")}}))
            openSpiritFeedingScene(*this, spirit);
    };
    allSpirits_.attachTo(
        ui["allSpirits"],
        {.records = [this] { return allSpiritsOrder_.applyTo(sortedSpirits()); },
         .layout = "spirit/row",
         .fillRow = fillSpiritRow,
         .onPartTap = {{"upgradeBtn", openFeeding},
                       {"iconSprite", [this](const OwnedItem& spirit) { openOwnSpiritInfo(*this, spirit); }}},
         .emptyText = tr("@NoSpirits")});

    // New spirits are shown above the lower rows of the list, where they will be.
    Node &newSpiritsNode = ui["wonNode"], &parent = *newSpiritsNode.parent();
    // The bottom of the list, converted to the coordinates of the parent, in which the node is
    // placed.
    const float listBottom = parent.toLocal(ui["spiritList"].toScene({0, 0})).y;
    // The node marks the middle of two lines, 292 high together, and the minimum keeps the upper
    // line inside the parent. With a parent height of 500, the lines start at 208 at most: a list
    // bottom of 100 gives 246, and one of 300 gives 354.
    newSpiritsNode.setY(std::min(listBottom, parent.size().height - 2 * newSpiritsLineHeight) + newSpiritsLineHeight);

    const Json config = table("data_config_config").onlyRow();
    // The price of ten takes no way number, so it is set once here. The price of one follows the
    // next way and is set in refresh.
    ui.setText("start10CostSilverLabel", std::to_string(tenSpiritsCostSilver()));
    ui.get<RichText>("SpiritCondition").setText(parseMarkup(tr("@SpiritCondition", config["juYuanGold"], 1)));
    // A player of level 49 and VIP level 0 sees the hint; level 50 or VIP level 1 hides it.
    ui.setVisible("vip_level_10", player().level() < minLevelWithoutVipHint && player().vipLevel() < 1);
    onTap("startOneBtn", [this] { checkThenGather(One); });
    onTap("start10Btn", [this] {
        if (checkAccess(GatherTenSpirits)) checkThenGather(Ten);
    });
    onTap("superStartBtn", [this] { useGatheringPill(); });
    onTap("convertsBtn", [this] { openBulkGathering(); });
    onTap("helpBtn", [this] { findOrOpen<GatheringWaysPopup>(); });
    onTap("equipSpiritBtn", [] { navigator().goToScreen(ScreenId::LineUpScreen, Json::object({{"type", 2}})); });
    setUpTabs(
        {"tab1", "tab2"}, [this](int tab) { showPage(tab); }, pageIndex);
    // Comes last, because refresh uses the wheel and both lists.
    showPage(pageIndex);
}

// The scene can open without the list of spirits. It therefore shows what the first fetch has
// brought, then goes on asking for what is still outdated and shows the result again.
void SpiritScene::onEnterActiveScene() {
    const auto showSpirits = [this] { refresh(); };
    spiritGathering().refetchOutdated(*this, [=, this] {
        showSpirits();
        refetchUntilComplete(
            *this, [] { return spiritGathering().outdatedStateAndSpiritRequests(); }, showSpirits);
    });
}

void SpiritScene::showPage(int pageIndex) {
    ui.setVisible("infoView", pageIndex == 0);
    ui.setVisible("listView", pageIndex == 1);
    // refresh passes the sorted list through allSpiritsOrder_ without resetting it, so a fresh
    // order starts with a change of page and not with each update.
    allSpiritsOrder_.reset();
    refresh();
}

void SpiritScene::refresh() {
    // From here on, all spirits owned now count as seen. Bulk gathering also ends in a refresh, so
    // its spirits are not taken for new ones at the next single gathering.
    seenSpirits_ = ownedSpiritIds();
    unwornSpirits_.refresh();
    allSpirits_.refresh();
    // If the spirits are unknown, the server has refused the list.
    const bool isKnown = !seenSpirits_.empty() || !player().spirits().isOutdated();
    for (const char* part : {"spiritList", "allSpirits", "iconCountLabel", "maxIconCountLabel"})
        ui.setVisible(part, isKnown);
    // Without the list, neither free slots nor new spirits can be told. An empty list that is up
    // to date counts as known, so a player without spirits can still gather.
    for (const char* button : {"startOneBtn", "start10Btn", "convertsBtn"}) ui.setEnabled(button, isKnown);
    const int slotCount = player().bagCapacity(BagKind::Spirit).slotCount;
    // The colour changes when the last slot is taken: 79 of 80 is gold, 80 of 80 is bad.
    ui.setText("iconCountLabel", std::to_string(seenSpirits_.size()),
               paletteColor(int(seenSpirits_.size()) < slotCount ? "gold" : "bad"));
    ui.setText("maxIconCountLabel", fmt::format("/ {}", slotCount));
    ui.setText("TokrnNum", tr("@TokrnNum", spiritGathering().gatheringPillCount()));
    ui.setText("startOneCostSilverLabel", std::to_string(silverCostPerSpirit(spiritGathering().nextWayNumber())));
    // The block on the three buttons is handed to the wheel, so that it does not end with this
    // method while the wheel may still be turning.
    wheel_->turnTo(
        spiritGathering().nextWayNumber(),
        blockInput({&ui.get<Button>("startOneBtn"), &ui.get<Button>("start10Btn"), &ui.get<Button>("superStartBtn")}));
}

void SpiritScene::checkThenGather(GatherCount gatherCount) {
    const bool isTen = gatherCount == Ten;
    // With 9 free slots, gathering ten fails at the first condition, while gathering one goes on
    // to the price.
    const List<Condition> conditions = {
        {freeSpiritSlots() >= (isTen ? spiritsInSeries : 1), isTen ? errorText(noSpaceForTenError) : tr("@zhenqislzd")},
        Price{Currency::Silver,
              isTen ? tenSpiritsCostSilver() : silverCostPerSpirit(spiritGathering().nextWayNumber())}};
    if (!checkConditions(conditions)) return;
    // Sends 1 or 3, the number of the kind of gathering and not of the spirits.
    sendAndRevealSpirits(request::gatherSpirits, {{"t", int(gatherCount)}},
                         [](const Json& reply) { spiritGathering().loadGathered(reply); });
}

// The server decides whether a pill can be used and whether it leads to a better way.
void SpiritScene::useGatheringPill() {
    sendAndRevealSpirits(request::useGatheringPill, {},
                         [](const Json& reply) { spiritGathering().loadRaisedWay(reply); });
}

// New spirits are found by comparing the list with the previous one. This also works if the reply was lost.
void SpiritScene::sendAndRevealSpirits(const RequestType& request, List<Json::Entry> values,
                                       std::function<void(const Json&)> loadReply) {
    // Shared by both outcomes. After a lost reply there is nothing for loadReply to take over, so
    // the refetch alone has to bring the new spirits.
    const auto refetchAndReveal = [this] { spiritGathering().refetchOutdated(*this, [this] { revealNewSpirits(); }); };
    send(request, std::move(values),
         {.updateModels = std::move(loadReply),
          .then = [refetchAndReveal](const Json&) { refetchAndReveal(); },
          .onLostReply = [refetchAndReveal] { refetchAndReveal(); }});
}

void SpiritScene::revealNewSpirits() {
    // Has to come before refresh, which adds the new spirits to seenSpirits_ and would leave none
    // to find.
    List<OwnedItem> newSpirits = spiritsGainedSince(seenSpirits_);
    refresh();
    // A request may bring no new spirit; refresh has already shown the new way and pill count by
    // then.
    if (newSpirits.empty()) return;
    // New spirits are at the end of the list.
    unwornSpirits_.scrollToRow(unwornSpirits_.rowCount() - 1);
    replaceShownNewSpirits(ui["wonNode"], std::move(newSpirits));
    playEffectOnce(*this, wheel_->frontOrb(), "spirit_won", {.zOrder = 2});
}

void SpiritScene::openBulkGathering() {
    // The callback uses this scene, so it is bound to the scene's lifetime.
    if (checkAccess(ConvertSpirits)) open<BulkGatheringPopup>({.onChanged = onlyWhileAlive([this] { refresh(); })});
}

void registerSpiritScreen(Navigator& navigator) {
    const auto fetch = [](const Json&) {
        // Makes the state be asked for at each opening, and ensures that the list of requests is
        // not empty when front() is used below.
        spiritGathering().markOutdated();
        List<Request> requests = spiritGathering().outdatedStateAndSpiritRequests();
        // The first request is for the list of spirits, which the scene can do without.
        requests.front().handlers.isBackground = true;
        return requests;
    };
    const auto build = [](const Json& page, const List<Json>&) {
        // Page 2 opens the list of all spirits, any other value the gathering page.
        return std::make_unique<SpiritScene>(page.toInt() == 2 ? 1 : 0);
    };
    navigator.add(ScreenId::SpiritsScreen, {.sufficientFeatures = {Spirits}, .requests = fetch, .build = build});
}
