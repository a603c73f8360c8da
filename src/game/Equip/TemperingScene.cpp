#include "game/Equip/TemperingScene.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "engine/AudioPlayer.h"
#include "engine/Clock.h"
#include "engine/Effect.h"
#include "engine/Random.h"
#include "game/Core/Heartbeat.h"
#include "game/Core/Navigator.h"
#include "game/Owned/Growth.h"
#include "game/Player/OwnLineUp.h"
#include "net/Refetch.h"
#include "net/requests/Equipment.h"
#include "ui/Celebration.h"
#include "ui/CostView.h"
#include "ui/HelpPopup.h"
#include "ui/ItemCard.h"
#include "ui/Prefetch.h"
#include "ui/Toast.h"

namespace {

constexpr int stone = 4088;
constexpr int noStones = 3600008, canBeHeld = 3600004;
constexpr double eachTry = 0.1, held = 1;
constexpr double betweenSounds = 0.35, hurry = 3;

struct Chance {
    const char *word, *color;
};
constexpr Chance chances[] = {
    {"@VeryLow", "quality2"}, {"@General", "quality3"}, {"@Higher", "quality4"}, {"@VeryHigh", "quality5"}};

}  // namespace

TemperingScene::TemperingScene(int place, int slot, const Json& reply)
    : BaseScene({.contentLayout = "equip/tempering"}), lineUpSlot_(place), equipmentSlot_(slot) {
    load(reply);
    tabs(
        {"tab1", "tab2", "tab3", "tab4"}, [this](int tab) { chooseSlot(tab + 1); }, slot - 1);
    onTap("start_btn", [this] { tryOnce(); },
          {.repeatIntervalSeconds = eachTry,
           .longPressSeconds = held,
           .onRelease = onlyWhileAlive([this] { endTries(); }),
           .soundName = sfx::none});
    onTap("helpBtn", [this] { openOnce<HelpPopup>({.topic = HelpTopic::Tempering}); });
    showSlot(slot);

    const auto missing = [this] {
        const bool isComplete = std::ranges::all_of(slots_, &TemperedSlot::isPieceKnown);
        return isComplete ? List<Request>() : outdatedListRequests({ItemKind::Equipment});
    };
    keepAsking(*this, missing, [this] { showSlot(equipmentSlot_); });
}

void TemperingScene::load(const Json& reply) {
    slots_.assign(4, {});
    for (const Json& record : reply["equipList"])
        if (const int slot = record["pos"].toInt(); slot >= 1 && slot <= 4)
            slots_[std::size_t(slot) - 1] = TemperedSlot(record);
    stoneCount_ = reply["quench"].toLong();
}

void TemperingScene::fetchSlots() {
    ui.setEnabled("start_btn", false);
    fetchWithRetries(*this, request::temperingState, {{"order", lineUpSlot_}}, [this](const Json& reply) {
        unsentTries_ = {};
        load(reply);
        refresh();
    });
    heartbeat().refetchPlayer();
}

// Unsent tries belong to the previous slot and are dropped, so its state is fetched again.
void TemperingScene::chooseSlot(int slot) {
    if (unsentTries_.hasAny()) fetchSlots();
    unsentTries_ = {};
    showSlot(slot);
}

void TemperingScene::showSlot(int slot) {
    equipmentSlot_ = slot;
    const CheckedPointer<const OwnedItem> piece = player().equipment().find(currentSlot().object);
    ui.get<ItemCard>("card").showItem(piece ? static_cast<const Item&>(*piece) : Item::byId(currentSlot().itemId),
                                      fmt::format("+{}", currentSlot().level));
    refresh();
}

void TemperingScene::refresh(bool hasGrown) {
    const TemperedSlot& slot = currentSlot();
    const bool done = slot.isMaxLevel();
    LevelProgress next = slot.progress();
    next.experience = std::min(next.experience + (done ? 0 : slot.experienceGain()), next.neededExperience);
    auto& bar = ui.get<LevelBar>("levelBar");
    hasGrown ? bar.animateTo(slot.progress()) : bar.setProgress(slot.progress(), next);
    ui.get<ChangeView>("changes").showPreview(slot.isPieceKnown() ? slot.nextLevelChanges(false)
                                                                  : List<PropertyChange>());
    ui.get<CostView>("costs").setCosts(done ? List<ItemCost>()
                                            : List<ItemCost>{{Item::byId(ItemCost::silverId), slot.silverCost()},
                                                             {Item::byId(stone), slot.stoneCost(), stoneCount_}});
    const Chance& chance = chances[done ? 0 : slot.progressQuarter() - 1];
    ui.get<RichText>("chanceLabel")
        .setText(done ? RichString(tr("@RefinementMax"))
                      : RichString{tr("@UpOrder"), {tr(chance.word), paletteColor(chance.color)}});
    ui.setEnabled("start_btn", !done && slot.itemId > 0 && slot.isPieceKnown());
}

void TemperingScene::tryOnce() {
    TemperedSlot& slot = currentSlot();
    if (isStopped_ || slot.isMaxLevel()) return;
    const Price price{Currency::Silver, slot.silverCost()};
    isStopped_ = !checkGates({price, {stoneCount_ >= slot.stoneCost(), errorText(noStones)}});
    if (isStopped_) return sendTries();
    stoneCount_ -= slot.stoneCost();
    price.deductFromPurse();
    slot.exp += slot.experienceGain();

    Node& card = ui["card"];
    showEffect(*this, card, "hit_fire", {.parentShare = Point{0.5f, 0.62f}, .zOrder = 1, .scale = 1.4f});
    if (const double time = theClock().realSeconds(); time - lastSoundAt_ > betweenSounds) {
        lastSoundAt_ = time;
        audio().play("u_qianghua");
    }
    if (theRandom().between(0.0, 1.0) < slot.luckyLevelChance()) {
        unsentTries_.wasLucky = true;
        return showLevelUp();
    }
    ++unsentTries_.count;
    slot.exp >= slot.neededExperience() ? showLevelUp() : refresh();
}

// A complete level is sent at once, even if the button is still held.
void TemperingScene::showLevelUp() {
    isStopped_ = true;
    refresh();
    sendTries();
}

void TemperingScene::playLevelUp(const TemperedSlot& before, bool lucky) {
    List<PropertyChange> changes = before.nextLevelChanges(true);
    changes.insert(changes.begin(), {double(before.level), double(before.level + 1), 0, tr("@Order")});
    const CheckedPointer<const OwnedItem> piece = player().equipment().find(before.object);
    const Item thing = piece ? static_cast<const Item&>(*piece) : Item::byId(before.itemId);
    const std::string news = lucky ? tr("@TemperingLuck") : "";
    audio().play("u_xiakejingjie");
    open<RankUpPopup>(
        {.item = thing, .nameSuffix = fmt::format("+{}", before.level + 1), .changes = changes, .message = news});
}

// A player who taps repeatedly is told that the button can be held.
void TemperingScene::endTries() {
    const double time = theClock().realSeconds();
    if (std::exchange(isStopped_, false) || unsentTries_.count != 1) return sendTries();
    const bool hurries = time - lastTryAt_ < hurry;
    lastTryAt_ = hurries ? 0 : time;
    if (hurries) showToast(errorText(canBeHeld));
    sendTries();
}

void TemperingScene::sendTries() {
    if (!unsentTries_.hasAny()) return;
    const UnsentTries told = std::exchange(unsentTries_, {});
    const TemperedSlot before = currentSlot();
    const auto keep = [](const Json&) {
        player().markOutdated(ItemKind::Material);
        player().markStrengthOutdated();
    };
    const auto then = [=, this](const Json& reply) {
        TemperedSlot slot(reply["equip"]);
        slot.slot = before.slot;
        stoneCount_ = reply["quench"].toLong();
        slots_[std::size_t(before.slot) - 1] = slot;
        if (slot.level <= before.level) return refresh(true);
        showSlot(equipmentSlot_);
        playLevelUp(before, told.wasLucky);
    };
    const auto failed = [=, this](const RequestError&) {
        if (equipmentSlot_ != before.slot) return fetchSlots();
        unsentTries_.count += told.count;  // They are sent with the next tries.
        unsentTries_.wasLucky |= told.wasLucky;
        refresh();
    };
    send(request::temperEquipment,
         {{"order", lineUpSlot_},
          {"pos", before.slot},
          {"qnum", told.count},
          {"cnum", int(told.wasLucky)},
          {"minExp", before.exp}},
         {.updateModels = keep, .then = then, .onFailure = failed, .onLostReply = [this] { fetchSlots(); }});
}

void TemperingScene::goBack() {
    navigator().goToScreen(ScreenId::LineUpScreen);
}

// Unsent tries were not charged by the server, but silver has been deducted from the client's copy.
void TemperingScene::onExit() {
    BaseScene::onExit();
    if (unsentTries_.hasAny()) heartbeat().refetchPlayer();
}

void registerTemperingScreen(Navigator& navigator) {
    const auto fetch = [](const Json& arg) {
        List<Request> questions = asOptional(ownLineUp().outdatedRequests({ItemKind::Equipment}));
        questions.push_back({request::temperingState, {{"order", arg["_index"].toInt(1)}}});
        return questions;
    };
    const auto build = [](const Json& arg, const List<Json>& replies) {
        return std::make_unique<TemperingScene>(arg["_index"].toInt(1), std::clamp(arg["_pos"].toInt(1), 1, 4),
                                                replies.back());
    };
    navigator.add(ScreenId::TemperingScreen, {.requests = fetch, .build = build});
}
