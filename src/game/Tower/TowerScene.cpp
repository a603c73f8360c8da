#include "game/Tower/TowerScene.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Effect.h"
#include "engine/Picture.h"
#include "engine/Settings.h"
#include "game/Core/Daytime.h"
#include "game/Core/Navigator.h"
#include "game/Player/Gains.h"
#include "game/Player/OwnKey.h"
#include "game/Tower/FloorBox.h"
#include "game/Trade/ExchangeShops.h"
#include "net/requests/Contest.h"
#include "ui/Ask.h"
#include "ui/HelpBox.h"
#include "ui/ItemIcon.h"
#include "ui/PrizesBox.h"
#include "ui/RewardView.h"
#include "ui/Toast.h"

namespace {

using enum GAME_STATE;

constexpr float foot = 60, step = 196;  // where the floors lie on the mountain
constexpr int notYet = 1600009;

// The floor that was climbed before the player's eyes.
std::string lastClimb() {
    return ownKey("HUASHAN_FLOOR");
}

Value rowOf(int floor) {
    return table("data_lunjian_lunjian").find(floor);
}

// As the servers know it, after an answer that got lost.
void comeAgain() {
    navigator().setState(STATE_HUASHAN);
}

// What the stones of the tower are exchanged for.
class TowerShop : public BaseScene {
public:
    TowerShop() : BaseScene({.content = "tower/shop"}) {
        Node& room = ui["page"];
        room.make<ShopPage>(room.size(), exchangeShop(ExchangeShop::HUASHAN_SHOP_TYPE));
    }

private:
    void back() override { navigator().changeState(STATE_HUASHAN); }
};

}  // namespace

TowerScene::TowerScene()
    : BaseScene({.content = "tower/tower"}),
      mountain_(ui.get<ScrollView>("mountain")),
      summit_(mountain_.content().size().height) {
    onTap("resetBtn", [this] { beginAnew(); });
    onTap("helpBtn", [this] { openOnce<HelpBox>({.text = tr("@HuashanText"), .title = tr("@ActivityHelpTitle")}); });
    onTap("shop_btn", [] { navigator().changeState(STATE_HUASHAN_SHOP); });
    onTap("rewardShowBtn", [this] {
        List<PrizesBox::Place> places;
        for (const Value& row : table("data_lunjian_lunjian").rows())
            places.push_back({row["title"].toString(), floorPrizes(row)});
        openOnce<PrizesBox>({.places = places, .title = tr("@TalkSwordReward")});
    });
    build();
    refresh();
}

void TowerScene::onEnter() {
    BaseScene::onEnter();
    playTitleMusic();
}

void TowerScene::back() {
    navigator().changeState(STATE_HUODONG);
}

// The floors go up the mountain from side to side.
void TowerScene::build() {
    Node& mountain = mountain_.content();
    for (int floor = 0; floor <= Tower::floors; ++floor) {
        Ui& look = floors_[std::size_t(floor)];
        const bool left = floor % 2 == 1;
        Node& node = mountain.add(
            loadLayout(left ? "tower/floor_left" : "tower/floor_right", look),
            {.at = Point{mountain.size().width / 2, foot + step * float(floor)}, .anchor = Point{0.5f, 0}});
        if (floor == 0) {  // the foot of the mountain
            look.show("chestPart", false);
            node.setTouchable(false);
            continue;
        }
        onTap(look["figure"], [this, floor] { choose(floor); });
        onTap(look["chest"], [this, floor] { take(floor); });
    }
}

void TowerScene::refresh() {
    for (int floor = 0; floor <= Tower::floors; ++floor) refreshFloor(floor);
    const bool free = tower().freeBeginnings > 0;
    ui.text("timesLabel",
            tr(free ? "@FreeBeginnings" : "@PaidBeginnings", free ? tower().freeBeginnings : tower().paidBeginnings));
    ui.text("floorLabel", tr("@CurrentLevel", std::max(0, tower().floor)));
    const bool climbs = tower().floor > 0 && !tower().taken.contains(tower().floor) &&
                        settings()[lastClimb()].toInt(-1) != tower().floor;
    if (climbs) return climb();
    standOn(tower().floor);
    showFloor(tower().floor, false);
    point();
}

void TowerScene::refreshFloor(int floor) {
    Ui& look = floors_[std::size_t(floor)];
    if (floor == 0) return look.show("figure", false);
    const bool won = floor <= tower().floor, taken = tower().taken.contains(floor);
    const bool held = floor <= int(tower().guardians.size());
    look.show("figure", held);
    if (held) {
        const Guardian& guardian = tower().guardians[std::size_t(floor) - 1];
        look.icon("figureIcon", guardian.figure, {.grey = won});
        look.text("nameLabel", guardian.name);
        look.text("powerLabel", countText(guardian.power));
        look.show("powerLabel", !won);
    }
    look.text("floorLabel", tr("@TalkSwordLevel", floor));
    look.show("wonSprite", won);
    look.picture("chest", fmt::format("huashan_box_{}_{}.png", rowOf(floor)["chest"].toInt(1),
                                      taken ? 1
                                      : won ? 2
                                            : 3));
    look.show("readySprite", won && !taken);
}

// The player's own figure stands before whom he has beaten, and at the foot of the mountain before that.
void TowerScene::standOn(int floor) {
    Ui& look = floors_[std::size_t(std::max(0, floor))];
    look.show("figure");
    look.icon("figureIcon", Thing::hero(player().card()), {.glow = true});
    look.show("powerLabel", false);
    look.text("nameLabel", player().name());
    look.show("wonSprite", false);
}

// Up to the floor that was won last: seen once.
void TowerScene::climb() {
    const int to = tower().floor;
    settings().set(lastClimb(), to);
    showFloor(to - 1, false);
    standOn(to - 1);
    climbing_ = stage().cover();
    const auto on = [this](int floor, const char* effect, Handler done) {
        Node& at = floors_[std::size_t(floor)]["figure"];
        showEffect(*this, at, effect, {.from = Point{0.5f, 0.5f}, .z = 5});
        after(0.5, std::move(done));
    };
    on(to - 1, "lunjian_qi", [=, this] {
        refreshFloor(to - 1);
        showFloor(to, true);
        on(to, "lunjian_luo", [=, this] {
            standOn(to);
            climbing_ = {};
            point();
        });
    });
}

// Whoever climbs has the next floors in sight. What lies above them is seen from higher up.
void TowerScene::showFloor(int floor, bool animated) {
    const float room = mountain_.size().height, place = foot + step * float(std::max(0, floor));
    const float before = mountain_.content().size().height, now = std::clamp(place - 140 + room, room, summit_);
    mountain_.setContentSize({mountain_.content().size().width, now});
    if (animated) mountain_.setOffset({0, mountain_.offset().y + now - before});
    mountain_.setOffset({}, animated);
}

// What is next: the chest that waits, or whoever holds the floor above.
void TowerScene::point() {
    if (arrow_) arrow_->remove();
    const int floor = std::max(0, tower().floor);
    const bool chest = floor > 0 && !tower().taken.contains(floor);
    if (!chest && floor >= Tower::floors) return;
    Node& on = floors_[std::size_t(chest ? floor : floor + 1)][chest ? "chest" : "figureIcon"];
    Node& arrow = on.add(std::make_unique<Picture>("huashan_arrow.png"),
                         {.from = Point{0.5f, 1}, .anchor = Point{0.5f, 0}, .z = 9});
    arrow_ = arrow;
    run(arrow, forever(sequence(moveBy(0.6, {0, 14}), moveBy(0.6, {0, -14}))));
}

void TowerScene::choose(int floor) {
    if (floor > std::max(0, tower().floor) + 1) return toast(errorText(notYet));
    if (floor > 1 && !tower().taken.contains(floor - 1)) return toast(tr("@HintRewardGet"));
    open<FloorBox>({floor});
}

void TowerScene::take(int chest) {
    if (tower().taken.contains(chest)) return toast(tr("@HintChestGot"));
    if (chest != tower().floor) return toast(tr("@StageNotBegin"));
    const auto keep = [chest](const Value& reply) {
        tower().take(chest);
        won(rewardsFrom(reply["itemAry"]));
    };
    const auto then = [=, this](const Value& reply) {
        refreshFloor(chest);
        standOn(chest);
        point();
        showRewards(rewardsFrom(reply["itemAry"]));
    };
    send(request::takeFloorReward, {{"floor", chest}}, {.keep = keep, .then = then, .doubtful = comeAgain});
}

void TowerScene::beginAnew() {
    if (tower().floor < 0) return toast(tr("@HintResetNoNeed"));
    const bool free = tower().freeBeginnings > 0;
    if (free) return void(open<Ask>({.text = tr("@BeginAnew"), .yes = [this] { reset(false); }}));
    open<Ask>({.text = tr("@SwordfightReset", tower().price) + "\n" + tr("@SwordfightTime", tower().paidBeginnings),
               .yes = [this] {
                   if (tower().paidBeginnings <= 0) return toast(tr("@HintResetTimeLack"));
                   reset(true);
               }});
}

void TowerScene::reset(bool paid) {
    List<Value::Entry> values;
    if (paid) values.push_back({"gold", tower().price});
    const auto keep = [](const Value& reply) {
        tower().load(reply);
        settings().set(Tower::memory(), "");
        settings().set(lastClimb(), -1);
        settings().flush();
    };
    send(request::resetSwordPeak, std::move(values),
         {.keep = keep, .then = [this](const Value&) { refresh(); }, .doubtful = comeAgain});
}

void addTower(Navigator& navigator) {
    const auto fetch = [](const Value&) {
        const auto keep = [](const Value& reply) { tower().load(reply); };
        return List<Question>{{request::swordPeak, {}, {.keep = keep}}};
    };
    const auto build = [](const Value&, const List<Value>&) { return std::make_unique<TowerScene>(); };
    navigator.add(STATE_HUASHAN, {.rules = {OPENCHECK_TYPE::HuashanLunjian}, .fetch = fetch, .build = build});
    navigator.add(STATE_HUASHAN_SHOP,
                  {.rules = {OPENCHECK_TYPE::HuashanLunjian},
                   .build = [](const Value&, const List<Value>&) { return std::make_unique<TowerShop>(); }});
}
