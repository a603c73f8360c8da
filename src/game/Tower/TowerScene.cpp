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
#include "game/Player/PlayerSettingsKey.h"
#include "game/Tower/TowerFloorPopup.h"
#include "game/Trade/ExchangeShops.h"
#include "net/requests/Contest.h"
#include "ui/HelpPopup.h"
#include "ui/ItemIcon.h"
#include "ui/PrizesPopup.h"
#include "ui/QuestionPopup.h"
#include "ui/RewardView.h"
#include "ui/Toast.h"

namespace {

using enum ScreenId;

// The lowest floor is this far from the bottom, and all others follow at the same distance.
constexpr float foot = 60, step = 196;
constexpr int notYet = 1600009;

// The settings keep the last floor for which the climb was shown.
std::string lastClimb() {
    return playerSettingsKey("HUASHAN_FLOOR");
}

Json rowOf(int floor) {
    return table("data_lunjian_lunjian").find(floor);
}

// After a lost reply, the scene is opened again with the state of the server.
void comeAgain() {
    navigator().openNewScreen(TowerScreen);
}

// The shop in which trial stones are exchanged for items.
class TowerShop : public BaseScene {
public:
    TowerShop() : BaseScene({.contentLayout = "tower/shop"}) {
        Node& room = ui["page"];
        room.makeChild<ShopPage>(room.size(), exchangeShop(ExchangeShopKind::Tower));
    }

private:
    void goBack() override { navigator().goToScreen(TowerScreen); }
};

}  // namespace

TowerScene::TowerScene()
    : BaseScene({.contentLayout = "tower/tower"}),
      mountain_(ui.get<ScrollView>("mountain")),
      summitHeight_(mountain_.content().size().height) {
    onTap("resetBtn", [this] { confirmRestart(); });
    onTap("helpBtn", [this] { openOnce<HelpPopup>({.text = tr("@HuashanText"), .title = tr("@ActivityHelpTitle")}); });
    onTap("shop_btn", [] { navigator().goToScreen(TowerShopScreen); });
    onTap("rewardShowBtn", [this] {
        List<PrizesPopup::PrizeGroup> places;
        for (const Json& row : table("data_lunjian_lunjian").rows())
            places.push_back({row["title"].toString(), floorRewards(row)});
        openOnce<PrizesPopup>({.groups = places, .title = tr("@TalkSwordReward")});
    });
    buildFloors();
    refresh();
}

void TowerScene::onEnter() {
    BaseScene::onEnter();
    playTitleMusic();
}

void TowerScene::goBack() {
    navigator().goToScreen(ContestsScreen);
}

// The floors are alternately on the left and on the right.
void TowerScene::buildFloors() {
    Node& mountain = mountain_.content();
    for (int floor = 0; floor <= Tower::floorCount; ++floor) {
        Ui& look = floorViews_[std::size_t(floor)];
        const bool left = floor % 2 == 1;
        Node& node = mountain.addChild(
            loadLayout(left ? "tower/floor_left" : "tower/floor_right", look),
            {.offset = Point{mountain.size().width / 2, foot + step * float(floor)}, .anchor = Point{0.5f, 0}});
        // Floor 0 is the foot of the mountain, which has no guardian.
        if (floor == 0) {
            look.setVisible("chestPart", false);
            node.setTouchable(false);
            continue;
        }
        onTap(look["figure"], [this, floor] { openFloor(floor); });
        onTap(look["chest"], [this, floor] { claimChest(floor); });
    }
}

void TowerScene::refresh() {
    for (int floor = 0; floor <= Tower::floorCount; ++floor) refreshFloor(floor);
    const bool free = tower().freeRestarts > 0;
    ui.setText("timesLabel",
               tr(free ? "@FreeBeginnings" : "@PaidBeginnings", free ? tower().freeRestarts : tower().paidRestarts));
    ui.setText("floorLabel", tr("@CurrentLevel", std::max(0, tower().highestWonFloor)));
    const bool climbs = tower().highestWonFloor > 0 && !tower().claimedChests.contains(tower().highestWonFloor) &&
                        settings()[lastClimb()].toInt(-1) != tower().highestWonFloor;
    if (climbs) return playClimb();
    placePlayer(tower().highestWonFloor);
    scrollToFloor(tower().highestWonFloor, false);
    pointToNextFloor();
}

void TowerScene::refreshFloor(int floor) {
    Ui& look = floorViews_[std::size_t(floor)];
    if (floor == 0) return look.setVisible("figure", false);
    const bool won = floor <= tower().highestWonFloor, taken = tower().claimedChests.contains(floor);
    const bool held = floor <= int(tower().guardians.size());
    look.setVisible("figure", held);
    if (held) {
        const Guardian& guardian = tower().guardians[std::size_t(floor) - 1];
        look.setIcon("figureIcon", guardian.figure, {.isGrey = won});
        look.setText("nameLabel", guardian.name);
        look.setText("powerLabel", countText(guardian.power));
        look.setVisible("powerLabel", !won);
    }
    look.setText("floorLabel", tr("@TalkSwordLevel", floor));
    look.setVisible("wonSprite", won);
    look.setPicture("chest", fmt::format("huashan_box_{}_{}.png", rowOf(floor)["chest"].toInt(1),
                                         taken ? 1
                                         : won ? 2
                                               : 3));
    look.setVisible("readySprite", won && !taken);
}

// The player's own figure stands on the highest floor that was won, or at the foot of the mountain.
void TowerScene::placePlayer(int floor) {
    Ui& look = floorViews_[std::size_t(std::max(0, floor))];
    look.setVisible("figure");
    look.setIcon("figureIcon", Item::hero(player().characterCardId()), {.hasGlow = true});
    look.setVisible("powerLabel", false);
    look.setText("nameLabel", player().name());
    look.setVisible("wonSprite", false);
}

// Shows once how the player climbs to the floor that was won last.
void TowerScene::playClimb() {
    const int to = tower().highestWonFloor;
    settings().set(lastClimb(), to);
    scrollToFloor(to - 1, false);
    placePlayer(to - 1);
    inputBlock_ = scenes().blockScreenInput();
    const auto on = [this](int floor, const char* effect, Handler done) {
        Node& at = floorViews_[std::size_t(floor)]["figure"];
        showEffect(*this, at, effect, {.parentShare = Point{0.5f, 0.5f}, .zOrder = 5});
        runAfter(0.5, std::move(done));
    };
    on(to - 1, "lunjian_qi", [=, this] {
        refreshFloor(to - 1);
        scrollToFloor(to, true);
        on(to, "lunjian_luo", [=, this] {
            placePlayer(to);
            inputBlock_ = {};
            pointToNextFloor();
        });
    });
}

// The player sees the next floors. Those above are hidden until the player has climbed higher.
void TowerScene::scrollToFloor(int floor, bool isAnimated) {
    const float room = mountain_.size().height, place = foot + step * float(std::max(0, floor));
    const float before = mountain_.content().size().height, now = std::clamp(place - 140 + room, room, summitHeight_);
    mountain_.setContentSize({mountain_.content().size().width, now});
    if (isAnimated) mountain_.setOffset({0, mountain_.offset().y + now - before});
    mountain_.setOffset({}, isAnimated);
}

// The arrow points at the chest that can be claimed, or else at the next guardian.
void TowerScene::pointToNextFloor() {
    if (arrow_) arrow_->destroy();
    const int floor = std::max(0, tower().highestWonFloor);
    const bool chest = floor > 0 && !tower().claimedChests.contains(floor);
    if (!chest && floor >= Tower::floorCount) return;
    Node& on = floorViews_[std::size_t(chest ? floor : floor + 1)][chest ? "chest" : "figureIcon"];
    Node& arrow = on.addChild(std::make_unique<Picture>("huashan_arrow.png"),
                              {.parentShare = Point{0.5f, 1}, .anchor = Point{0.5f, 0}, .zOrder = 9});
    arrow_ = arrow;
    runAction(arrow, repeatForever(sequence(moveBy(0.6, {0, 14}), moveBy(0.6, {0, -14}))));
}

void TowerScene::openFloor(int floor) {
    if (floor > std::max(0, tower().highestWonFloor) + 1) return showToast(errorText(notYet));
    if (floor > 1 && !tower().claimedChests.contains(floor - 1)) return showToast(tr("@HintRewardGet"));
    open<TowerFloorPopup>({floor});
}

void TowerScene::claimChest(int chestFloor) {
    if (tower().claimedChests.contains(chestFloor)) return showToast(tr("@HintChestGot"));
    if (chestFloor != tower().highestWonFloor) return showToast(tr("@StageNotBegin"));
    const auto keep = [chestFloor](const Json& reply) {
        tower().markChestClaimed(chestFloor);
        addGains(itemStacksFrom(reply["itemAry"]));
    };
    const auto then = [=, this](const Json& reply) {
        refreshFloor(chestFloor);
        placePlayer(chestFloor);
        pointToNextFloor();
        showRewards(itemStacksFrom(reply["itemAry"]));
    };
    send(request::takeTowerFloorReward, {{"floor", chestFloor}},
         {.updateModels = keep, .then = then, .onLostReply = comeAgain});
}

void TowerScene::confirmRestart() {
    if (tower().highestWonFloor < 0) return showToast(tr("@HintResetNoNeed"));
    const bool free = tower().freeRestarts > 0;
    if (free)
        return void(open<QuestionPopup>({.text = tr("@BeginAnew"), .onConfirmed = [this] { sendRestart(false); }}));
    open<QuestionPopup>(
        {.text = tr("@SwordfightReset", tower().restartPriceGold) + "\n" + tr("@SwordfightTime", tower().paidRestarts),
         .onConfirmed = [this] {
             if (tower().paidRestarts <= 0) return showToast(tr("@HintResetTimeLack"));
             sendRestart(true);
         }});
}

void TowerScene::sendRestart(bool isPaid) {
    List<Json::Entry> values;
    if (isPaid) values.push_back({"gold", tower().restartPriceGold});
    const auto keep = [](const Json& reply) {
        tower().load(reply);
        settings().set(Tower::squadSettingsKey(), "");
        settings().set(lastClimb(), -1);
        settings().save();
    };
    send(request::resetTower, std::move(values),
         {.updateModels = keep, .then = [this](const Json&) { refresh(); }, .onLostReply = comeAgain});
}

void registerTower(Navigator& navigator) {
    const auto fetch = [](const Json&) {
        const auto keep = [](const Json& reply) { tower().load(reply); };
        return List<Request>{{request::towerState, {}, {.updateModels = keep}}};
    };
    const auto build = [](const Json&, const List<Json>&) { return std::make_unique<TowerScene>(); };
    navigator.add(TowerScreen, {.unlockingFeatures = {Feature::Tower}, .requests = fetch, .build = build});
    navigator.add(TowerShopScreen, {.unlockingFeatures = {Feature::Tower}, .build = [](const Json&, const List<Json>&) {
                                        return std::make_unique<TowerShop>();
                                    }});
}
