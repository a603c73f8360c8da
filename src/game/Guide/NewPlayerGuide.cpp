#include "game/Guide/NewPlayerGuide.h"

#include <algorithm>

#include "data/OptionalColumns.h"
#include "data/Player.h"
#include "engine/SceneManager.h"
#include "engine/Scroller.h"
#include "game/Core/Navigator.h"
#include "game/Guide/GuideOverlay.h"
#include "net/RequestNotices.h"
#include "net/requests/Account.h"
#include "ui/Popup.h"

namespace {

const OptionalColumns someLessons{"data_tutorial_tutorial", {"intro", "sizeX", "sizeY"}};

constexpr double glance = 0.1, brightenSeconds = 0.12;
constexpr int lastStepInReview = 70, finished = 999999999;
// What happens after a step. The table has other values that have no effect.
enum After { Advance, Follow };

Json stepOf(int plot) {
    return table("data_tutorial_tutorial").firstWhere([&](const Json& row) {
        return row["trigger"][1].toInt() == plot;
    });
}
Json stepWith(const Json& id) {
    return table("data_tutorial_tutorial").find(id);
}

// Returns the plot number at which an interrupted lesson begins again.
int wayBack(int plot) {
    return stepOf(plot)["resetNum"].toInt(plot);
}

// Returns the later steps of the same lesson. A player who has left the lesson may take them in any order.
List<Json> restOfLesson(int plot, int level) {
    List<Json> rest;
    for (const Json& step : table("data_tutorial_tutorial").rows()) {
        const int later = step["trigger"][1].toInt();
        if (later > plot && step["trigger"][0].toInt() == level && wayBack(later) == wayBack(plot))
            rest.push_back(step);
    }
    return rest;
}

// Returns the plot number of the lesson that begins at this level, or 0.
int lessonOf(int level) {
    const auto begins = [level](const Json& row) { return row["actLv"].toInt() == level; };
    return table("data_tuto_lvl_tuto_lvl").firstWhere(begins)["trigger"].toInt();
}

// Returns null if the button is not on the screen, or if it is disabled and the step needs more than a touch.
Node* buttonOf(const Json& step) {
    Node* button = guideTargets().find(step["btn"].toString());
    const auto* control = dynamic_cast<Control*>(button);
    return !control || control->isEnabled() || step["isTouch"].toInt() == 1 ? button : nullptr;
}

// Scrolls all lists around the button.
void bringIntoView(const Node& button) {
    for (Node* around = button.parent(); around; around = around->parent())
        if (auto* view = dynamic_cast<Scroller*>(around)) {
            const Point from = view->content().toLocal(button.toScreen({}));
            const Point to = view->content().toLocal(button.toScreen({button.size().width, button.size().height}));
            view->scrollToShow({from.x, from.y, to.x - from.x, to.y - from.y}, false);
        }
}

bool isInView(const Node& button) {
    for (const Node* around = button.parent(); around; around = around->parent()) {
        const Point middle = around->toLocal(button.screenCenter());
        const bool cuts = around->clipsChildren() || !around->parent();
        if (cuts && !Rect{0, 0, around->size().width, around->size().height}.contains(middle)) return false;
    }
    return true;
}

// Returns whether a touch at the centre of the button would reach it. The guide's own nodes do not count.
bool isFree(const Node& button) {
    if (!scenes().currentScene() || !button.isWithin(*scenes().currentScene()) || !isInView(button)) return false;
    for (const WeakRef<Node>& taker : scenes().touchableNodesAt(button.screenCenter())) {
        const bool guiding = taker->observesTouches() || dynamic_cast<const GuideOverlay*>(taker.get());
        if (!guiding) return taker->isWithin(button) || button.isWithin(*taker);
    }
    return true;
}

}  // namespace

void NewPlayerGuide::resumeAt(int savedPlot) {
    plotNumber_ = wayBack(savedPlot);
    lastLevel_ = player().level();
    nextStepId_ = 0;
    hasLeftLesson_ = false;
    checking_.cancelAll();
    if (plotNumber_ == firstBattlePlot && lastLevel_ != 1) advanceTo(homePlot);
    plotNumber_ = std::max(plotNumber_, wayBack(lessonOf(lastLevel_)));
    if (plotNumber_ >= finishedPlot) return;
    checking_.runEvery(glance, [this] { showDueStep(); }, {.usesRealTime = true});
    checking_.onNotice(requestFailedNotice,
                       // The step may have failed, so the player may continue elsewhere.
                       [this] { hasLeftLesson_ = true; });
}

void NewPlayerGuide::showDueStep() {
    Json step = dueStep();
    Node* button = buttonOf(step);
    bool leads = !isScreenFree();
    if (button && leads && !overlay_) bringIntoView(*button);
    if (button && !isFree(*button)) button = nullptr;
    if (!button && hasLeftLesson_)
        for (const Json& other : restOfLesson(plotNumber_, lastLevel_))
            if (Node* there = buttonOf(other); there && isFree(*there)) step = other, button = there, leads = false;
    if (overlay_ && button && overlay_->pointsAt(*button)) return;
    const WeakRef<GuideShade> shade = overlay_ ? overlay_->leave() : nullptr;
    if (!button) {
        if (shade) shade->fade(brightenSeconds);
        return;
    }
    const auto refuse = [this] {
        declinedScene_ = *scenes().currentScene();
        hasLeftLesson_ = true;
        if (const WeakRef<GuideShade> left = overlay_->leave()) left->fade(brightenSeconds);
    };
    auto layer =
        std::make_unique<GuideOverlay>(step, *button, checking_.onlyWhileAlive([this, step] { finishStep(step); }),
                                       leads ? checking_.onlyWhileAlive(refuse) : Scope::Handler());
    overlay_ = *layer;
    scenes().currentScene()->addChild(std::move(layer), {.zOrder = zLevel::guide});
}

bool NewPlayerGuide::isScreenFree() const {
    return declinedScene_ && declinedScene_.get() == scenes().currentScene();
}

Json NewPlayerGuide::dueStep() {
    // The first battle counts as over once the player has left its screen.
    if (isInFirstBattle() && navigator().currentScreenId() != ScreenId::OpeningBattleScreen)
        advanceTo(afterFirstBattlePlot);
    if (const int level = player().level(); level != lastLevel_) {
        lastLevel_ = level;
        plotNumber_ = std::max(plotNumber_, lessonOf(level));
    }
    if (hasLeftLesson_ && !isScreenFree() && navigator().currentScreenId() == ScreenId::HomeScreen) {
        hasLeftLesson_ = false;
        plotNumber_ = wayBack(plotNumber_);
    }
    const Json following = stepWith(nextStepId_);
    if (guideTargets().find(following["btn"].toString())) return following;
    const Json step = plotNumber_ < finishedPlot ? stepOf(plotNumber_) : Json();
    return step["trigger"][0].toInt() == lastLevel_ ? step : Json();
}

void NewPlayerGuide::completeStepFor(std::string_view buttonName) {
    if (const Json step = dueStep(); step["btn"].toString() == buttonName) finishStep(step);
}

void NewPlayerGuide::finishStep(const Json& step) {
    const WeakRef<GuideShade> shade = overlay_ ? overlay_->leave() : nullptr;
    // All touches are blocked until the next step has had time to appear.
    if (step["isMask"].toInt() == 1)
        checking_.runAfter(2 * glance, [cover = scenes().blockScreenInput()] {}, {.usesRealTime = true});
    nextStepId_ = 0;
    if (player().isInStoreReview() && step["id"].toInt() == lastStepInReview) return advanceTo(finished);
    for (const Json what : step["arr_funcs"]) {
        if (what[0].toInt() == Advance) advanceTo(what[1].toInt());
        if (what[0].toInt() == Follow) nextStepId_ = what[1].toInt();
    }
    const bool isLast = nextStepId_ == 0 && stepOf(plotNumber_)["trigger"][0].toInt() != lastLevel_;
    if (shade && isLast) shade->fade(brightenSeconds);
}

void NewPlayerGuide::advanceTo(int plotNumber) {
    plotNumber_ = std::max(plotNumber_, plotNumber);
    send(checking_, request::saveGuideStep, {{"guide", plotNumber_}}, {.isBackground = true});
}
