/*
 * Builds the tower screen and its exchange shop, and registers both with the navigator. The
 * tower's state is loaded into tower() before TowerScene is built, and the scene draws itself from
 * that model and one stored setting. Claiming a chest and restarting change the model from the
 * reply and then redraw. The player's figure borrows the view of a floor's guardian, so a floor is
 * first drawn without the player and the figure is put there afterwards.
 */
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
#include "ui/RewardsView.h"
#include "ui/Toast.h"

namespace {

using enum ScreenId;

// The lowest floor is this far from the bottom, and all others follow at the same distance.
constexpr float footHeight = 60, floorHeight = 196;
constexpr int floorLockedError = 1600009;

// The settings keep the last floor for which the climb was shown.
std::string shownClimbKey() {
    return playerSettingsKey("HUASHAN_FLOOR");
}

Json floorRow(int floor) {
    return table("data_lunjian_lunjian").find(floor);
}

// After a lost reply, the scene is opened again with the state of the server.
void reopenTower() {
    navigator().openNewScreen(TowerScreen);
}

// The shop in which trial stones are exchanged for items.
class TowerShopScene : public BaseScene {
public:
    TowerShopScene() : BaseScene({.contentLayout = "tower/shop"}) {
        Node& container = ui["page"];
        container.makeChild<ShopPage>(container.size(), exchangeShopConfig(ExchangeShopKind::Tower));
    }

private:
    void goBack() override { navigator().goToScreen(TowerScreen); }
};

}  // namespace

// The full height is read before the first refresh shortens the content of the mountain. It is
// read through mountain_, which must therefore stay declared first.
TowerScene::TowerScene()
    : BaseScene({.contentLayout = "tower/tower"}),
      mountain_(ui.get<ScrollView>("mountain")),
      fullMountainHeight_(mountain_.content().size().height) {
    onTap("resetBtn", [this] { confirmRestart(); });
    onTap("helpBtn",
          [this] { findOrOpen<HelpPopup>({.text = tr("@HuashanText"), .title = tr("@ActivityHelpTitle")}); });
    onTap("shop_btn", [] { navigator().goToScreen(TowerShopScreen); });
    onTap("rewardShowBtn", [this] {
        List<PrizesPopup::PrizeGroup> groups;
        for (const Json& row : table("data_lunjian_lunjian").rows())
            groups.push_back({row["title"].toString(), floorChestRewards(row)});
        findOrOpen<PrizesPopup>({.groups = groups, .title = tr("@TalkSwordReward")});
    });
    buildFloors();
    refresh();
}

void TowerScene::onEnterActiveScene() {
    BaseScene::onEnterActiveScene();
    playThemeMusic();
}

void TowerScene::goBack() {
    navigator().goToScreen(ChallengesScreen);
}

// The floors are alternately on the left and on the right.
void TowerScene::buildFloors() {
    Node& mountain = mountain_.content();
    for (int floor = 0; floor <= Tower::floorCount; ++floor) {
        Ui& floorUi = floorViews_[std::size_t(floor)];
        const bool isLeft = floor % 2 == 1;
        Node& node =
            mountain.addChild(loadLayout(isLeft ? "tower/floor_left" : "tower/floor_right", floorUi),
                              {.offset = Point{mountain.size().width / 2, footHeight + floorHeight * float(floor)},
                               .anchor = Point{0.5f, 0}});
        // Floor 0 is the foot of the mountain, which has no guardian.
        if (floor == 0) {
            floorUi.setVisible("chestPart", false);
            node.setTouchable(false);
            continue;
        }
        onTap(floorUi["figure"], [this, floor] { openFloorIfReachable(floor); });
        onTap(floorUi["chest"], [this, floor] { claimChest(floor); });
    }
}

void TowerScene::refresh() {
    for (int floor = 0; floor <= Tower::floorCount; ++floor) refreshFloorWithoutPlayer(floor);
    const bool isFree = tower().remainingFreeRestarts > 0;
    ui.setText("timesLabel", tr(isFree ? "@FreeBeginnings" : "@PaidBeginnings",
                                isFree ? tower().remainingFreeRestarts : tower().remainingPaidRestarts));
    ui.setText("floorLabel", tr("@CurrentLevel", tower().highestWonFloorThisClimb));
    // The climb is shown if a floor was won, its chest is waiting and the settings hold another
    // floor. With floor 4 won and 3 stored, the figure climbs from 3 to 4. A missing setting reads
    // as -1, which equals no won floor.
    const bool hasNewClimb = tower().highestWonFloorThisClimb > 0 &&
                             !tower().floorsWithClaimedChest.contains(tower().highestWonFloorThisClimb) &&
                             settings()[shownClimbKey()].toInt(-1) != tower().highestWonFloorThisClimb;
    if (hasNewClimb) return playClimbToHighestWonFloor();
    showPlayerOnFloor(tower().highestWonFloorThisClimb);
    revealAndScrollToFloor(tower().highestWonFloorThisClimb, false);
    pointToChestOrGuardian();
}

// Draws one floor from tower(). It sets or hides again what showPlayerOnFloor changes, so it also
// takes the player's figure away.
void TowerScene::refreshFloorWithoutPlayer(int floor) {
    Ui& floorUi = floorViews_[std::size_t(floor)];
    if (floor == 0) return floorUi.setVisible("figure", false);
    const bool isWon = floor <= tower().highestWonFloorThisClimb,
               isClaimed = tower().floorsWithClaimedChest.contains(floor);
    // The list of guardians may be shorter than the tower. With 5 guardians, floor 5 uses entry 4
    // and floor 6 hides its figure.
    const bool hasGuardian = floor <= int(tower().guardians.size());
    floorUi.setVisible("figure", hasGuardian);
    if (hasGuardian) {
        const Guardian& guardian = tower().guardians[std::size_t(floor) - 1];
        floorUi.setIcon("figureIcon", guardian.shownHero, {.isGrey = isWon});
        floorUi.setText("nameLabel", guardian.name);
        floorUi.setText("powerLabel", abbreviateAboveFiveDigits(guardian.power));
        floorUi.setVisible("powerLabel", !isWon);
    }
    floorUi.setText("floorLabel", tr("@TalkSwordLevel", floor));
    floorUi.setVisible("wonSprite", isWon);
    // The last number is the state of the chest. A won floor with chest 2 that is still unclaimed
    // gives huashan_box_2_2.png.
    floorUi.setPicture("chest", fmt::format("huashan_box_{}_{}.png", floorRow(floor)["chest"].toInt(1),
                                            isClaimed ? 1
                                            : isWon   ? 2
                                                      : 3));
    floorUi.setVisible("readySprite", isWon && !isClaimed);
}

// The player's own figure stands on the highest floor that was won, or at the foot of the mountain.
void TowerScene::showPlayerOnFloor(int floor) {
    // This writes over the guardian's picture, name and power, so it must run after
    // refreshFloorWithoutPlayer for the same floor.
    Ui& floorUi = floorViews_[std::size_t(floor)];
    floorUi.setVisible("figure");
    floorUi.setIcon("figureIcon", Item::hero(player().characterCardId()), {.hasGlow = true});
    floorUi.setVisible("powerLabel", false);
    floorUi.setText("nameLabel", player().name());
    floorUi.setVisible("wonSprite", false);
}

// Shows once how the player climbs to the floor that was won last.
void TowerScene::playClimbToHighestWonFloor() {
    // refresh calls this only if the floor is above 0, so newFloor - 1 is at least the foot of the
    // mountain.
    const int newFloor = tower().highestWonFloorThisClimb;
    // Stored before the animation starts, so that a later refresh does not show the climb again,
    // even if it was cut short.
    settings().set(shownClimbKey(), newFloor);
    revealAndScrollToFloor(newFloor - 1, false);
    showPlayerOnFloor(newFloor - 1);
    // The block is a member because it must outlast this method. The last step below releases it;
    // until then, taps cannot open a floor or claim a chest.
    inputBlock_ = scenes().blockScreenInput();
    // Goes on after half a second, whether or not the effect has ended. The two calls below
    // therefore take about one second together.
    const auto playEffect = [this](int floor, const char* effect, Handler then) {
        Node& figure = floorViews_[std::size_t(floor)]["figure"];
        playEffectOnce(*this, figure, effect, {.parentAnchor = Point{0.5f, 0.5f}, .zOrder = 5});
        runAfter(0.5, std::move(then));
    };
    playEffect(newFloor - 1, "lunjian_qi", [=, this] {
        refreshFloorWithoutPlayer(newFloor - 1);
        revealAndScrollToFloor(newFloor, true);
        playEffect(newFloor, "lunjian_luo", [=, this] {
            showPlayerOnFloor(newFloor);
            inputBlock_ = {};
            pointToChestOrGuardian();
        });
    });
}

// The player sees the next floors. Those above are hidden until the player has climbed higher.
void TowerScene::revealAndScrollToFloor(int floor, bool isAnimated) {
    // At the top of the content, the floor stands 140 above the lower edge of the view. For floor
    // 3 and a view height of 1000, the content becomes 648 - 140 + 1000 = 1508 high. Floor 0 would
    // give 920, so the view height is used instead. std::clamp requires the full mountain to be at
    // least as high as the view.
    const float viewHeight = mountain_.size().height, floorPosition = footHeight + floorHeight * float(floor);
    const float heightBefore = mountain_.content().size().height,
                height = std::clamp(floorPosition - 140 + viewHeight, viewHeight, fullMountainHeight_);
    mountain_.setContentSize({mountain_.content().size().width, height});
    // The content grows at its upper end. Adding the growth to the offset keeps the same part in
    // view, so that the movement to the top starts where the player was looking. From floor 3 to
    // 4, this is 196 if no height was clamped.
    if (isAnimated) mountain_.setOffset({0, mountain_.offset().y + height - heightBefore});
    mountain_.setOffset({}, isAnimated ? ScrollMotion::Animated : ScrollMotion::Instant);
}

// The arrow points at the chest that can be claimed, or else at the next guardian.
void TowerScene::pointToChestOrGuardian() {
    if (arrow_) arrow_->destroy();
    const int floor = tower().highestWonFloorThisClimb;
    const bool isChestWaiting = floor > 0 && !tower().floorsWithClaimedChest.contains(floor);
    // Above the top floor there is no guardian, and floor + 1 would lie outside floorViews_.
    if (!isChestWaiting && floor >= Tower::floorCount) return;
    Node& target =
        floorViews_[std::size_t(isChestWaiting ? floor : floor + 1)][isChestWaiting ? "chest" : "figureIcon"];
    Node& arrow = target.addChild(std::make_unique<Picture>("huashan_arrow.png"),
                                  {.parentAnchor = Point{0.5f, 1}, .anchor = Point{0.5f, 0}, .zOrder = 9});
    arrow_ = arrow;
    runAction(arrow, repeatForever(sequence(moveBy(0.6, {0, 14}), moveBy(0.6, {0, -14}))));
}

// With floor 4 as the highest won floor, floors 1 to 5 pass the first check. Floor 5 then also
// needs the chest of floor 4 to be claimed.
void TowerScene::openFloorIfReachable(int floor) {
    if (floor > tower().highestWonFloorThisClimb + 1) return showToast(errorText(floorLockedError));
    if (floor > 1 && !tower().floorsWithClaimedChest.contains(floor - 1)) return showToast(tr("@HintRewardGet"));
    open<TowerFloorPopup>(floor);
}

// Only the chest of the highest won floor can be claimed. The next floor does not open before
// that, so no chest should be left behind.
void TowerScene::claimChest(int chestFloor) {
    if (tower().floorsWithClaimedChest.contains(chestFloor)) return showToast(tr("@HintChestGot"));
    if (chestFloor != tower().highestWonFloorThisClimb) return showToast(tr("@StageNotBegin"));
    // This changes only the models and does not capture the scene. The handler below redraws the
    // scene and needs the chest to be marked already.
    const auto updateModels = [chestFloor](const Json& reply) {
        tower().markChestClaimed(chestFloor);
        applyGains(itemStacksFrom(reply["itemAry"]));
    };
    const auto then = [=, this](const Json& reply) {
        refreshFloorWithoutPlayer(chestFloor);
        // The player stands on this floor, and the line above has just put the guardian back in
        // that place.
        showPlayerOnFloor(chestFloor);
        pointToChestOrGuardian();
        showRewards(itemStacksFrom(reply["itemAry"]));
    };
    send(request::claimTowerFloorReward, {{"floor", chestFloor}},
         {.updateModels = updateModels, .then = then, .onLostReply = reopenTower});
}

void TowerScene::confirmRestart() {
    if (!tower().hasStartedClimb) return showToast(tr("@HintResetNoNeed"));
    const bool isFree = tower().remainingFreeRestarts > 0;
    if (isFree)
        return void(
            open<QuestionPopup>({.text = tr("@BeginAnew"), .onConfirmed = [this] { sendRestart(RestartKind::Free); }}));
    open<QuestionPopup>({.text = tr("@SwordfightReset", tower().restartPriceGold) + "\n" +
                                 tr("@SwordfightTime", tower().remainingPaidRestarts),
                         .onConfirmed = [this] {
                             // With no paid restarts left, the question still appears and shows
                             // that number. This check then prevents the request.
                             if (tower().remainingPaidRestarts <= 0) return showToast(tr("@HintResetTimeLack"));
                             sendRestart(RestartKind::ForGold);
                         }});
}

void TowerScene::sendRestart(RestartKind kind) {
    List<Json::Entry> values;
    if (kind == RestartKind::ForGold) values.push_back({"gold", tower().restartPriceGold});
    const auto updateModels = [](const Json& reply) {
        tower().load(reply);
        settings().set(Tower::squadSettingsKey(), "");
        // Otherwise a new win on the floor that was shown last would count as already shown, and
        // its climb would be left out.
        settings().set(shownClimbKey(), -1);
        settings().save();
    };
    send(request::resetTower, std::move(values),
         {.updateModels = updateModels, .then = [this](const Json&) { refresh(); }, .onLostReply = reopenTower});
}

// The constructor of TowerScene reads tower(), so the reply must be loaded before build runs. For
// this reason, build ignores the replies.
void registerTower(Navigator& navigator) {
    const auto fetch = [](const Json&) {
        const auto updateModels = [](const Json& reply) { tower().load(reply); };
        return List<Request>{{request::towerState, {}, {.updateModels = updateModels}}};
    };
    const auto build = [](const Json&, const List<Json>&) { return std::make_unique<TowerScene>(); };
    navigator.add(TowerScreen, {.sufficientFeatures = {Feature::Tower}, .requests = fetch, .build = build});
    navigator.add(TowerShopScreen,
                  {.sufficientFeatures = {Feature::Tower},
                   .build = [](const Json&, const List<Json>&) { return std::make_unique<TowerShopScene>(); }});
}
