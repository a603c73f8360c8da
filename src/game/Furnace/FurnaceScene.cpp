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
#include "ui/HelpPopup.h"
#include "ui/InputBlocking.h"
#include "ui/NavigationButtons.h"
#include "ui/QuestionPopup.h"
#include "ui/RewardView.h"
#include "ui/Toast.h"

namespace {

// At this height of the hearth the cauldron is not scaled.
constexpr float usualHearth = 285;
constexpr std::size_t slots = 4;
// Items of this kind and the kinds after it are never added in batches.
constexpr int costumes = int(FurnaceInputKind::Costume) - 1;

struct Kind {
    // Names of texts.
    const char *add, *none, *precious;
};
constexpr Kind kinds[] = {
    {"@tianjiaxiake", "@bufuhe1", "@lianhuats1"},
    {"@tianjiazhuangbei", "@bufuhe2", "@lianhuats2"},
    {"@tianjiawuxue", "@bufuhe3", "@lianhuats3"},
    {"@tianjiachongwu", "@bufuhe4", "@lianhuats4"},
    {"@sz_tianjiashizhuang", "@sz_bufuhe5", "@sz_lianhuats5"},
    {"@tianjiaCheats", "@bufuhe6", "@lianhuats6"},
};

// The player's own lists of these kinds are needed to judge whether an item would be missed. The furnace's records lack
// studied manuals, reforging, pet skills and the heroes' fates.
const List<ItemKind> missedBy = {ItemKind::Manual, ItemKind::Hero, ItemKind::Equipment, ItemKind::Pet};

}  // namespace

FurnaceScene::FurnaceScene(const Json& reply, const Json& spot) : BaseScene({.contentLayout = "furnace/furnace"}) {
    const int number = (spot.has("way") ? spot["way"] : spot).toInt();
    const FurnaceMode way = number == int(FurnaceMode::Rebirth) ? FurnaceMode::Rebirth : FurnaceMode::Melt;
    furnace_.load(reply);
    ui["cauldron"].setScale(std::clamp(ui["hearth"].size().height / usualHearth, 0.7f, 1.35f));
    showEffect(*this, ui["firePos"], "lianhualuhuoyan", {.isLooping = true});
    tabs(
        {"tab1", "tab2"}, [this](int tab) { switchMode(FurnaceMode(tab + 1)); }, int(way) - 1);
    ui.forEach("btn", 0, int(slots), [this](Node& slot, int) { onTap(slot, [this] { openChoice(kindIndex_); }); });
    ui.forEach("quickAddBtn_", 1, Furnace::kindCount,
               [this](Node& button, int kind) { onTap(button, [this, kind] { addNextBatch(kind - 1); }); });
    onTap("lianhuaBtn", [this] { confirmAndRun(); });
    onTap("rebornBtn", [this] { startRebirth(); });
    onTap("helpBtn", [this] {
        openOnce<HelpPopup>({.topic = mode_ == FurnaceMode::Melt ? HelpTopic::Smelting : HelpTopic::Rebirth});
    });
    onTap("secretShopBtn", [] {
        if (checkAccess(Feature::MysteryShop))
            navigator().goToScreen(ScreenId::ActivityHubScreen, int(HubPageId::MysteryShop));
    });
    ui.setVisible("secretShopBtn", player().serverSwitch("lianhuashenmi") != 0);
    showFeatureLock(ui["secretShopBtn"], Feature::MysteryShop);
    switchMode(way);
    putInside(spot["kind"].toInt(), {spot["things"].begin(), spot["things"].end()});
}

// The location includes the chosen items, so that they are still in the furnace when the player returns.
Json FurnaceScene::location() const {
    return Json::object({{"way", mode_}, {"kind", kindIndex_}, {"things", chosen_}});
}

void FurnaceScene::switchMode(FurnaceMode mode) {
    mode_ = mode;
    batchKindIndex_ = -1;
    takeOutAll();
}

void FurnaceScene::takeOutAll() {
    List<Request> others = outdatedListRequests(missedBy);
    for (Request& question : others) question.handlers.isBackground = true;
    sendAll(*this, std::move(others));
    putInside(0, {});
}

void FurnaceScene::putInside(int kindIndex, List<InstanceId> chosen) {
    kindIndex_ = kindIndex;
    chosen_ = std::move(chosen);
    refresh();
}

List<FurnaceItem> FurnaceScene::itemsInside() const {
    List<FurnaceItem> things;
    for (const FurnaceItem& thing : furnace_.candidates(kindIndex_, mode_))
        if (std::ranges::count(chosen_, thing.instanceId) > 0) things.push_back(thing);
    return things;
}

void FurnaceScene::refresh() {
    const bool melts = mode_ == FurnaceMode::Melt;
    const List<FurnaceItem> things = itemsInside();
    ui.forEach("btn", 0, int(slots), [&](Node& slot, int number) {
        const std::size_t index = melts ? std::size_t(number - 1) : 0;
        const std::string icon = fmt::format("icon{}", number);
        slot.setVisible(melts == (number > 0));
        ui.setVisible(icon, index < things.size());
        if (slot.isVisible() && index < things.size()) ui.setIcon(icon, things[index], {.showsName = melts});
    });
    ui.setText("countLabel", !melts && !things.empty() ? things.front().name()
                             : things.size() > slots   ? tr("@InFurnace", things.size())
                                                       : "");
    ui.get<RewardView>("returns").setRewards(totalRewards(things, mode_));
    ui.setVisible("meltNode", melts);
    ui.setVisible("rebornNode", !melts);
    ui.setText("costGoldLabel", std::to_string(things.empty() ? 0 : things.front().rebirthCostGold()));
    ui.forEach("quickAddBtn_", 1, Furnace::kindCount, [this](Node& button, int kind) {
        static_cast<Button&>(button).setTitle(
            tr(batchKindIndex_ == kind - 1 ? "@tianjiahuanyipi" : kinds[kind - 1].add));
    });
}

void FurnaceScene::openChoice(int kindIndex) {
    const auto done = [this](int of, List<InstanceId> chosen) {
        if (of != kindIndex_ || chosen != chosen_) batchKindIndex_ = -1;
        putInside(of, std::move(chosen));
    };
    scenes().push(*this,
                  std::make_unique<FurnaceChoiceScene>(FurnaceChoiceScene::Options{.furnace = furnace_,
                                                                                   .mode = mode_,
                                                                                   .kindIndex = kindIndex,
                                                                                   .chosen = chosen_,
                                                                                   .onChosen = onlyWhileAlive(done)}));
}

// Puts the next four items into the furnace. After the last ones it begins again.
void FurnaceScene::addNextBatch(int kindIndex) {
    const List<FurnaceItem> things = furnace_.autoChoice(kindIndex);
    if (things.empty()) {
        const bool none = furnace_.candidates(kindIndex, FurnaceMode::Melt).empty();
        showToast(tr(none ? kinds[kindIndex].none : "@OnlyPreciousLeft"));
        return putInside(kindIndex, {});
    }
    if (kindIndex >= costumes) {
        batchKindIndex_ = -1;
        putInside(kindIndex, {});
        return openChoice(kindIndex);
    }
    const std::size_t from = batchKindIndex_ == kindIndex ? batchEnd_ : 0, to = std::min(from + slots, things.size());
    List<InstanceId> batch;
    for (std::size_t i = from; i < to; ++i) batch.push_back(things[i].instanceId);
    batchKindIndex_ = kindIndex;
    batchEnd_ = to == things.size() ? 0 : to;
    putInside(kindIndex, std::move(batch));
}

// The player cannot change the content of the furnace until the reply has arrived.
InputBlock FurnaceScene::blockButtons() {
    const auto holds = std::make_shared<List<InputBlock>>();
    for (const auto& [name, first, last] :
         {std::tuple{"tab", 1, 2}, {"btn", 0, int(slots)}, {"quickAddBtn_", 1, Furnace::kindCount}})
        ui.forEach(name, first, last,
                   [&](Node& button, int) { holds->push_back(static_cast<Button&>(button).blockInput()); });
    return holds;
}

void FurnaceScene::confirmAndRun() {
    if (!checkGates({{!itemsInside().empty(), tr("@xuanzelhwp")}})) return;
    // Only the list of this kind has to be up to date. A failed request for another list must not prevent melting.
    whenUpToDate(*this, {Furnace::itemKinds[std::size_t(kindIndex_)]}, [this] {
        const List<FurnaceItem> things = itemsInside();
        List<OwnedItem> all, missed;
        for (const FurnaceItem& thing : things) {
            all.push_back(thing.ownedItem());
            if (thing.needsConfirmation() || wouldBeMissed(all.back(), chosen_)) missed.push_back(all.back());
        }
        // Names each item once: first the heroes whose fates would end, then the rest.
        const auto ofPrecious = [&] {
            const List<OwnedItem> fated = itemsEndingFates(all);
            for (const OwnedItem& one : fated)
                std::erase_if(missed, [&](const OwnedItem& other) { return other.instanceId == one.instanceId; });
            List<std::string> lines;
            if (!fated.empty()) lines.push_back(tr("@GivesUpFated", itemNames(fated)));
            if (!missed.empty())
                lines.push_back(fated.empty() ? itemNames(missed) : tr("@MeltedToo", itemNames(missed)));
            lines.push_back(tr(kinds[kindIndex_].precious));
            return fmt::format("{}", fmt::join(lines, "\n"));
        };
        const bool precious = std::ranges::any_of(things, &FurnaceItem::needsConfirmation);
        confirmLoss(*this, precious ? ofPrecious() : lossQuestion(all), [this] { sendMelt(); });
    });
}

void FurnaceScene::sendMelt() {
    const auto keep = [kind = kindIndex_, chosen = chosen_](const Json& reply) {
        player().removeOwnedItems(Furnace::itemKinds[std::size_t(kind)], chosen);
        addGains(itemStacksFrom(reply["1"]));
    };
    const auto then = [this, busy = blockButtons()](const Json& reply) {
        furnace_.remove(kindIndex_, chosen_);
        showGains(reply["1"]);
    };
    audio().play("u_lianhualu");
    takeGrowthStep(*this, {}, request::meltInFurnace, {{"type", kindIndex_ + 1}, {"ids", chosen_}},
                   {.updateModels = keep, .then = then, .onLostReply = [this] { refetchItems(); }});
}

void FurnaceScene::startRebirth() {
    const List<FurnaceItem> things = itemsInside();
    const InstanceId object = things.empty() ? "" : things.front().instanceId;
    const long long cost = things.empty() ? 0 : things.front().rebirthCostGold();
    const auto keep = [kind = kindIndex_](const Json& reply) {
        player().markOutdated(Furnace::itemKinds[std::size_t(kind)]);
        addGains(itemStacksFrom(reply["1"]));
    };
    const auto then = [this, object, busy = blockButtons()](const Json& reply) {
        furnace_.update(kindIndex_, object, reply["2"][0]);
        showGains(reply["1"]);
    };
    takeGrowthStep(*this, {{!object.isEmpty(), tr("@qingxuanze")}, Price{.basePrice = cost}}, request::rebirthInFurnace,
                   {{"type", kindIndex_ + 1}, {"id", object}},
                   {.updateModels = keep, .then = then, .onLostReply = [this] { refetchItems(); }});
}

void FurnaceScene::showGains(const Json& gains) {
    batchKindIndex_ = -1;
    flyIntoFire([this, gains] {
        takeOutAll();
        playCelebration(*this, ui["firePos"], "lianhuatexiao", "", [gains] {
            audio().play("u_duobaohecheng");
            showRewards(itemStacksFrom(gains), tr("@huodejl"));
        });
    });
}

void FurnaceScene::flyIntoFire(Handler then) {
    constexpr double flightSeconds = 0.2;
    const ScreenPoint fire = ui["firePos"].screenCenter();
    ui.forEach("icon", 0, int(slots), [&](Node& icon, int) {
        if (!icon.isVisible()) return;
        const auto putBack = [&icon, place = icon.position()] {
            icon.setPosition(place);
            icon.setScale(1);
        };
        runAction(icon,
                  together(moveTo(flightSeconds, icon.parent()->toLocal(fire), Easing::In),
                           scaleTo(flightSeconds, 0.3f, Easing::In)),
                  putBack);
    });
    runAfter(flightSeconds, [covered = blockScreenInput(), then = std::move(then)] { then(); });
}

// Fetches everything again after a lost reply, because the server may have carried out the request.
void FurnaceScene::refetchItems() {
    for (const ItemKind kind : Furnace::itemKinds) player().markOutdated(kind);
    fetchWithRetries(*this, request::furnaceList, {}, [this](const Json& reply) {
        furnace_.load(reply);
        batchKindIndex_ = -1;
        takeOutAll();
    });
}

void registerFurnace(Navigator& navigator) {
    const auto fetch = [](const Json&) { return List<Request>{{request::furnaceList}}; };
    const auto build = [](const Json& spot, const List<Json>& replies) {
        return std::make_unique<FurnaceScene>(replies[0], spot);
    };
    navigator.add(ScreenId::FurnaceScreen,
                  {.unlockingFeatures = {Feature::Furnace}, .requests = fetch, .build = build});
}
