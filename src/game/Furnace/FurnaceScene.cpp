/*
 * Holds the content of the furnace as one kind and a list of instance ids, and derives the icons,
 * returns and costs from these in `refresh()`. Quick-add buttons and the choice scene both change
 * the content through `replaceContent()`. Melting and rebirth send that content to the server; a
 * successful reply first updates the player's models and the candidates, then the items fly into
 * the fire, the furnace is emptied and the gains are shown. After a lost reply the candidates are
 * loaded again instead. Kind indices count from 0 here, whereas the numbered buttons and the
 * requests count from 1.
 */
#include "game/Furnace/FurnaceScene.h"

#include "data/Activities.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "data/TrainingProgress.h"
#include "engine/AudioPlayer.h"
#include "engine/Effect.h"
#include "game/Core/Navigator.h"
#include "game/Furnace/FurnaceChoiceScene.h"
#include "game/Owned/Growth.h"
#include "game/Player/Gains.h"
#include "net/Refetch.h"
#include "net/requests/Hero.h"
#include "ui/Celebration.h"
#include "ui/FeatureLock.h"
#include "ui/HelpPopup.h"
#include "ui/InputBlocking.h"
#include "ui/QuestionPopup.h"
#include "ui/RewardsView.h"
#include "ui/Toast.h"

namespace {

// At this height of the hearth the cauldron is not scaled.
constexpr float unscaledHearthHeight = 285;
// This is both the number of icons shown for melting and the size of a quick-add batch. The slots
// for melting are numbered 1 to 4; slot 0 is the one for rebirth.
constexpr std::size_t slotCount = 4;
// Items of this kind and the kinds after it are never added in batches.
constexpr int firstUnbatchedKindIndex = int(FurnaceInputKind::Costume) - 1;

struct KindTexts {
    // Names of texts.
    const char *addButton, *noneLeft, *confirmation;
};
// The rows are indexed by kind index, so their order has to match that of the kinds.
constexpr KindTexts kindTexts[] = {
    {"@tianjiaxiake", "@bufuhe1", "@lianhuats1"},
    {"@tianjiazhuangbei", "@bufuhe2", "@lianhuats2"},
    {"@tianjiawuxue", "@bufuhe3", "@lianhuats3"},
    {"@tianjiachongwu", "@bufuhe4", "@lianhuats4"},
    {"@sz_tianjiashizhuang", "@sz_bufuhe5", "@sz_lianhuats5"},
    {"@tianjiaCheats", "@bufuhe6", "@lianhuats6"},
};

// The player's own lists of these kinds are needed to judge whether an item would be missed. The furnace's records lack
// studied manuals, reforging, pet skills and the heroes' fates.
const List<ItemKind> kindsForLossCheck = {ItemKind::Manual, ItemKind::Hero, ItemKind::Equipment, ItemKind::Pet};

}  // namespace

FurnaceScene::FurnaceScene(const Json& reply, const Json& argument) : BaseScene({.contentLayout = "furnace/furnace"}) {
    const int number = (argument.has("way") ? argument["way"] : argument).toInt();
    // Any number other than that of `Rebirth` leads to melting.
    const FurnaceMode mode = number == int(FurnaceMode::Rebirth) ? FurnaceMode::Rebirth : FurnaceMode::Melt;
    candidates_.load(reply);
    // The scale grows with the height of the hearth within limits: 285 gives 1, while 570 would
    // give 2 and is limited to 1.35.
    ui["cauldron"].setScale(std::clamp(ui["hearth"].size().height / unscaledHearthHeight, 0.7f, 1.35f));
    loopEffect(*this, ui["firePos"], "lianhualuhuoyan");
    // Tabs count from 0 and modes from 1, hence the added 1 here and the subtracted 1 for the tab
    // that is selected at first.
    setUpTabs(
        {"tab1", "tab2"}, [this](int tab) { resetToMode(FurnaceMode(tab + 1)); }, int(mode) - 1);
    ui.forEach("btn", 0, int(slotCount), [this](Node& slot, int) { onTap(slot, [this] { openChoice(kindIndex_); }); });
    ui.forEach("quickAddBtn_", 1, FurnaceCandidates::itemKindCount, [this](Node& button, int kind) {
        onTap(button, [this, kind] { replaceContentOrOpenChoice(kind - 1); });
    });
    onTap("lianhuaBtn", [this] { confirmMelt(); });
    onTap("rebornBtn", [this] { confirmRebirth(); });
    onTap("helpBtn", [this] {
        findOrOpen<HelpPopup>({.topic = mode_ == FurnaceMode::Melt ? HelpTopic::Melting : HelpTopic::Rebirth});
    });
    onTap("secretShopBtn", [] {
        if (checkAccess(Feature::MysteryShop))
            navigator().goToScreen(ScreenId::ActivityHubScreen, int(HubPageId::MysteryShop));
    });
    ui.setVisible("secretShopBtn", player().serverSwitchOrDefault("lianhuashenmi") != 0);
    updateFeatureLock(ui["secretShopBtn"], Feature::MysteryShop);
    // This has to come before the content is restored, since it empties the furnace and selects
    // kind 0.
    resetToMode(mode);
    replaceContent(argument["kind"].toInt(), {argument["things"].begin(), argument["things"].end()});
}

// The location includes the chosen items, so that they are still in the furnace when the player returns.
Json FurnaceScene::locationInScreen() const {
    // The constructor reads the same three keys, so a change here needs the same change there.
    return Json::object({{"way", mode_}, {"kind", kindIndex_}, {"things", idsInside_}});
}

void FurnaceScene::resetToMode(FurnaceMode mode) {
    mode_ = mode;
    lastQuickAddKindIndex_ = -1;
    emptyAndRefetchOwnedItems();
}

// The furnace is emptied at once, without waiting for the replies.
void FurnaceScene::emptyAndRefetchOwnedItems() {
    refetchListsForLossCheck();
    replaceContent(0, {});
}

void FurnaceScene::refetchListsForLossCheck() {
    List<Request> requests = outdatedListRequests(kindsForLossCheck);
    // These requests only prepare for a later loss check. `confirmMelt()` itself makes sure that
    // the list it needs is up to date.
    for (Request& request : requests) request.handlers.isBackground = true;
    sendAll(*this, std::move(requests));
}

// Leaves the quick-add position alone. Callers set `lastQuickAddKindIndex_` beforehand, because
// `refresh()` chooses the button titles by it.
void FurnaceScene::replaceContent(int kindIndex, List<InstanceId> chosenIds) {
    kindIndex_ = kindIndex;
    idsInside_ = std::move(chosenIds);
    refresh();
}

// The items come in the order of the candidates, not in that of `idsInside_`. An id that is not
// among the candidates of the current kind and mode yields no item.
List<FurnaceItem> FurnaceScene::itemsInside() const {
    List<FurnaceItem> items;
    for (const FurnaceItem& item : candidates_.ofKind(kindIndex_, mode_))
        if (std::ranges::count(idsInside_, item.instanceId) > 0) items.push_back(item);
    return items;
}

void FurnaceScene::refresh() {
    const bool isMelting = mode_ == FurnaceMode::Melt;
    const List<FurnaceItem> items = itemsInside();
    ui.forEach("btn", 0, int(slotCount), [&](Node& slot, int number) {
        // For slot 0 in melting mode, -1 becomes the largest `std::size_t`, so the comparison with
        // the number of items fails and the icon is hidden. In rebirth mode every slot refers to
        // the first item, but only slot 0 is visible.
        const std::size_t index = isMelting ? std::size_t(number - 1) : 0;
        const std::string icon = fmt::format("icon{}", number);
        slot.setVisible(isMelting == (number > 0));
        ui.setVisible(icon, index < items.size());
        if (slot.isVisible() && index < items.size()) ui.setIcon(icon, items[index], {.showsName = isMelting});
    });
    // Rebirth shows the name of the item. Melting shows a number only if there are more items than
    // icons: with seven items, four are visible and the label tells that there are seven.
    ui.setText("countLabel", !isMelting && !items.empty() ? items.front().name()
                             : items.size() > slotCount   ? tr("@InFurnace", items.size())
                                                          : "");
    ui.get<RewardsView>("returns").setRewards(totalRewards(items, mode_));
    ui.setVisible("meltNode", isMelting);
    ui.setVisible("rebornNode", !isMelting);
    ui.setText("costGoldLabel", std::to_string(items.empty() ? 0 : items.front().rebirthCostGold()));
    ui.forEach("quickAddBtn_", 1, FurnaceCandidates::itemKindCount, [this](Node& button, int kind) {
        // The button that filled the furnace last gets a different title, as another tap on it
        // brings the next batch.
        static_cast<Button&>(button).setTitle(
            tr(lastQuickAddKindIndex_ == kind - 1 ? "@tianjiahuanyipi" : kindTexts[kind - 1].addButton));
    });
}

void FurnaceScene::openChoice(int kindIndex) {
    const auto onClosed = [this](int newKindIndex, List<InstanceId> chosen) {
        // Closing the choice without a change keeps the quick-add position, so the next tap
        // continues with the following batch. After a change the batches start again from the
        // first item.
        if (newKindIndex != kindIndex_ || chosen != idsInside_) lastQuickAddKindIndex_ = -1;
        replaceContent(newKindIndex, std::move(chosen));
    };
    // The choice scene keeps a reference to `candidates_`, so this scene has to outlive it. The
    // chosen ids are handed over as a list of its own.
    scenes().push(
        *this, std::make_unique<FurnaceChoiceScene>(FurnaceChoiceScene::Options{.candidates = candidates_,
                                                                                .mode = mode_,
                                                                                .kindIndex = kindIndex,
                                                                                .chosenIds = idsInside_,
                                                                                .onClosed = onlyWhileAlive(onClosed)}));
}

void FurnaceScene::replaceContentOrOpenChoice(int kindIndex) {
    // Two cases end here: there is nothing of this kind to melt, or there is something, but
    // quick-add leaves it out. The toast tells which, and the furnace is emptied in both.
    if (candidates_.quickAddCandidates(kindIndex).empty()) {
        const bool isEmpty = candidates_.ofKind(kindIndex, FurnaceMode::Melt).empty();
        showToast(tr(isEmpty ? kindTexts[kindIndex].noneLeft : "@OnlyPreciousLeft"));
        return replaceContent(kindIndex, {});
    }
    if (kindIndex < firstUnbatchedKindIndex) return replaceWithNextBatch(kindIndex);
    lastQuickAddKindIndex_ = -1;
    // The furnace has to be emptied before the choice opens, because `openChoice()` passes on
    // `idsInside_` as the selection to start with.
    replaceContent(kindIndex, {});
    openChoice(kindIndex);
}

// Puts the next four items into the furnace. After the last ones it begins again.
void FurnaceScene::replaceWithNextBatch(int kindIndex) {
    // With ten candidates, successive taps add the items 0 to 3, 4 to 7 and 8 to 9, then 0 to 3
    // again. The position is an index into this list, so it must be forgotten whenever the
    // candidates change.
    const List<FurnaceItem> items = candidates_.quickAddCandidates(kindIndex);
    const std::size_t begin = lastQuickAddKindIndex_ == kindIndex ? nextQuickAddItemIndex_ : 0,
                      end = std::min(begin + slotCount, items.size());
    List<InstanceId> batch;
    for (std::size_t i = begin; i < end; ++i) batch.push_back(items[i].instanceId);
    lastQuickAddKindIndex_ = kindIndex;
    // Reaching the end exactly also wraps around; with eight items the second batch sets this to
    // 0, so no tap yields an empty batch.
    nextQuickAddItemIndex_ = end == items.size() ? 0 : end;
    replaceContent(kindIndex, std::move(batch));
}

// The player cannot change the content of the furnace until the reply has arrived.
InputBlock FurnaceScene::blockButtons() {
    // One handle holds the blocks of all these buttons. The callers capture it in their `then`
    // handler, so the buttons stay blocked as long as that handler exists.
    const auto inputBlocks = std::make_shared<List<InputBlock>>();
    for (const auto& [name, first, last] :
         {std::tuple{"tab", 1, 2}, {"btn", 0, int(slotCount)}, {"quickAddBtn_", 1, FurnaceCandidates::itemKindCount}})
        ui.forEach(name, first, last,
                   [&](Node& button, int) { inputBlocks->push_back(static_cast<Button&>(button).blockInput()); });
    return inputBlocks;
}

void FurnaceScene::confirmMelt() {
    if (!checkConditions({{!itemsInside().empty(), tr("@xuanzelhwp")}})) return;
    // Only the list of this kind has to be up to date. A failed request for another list must not prevent melting.
    bringUpToDate(*this, {FurnaceCandidates::itemKinds[std::size_t(kindIndex_)]}, [this] {
        // The items are collected only now, after the list of owned items has been brought up to
        // date, so that the question rests on current data.
        const List<FurnaceItem> items = itemsInside();
        List<OwnedItem> ownedItems, missedItems;
        for (const FurnaceItem& item : items) {
            ownedItems.push_back(item.completeOwnedItem());
            // All ids in the furnace are passed along, so the check can take into account what is
            // melted together with this item.
            if (item.isHighQualityOrRanked() || isTrainedOrNeededForFate(ownedItems.back(), idsInside_))
                missedItems.push_back(ownedItems.back());
        }
        // Names each item once: first the heroes whose fates would end, then the rest.
        const auto preciousQuestion = [&] {
            const List<OwnedItem> endingFates = heroesEndingFates(ownedItems);
            // Heroes already named for their fates are taken out of `missedItems`, which this
            // lambda changes by reference. It therefore relies on being called at most once.
            for (const OwnedItem& one : endingFates)
                std::erase_if(missedItems, [&](const OwnedItem& other) { return other.instanceId == one.instanceId; });
            List<std::string> lines;
            if (!endingFates.empty()) lines.push_back(tr("@GivesUpFated", namesOfMostTrained(endingFates)));
            // The second line is worded as an addition only if a line about fates precedes it;
            // otherwise the names stand alone above the confirmation.
            if (!missedItems.empty())
                lines.push_back(endingFates.empty() ? namesOfMostTrained(missedItems)
                                                    : tr("@MeltedToo", namesOfMostTrained(missedItems)));
            lines.push_back(tr(kindTexts[kindIndex_].confirmation));
            return fmt::format("{}", fmt::join(lines, "\n"));
        };
        // One item of high quality or rank is enough for the detailed question, which then names
        // the trained ones too. Without such an item, `missedItems` is not used and the general
        // loss question applies.
        const bool hasPrecious = std::ranges::any_of(items, &FurnaceItem::isHighQualityOrRanked);
        confirmLoss(*this, hasPrecious ? preciousQuestion() : lossQuestionIfAny(ownedItems), [this] { melt(); });
    });
}

void FurnaceScene::melt() {
    // Captures copies of the kind and the ids instead of `this`, so that updating the models does
    // not depend on the scene or its later content.
    const auto updateModels = [kind = kindIndex_, chosen = idsInside_](const Json& reply) {
        player().removeOwnedItems(FurnaceCandidates::itemKinds[std::size_t(kind)], chosen);
        applyGains(itemStacksFrom(reply["1"]));
    };
    // The buttons are blocked from the moment this handler is created. That keeps `kindIndex_` and
    // `idsInside_` as they were sent until the reply is handled.
    const auto then = [this, inputBlock = blockButtons()](const Json& reply) {
        candidates_.remove(kindIndex_, idsInside_);
        emptyAndShowGains(reply["1"]);
    };
    audio().play("u_lianhualu");
    confirmLargeCostAndSend(
        *this, {}, request::meltInFurnace, {{"type", kindIndex_ + 1}, {"ids", idsInside_}},
        {.updateModels = updateModels, .then = then, .onLostReply = [this] { refetchAndEmptyFurnace(); }});
}

// An empty furnace gives an empty id and a cost of 0; the first condition below then stops the
// request with a message.
void FurnaceScene::confirmRebirth() {
    const List<FurnaceItem> items = itemsInside();
    const InstanceId instanceId = items.empty() ? "" : items.front().instanceId;
    const long long cost = items.empty() ? 0 : items.front().rebirthCostGold();
    const auto updateModels = [kind = kindIndex_](const Json& reply) {
        // Unlike melted items, the reborn item stays with the player in a changed state. Its list
        // is marked as outdated here and fetched again when the furnace is emptied.
        player().markItemsOutdated(FurnaceCandidates::itemKinds[std::size_t(kind)]);
        applyGains(itemStacksFrom(reply["1"]));
    };
    const auto then = [this, instanceId, inputBlock = blockButtons()](const Json& reply) {
        // The reply carries the new record of the item, which replaces the one among the
        // candidates.
        candidates_.update(kindIndex_, instanceId, reply["2"][0]);
        emptyAndShowGains(reply["1"]);
    };
    confirmLargeCostAndSend(
        *this, {{!instanceId.isEmpty(), tr("@qingxuanze")}, Price{.basePrice = cost}}, request::rebirthInFurnace,
        {{"type", kindIndex_ + 1}, {"id", instanceId}},
        {.updateModels = updateModels, .then = then, .onLostReply = [this] { refetchAndEmptyFurnace(); }});
}

void FurnaceScene::emptyAndShowGains(const Json& gains) {
    // The candidates have just changed, so the old batch position no longer fits them.
    lastQuickAddKindIndex_ = -1;
    // The furnace is emptied only after the flight, because `refresh()` would hide the icons that
    // are still moving. The rewards wait for the celebration in turn.
    playItemsFlyingIntoFire([this, gains] {
        emptyAndRefetchOwnedItems();
        playBlockingCelebration(*this, ui["firePos"], "lianhuatexiao", "", [gains] {
            audio().play("u_duobaohecheng");
            showRewards(itemStacksFrom(gains), tr("@huodejl"));
        });
    });
}

void FurnaceScene::playItemsFlyingIntoFire(Handler then) {
    constexpr double flightSeconds = 0.2;
    const ScenePoint fire = ui["firePos"].sceneCenter();
    ui.forEach("icon", 0, int(slotCount), [&](Node& icon, int) {
        if (!icon.isVisible()) return;
        // The slots use the same icon nodes for the next content, so each one has to return to its
        // place and full size. The position is taken before the movement starts.
        const auto putBack = [&icon, place = icon.position()] {
            icon.setPosition(place);
            icon.setScale(1);
        };
        runAction(icon,
                  together(moveTo(flightSeconds, icon.parent()->toLocal(fire), Easing::In),
                           scaleTo(flightSeconds, 0.3f, Easing::In)),
                  putBack);
    });
    // Waits as long as the icons fly. The captured block keeps the whole screen from taking input
    // until then.
    runAfter(flightSeconds, [inputBlock = blockScreenInput(), then = std::move(then)] { then(); });
}

// Fetches everything again after a lost reply, because the server may have carried out the request.
void FurnaceScene::refetchAndEmptyFurnace() {
    // Marking every kind as outdated makes the later `emptyAndRefetchOwnedItems()` request the
    // lists again. The old content stays visible until the candidates have arrived.
    for (const ItemKind kind : FurnaceCandidates::itemKinds) player().markItemsOutdated(kind);
    fetchUntilSuccessful(*this, request::furnaceItems, {}, [this](const Json& reply) {
        candidates_.load(reply);
        lastQuickAddKindIndex_ = -1;
        emptyAndRefetchOwnedItems();
    });
}

void registerFurnace(Navigator& navigator) {
    // The only request is the one for the furnace's items, so `replies[0]` below is what the scene
    // loads its candidates from.
    const auto fetch = [](const Json&) { return List<Request>{{request::furnaceItems}}; };
    const auto build = [](const Json& argument, const List<Json>& replies) {
        return std::make_unique<FurnaceScene>(replies[0], argument);
    };
    navigator.add(ScreenId::FurnaceScreen,
                  {.sufficientFeatures = {Feature::Furnace}, .requests = fetch, .build = build});
}
