#include "game/Equip/TemperingScene.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Clock.h"
#include "engine/Effect.h"
#include "engine/Random.h"
#include "engine/Sound.h"
#include "game/Core/Heart.h"
#include "game/Core/Navigator.h"
#include "game/Owned/Growth.h"
#include "game/Player/OwnLineUp.h"
#include "net/Renew.h"
#include "net/requests/Equipment.h"
#include "ui/AskFirst.h"
#include "ui/Celebration.h"
#include "ui/CostView.h"
#include "ui/HelpBox.h"
#include "ui/ThingCard.h"
#include "ui/Toast.h"

namespace {

constexpr int stone = 4088;
constexpr int noStones = 3600008, canBeHeld = 3600004;
constexpr double eachTry = 0.1, held = 1;  // seconds
constexpr double betweenSounds = 0.35, hurry = 3;

struct Chance {
    const char *word, *color;
};
constexpr Chance chances[] = {
    {"@VeryLow", "quality2"}, {"@General", "quality3"}, {"@Higher", "quality4"}, {"@VeryHigh", "quality5"}};

}  // namespace

TemperingScene::TemperingScene(int place, int slot, const Value& reply)
    : BaseScene({.content = "equip/tempering"}), place_(place), slot_(slot) {
    load(reply);
    tabs(
        {"tab1", "tab2", "tab3", "tab4"}, [this](int tab) { turnTo(tab + 1); }, slot - 1);
    onTap("start_btn", [this] { attempt(); },
          {.repeat = eachTry, .patience = held, .released = guard([this] { letGo(); }), .sound = sfx::none});
    onTap("helpBtn", [this] { openOnce<HelpBox>({.about = Help::Tempering}); });
    showSlot(slot);

    const auto missing = [this] {
        const bool isComplete = std::ranges::all_of(slots_, &Tempered::isPieceKnown);
        return isComplete ? List<Question>() : outdated({ITEM_TYPE::zhuangbei});
    };
    keepAsking(*this, missing, [this] { showSlot(slot_); });
}

void TemperingScene::load(const Value& reply) {
    slots_.assign(4, {});
    for (const Value& record : reply["equipList"])
        if (const int slot = record["pos"].toInt(); slot >= 1 && slot <= 4)
            slots_[std::size_t(slot) - 1] = Tempered(record);
    stones_ = reply["quench"].toLong();
}

void TemperingScene::ask() {
    ui.enable("start_btn", false);
    fetch(*this, request::temperingState, {{"order", place_}}, [this](const Value& reply) {
        tried_ = {};
        load(reply);
        refresh();
    });
    heart().askForPlayer();
}

// What the server would not hear of belongs to the slot that was left.
void TemperingScene::turnTo(int slot) {
    if (tried_.any()) ask();
    tried_ = {};
    showSlot(slot);
}

void TemperingScene::showSlot(int slot) {
    slot_ = slot;
    const Maybe<const Owned> piece = player().equipment().find(now().object);
    ui.get<ThingCard>("card").show(piece ? static_cast<const Thing&>(*piece) : Thing::item(now().item),
                                   fmt::format("+{}", now().level));
    refresh();
}

void TemperingScene::refresh(bool grown) {
    const Tempered& slot = now();
    const bool done = slot.isDone();
    Progress next = slot.progress();
    next.exp = std::min(next.exp + (done ? 0 : slot.gain()), next.needed);
    auto& bar = ui.get<LevelBar>("levelBar");
    grown ? bar.grow(slot.progress()) : bar.set(slot.progress(), next);
    ui.get<ChangeView>("changes").set(slot.isPieceKnown() ? slot.changes(false) : List<Change>());
    ui.get<CostView>("costs").set(
        done ? List<Cost>()
             : List<Cost>{{Thing::item(Cost::silver), slot.silver()}, {Thing::item(stone), slot.stones(), stones_}});
    const Chance& chance = chances[done ? 0 : slot.quarter() - 1];
    ui.get<RichText>("chanceLabel")
        .setWords(done ? Words(tr("@RefinementMax")) : Words{tr("@UpOrder"), {tr(chance.word), palette(chance.color)}});
    ui.enable("start_btn", !done && slot.item > 0 && slot.isPieceKnown());
}

void TemperingScene::attempt() {
    Tempered& slot = now();
    if (enough_ || slot.isDone()) return;
    const Price price{Currency::Silver, slot.silver()};
    enough_ = !mayGrow({price, {stones_ >= slot.stones(), errorText(noStones)}});
    if (enough_) return tellServer();
    stones_ -= slot.stones();
    price.take();
    slot.exp += slot.gain();

    Node& card = ui["card"];
    showEffect(*this, card, "hit_fire", {.from = Point{0.5f, 0.62f}, .z = 1, .scale = 1.4f});
    if (const double time = theClock().real(); time - heard_ > betweenSounds) {
        heard_ = time;
        sound().play("u_qianghua");
    }
    if (theRandom().between(0.0, 1.0) < slot.luck()) {
        tried_.lucky = true;
        return rise();
    }
    ++tried_.times;
    slot.exp >= slot.needed() ? rise() : refresh();
}

// The level is complete. The server hears of it at once, whether the finger has gone or not.
void TemperingScene::rise() {
    enough_ = true;
    refresh();
    tellServer();
}

void TemperingScene::celebrateLevel(const Tempered& before, bool lucky) {
    List<Change> changes = before.changes(true);
    changes.insert(changes.begin(), {double(before.level), double(before.level + 1), 0, tr("@Order")});
    const Maybe<const Owned> piece = player().equipment().find(before.object);
    const Thing thing = piece ? static_cast<const Thing&>(*piece) : Thing::item(before.item);
    const std::string news = lucky ? tr("@TemperingLuck") : "";
    sound().play("u_xiakejingjie");
    open<Risen>({.thing = thing, .note = fmt::format("+{}", before.level + 1), .changes = changes, .news = news});
}

// Whoever taps again and again is told that there is an easier way.
void TemperingScene::letGo() {
    const double time = theClock().real();
    if (std::exchange(enough_, false) || tried_.times != 1) return tellServer();
    const bool hurries = time - tapped_ < hurry;
    tapped_ = hurries ? 0 : time;
    if (hurries) toast(errorText(canBeHeld));
    tellServer();
}

void TemperingScene::tellServer() {
    if (!tried_.any()) return;
    const Tried told = std::exchange(tried_, {});
    const Tempered before = now();
    const auto keep = [](const Value&) {
        player().outdate(ITEM_TYPE::cailiao);
        player().outdateStrength();
    };
    const auto then = [=, this](const Value& reply) {
        Tempered slot(reply["equip"]);
        slot.slot = before.slot;
        stones_ = reply["quench"].toLong();
        slots_[std::size_t(before.slot) - 1] = slot;
        if (slot.level <= before.level) return refresh(true);
        showSlot(slot_);
        celebrateLevel(before, told.lucky);
    };
    const auto failed = [=, this](const Refusal&) {
        if (slot_ != before.slot) return ask();
        tried_.times += told.times;  // they go along with the next ones
        tried_.lucky |= told.lucky;
        refresh();
    };
    send(request::temper,
         {{"order", place_},
          {"pos", before.slot},
          {"qnum", told.times},
          {"cnum", int(told.lucky)},
          {"minExp", before.exp}},
         {.keep = keep, .then = then, .failed = failed, .doubtful = [this] { ask(); }});
}

void TemperingScene::back() {
    navigator().changeState(GAME_STATE::STATE_ZHENRONG);
}

// What the server has never heard of was not paid.
void TemperingScene::onExit() {
    BaseScene::onExit();
    if (tried_.any()) heart().askForPlayer();
}

void addTemperingScreen(Navigator& navigator) {
    const auto fetch = [](const Value& arg) {
        List<Question> questions = optional(ownLineUp().questions({ITEM_TYPE::zhuangbei}));
        questions.push_back({request::temperingState, {{"order", arg["_index"].toInt(1)}}});
        return questions;
    };
    const auto build = [](const Value& arg, const List<Value>& replies) {
        return std::make_unique<TemperingScene>(arg["_index"].toInt(1), std::clamp(arg["_pos"].toInt(1), 1, 4),
                                                replies.back());
    };
    navigator.add(GAME_STATE::STATE_CULIAN_MAIN, {.fetch = fetch, .build = build});
}
