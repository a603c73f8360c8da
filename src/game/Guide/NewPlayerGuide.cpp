/*
 * Checks ten times a second which row of the tutorial table is due and keeps an overlay on that
 * row's button. A check first takes over changes from outside the guide, then finds the row, tests
 * whether a touch would reach its button, and keeps, replaces or removes the overlay. A press
 * leads to finishStep, whose actions change the progress number or force a row, and so decide what
 * the next check finds. Nothing runs before resumeAt, which starts the timer.
 */
#include "game/Guide/NewPlayerGuide.h"

#include <algorithm>

#include "data/NoticeNames.h"
#include "data/OptionalColumnsRegistrar.h"
#include "data/Player.h"
#include "engine/SceneManager.h"
#include "engine/Scroller.h"
#include "game/Core/Navigator.h"
#include "game/Guide/GuideOverlay.h"
#include "net/requests/Account.h"
#include "ui/Popup.h"

namespace {

const OptionalColumnsRegistrar optionalColumns{"data_tutorial_tutorial", {"intro", "sizeX", "sizeY"}};

constexpr double checkIntervalSeconds = 0.1, brightenSeconds = 0.12;
// The first number is compared with a row's id, not with progress. The second lies above
// finishedProgress, so the guide counts as over once it is reached.
constexpr int lastStepInReview = 70, reviewFinishedProgress = 999999999;
// What happens after a step. The table has other values that have no effect.
enum StepAction { AdvanceProgress, GoToStep };

// `trigger` is the pair [level, progress number]. Only the second part is matched here, so dueStep
// and finishStep compare the level themselves.
Json stepForProgress(int progressNumber) {
    return table("data_tutorial_tutorial").firstWhere([&](const Json& row) {
        return row["trigger"][1].toInt() == progressNumber;
    });
}
Json stepById(const Json& id) {
    return table("data_tutorial_tutorial").find(id);
}

// Returns the progress number at which an interrupted lesson begins again.
int lessonRestartProgress(int progressNumber) {
    // The number itself is the fallback, so a step without `resetNum` begins again at itself.
    return stepForProgress(progressNumber)["resetNum"].toInt(progressNumber);
}

// Returns the later steps of the same lesson. A player who has left the lesson may take them in any order.
List<Json> restOfLesson(int progressNumber, int level) {
    List<Json> rest;
    for (const Json& step : table("data_tutorial_tutorial").rows()) {
        // Rows belong to one lesson if they restart at the same number. If the player is at 50
        // with restart 40, a row at 60 with restart 40 is taken, but one at 70 with restart 70 is
        // not.
        const int later = step["trigger"][1].toInt();
        if (later > progressNumber && step["trigger"][0].toInt() == level &&
            lessonRestartProgress(later) == lessonRestartProgress(progressNumber))
            rest.push_back(step);
    }
    return rest;
}

// Returns the progress number of the lesson that begins at this level, or 0.
int lessonForLevel(int level) {
    const auto begins = [level](const Json& row) { return row["actLv"].toInt() == level; };
    return table("data_tuto_lvl_tuto_lvl").firstWhere(begins)["trigger"].toInt();
}

// Returns null if the button is not on the screen, or if it is disabled and the step needs more than a touch.
Node* usableButtonOf(const Json& step) {
    // The cast gives null for an absent button and also for a node that is no Control. Both return
    // `button` itself: null in the first case, a usable node in the second.
    Node* button = guideTargets().findVisible(step["btn"].toString());
    const auto* control = dynamic_cast<Control*>(button);
    return !control || control->isEnabled() || step["isTouch"].toInt() == 1 ? button : nullptr;
}

// Scrolls all lists around the button.
void scrollIntoView(const Node& button) {
    for (Node* around = button.parent(); around; around = around->parent())
        if (auto* view = dynamic_cast<Scroller*>(around)) {
            // Both corners are measured anew for each list, from the inside out, because scrolling
            // an inner list moves the button within the outer ones. The motion must be instant,
            // since isReachable looks at the position in the same check.
            const Point from = view->content().toLocal(button.toScene({}));
            const Point to = view->content().toLocal(button.toScene({button.size().width, button.size().height}));
            view->scrollToShow({from.x, from.y, to.x - from.x, to.y - from.y}, ScrollMotion::Instant);
        }
}

bool isInView(const Node& button) {
    for (const Node* around = button.parent(); around; around = around->parent()) {
        const Point middle = around->toLocal(button.sceneCenter());
        // The node without a parent stands for the edge of the screen, so it limits the view even
        // if it does not clip. Only the button's middle has to be inside.
        const bool cuts = around->clipsChildren() || !around->parent();
        if (cuts && !Rect{0, 0, around->size().width, around->size().height}.contains(middle)) return false;
    }
    return true;
}

// Returns whether a touch at the centre of the button would reach it. The guide's own nodes do not count.
bool isReachable(const Node& button) {
    if (!scenes().topScene() || !button.isSelfOrDescendantOf(*scenes().topScene()) || !isInView(button)) return false;
    // The first node that is not the guide's decides. Without this exception an overlay still
    // waiting to show its step, which takes touches everywhere, would make its own button
    // unreachable at the next check.
    for (const WeakRef<Node>& taker : scenes().touchableNodesAt(button.sceneCenter())) {
        const bool belongsToGuide = taker->observesTouches() || dynamic_cast<const GuideOverlay*>(taker.get());
        if (!belongsToGuide) return taker->isSelfOrDescendantOf(button) || button.isSelfOrDescendantOf(*taker);
    }
    return true;
}

}  // namespace

void NewPlayerGuide::resumeAt(int savedProgressNumber) {
    progressNumber_ = lessonRestartProgress(savedProgressNumber);
    lastSeenLevel_ = player().level();
    forcedNextStepId_ = 0;
    mayHaveLeftLesson_ = false;
    // Ends the timer and notice handler of an earlier call. This has to precede the save below,
    // whose request also belongs to `scope_`.
    scope_.cancelAll();
    if (progressNumber_ == firstBattleProgress && lastSeenLevel_ != 1) advanceAndSaveProgress(homeProgress);
    // The lesson of the present level overtakes a lower saved number: with 120 saved and a lesson
    // restarting at 200, the guide goes on at 200. The server learns of it with the next save.
    progressNumber_ = std::max(progressNumber_, lessonRestartProgress(lessonForLevel(lastSeenLevel_)));
    if (progressNumber_ >= finishedProgress) return;
    scope_.runEvery(checkIntervalSeconds, [this] { showDueStep(); }, {.usesRealTime = true});
    // The step may have failed, so the player may continue elsewhere.
    scope_.onNotice(NoticeKey::requestFailed, [this] { mayHaveLeftLesson_ = true; });
}

void NewPlayerGuide::showDueStep() {
    updateProgressFromGame();
    Json step = dueStep();
    Node* button = usableButtonOf(step);
    bool isLeading = !isTopSceneDeclined();
    // Lists are moved only before an overlay exists, and not in a declined scene. It happens
    // before isReachable, which rejects a button outside the view.
    if (button && isLeading && !overlay_) scrollIntoView(*button);
    if (button && !isReachable(*button)) button = nullptr;
    if (!button && mayHaveLeftLesson_)
        for (const Json& other : restOfLesson(progressNumber_, lastSeenLevel_))
            if (Node* otherButton = usableButtonOf(other); otherButton && isReachable(*otherButton)) {
                step = other;
                button = otherButton;
                isLeading = false;
            }
    if (overlay_ && button && overlay_->stillPointsAt(*button)) return;
    const WeakRef<GuideTransitionShade> shade = overlay_ ? overlay_->replaceWithShade() : nullptr;
    if (!button) {
        if (shade) shade->fadeAndDestroy(brightenSeconds);
        return;
    }
    const auto decline = [this] {
        // Only this scene is marked. Under another top scene the guide leads again.
        declinedScene_ = *scenes().topScene();
        mayHaveLeftLesson_ = true;
        if (const WeakRef<GuideTransitionShade> oldShade = overlay_->replaceWithShade())
            oldShade->fadeAndDestroy(brightenSeconds);
    };
    auto newOverlay =
        std::make_unique<GuideOverlay>(step, *button, scope_.onlyWhileAlive([this, step] { finishStep(step); }),
                                       isLeading ? scope_.onlyWhileAlive(decline) : Scope::Handler());
    overlay_ = *newOverlay;
    scenes().topScene()->addChild(std::move(newOverlay), {.zOrder = zLevel::guide});
}

// The first test keeps an emptied reference from being equal to an absent top scene.
bool NewPlayerGuide::isTopSceneDeclined() const {
    return declinedScene_ && declinedScene_.get() == scenes().topScene();
}

void NewPlayerGuide::updateProgressFromGame() {
    // The first battle counts as over once the player has left its screen.
    if (isFirstBattlePending() && navigator().currentScreenId() != ScreenId::OpeningBattleScreen)
        advanceAndSaveProgress(afterFirstBattleProgress);
    if (const int level = player().level(); level != lastSeenLevel_) {
        lastSeenLevel_ = level;
        progressNumber_ = std::max(progressNumber_, lessonForLevel(level));
    }
    // Here the number may go down, for example from 60 to a restart at 40. Clearing the flag first
    // makes this happen once per interruption, not at every check on the home screen.
    if (mayHaveLeftLesson_ && !isTopSceneDeclined() && navigator().currentScreenId() == ScreenId::HomeScreen) {
        mayHaveLeftLesson_ = false;
        progressNumber_ = lessonRestartProgress(progressNumber_);
    }
}

// A forced step wins only while its button is visible; otherwise the progress number counts. A row
// for another level gives null, so the guide waits for that level.
Json NewPlayerGuide::dueStep() const {
    const Json following = stepById(forcedNextStepId_);
    if (guideTargets().findVisible(following["btn"].toString())) return following;
    const Json step = progressNumber_ < finishedProgress ? stepForProgress(progressNumber_) : Json();
    return step["trigger"][0].toInt() == lastSeenLevel_ ? step : Json();
}

void NewPlayerGuide::skipStepIfDue(std::string_view buttonName) {
    updateProgressFromGame();
    if (const Json step = dueStep(); step["btn"].toString() == buttonName) finishStep(step);
}

void NewPlayerGuide::finishStep(const Json& step) {
    const WeakRef<GuideTransitionShade> shade = overlay_ ? overlay_->replaceWithShade() : nullptr;
    // All touches are blocked until the next step has had time to appear.
    if (step["isMask"].toInt() == 1)
        scope_.runAfter(2 * checkIntervalSeconds, [inputBlock = scenes().blockScreenInput()] {},
                        {.usesRealTime = true});
    // Cleared before the actions run, because one of them may set it again.
    forcedNextStepId_ = 0;
    if (player().isInStoreReview() && step["id"].toInt() == lastStepInReview)
        return advanceAndSaveProgress(reviewFinishedProgress);
    // An action is [kind, value]: [0, 60] saves progress 60, and [1, 12] makes the row with id 12
    // next.
    for (const Json action : step["arr_funcs"]) {
        if (action[0].toInt() == AdvanceProgress) advanceAndSaveProgress(action[1].toInt());
        if (action[0].toInt() == GoToStep) forcedNextStepId_ = action[1].toInt();
    }
    // The number has already advanced, so this looks at the following row. If that needs another
    // level, no step is due and the screen brightens; otherwise the shade stays for the next
    // overlay.
    const bool isLast =
        forcedNextStepId_ == 0 && stepForProgress(progressNumber_)["trigger"][0].toInt() != lastSeenLevel_;
    if (shade && isLast) shade->fadeAndDestroy(brightenSeconds);
}

void NewPlayerGuide::advanceAndSaveProgress(int progressNumber) {
    progressNumber_ = std::max(progressNumber_, progressNumber);
    send(scope_, request::saveGuideStep, {{"guide", progressNumber_}}, {.isBackground = true});
}
