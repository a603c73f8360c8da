#include "game/Guide/Guide.h"

#include <algorithm>

#include "data/Player.h"
#include "data/SomeRows.h"
#include "engine/Scroller.h"
#include "engine/Stage.h"
#include "game/Core/Navigator.h"
#include "game/Guide/GuideLayer.h"
#include "net/Refused.h"
#include "net/requests/Account.h"
#include "ui/Popup.h"

namespace {

const SomeRows someLessons{"data_tutorial_tutorial", {"intro", "sizeX", "sizeY"}};

constexpr double glance = 0.1, brightenSeconds = 0.12;
constexpr int lastStepInReview = 70, finished = 999999999;
enum After { Advance, Follow };  // what a step does once it is done; the tables know others, without effect

Value stepOf(int plot) {
    return table("data_tutorial_tutorial").first([&](const Value& row) { return row["trigger"][1].toInt() == plot; });
}
Value stepWith(const Value& id) {
    return table("data_tutorial_tutorial").find(id);
}

// Where somebody goes on who has left a lesson in the middle.
int wayBack(int plot) {
    return stepOf(plot)["resetNum"].toInt(plot);
}

// Whoever goes his own way may come to any of it, and need not be taught what he does there.
List<Value> restOfLesson(int plot, int level) {
    List<Value> rest;
    for (const Value& step : table("data_tutorial_tutorial").rows()) {
        const int later = step["trigger"][1].toInt();
        if (later > plot && step["trigger"][0].toInt() == level && wayBack(later) == wayBack(plot))
            rest.push_back(step);
    }
    return rest;
}

// That of a new level; 0: none.
int lessonOf(int level) {
    const auto begins = [level](const Value& row) { return row["actLv"].toInt() == level; };
    return table("data_tuto_lvl_tuto_lvl").first(begins)["trigger"].toInt();
}

// If there is one, and it works.
Node* buttonOf(const Value& step) {
    Node* button = guided().find(step["btn"].toString());
    const auto* control = dynamic_cast<Control*>(button);
    return !control || control->enabled() || step["isTouch"].toInt() == 1 ? button : nullptr;
}

// Whatever scrolls around it moves until it is there to be pressed.
void bringIntoView(const Node& button) {
    for (Node* around = button.parent(); around; around = around->parent())
        if (auto* view = dynamic_cast<Scroller*>(around)) {
            const Point from = view->content().local(button.onScreen({}));
            const Point to = view->content().local(button.onScreen({button.size().width, button.size().height}));
            view->show({from.x, from.y, to.x - from.x, to.y - from.y}, false);
        }
}

bool isInView(const Node& button) {
    for (const Node* around = button.parent(); around; around = around->parent()) {
        const Point middle = around->local(button.middle());
        const bool cuts = around->clips() || !around->parent();
        if (cuts && !Rect{0, 0, around->size().width, around->size().height}.contains(middle)) return false;
    }
    return true;
}

// A finger on its middle would reach it, or would if the guide itself did not lie there.
bool isFree(const Node& button) {
    if (!stage().scene() || !button.isWithin(*stage().scene()) || !isInView(button)) return false;
    for (const Ref<Node>& taker : stage().under(button.middle())) {
        const bool guiding = taker->looksOn() || dynamic_cast<const GuideLayer*>(taker.get());
        if (!guiding) return taker->isWithin(button) || button.isWithin(*taker);
    }
    return true;
}

}  // namespace

void Guide::begin(int stored) {
    plot_ = wayBack(stored);
    level_ = player().level();
    following_ = 0;
    strayed_ = false;
    looking_.end();
    if (plot_ == firstBattle && level_ != 1) advance(atHome);
    plot_ = std::max(plot_, wayBack(lessonOf(level_)));
    if (plot_ >= over) return;
    looking_.every(glance, [this] { look(); }, {.real = true});
    looking_.on(requestFailed, [this] { strayed_ = true; });  // what he was led to do may have come to nothing
}

void Guide::look() {
    Value step = due();
    Node* button = buttonOf(step);
    bool leads = !isAlone();
    if (button && leads && !layer_) bringIntoView(*button);
    if (button && !isFree(*button)) button = nullptr;
    if (!button && strayed_)
        for (const Value& other : restOfLesson(plot_, level_))
            if (Node* there = buttonOf(other); there && isFree(*there)) step = other, button = there, leads = false;
    if (layer_ && button && layer_->pointsAt(*button)) return;
    const Ref<GuideShade> shade = layer_ ? layer_->leave() : nullptr;
    if (!button) {
        if (shade) shade->fade(brightenSeconds);
        return;
    }
    const auto refuse = [this] {
        refused_ = *stage().scene();
        strayed_ = true;
        if (const Ref<GuideShade> left = layer_->leave()) left->fade(brightenSeconds);
    };
    auto layer = std::make_unique<GuideLayer>(step, *button, looking_.guard([this, step] { finish(step); }),
                                              leads ? looking_.guard(refuse) : Scope::Handler());
    layer_ = *layer;
    stage().scene()->add(std::move(layer), {.z = above::guide});
}

bool Guide::isAlone() const {
    return refused_ && refused_.get() == stage().scene();
}

Value Guide::due() {
    // However the first battle went, it is over once the player is elsewhere.
    if (inFirstBattle() && navigator().currentState() != GAME_STATE::STATE_BATTLE_FISRT) advance(afterFirstBattle);
    if (const int level = player().level(); level != level_) {
        level_ = level;
        plot_ = std::max(plot_, lessonOf(level));
    }
    if (strayed_ && !isAlone() && navigator().currentState() == GAME_STATE::STATE_MAIN_MENU) {
        strayed_ = false;
        plot_ = wayBack(plot_);
    }
    const Value following = stepWith(following_);
    if (guided().find(following["btn"].toString())) return following;
    const Value step = plot_ < over ? stepOf(plot_) : Value();
    return step["trigger"][0].toInt() == level_ ? step : Value();
}

void Guide::pass(std::string_view button) {
    if (const Value step = due(); step["btn"].toString() == button) finish(step);
}

void Guide::finish(const Value& step) {
    const Ref<GuideShade> shade = layer_ ? layer_->leave() : nullptr;
    // Nothing else may be touched before the next step has had time to come.
    if (step["isMask"].toInt() == 1) looking_.after(2 * glance, [cover = stage().cover()] {}, {.real = true});
    following_ = 0;
    if (player().inReview() && step["id"].toInt() == lastStepInReview) return advance(finished);
    for (const Value what : step["arr_funcs"]) {
        if (what[0].toInt() == Advance) advance(what[1].toInt());
        if (what[0].toInt() == Follow) following_ = what[1].toInt();
    }
    const bool isLast = following_ == 0 && stepOf(plot_)["trigger"][0].toInt() != level_;
    if (shade && isLast) shade->fade(brightenSeconds);
}

void Guide::advance(int plot) {
    plot_ = std::max(plot_, plot);
    send(looking_, request::saveGuideStep, {{"guide", plot_}}, {.quiet = true});
}
