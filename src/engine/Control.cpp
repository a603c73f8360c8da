/*
 * Turns touches into taps on controls and shows the state of a button. A touch passes from
 * `touchBegan` through `touchMoved` to `touchEnded` or `touchCancelled`; taps from a finger, from
 * the repeat timer and from `triggerTap` meet in `runTapActionUnlessTooSoon`, which applies the
 * minimum interval, plays the sound and runs the handler. `hasActed_` remembers across these calls
 * whether the touch had an effect. A handler may destroy its own button, so code that goes on
 * after one checks a weak reference first. State changes end in `updateAppearance`, which picks
 * picture and title by state.
 */
#include "engine/Control.h"

#include "engine/AudioPlayer.h"
#include "engine/Clock.h"
#include "engine/HandlerErrors.h"
#include "engine/Picture.h"
#include "engine/PictureRenderer.h"
#include "engine/Text.h"
#include "engine/TouchArea.h"

namespace {

// This is kept as a service, so each context tracks its own running handler.
struct RunningHandlerControl {
    WeakRef<Control> control;
};

constexpr float pressedScale = 0.93f;
constexpr float titleMargin = 8;
constexpr float disabledTitleOpacity255 = 140;
// The index is a `Button::State`, so the order must stay that of the enum.
const char* const stateOptions[] = {"", "down", "disabled", "selected"};

// Any picture can be rendered for a state: "button/jade?w=200&down".
std::string pictureInState(const std::string& pictureName, int state) {
    if (pictureName.empty() || state == Button::Normal) return pictureName;
    return withPictureOption(pictureName, stateOptions[state]);
}

}  // namespace

Control::Control(Size size) : Widget(size) {
    setTouchable(true);
}

void Control::setEnabled(bool isEnabled) {
    if (isEnabled == isEnabled_) return;
    isEnabled_ = isEnabled;
    updateAppearance();
}

InputBlock Control::blockInput() {
    ++inputBlockCount_;
    // The shared pointer owns nothing; only its deleter matters, which runs when the last copy
    // goes. It holds a weak reference because the block may outlive the control.
    return InputBlock(this, [self = WeakRef<Control>(*this)](void*) {
        if (self) --self->inputBlockCount_;
    });
}

WeakRef<Control> Control::ofRunningHandler() {
    return context().service<RunningHandlerControl>().control;
}

void Control::runHandlerAndTrackControl(const Scope::Handler& handler) {
    if (!handler) return;
    WeakRef<Control>& current = context().service<RunningHandlerControl>().control;
    // Handlers can nest, for instance when one calls `triggerTap` of another button. The previous
    // reference is therefore put back afterwards, not just cleared.
    const WeakRef<Control> previous = std::exchange(current, WeakRef<Control>(*this));
    callAndRecordException(handler);
    current = previous;
}

InputBlock blockInput(std::initializer_list<Control*> controls) {
    auto all = std::make_shared<std::vector<InputBlock>>();
    for (Control* control : controls)
        if (control) all->push_back(control->blockInput());
    // The vector becomes the block: with its last copy, the blocks of all the controls end
    // together.
    return all;
}

Button::Button(std::string pictureName, std::string title, Size size) {
    setAnchor({0.5f, 0.5f});
    // Without a size here, the button takes that of its first picture in `updateAppearance`.
    if (size != Size{}) setSize(size);
    setPicture(pictureName);
    setTitle(title);
}

void Button::setPicture(const std::string& pictureName) {
    for (int state = Normal; state <= Selected; ++state)
        appearances_[std::size_t(state)].pictureName = pictureInState(pictureName, state);
    updateAppearance();
}

void Button::setTitle(const std::string& title) {
    for (PictureAndTitle& appearance : appearances_) appearance.title = title;
    updateAppearance();
}

// Blanks are filled from `Normal` as it is now. A later `setPicture` or `setTitle` writes to all
// states and so replaces the override; call this after them.
void Button::overrideAppearance(State state, PictureAndTitle appearance) {
    const PictureAndTitle& normal = appearances_[Normal];
    if (appearance.pictureName.empty()) appearance.pictureName = normal.pictureName;
    if (appearance.title.empty()) appearance.title = normal.title;
    appearances_[state] = std::move(appearance);
    updateAppearance();
}

// The text is created only when needed. A button that never had a title has no `title_`, which
// `nodeShowingPress` relies on to recognise an invisible button.
Text& Button::title() {
    if (!title_) {
        title_ = &makeChild<Text>(
            "", TextStyle{.fontSize = 24, .color = rgb(0xfff2d2), .shadowColor = {0, 0, 0, 150}, .letterSpacing = 2});
        onSizeChanged();
    }
    return *title_;
}

void Button::setTitleStyle(const TextStyle& style) {
    title().setStyle(style);
    // The new style may bring another box width, so the title is fitted to the button again.
    onSizeChanged();
}

void Button::setSelected(bool isSelected) {
    if (isSelected == isSelected_) return;
    isSelected_ = isSelected;
    updateAppearance();
}

void Button::updateAppearance() {
    // The first state that applies wins: a selected button looks pressed under the finger, and a
    // disabled one looks disabled even if it is selected.
    const State state = !isEnabled() ? Disabled : isPressed_ ? Pressed : isSelected_ ? Selected : Normal;
    const PictureAndTitle& appearance = appearances_[state];
    if (!appearance.pictureName.empty()) {
        if (!picture_) {
            picture_ = &makeChild<Picture>(appearance.pictureName);
            // The picture may be created after the title and must still lie behind it.
            picture_->setZOrder(-1);
            if (size() == Size{})
                setSize(picture_->size());
            else
                picture_->setSize(size());
        }
        picture_->setPicture(appearance.pictureName);
    }
    if (title_ || !appearance.title.empty()) {
        title().setText(appearance.title);
        title().setOpacity(state == Disabled ? disabledTitleOpacity255 : 255);
    }
    onSizeChanged();
}

void Button::onSizeChanged() {
    const Point middle{size().width / 2, size().height / 2};
    if (picture_) {
        picture_->setSize(size());
        picture_->setPosition(middle);
    }
    if (!title_) return;
    title_->setPosition({middle.x, middle.y + 2});
    const float titleWidth = std::max(0.f, size().width - 2 * titleMargin);
    TextStyle style = title_->style();
    // The title is only restyled when its width changes. A button 200 wide gives it 200 - 2 * 8 =
    // 184, and one narrower than 16 gives it 0.
    if (style.boxWidth == titleWidth) return;
    style.boxWidth = titleWidth;
    style.wrapsLines = false;
    style.align = Align::Center;
    style.fit = TextFit::Shrink;
    title_->setStyle(style);
}

void Button::setTapHandler(Scope::Handler handler, TapOptions options) {
    tapHandler_ = std::make_shared<Scope::Handler>(std::move(handler));
    tapOptions_ = std::move(options);
}

void Button::triggerTap() {
    if (isEnabledAndUnblocked()) runTapActionUnlessTooSoon();
}

void Button::runTapActionUnlessTooSoon() {
    const double now = theClock().realSecondsSinceStart();
    // Buttons that repeat are exempt, and -1 means that there was no tap yet. An ignored tap does
    // not move the time: with 0.4 seconds and a tap at 10.0, one at 10.3 is dropped, but one at
    // 10.5 runs.
    if (tapOptions_.holdRepeatIntervalSeconds == 0 && lastTapAtRealSeconds_ >= 0 &&
        now - lastTapAtRealSeconds_ < tapOptions_.minIntervalSeconds)
        return;
    lastTapAtRealSeconds_ = now;
    if (tapOptions_.soundName) audio().play(*tapOptions_.soundName);
    if (const auto handler = tapHandler_)
        runHandlerAndTrackControl(*handler);  // The copy keeps a handler alive that replaces itself.
}

// An invisible button over another node shows the press there.
Node& Button::nodeShowingPress() {
    const bool coversParent = !picture_ && !title_ && parent() && parent()->size() == size();
    return coversParent ? *parent() : *this;
}

void Button::setPressed(bool isPressed) {
    if (isPressed == isPressed_) return;
    isPressed_ = isPressed;
    Node& pressedNode = nodeShowingPress();
    // The scale from before the press is stored and put back, so a node at scale 2 goes to 1.86
    // and returns to exactly 2. Nodes with another anchor are left alone, since scaling would
    // shift their middle.
    if (tapOptions_.pressEffect == TapOptions::PressEffect::Shrink && pressedNode.anchor() == Point{0.5f, 0.5f}) {
        if (isPressed) {
            unpressedScaleX_ = pressedNode.scaleX();
            unpressedScaleY_ = pressedNode.scaleY();
            pressedNode.setScale(unpressedScaleX_ * pressedScale, unpressedScaleY_ * pressedScale);
        } else {
            pressedNode.setScale(unpressedScaleX_, unpressedScaleY_);
        }
    } else if (tapOptions_.pressEffect == TapOptions::PressEffect::Grey) {
        pressedNode.setGreyscale(isPressed);
    }
    updateAppearance();
}

void Button::onEnterActiveScene() {
    setPressed(false);
}

bool Button::touchBegan(const Touch&) {
    // A refused touch stores no transform, so `containsTouch` stays false for it, and its end
    // neither taps nor calls the release handler.
    if (!isEnabledAndUnblocked()) {  // The touch must not reach what lies below the button.
        postNotice("control.touchedWhileBlocked");
        return true;
    }
    hasActed_ = false;
    // This comes before `setPressed`, which may shrink the button or its parent and so change the
    // transform.
    sceneToButtonAtTouchStart_ = transformToScene().inverse();
    setPressed(true);
    const WeakRef<Button> self = *this;
    if (tapOptions_.firesOnPress) {
        hasActed_ = true;
        runTapActionUnlessTooSoon();
        // The handler may have destroyed the button, and then no member may be used any more.
        if (!self) return true;
    }
    startRepeatTimer();
    return true;
}

void Button::startRepeatTimer() {
    // One timer waits for the delay and then replaces itself with the repeating one, so stopping
    // `repeatTimer_` ends either stage.
    if (tapOptions_.holdRepeatIntervalSeconds > 0)
        repeatTimer_ = runAfter(tapOptions_.repeatDelaySeconds, [this] {
            repeatTimer_ = runEvery(tapOptions_.holdRepeatIntervalSeconds, [this] {
                // With this set, lifting the finger does not count as a further tap.
                hasActed_ = true;
                if (isEnabledAndUnblocked()) runTapActionUnlessTooSoon();
            });
        });
}

bool Button::containsTouch(const Touch& touch) const {
    return sceneToButtonAtTouchStart_ &&
           touchDistance(*this, (*sceneToButtonAtTouchStart_)({touch.position.x, touch.position.y}));
}

void Button::touchMoved(const Touch& touch) {
    const bool inside = containsTouch(touch);
    // Only crossing the edge matters. Leaving the button stops the repetition, and coming back
    // starts again with the full delay.
    if (inside == isPressed_) return;
    setPressed(inside);
    inside ? startRepeatTimer() : repeatTimer_.stop();
}

void Button::touchEnded(const Touch& touch) {
    const WeakRef<Button> self = *this;
    // The position is checked before `endPress`, which discards the transform. The press ends
    // before the handler runs, because the button may not exist afterwards.
    if (containsTouch(touch) && !hasActed_ && isEnabledAndUnblocked() && isVisibleInActiveScene()) {
        endPress();
        hasActed_ = true;
        runTapActionUnlessTooSoon();
    }
    if (self) touchCancelled(touch);
}

void Button::touchCancelled(const Touch&) {
    endPress();
    const Handler onRelease = tapOptions_.onReleaseAfterAction;  // The copy keeps a handler alive that replaces itself.
    // The flag is cleared before the handler runs, which may destroy the button. A cancelled touch
    // also gets here, so an action that has already fired still gets its release.
    if (std::exchange(hasActed_, false)) runHandlerAndTrackControl(onRelease);
}

void Button::endPress() {
    repeatTimer_.stop();
    sceneToButtonAtTouchStart_.reset();
    setPressed(false);
}

namespace {

// An invisible button that is always as large as its parent.
struct TapCover : Button {
    void onParentSizeChanged() override {
        setSize(parent()->size());
        place({.parentAnchor = Point{0.5f, 0.5f}});
    }
};

}  // namespace

Button& makeTappable(Node& node, Scope::Handler handler, TapOptions options) {
    auto* button = dynamic_cast<Button*>(&node);
    if (!button) {
        // A cover from an earlier call is found by its name, so calling this again replaces the
        // handler instead of stacking covers.
        for (const auto& child : node.children())
            if (child->name() == "tap") button = dynamic_cast<Button*>(child.get());
        if (!button) {
            auto& cover = node.makeChild<TapCover>();
            cover.setName("tap");
            // The cover starts without a size and takes that of the node now, not only at the
            // node's next change of size.
            cover.onParentSizeChanged();
            button = &cover;
        }
    }
    button->setTapHandler(std::move(handler), std::move(options));
    return *button;
}
