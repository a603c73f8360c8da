/*
 * Shows a path with the cost of its next step and sends steps and resets to the server.
 * `meridians_` is the state behind everything on the screen: a reply is loaded into it first, and
 * refresh() then redraws from it. A step runs from raiseNextPoint() through its conditions to the
 * request, and the effect follows once the reply has been shown. A reset runs from confirmReset()
 * through the gold offer to sendReset(). If the reply to either is lost, refetchState() replaces
 * the whole state.
 */
#include "game/Meridian/MeridiansScene.h"

#include "data/Player.h"
#include "data/Property.h"
#include "data/Texts.h"
#include "engine/Picture.h"
#include "game/Core/Navigator.h"
#include "game/Meridian/MeridianView.h"
#include "game/Owned/Growth.h"
#include "net/requests/Skill.h"
#include "ui/GoldOffer.h"
#include "ui/ItemInfo.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

namespace {

constexpr int tooFewStarsError = 2200005;
constexpr int resetPriceGold = 50;
constexpr int starPillId = 57;

// The points strengthen all heroes of the line-up.
void markStrengthOutdated(const Json&) {
    // Both a raised point and a reset change what the heroes gain, so both requests use this.
    player().markLineUpAndStatsOutdated();
}

}  // namespace

MeridiansScene::MeridiansScene(const Json& reply, int pathNumber)
    : BaseScene({.contentLayout = "meridian/meridians", .backgroundPicture = ""}), meridians_(reply) {
    const Rect area = contentArea();
    background_ = &makeChild<Picture>();
    background_->place({.offset = Point{area.x + area.width / 2, area.y + area.height / 2},
                        .anchor = Point{0.5f, 0.5f},
                        .zOrder = -1});
    view_ = &ui["bodyNode"].makeChild<MeridianView>(ui["bodyNode"].size());
    view_->place({.parentAnchor = Point{0.5f, 0.5f}, .zOrder = -1});
    // Tabs count from 0 and paths from 1. The background and the view must exist by now, because
    // showPath() uses both pointers.
    setUpTabs(
        {"jingmaiBtn_1", "jingmaiBtn_2", "jingmaiBtn_3"}, [this](int tab) { showPath(tab + 1); }, pathNumber - 1);
    onTap("upgradeBgn", [this] { raiseNextPoint(); });
    onTap("resetBtn", [this] { confirmReset(); });
    onTap("pillNode", [] { showItemInfo(Item::fromItemTable(starPillId)); });
    nameForGuide("tisheng_btn", "upgradeBgn");
    showPath(pathNumber);
}

void MeridiansScene::showPath(int newPathNumber) {
    const Rect area = contentArea();
    const auto backgroundOf = [=](int pathNumber) {
        return fmt::format("meridian/back_{}?w={}&h={}", pathNumber, area.width, area.height);
    };
    // The old background fades out in the same time as the old path in the view.
    // `shownPathNumber_` must still hold the old number here, so it is set only afterwards.
    // Showing the same path again needs no fade.
    if (newPathNumber != shownPathNumber_ && isInActiveScene()) {
        Picture& oldBackground = makeChild<Picture>(backgroundOf(shownPathNumber_));
        oldBackground.place({.offset = background_->position(), .anchor = Point{0.5f, 0.5f}, .zOrder = -1});
        runAction(oldBackground, sequence(fadeTo(MeridianView::pathFadeSeconds, 0), destroySelf()));
    }
    shownPathNumber_ = newPathNumber;
    background_->setPicture(backgroundOf(newPathNumber));
    refresh();
}

void MeridiansScene::refresh() {
    view_->showPath(meridians_, shownPathNumber_);
    // A negative balance is shown as 0, while the cost check below still uses the true value.
    ui.setText("starCountLabel", fmt::format("x{}", std::max(meridians_.starBalance(), 0ll)));
    ui.setText("totalItemLabel", fmt::format("{}", meridians_.starPillCount()));
    ui.setEnabled("resetBtn", meridians_.startedPathNumber() > 0);

    const bool isStartedPath = meridians_.startedPathNumber() == shownPathNumber_,
               isComplete = isStartedPath && meridians_.isStartedPathComplete();
    // Costs are shown for the started path, or for any path while none is started. If path 1 is
    // started and path 2 is shown, the label naming path 1 takes their place.
    ui.setVisible("infoNode", !isComplete && (isStartedPath || meridians_.startedPathNumber() == 0));
    ui.setVisible("upgradeBgn", !isComplete);
    // The grey button still works, so that a touch shows the reason.
    ui["upgradeBgn"].setGreyscale(!isStartedPath && meridians_.startedPathNumber() != 0);
    ui.setVisible("doneLabel", !ui["infoNode"].isVisible());
    // While no path is started, the name falls back to that of path 1, but the label is hidden
    // then.
    ui.setText("doneLabel",
               isComplete ? tr("@JingMaiMax") : tr("@MeridianBegun", meridianName(meridians_.startedPathNumber())));
    // On a complete path the next point is 0, which has no definition, so the cost lookup must not
    // be reached.
    if (isComplete) return showToast(tr("@JingMaiMax"));

    // The level is the one that the next step reaches: a closed point has level 0, so its gain and
    // costs are those of level 1.
    const int next = meridians_.nextPointNumberIfAny(shownPathNumber_),
              level = meridians_.pointLevel(shownPathNumber_, next) + 1;
    const MeridianPointDefinition point(shownPathNumber_, next);
    ui.setText("effectValueLabel", fmt::format("{} {}", point.effectText,
                                               signedPropertyValueText(point.propertyId, point.valueGainAtLevel(level),
                                                                       {.fixedPercentDecimals = 1})));
    // The cost turns to the bad colour only if the balance is below it; an equal balance is
    // enough.
    const auto showCost = [this](const char* label, long long cost, long long balance) {
        ui.setText(label, fmt::format("{}", cost), paletteColor(balance < cost ? "bad" : "good"));
    };
    showCost("needStarLabel", point.starCostOfLevel(level), meridians_.starBalance());
    showCost("needSilverLabel", point.silverCostOfLevel(level), player().silver());
}

// Blocks both buttons while one of them waits for its reply, because it changes the state that the other would use.
InputBlock MeridiansScene::blockButtons() {
    // Callers keep the returned block in the callback for their reply, which ties its life to that
    // of the callback.
    return blockInput({&ui.get<Button>("upgradeBgn"), &ui.get<Button>("resetBtn")});
}

void MeridiansScene::raiseNextPoint() {
    // These values are fixed before sending, since the tabs are not blocked and the player can
    // show another path while the request runs.
    const int path = shownPathNumber_, startedPath = meridians_.startedPathNumber(),
              pointNumber = meridians_.nextPointNumberIfAny(path);
    const int level = meridians_.pointLevel(path, pointNumber) + 1;
    const MeridianPointDefinition point(path, pointNumber);
    // A step needs the started path, or none started yet, and enough stars and silver for the
    // level it reaches.
    const List<Condition> conditions{
        {startedPath == 0 || startedPath == path, tr("@PageSwitch", meridianName(startedPath))},
        {meridians_.starBalance() >= point.starCostOfLevel(level), errorText(tooFewStarsError)},
        Price{Currency::Silver, point.silverCostOfLevel(level)}};
    const auto then = [=, this, inputBlock = blockButtons()](const Json& reply) {
        meridians_.loadRaisedPoint(path, reply);
        refresh();
        // The effect plays only if its path is still shown; otherwise it would run at a point of
        // another path. It comes after refresh(), which has already lit the point and its channel.
        if (path == shownPathNumber_) view_->playPointRaised(pointNumber);
    };
    List<Json::Entry> values;
    // The path is sent only with the step that starts it. Later steps omit it, as the first
    // condition allows no other path.
    if (startedPath == 0) values.push_back({"t", path});
    confirmLargeCostAndSend(
        *this, conditions, request::openMeridianPoint, std::move(values),
        {.updateModels = markStrengthOutdated, .then = then, .onLostReply = [this] { refetchState(); }});
}

void MeridiansScene::confirmReset() {
    // As a lambda, the check reads the state at the moment it is called and not when the offer is
    // made.
    const auto requirement = [this] {
        return checkConditions(
            {{meridians_.startedPathNumber() > 0, tr("@NoResetableJingMai")}, Price{.basePrice = resetPriceGold}});
    };
    offerPurchase(*this, {.questionWithoutPrice = tr("@ResetJingMai"),
                          .goldPrice = resetPriceGold,
                          .requirement = requirement,
                          .onAccepted = [this] { sendReset(); }});
}

void MeridiansScene::sendReset() {
    // The reset also blocks the raise button, so that no step is sent from a state that is about
    // to be cleared.
    const auto then = [this, inputBlock = blockButtons()](const Json& reply) {
        meridians_.loadReset(reply);
        refresh();
    };
    const auto onFailure = [](const RequestError& refusal) { showRequestError(refusal); };
    // `callerShowsErrors` goes with `onFailure`, which shows the error itself.
    send(request::resetMeridians, {},
         {.updateModels = markStrengthOutdated,
          .then = then,
          .onFailure = onFailure,
          .onLostReply = [this] { refetchState(); },
          .callerShowsErrors = true});
}

// After a lost reply, the state is fetched before the player can pay for anything else.
void MeridiansScene::refetchState() {
    // The reply answers the same request as the one that opened the scene, so it can build a new
    // Meridians. Both buttons stay blocked until a fetch succeeds.
    fetchUntilSuccessful(*this, request::meridianState, {}, [this, inputBlock = blockButtons()](const Json& reply) {
        meridians_ = Meridians(reply);
        refresh();
    });
}

void registerMeridians(Navigator& navigator) {
    const auto fetch = [](const Json&) { return List<Request>{{request::meridianState}}; };
    const auto build = [](const Json& path, const List<Json>& replies) {
        // A missing path number opens path 1, and a number such as 7 is limited to path 3.
        return std::make_unique<MeridiansScene>(replies[0], std::clamp(path.toInt(1), 1, Meridians::pathCount));
    };
    navigator.add(ScreenId::MeridiansScreen,
                  {.sufficientFeatures = {Feature::Meridians}, .requests = fetch, .build = build});
}
