#include "game/Guide/GuideOverlay.h"

#include <algorithm>
#include <cmath>

#include "data/NoticeNames.h"
#include "data/Texts.h"
#include "engine/AudioPlayer.h"
#include "engine/Effect.h"
#include "engine/Layout.h"
#include "engine/Picture.h"
#include "engine/SceneManager.h"
#include "engine/Scroller.h"
#include "engine/Text.h"
#include "engine/Utf8.h"
#include "ui/Badges.h"
#include "ui/ChangeView.h"
#include "ui/FreeSpace.h"
#include "ui/ItemCard.h"
#include "ui/Overlay.h"
#include "ui/Popup.h"
#include "ui/Ui.h"

namespace {

// The bright area extends this far beyond the button.
constexpr float highlightMargin = 4;
// The glow extends beyond the bright area, so that its round corners cover the square ones.
constexpr float glowWidth = 9;
// After so many touches beside the button, the guide counts as declined.
constexpr int maxStrayTouches = 5;
// The length of the finger's effect.
constexpr float fingerLength = 130;
// In lower windows the speech bubble is scaled down.
constexpr float fullSizeHeight = 1050;
// The side from which the finger points at the button.
enum { Above = 1, Below, Left, Right };
constexpr std::size_t maxCenteredLength = 12;

// Breaks the text between clauses wherever a clause fits into a line of `lineLength` characters.
std::string brokenAtClauses(const std::string& text, std::size_t lineLength) {
    if (lineLength == 0) return text;
    std::string result, clause;
    std::size_t usedLength = 0;
    for (const char32_t c : utf8::toCodePoints(text)) {
        utf8::appendCodePoint(clause, c);
        if (std::u32string_view(U"，。！？：").find(c) == std::u32string_view::npos) continue;
        const std::size_t length = utf8::characterCount(clause);
        if (usedLength > 0 && usedLength + length > lineLength && length <= lineLength) {
            result += '\n';
            usedLength = 0;
        }
        usedLength += length;
        if (usedLength > lineLength) usedLength %= lineLength;
        result += std::exchange(clause, {});
    }
    return result + clause;
}

// Observes presses of the button without taking them away from it. A press counts only if the button accepts it. With
// `acceptsDisabledButton` a touch of a disabled button counts, too.
class PressObserver : public Node {
public:
    PressObserver(Size size, const Node& button, bool acceptsDisabledButton, Scope::Handler onPressed)
        : Node(size), button_(button), acceptsDisabledButton_(acceptsDisabledButton), onPressed_(std::move(onPressed)) {
        setName("guidedBtn");
        setTouchable(true);
    }
    bool observesTouches() const override { return true; }
    bool touchBegan(const Touch& touch) override {
        const auto* control = dynamic_cast<const Control*>(button_.get());
        if (button_) toButton_ = button_->transformToScene().inverse();  // A pressed button may shrink.
        isPressed_ = isOnButton(touch) && (!control || control->isEnabledAndUnblocked() ||
                                           (acceptsDisabledButton_ && !control->isEnabled()));
        return true;
    }
    void touchEnded(const Touch& touch) override {
        if (isPressed_ && isOnButton(touch)) onPressed_();
    }

private:
    bool isOnButton(const Touch& touch) const {
        return button_ && button_->hitTest(toButton_({touch.position.x, touch.position.y}));
    }

    const WeakRef<const Node> button_;
    const bool acceptsDisabledButton_;
    const Scope::Handler onPressed_;
    AffineTransform toButton_;
    bool isPressed_ = false;
};

// Returns the area that stays bright, in scene coordinates. The step's record may set another size than the button's.
Rect highlightedAreaOf(const Node& button, const Json& step) {
    const AffineTransform there = button.transformToScene();
    const float scale = std::min(std::hypot(there.a, there.b), std::hypot(there.c, there.d));
    const Size size =
        Size{float(step["sizeX"].toDouble(button.size().width)), float(step["sizeY"].toDouble(button.size().height))} *
        scale;
    const ScenePoint middle = button.sceneCenter();
    return {middle.x - size.width / 2 - highlightMargin, middle.y - size.height / 2 - highlightMargin,
            size.width + 2 * highlightMargin, size.height + 2 * highlightMargin};
}

// Returns the popup that contains the button, or the scene if there is none.
const Node& containerOf(const Node& button) {
    const Node* node = &button;
    while (node->parent() && !dynamic_cast<const Popup*>(node)) node = node->parent();
    return *node;
}

// Adds the areas of item cards and changed values, which the guide should not hide. Values count more than the titles
// of effects, such as "success".
void addCardsAndChanges(const Node& node, List<Rect>& areas) {
    constexpr std::size_t valuesWeight = 3;
    if (!node.isVisible()) return;
    const bool isChange = dynamic_cast<const ChangeView*>(&node);
    if (isChange || dynamic_cast<const ItemCard*>(&node)) {
        // Cards may still be shrinking to their size.
        const ScenePoint center = node.sceneCenter();
        const Size size = node.size();
        areas.insert(areas.end(), isChange ? valuesWeight : 1,
                     {center.x - size.width / 2, center.y - size.height / 2, size.width, size.height});
    }
    for (const auto& child : node.children()) addCardsAndChanges(*child, areas);
}

constexpr double darkenSeconds = 0.2, brightenSeconds = 0.12;
// The shade fades if the next step has not appeared by then.
constexpr double maxPauseSeconds = 0.5;

}  // namespace

GuideTransitionShade::GuideTransitionShade(std::unique_ptr<ColorLayer> shade) {
    ColorLayer& dark = addChild(std::move(shade));
    // The hole belongs to a button of the old scene.
    onNotice("scene.changes", [&dark] {
        dark.setHoles({});
        dark.destroyChildren();
    });
    runAction(*this, wait(maxPauseSeconds), [this] { fadeAndDestroy(brightenSeconds); });
}

void GuideTransitionShade::fadeAndDestroy(double seconds) {
    cancelAll();
    runAction(*this, sequence(fadeTo(seconds, 0), destroySelf()));
}

GuideOverlay::GuideOverlay(const Json& step, Node& button, Handler onPressed, Handler onDeclined)
    : Widget(scenes().topScene()->size()),
      button_(button),
      buttonCenter_(button.sceneCenter()),
      highlightedArea_(highlightedAreaOf(button, step)),
      onDeclined_(std::move(onDeclined)) {
    setTouchable(bool(onDeclined_));
    runAfter(step["delay"].toDouble() / 1000,
             [this, step, onPressed = std::move(onPressed)] { showStep(step, onPressed); });
}

WeakRef<GuideTransitionShade> GuideOverlay::replaceWithShade() {
    WeakRef<GuideTransitionShade> shade;
    if (shadeLayer_ && isInActiveScene()) {
        std::unique_ptr<Node> dark = shadeLayer_->detach();
        shade = overlay().addChild(std::make_unique<GuideTransitionShade>(
                                       std::unique_ptr<ColorLayer>(static_cast<ColorLayer*>(dark.release()))),
                                   {.zOrder = -1});
    }
    destroy();
    return shade;
}

void GuideOverlay::onEnterActiveScene() {
    if (!isTouchable()) return;
    postNotice(NoticeKey::lockListScrolling);
    for (Node* around = button_ ? button_->parent() : nullptr; around; around = around->parent())
        if (auto* view = dynamic_cast<Scroller*>(around)) lockedScrollers_.emplace_back(*view)->setScrollLocked(true);
}

void GuideOverlay::onExitActiveScene() {
    if (!isTouchable()) return;
    for (const WeakRef<Scroller>& view : std::exchange(lockedScrollers_, {}))
        if (view) view->setScrollLocked(false);
    postNotice(NoticeKey::unlockListScrolling);
}

bool GuideOverlay::touchBegan(const Touch&) {
    if (!isStepShown_) return true;
    if (++strayTouchCount_ >= maxStrayTouches)
        onDeclined_();
    else if (speechBubble_)
        pulseSpeechBubble();
    return true;
}

// The speech bubble grows for a moment, so that the player sees that the touch was noticed.
void GuideOverlay::pulseSpeechBubble() {
    runAction(*speechBubble_, sequence(scaleTo(0.08, speechScale() * 1.06f), scaleTo(0.14, speechScale())));
}

float GuideOverlay::speechScale() const {
    return std::min(1.f, size().height / fullSizeHeight);
}

void GuideOverlay::showStep(const Json& step, const Handler& onPressed) {
    if (!button_) return;
    isStepShown_ = true;
    makeChild<PressObserver>(Size{highlightedArea_.width, highlightedArea_.height}, *button_,
                             step["isTouch"].toInt() == 1, onPressed)
        .setPosition({highlightedArea_.x, highlightedArea_.y});
    if (!isTouchable()) return;
    attentionPause_ = pauseAttentionAnimations();
    const auto shade = std::uint8_t(step["isDark"].toInt() ? step["opacity"].toInt() : 0);
    auto& dark = makeChild<ColorLayer>(size(), Color{0, 0, 0, shade});
    dark.setHoles({highlightedArea_});
    dark.setOpacity(0);
    if (shade > 0)
        dark.makeChild<Picture>("highlight",
                                Size{highlightedArea_.width + 2 * glowWidth, highlightedArea_.height + 2 * glowWidth})
            .setPosition(
                {highlightedArea_.x + highlightedArea_.width / 2, highlightedArea_.y + highlightedArea_.height / 2});
    runAction(dark, fadeTo(darkenSeconds, 255));
    if (shade > 0) shadeLayer_ = dark;
    for (const auto& child : overlay().children())
        if (auto* const oldShade = dynamic_cast<GuideTransitionShade*>(child.get()))
            oldShade->fadeAndDestroy(darkenSeconds);
    List<Rect> occupiedAreas = contentAreasWithTextTwice(containerOf(*button_), *this);
    addCardsAndChanges(containerOf(*button_), occupiedAreas);
    occupiedAreas.push_back(showFinger(step, occupiedAreas));
    showSpeech(step, occupiedAreas);
}

// Returns the area that the hand covers. The hand comes from the side that the step's record names, unless there is no
// room or it would hide much more than from the other side. On a button with text it points at the end of the text.
Rect GuideOverlay::showFinger(const Json& step, const List<Rect>& occupiedAreas) {
    constexpr Size handSize{80, 110};
    constexpr float fromEnd = 40, fromEdge = highlightMargin + 16, muchMore = 2;
    const int direction = step["dir"].toInt(Above);
    const auto* button = dynamic_cast<const Button*>(button_.get());
    const bool hasTitle = button && !button->title(Button::Normal).empty();
    const float right = highlightedArea_.x + highlightedArea_.width;
    Point fingerPosition{buttonCenter_.x, buttonCenter_.y};
    if (hasTitle)
        fingerPosition.x = right - fromEdge;
    else if (!button_->displayedText().empty())
        fingerPosition.x = right - fromEnd;
    const bool mirrored = fingerPosition.x > size().width - fingerLength;
    if (hasTitle && mirrored) fingerPosition.x = highlightedArea_.x + fromEdge;
    const float left = mirrored ? fingerPosition.x - handSize.width : fingerPosition.x;
    const Rect above{left, fingerPosition.y, handSize.width, handSize.height},
        below{left, fingerPosition.y - handSize.height, handSize.width, handSize.height};
    const bool mayBeAbove = direction == Above && buttonCenter_.y < size().height - fingerLength;
    const bool fromAbove =
        buttonCenter_.y < fingerLength ||
        (mayBeAbove && totalOverlapArea(above, occupiedAreas) <= muchMore * totalOverlapArea(below, occupiedAreas));
    Effect& fingerEffect = loopEffect(*this, *this, "guide_finger", {.position = fingerPosition});
    fingerEffect.setScale(mirrored ? -1 : 1, fromAbove ? -1 : 1);
    fingerEffect.setRotation(direction == Left ? -90 : direction == Right ? 90 : 0);
    fadeInLater(fingerEffect, step["arrow_appear_time"]);
    return fromAbove ? above : below;
}

void GuideOverlay::fadeInLater(Node& node, const Json& delayAndDurationMs) {
    node.setOpacity(0);
    runAction(node, sequence(wait(delayAndDurationMs[0].toDouble() / 1000),
                             fadeTo(delayAndDurationMs[1].toDouble() / 1000, 255)));
}

bool GuideOverlay::stillPointsAt(const Node& button) const {
    const Point moved = button.sceneCenter() - buttonCenter_;
    return button_.get() == &button && std::hypot(moved.x, moved.y) < 1;
}

// Places the speech bubble as near as possible to the position in the step's record, where it covers neither the button
// nor the finger and hides little of the other content.
void GuideOverlay::showSpeech(const Json& step, const List<Rect>& occupiedAreas) {
    constexpr float heights[] = {0.4375f, 0.25f, 0.7f};
    const int positionNumber = step["pos"].toInt(1), figureMode = step["showGirl"].toInt(1);
    if (positionNumber < 1 || positionNumber > 6 || figureMode == 0) return;
    const bool isOnRight = positionNumber % 2 == 0;

    Ui ui;
    Node& speech = addChild(loadLayout("guide/speech", ui));
    auto& intro = ui.get<Text>("introLabel");
    TextStyle style = intro.style();
    intro.setText(
        brokenAtClauses(step["intro"].toString(tr("@xinshouydxmm")), std::size_t(style.boxWidth / style.fontSize)));
    style.align = utf8::characterCount(intro.text()) < maxCenteredLength ? Align::Center : Align::Left;
    intro.setStyle(style);
    ui.setPicture("bubble", isOnRight ? "guide/speech_right" : "guide/speech_left");
    ui.setVisible("leftFigure", !isOnRight && figureMode != 2);
    ui.setVisible("rightFigure", isOnRight && figureMode != 2);
    speechBubble_ = speech;
    speech.setScale(speechScale());
    const Size speechSize = speech.size() * speech.scaleX();
    speech.setPosition({isOnRight ? size().width - speechSize.width / 2 : speechSize.width / 2,
                        heights[(positionNumber - 1) / 2] * size().height});
    speech.setY(findLeastCoveringY(speech.unrotatedBoundsInParent(), 15, occupiedAreas, highlightedArea_) +
                speechSize.height / 2);
    audio().play("guide_speak");
    fadeInLater(speech, step["girl_appear_time"]);
}
