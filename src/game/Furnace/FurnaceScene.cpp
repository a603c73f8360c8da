#include "game/Furnace/FurnaceScene.h"

#include "data/Activities.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "data/Training.h"
#include "engine/Effect.h"
#include "engine/Sound.h"
#include "game/Core/Navigator.h"
#include "game/Furnace/FurnaceChoice.h"
#include "game/Owned/Growth.h"
#include "game/Player/Gains.h"
#include "net/Renew.h"
#include "net/requests/Hero.h"
#include "ui/Ask.h"
#include "ui/Celebration.h"
#include "ui/Cover.h"
#include "ui/HelpBox.h"
#include "ui/Jumps.h"
#include "ui/RewardView.h"
#include "ui/Toast.h"

namespace {

constexpr float usualHearth = 285;  // where the cauldron has its own size
constexpr std::size_t slots = 4;
constexpr int costumes = int(LIAN_HUA_TYEP::SHIZHUANG) - 1;  // from here on things are chosen one by one

struct Kind {
    const char *add, *none, *precious;  // texts
};
constexpr Kind kinds[] = {
    {"@tianjiaxiake", "@bufuhe1", "@lianhuats1"},
    {"@tianjiazhuangbei", "@bufuhe2", "@lianhuats2"},
    {"@tianjiawuxue", "@bufuhe3", "@lianhuats3"},
    {"@tianjiachongwu", "@bufuhe4", "@lianhuats4"},
    {"@sz_tianjiashizhuang", "@sz_bufuhe5", "@sz_lianhuats5"},
    {"@tianjiaCheats", "@bufuhe6", "@lianhuats6"},
};

// The furnace tells neither how far manuals were studied, what was reforged and what pets have learnt, nor whom the
// other heroes need.
const List<ITEM_TYPE> missedBy = {ITEM_TYPE::cheats, ITEM_TYPE::xiake, ITEM_TYPE::zhuangbei, ITEM_TYPE::chongwu};

}  // namespace

FurnaceScene::FurnaceScene(const Value& reply, const Value& spot) : BaseScene({.content = "furnace/furnace"}) {
    const int number = (spot.has("way") ? spot["way"] : spot).toInt();
    const Smelting way = number == int(Smelting::Rebirth) ? Smelting::Rebirth : Smelting::Melt;
    furnace_.load(reply);
    ui["cauldron"].setScale(std::clamp(ui["hearth"].size().height / usualHearth, 0.7f, 1.35f));
    showEffect(*this, ui["firePos"], "lianhualuhuoyan", {.loop = true});
    tabs(
        {"tab1", "tab2"}, [this](int tab) { turnTo(Smelting(tab + 1)); }, int(way) - 1);
    ui.each("btn", 0, int(slots), [this](Node& slot, int) { onTap(slot, [this] { choose(kind_); }); });
    ui.each("quickAddBtn_", 1, Furnace::kinds,
            [this](Node& button, int kind) { onTap(button, [this, kind] { addBatch(kind - 1); }); });
    onTap("lianhuaBtn", [this] { smelt(); });
    onTap("rebornBtn", [this] { rebear(); });
    onTap("helpBtn", [this] { openOnce<HelpBox>({.about = way_ == Smelting::Melt ? Help::Smelting : Help::Rebirth}); });
    onTap("secretShopBtn", [] {
        if (mayOpen(OPENCHECK_TYPE::ShenMi_Shop))
            navigator().changeState(GAME_STATE::STATE_JINGCAI_HUODONG, int(nbActivityShowType::ShenMi));
    });
    ui.show("secretShopBtn", player().feature("lianhuashenmi") != 0);
    showLock(ui["secretShopBtn"], OPENCHECK_TYPE::ShenMi_Shop);
    turnTo(way);
    fill(spot["kind"].toInt(), {spot["things"].begin(), spot["things"].end()});
}

// What is in it stays there.
Value FurnaceScene::spot() const {
    return Value::object({{"way", way_}, {"kind", kind_}, {"things", chosen_}});
}

void FurnaceScene::turnTo(Smelting way) {
    way_ = way;
    batchOf_ = -1;
    empty();
}

void FurnaceScene::empty() {
    List<Question> others = outdated(missedBy);
    for (Question& question : others) question.answer.quiet = true;
    sendAll(*this, std::move(others));
    fill(0, {});
}

void FurnaceScene::fill(int kind, List<ObjectId> chosen) {
    kind_ = kind;
    chosen_ = std::move(chosen);
    refresh();
}

List<Meltable> FurnaceScene::inside() const {
    List<Meltable> things;
    for (const Meltable& thing : furnace_.candidates(kind_, way_))
        if (std::ranges::count(chosen_, thing.object) > 0) things.push_back(thing);
    return things;
}

void FurnaceScene::refresh() {
    const bool melts = way_ == Smelting::Melt;
    const List<Meltable> things = inside();
    ui.each("btn", 0, int(slots), [&](Node& slot, int number) {
        const std::size_t index = melts ? std::size_t(number - 1) : 0;
        const std::string icon = fmt::format("icon{}", number);
        slot.setVisible(melts == (number > 0));
        ui.show(icon, index < things.size());
        if (slot.visible() && index < things.size()) ui.icon(icon, things[index], {.name = melts});
    });
    ui.text("countLabel", !melts && !things.empty() ? things.front().name()
                          : things.size() > slots   ? tr("@InFurnace", things.size())
                                                    : "");
    ui.get<RewardView>("returns").set(sumOf(things, way_));
    ui.show("meltNode", melts);
    ui.show("rebornNode", !melts);
    ui.text("costGoldLabel", std::to_string(things.empty() ? 0 : things.front().cost()));
    ui.each("quickAddBtn_", 1, Furnace::kinds, [this](Node& button, int kind) {
        static_cast<Button&>(button).setTitle(tr(batchOf_ == kind - 1 ? "@tianjiahuanyipi" : kinds[kind - 1].add));
    });
}

void FurnaceScene::choose(int kind) {
    const auto done = [this](int of, List<ObjectId> chosen) {
        if (of != kind_ || chosen != chosen_) batchOf_ = -1;
        fill(of, std::move(chosen));
    };
    stage().push(*this, std::make_unique<FurnaceChoice>(FurnaceChoice::Options{
                            .furnace = furnace_, .way = way_, .kind = kind, .chosen = chosen_, .done = guard(done)}));
}

// Four at a time, and from the beginning again after the last ones.
void FurnaceScene::addBatch(int kind) {
    const List<Meltable> things = furnace_.spares(kind);
    if (things.empty()) {
        const bool none = furnace_.candidates(kind, Smelting::Melt).empty();
        toast(tr(none ? kinds[kind].none : "@OnlyPreciousLeft"));
        return fill(kind, {});
    }
    if (kind >= costumes) {
        batchOf_ = -1;
        fill(kind, {});
        return choose(kind);
    }
    const std::size_t from = batchOf_ == kind ? batchEnd_ : 0, to = std::min(from + slots, things.size());
    List<ObjectId> batch;
    for (std::size_t i = from; i < to; ++i) batch.push_back(things[i].object);
    batchOf_ = kind;
    batchEnd_ = to == things.size() ? 0 : to;
    fill(kind, std::move(batch));
}

// Nothing else goes in until it is known what became of what is there.
Hold FurnaceScene::closed() {
    const auto holds = std::make_shared<List<Hold>>();
    for (const auto& [name, first, last] :
         {std::tuple{"tab", 1, 2}, {"btn", 0, int(slots)}, {"quickAddBtn_", 1, Furnace::kinds}})
        ui.each(name, first, last, [&](Node& button, int) { holds->push_back(static_cast<Button&>(button).hold()); });
    return holds;
}

void FurnaceScene::smelt() {
    if (!mayGrow({{!inside().empty(), tr("@xuanzelhwp")}})) return;
    // Only the list of its own kind: another one that is refused is no reason to keep this from the fire.
    whenKnown(*this, {Furnace::types[std::size_t(kind_)]}, [this] {
        const List<Meltable> things = inside();
        List<Owned> all, missed;
        for (const Meltable& thing : things) {
            all.push_back(thing.grown());
            if (thing.isPrecious() || isMissed(all.back(), chosen_)) missed.push_back(all.back());
        }
        const auto ofPrecious = [&] {  // everybody once: those whom others need, and then the rest
            const List<Owned> fated = fatedAmong(all);
            for (const Owned& one : fated)
                std::erase_if(missed, [&](const Owned& other) { return other.object == one.object; });
            List<std::string> lines;
            if (!fated.empty()) lines.push_back(tr("@GivesUpFated", namesOf(fated)));
            if (!missed.empty()) lines.push_back(fated.empty() ? namesOf(missed) : tr("@MeltedToo", namesOf(missed)));
            lines.push_back(tr(kinds[kind_].precious));
            return fmt::format("{}", fmt::join(lines, "\n"));
        };
        const bool precious = std::ranges::any_of(things, &Meltable::isPrecious);
        givesUp(*this, precious ? ofPrecious() : lossOf(all), [this] { melt(); });
    });
}

void FurnaceScene::melt() {
    const auto keep = [kind = kind_, chosen = chosen_](const Value& reply) {
        player().lose(Furnace::types[std::size_t(kind)], chosen);
        won(rewardsFrom(reply["1"]));
    };
    const auto then = [this, busy = closed()](const Value& reply) {
        furnace_.remove(kind_, chosen_);
        finish(reply["1"]);
    };
    sound().play("u_lianhualu");
    grow(*this, {}, request::melt, {{"type", kind_ + 1}, {"ids", chosen_}},
         {.keep = keep, .then = then, .doubtful = [this] { ask(); }});
}

void FurnaceScene::rebear() {
    const List<Meltable> things = inside();
    const ObjectId object = things.empty() ? "" : things.front().object;
    const long long cost = things.empty() ? 0 : things.front().cost();
    const auto keep = [kind = kind_](const Value& reply) {
        player().outdate(Furnace::types[std::size_t(kind)]);
        won(rewardsFrom(reply["1"]));
    };
    const auto then = [this, object, busy = closed()](const Value& reply) {
        furnace_.update(kind_, object, reply["2"][0]);
        finish(reply["1"]);
    };
    grow(*this, {{!object.empty(), tr("@qingxuanze")}, Price{.first = cost}}, request::rebornInFurnace,
         {{"type", kind_ + 1}, {"id", object}}, {.keep = keep, .then = then, .doubtful = [this] { ask(); }});
}

void FurnaceScene::finish(const Value& gains) {
    batchOf_ = -1;
    flyIntoFire([this, gains] {
        empty();
        celebrate(*this, ui["firePos"], "lianhuatexiao", "", [gains] {
            sound().play("u_duobaohecheng");
            showRewards(rewardsFrom(gains), tr("@huodejl"));
        });
    });
}

void FurnaceScene::flyIntoFire(Handler then) {
    constexpr double flightSeconds = 0.2;
    const ScreenPoint fire = ui["firePos"].middle();
    ui.each("icon", 0, int(slots), [&](Node& icon, int) {
        if (!icon.visible()) return;
        const auto putBack = [&icon, place = icon.position()] {
            icon.setPosition(place);
            icon.setScale(1);
        };
        run(icon,
            together(moveTo(flightSeconds, icon.parent()->local(fire), Ease::In),
                     scaleTo(flightSeconds, 0.3f, Ease::In)),
            putBack);
    });
    after(flightSeconds, [covered = cover(), then = std::move(then)] { then(); });
}

// Without an answer it may have been done all the same.
void FurnaceScene::ask() {
    for (const ITEM_TYPE kind : Furnace::types) player().outdate(kind);
    fetch(*this, request::furnaceList, {}, [this](const Value& reply) {
        furnace_.load(reply);
        batchOf_ = -1;
        empty();
    });
}

void addFurnace(Navigator& navigator) {
    const auto fetch = [](const Value&) { return List<Question>{{request::furnaceList}}; };
    const auto build = [](const Value& spot, const List<Value>& replies) {
        return std::make_unique<FurnaceScene>(replies[0], spot);
    };
    navigator.add(GAME_STATE::STATE_LIANHUALU, {.rules = {OPENCHECK_TYPE::LianJuaLu}, .fetch = fetch, .build = build});
}
