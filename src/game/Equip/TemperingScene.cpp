/*
 * Spends stones and silver on tries that add experience to one of four equipment slots. Each try
 * made by the button is booked in the scene's own slot, stone count and purse, and counted in
 * unsentTries_. The count goes out as one request when the button is released, when a level is
 * complete or when a try cannot be paid, and the reply then replaces the booked slot and stone
 * count. Where the booked state can no longer be matched to the server's, it is thrown away and
 * fetched again. equipmentSlot_ counts from 1 and selects the slot that nearly all methods work
 * on.
 */
#include "game/Equip/TemperingScene.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "engine/AudioPlayer.h"
#include "engine/Clock.h"
#include "engine/Effect.h"
#include "engine/Random.h"
#include "game/Core/Navigator.h"
#include "game/Owned/Growth.h"
#include "game/Player/OwnLineUp.h"
#include "net/PlayerStatsRefetch.h"
#include "net/Refetch.h"
#include "net/requests/Equipment.h"
#include "ui/Celebration.h"
#include "ui/CostView.h"
#include "ui/HelpPopup.h"
#include "ui/ItemCard.h"
#include "ui/Prefetch.h"
#include "ui/Toast.h"

namespace {

constexpr int temperingStoneId = 4088;
constexpr int noStonesError = 3600008, canBeHeldHint = 3600004;
constexpr double tryIntervalSeconds = 0.1, repeatDelaySeconds = 1;
// With tries 0.1 seconds apart, a gap of more than 0.35 seconds lets about every fourth try be
// heard.
constexpr double soundIntervalSeconds = 0.35, repeatedTapSeconds = 3;

struct Chance {
    const char *textName, *color;
};
// Ordered by quarter: refresh() uses currentQuarterNumber() - 1 as the index, so there must be
// four entries.
constexpr Chance chances[] = {
    {"@VeryLow", "quality2"}, {"@General", "quality3"}, {"@Higher", "quality4"}, {"@VeryHigh", "quality5"}};

}  // namespace

TemperingScene::TemperingScene(int lineUpSlot, int equipmentSlot, const Json& reply)
    : BaseScene({.contentLayout = "equip/tempering"}), lineUpSlot_(lineUpSlot), equipmentSlot_(equipmentSlot) {
    load(reply);
    // Tabs count from 0 and slots from 1, so tab index 2 shows slot 3.
    setUpTabs(
        {"tab1", "tab2", "tab3", "tab4"}, [this](int tab) { dropUnsentTriesAndShowSlot(tab + 1); }, equipmentSlot - 1);
    onTap("start_btn", [this] { makeUnsentTry(); },
          {.holdRepeatIntervalSeconds = tryIntervalSeconds,
           .repeatDelaySeconds = repeatDelaySeconds,
           .onReleaseAfterAction = onlyWhileAlive([this] { sendUnsentTriesOnRelease(); }),
           .soundName = sfx::none});
    onTap("helpBtn", [this] { findOrOpen<HelpPopup>({.topic = HelpTopic::Tempering}); });
    showSlot(equipmentSlot);

    // An empty list means that nothing is missing. Until a slot has its piece data, refresh()
    // keeps the button disabled for it and shows no property changes.
    const auto missingRequests = [this] {
        const bool isComplete = std::ranges::all_of(slots_, &TemperedSlot::isPieceDataComplete);
        return isComplete ? List<Request>() : outdatedListRequests({ItemKind::Equipment});
    };
    refetchUntilComplete(*this, missingRequests, [this] { showSlot(equipmentSlot_); });
}

void TemperingScene::load(const Json& reply) {
    // Slots that the reply does not mention stay empty, with an itemId of 0, which keeps the
    // button disabled for them. Positions outside 1 to 4 are skipped, and of two records with the
    // same position the later one wins.
    slots_.assign(4, {});
    for (const Json& record : reply["equipList"])
        if (const int slot = record["pos"].toInt(); slot >= 1 && slot <= 4)
            slots_[std::size_t(slot) - 1] = TemperedSlot(record);
    stoneCount_ = reply["quench"].toLong();
}

// Gives up the local bookings. load() replaces the slots and the stones, while the silver is
// corrected by the separate refetch of the player's stats.
void TemperingScene::dropTriesAndRefetch() {
    ui.setEnabled("start_btn", false);
    fetchUntilSuccessful(*this, request::temperingState, {{"order", lineUpSlot_}}, [this](const Json& reply) {
        unsentTries_ = {};
        load(reply);
        refresh();
    });
    playerStatsRefetch().refetch();
}

// Unsent tries belong to the previous slot and are dropped, so its state is fetched again.
void TemperingScene::dropUnsentTriesAndShowSlot(int slotNumber) {
    if (unsentTries_.hasAny()) dropTriesAndRefetch();
    // Has to happen before equipmentSlot_ changes: sendUnsentTries() takes the slot from
    // currentSlot() and would credit these tries to the new one.
    unsentTries_ = {};
    showSlot(slotNumber);
}

void TemperingScene::showSlot(int slotNumber) {
    // Comes first, because currentSlot() and refresh() read it. The number must be 1 to 4, as the
    // index is not checked.
    equipmentSlot_ = slotNumber;
    // The piece may not be found. The card then shows the plain item from the item table.
    const CheckedPointer<const OwnedItem> piece = player().equipment().find(currentSlot().pieceInstanceId);
    ui.get<ItemCard>("card").showItem(
        piece ? static_cast<const Item&>(*piece) : Item::fromItemTable(currentSlot().itemId),
        fmt::format("+{}", currentSlot().level));
    refresh();
}

void TemperingScene::refresh(GrowthDisplay growthDisplay) {
    const TemperedSlot& slot = currentSlot();
    const bool isMaxLevel = slot.isMaxLevel();
    LevelProgress nextProgress = slot.progress();
    // The preview is where one more try would lead, capped at the full level: 95 of 100 with 10
    // per try gives 100, not 105.
    nextProgress.experienceInLevel =
        std::min(nextProgress.experienceInLevel + (isMaxLevel ? 0 : slot.experiencePerTry()),
                 nextProgress.experienceOfWholeLevel);
    auto& bar = ui.get<LevelBar>("levelBar");
    if (growthDisplay == GrowthDisplay::Animated)
        bar.animateTo(slot.progress());
    else
        bar.setProgress(slot.progress(), nextProgress);
    ui.get<ChangeView>("changes").showPreview(
        slot.isPieceDataComplete() ? slot.nextLevelChanges(TemperedSlot::ImprovedProperties) : List<PropertyChange>());
    ui.get<CostView>("costs").setCosts(
        isMaxLevel ? List<ItemCost>()
                   : List<ItemCost>{{Item::fromItemTable(ItemCost::silverId), slot.silverCostPerTry()},
                                    {Item::fromItemTable(temperingStoneId), slot.stoneCostPerTry(), stoneCount_}});
    const Chance& chance = chances[isMaxLevel ? 0 : slot.currentQuarterNumber() - 1];
    ui.get<RichText>("chanceLabel")
        .setText(isMaxLevel ? RichString(tr("@RefinementMax"))
                            : RichString{tr("@UpOrder"), {tr(chance.textName), paletteColor(chance.color)}});
    ui.setEnabled("start_btn", !isMaxLevel && slot.itemId > 0 && slot.isPieceDataComplete());
}

void TemperingScene::makeUnsentTry() {
    TemperedSlot& slot = currentSlot();
    // A held button keeps calling this, so tries stop here once a level was completed or a cost
    // could not be paid.
    if (waitsForRelease_ || slot.isMaxLevel()) return;
    const Price price{Currency::Silver, slot.silverCostPerTry()};
    // If the try cannot be paid, the flag keeps a held button from repeating the check at each
    // interval. The tries made so far are sent at once.
    waitsForRelease_ = !checkConditions({price, {stoneCount_ >= slot.stoneCostPerTry(), errorText(noStonesError)}});
    if (waitsForRelease_) return sendUnsentTries();
    // Paid before the reply, so that the next try is checked against what is left. With 7 stones
    // and 3 per try, two tries pass and the third is refused with 1 left.
    stoneCount_ -= slot.stoneCostPerTry();
    price.deductFromPurse();
    slot.experienceSinceLevelUp += slot.experiencePerTry();

    Node& card = ui["card"];
    playEffectOnce(*this, card, "hit_fire", {.parentAnchor = Point{0.5f, 0.62f}, .zOrder = 1, .scale = 1.4f});
    if (const double time = theClock().realSecondsSinceStart(); time - lastSoundAt_ > soundIntervalSeconds) {
        lastSoundAt_ = time;
        audio().play("u_qianghua");
    }
    // The experience of this try is already included, so it raises its own chance. Above 1, the
    // roll always succeeds.
    if (theRandom().between(0.0, 1.0) < slot.luckyLevelUpChance()) {
        unsentTries_.wasLucky = true;
        return sendTriesAndAwaitRelease();
    }
    ++unsentTries_.normalTryCount;
    // With 90 of 100 and 10 per try, the sum reaches 100 and the level is sent without waiting for
    // the release.
    slot.experienceSinceLevelUp >= slot.experienceOfWholeLevel() ? sendTriesAndAwaitRelease() : refresh();
}

// A complete level is sent at once, even if the button is still held.
void TemperingScene::sendTriesAndAwaitRelease() {
    // Set first, so that further repeats return early. sendUnsentTriesOnRelease() clears it.
    waitsForRelease_ = true;
    refresh();
    sendUnsentTries();
}

void TemperingScene::showLevelUpPopup(const TemperedSlot& before, bool wasLucky) {
    // `before` still has the old level, so its next-level changes are the ones just gained. A row
    // for the level itself, such as 4 to 5, is put in front.
    List<PropertyChange> changes = before.nextLevelChanges(TemperedSlot::AllProperties);
    changes.insert(changes.begin(), {double(before.level), double(before.level + 1), 0, tr("@Order")});
    const CheckedPointer<const OwnedItem> piece = player().equipment().find(before.pieceInstanceId);
    const Item item = piece ? static_cast<const Item&>(*piece) : Item::fromItemTable(before.itemId);
    const std::string message = wasLucky ? tr("@TemperingLuck") : "";
    audio().play("u_xiakejingjie");
    open<RankUpPopup>(
        {.item = item, .nameSuffix = fmt::format("+{}", before.level + 1), .changes = changes, .message = message});
}

// A player who taps repeatedly is told that the button can be held.
void TemperingScene::sendUnsentTriesOnRelease() {
    const double time = theClock().realSecondsSinceStart();
    // Only a release after exactly one normal try counts as a tap. The exchange also clears the
    // flag, so that the next press can make tries again.
    if (std::exchange(waitsForRelease_, false) || unsentTries_.normalTryCount != 1) return sendUnsentTries();
    const bool isRepeatedTap = time - lastSingleTryAt_ < repeatedTapSeconds;
    // Zero after the hint starts a new pair: of taps at 10, 12 and 13 seconds, only the one at 12
    // shows it.
    lastSingleTryAt_ = isRepeatedTap ? 0 : time;
    if (isRepeatedTap) showToast(errorText(canBeHeldHint));
    sendUnsentTries();
}

void TemperingScene::sendUnsentTries() {
    if (!unsentTries_.hasAny()) return;
    // Emptied before sending, so that the same tries are not sent twice. onFailure puts them back.
    const UnsentTries sentTries = std::exchange(unsentTries_, {});
    // A copy, because the slot can be replaced or another tab chosen before the reply comes.
    const TemperedSlot before = currentSlot();
    const auto updateModels = [](const Json&) {
        player().markItemsOutdated(ItemKind::Material);
        player().markLineUpAndStatsOutdated();
    };
    const auto then = [=, this](const Json& reply) {
        TemperedSlot slot(reply["equip"]);
        // The number is carried over from the slot that was sent, since later requests send it as
        // "pos" and it picks the element of slots_.
        slot.equipmentSlot = before.equipmentSlot;
        stoneCount_ = reply["quench"].toLong();
        slots_[std::size_t(before.equipmentSlot) - 1] = slot;
        if (slot.level <= before.level) return refresh(GrowthDisplay::Animated);
        showSlot(equipmentSlot_);
        showLevelUpPopup(before, sentTries.wasLucky);
    };
    const auto onFailure = [=, this](const RequestError&) {
        // The tries cannot be put back once another slot is shown, as they would then be sent for
        // that one.
        if (equipmentSlot_ != before.equipmentSlot) return dropTriesAndRefetch();
        unsentTries_.normalTryCount += sentTries.normalTryCount;  // They are sent with the next tries.
        unsentTries_.wasLucky |= sentTries.wasLucky;
        refresh();
    };
    // The experience sent already includes the tries: from 20, three tries of 10 give a "qnum" of
    // 3 and a "minExp" of 50. After a lost reply it is unknown whether they were counted, so the
    // state is fetched instead of sending again.
    send(request::temperEquipment,
         {{"order", lineUpSlot_},
          {"pos", before.equipmentSlot},
          {"qnum", sentTries.normalTryCount},
          {"cnum", int(sentTries.wasLucky)},
          {"minExp", before.experienceSinceLevelUp}},
         {.updateModels = updateModels, .then = then, .onFailure = onFailure, .onLostReply = [this] {
              dropTriesAndRefetch();
          }});
}

void TemperingScene::goBack() {
    navigator().goToScreen(ScreenId::LineUpScreen);
}

// Unsent tries were not charged by the server, but silver has been deducted from the client's copy.
void TemperingScene::onExitActiveScene() {
    BaseScene::onExitActiveScene();
    // The stones need no such correction, because opening the screen fetches the tempering state
    // anyway.
    if (unsentTries_.hasAny()) playerStatsRefetch().refetch();
}

void registerTemperingScreen(Navigator& navigator) {
    const auto fetch = [](const Json& argument) {
        List<Request> requests = asOptional(ownLineUp().outdatedLineUpAndItemRequests({ItemKind::Equipment}));
        // Must stay the last request, because `build` takes its reply from the back of the list.
        requests.push_back({request::temperingState, {{"order", argument["_index"].toInt(1)}}});
        return requests;
    };
    const auto build = [](const Json& argument, const List<Json>& replies) {
        // A missing position becomes 1 and others are clamped to 1 to 4, since currentSlot() does
        // not check its index.
        return std::make_unique<TemperingScene>(argument["_index"].toInt(1),
                                                std::clamp(argument["_pos"].toInt(1), 1, 4), replies.back());
    };
    navigator.add(ScreenId::TemperingScreen, {.requests = fetch, .build = build});
}
