#pragma once
#include <array>
#include <optional>
#include <string>

#include "engine/Scope.h"

class Picture;
class Text;

// A control, or the whole screen, accepts no touches until the last copy of its block is destroyed.
using InputBlock = std::shared_ptr<void>;

// Something that the player can tap. Blocks are counted apart from `isEnabled`, so that the end of a block does not
// enable a control that was disabled in the meantime.
class Control : public Widget {
public:
    explicit Control(Size size = {});
    void setEnabled(bool isEnabled);
    bool isEnabled() const { return isEnabled_; }
    [[nodiscard]] InputBlock blockInput();
    bool isEnabledAndUnblocked() const { return isEnabled_ && inputBlockCount_ == 0; }

    // Returns the control whose handler is running, or an empty reference.
    static WeakRef<Control> ofRunningHandler();
    void runHandlerAndTrackControl(const Scope::Handler& handler);

protected:
    virtual void updateAppearance() {}

private:
    bool isEnabled_ = true;
    int inputBlockCount_ = 0;
};

[[nodiscard]] InputBlock blockInput(std::initializer_list<Control*> controls);

struct TapOptions {
    enum class PressEffect { None, Shrink, Grey };

    bool firesOnPress = false;             // By default, a tap counts when the finger is lifted within the button.
    double minIntervalSeconds = 0.4;       // A second tap within this time is ignored.
    double holdRepeatIntervalSeconds = 0;  // While the button is held down, the tap repeats at this interval.
    double repeatDelaySeconds = 0.45;      // The time until the tap repeats.
    Scope::Handler onReleaseAfterAction;   // This is called at the end of a touch that had an effect.
    std::optional<std::string> soundName;  // Screens add their usual sound if there is none. An empty name is silent.
    PressEffect pressEffect = PressEffect::Shrink;
};

// A button with a picture and a title for each state. `setPicture` and `setTitle` provide them for all states. A button
// without a picture makes the node below it tappable.
class Button : public Control {
public:
    enum State { Normal, Pressed, Disabled, Selected };
    struct PictureAndTitle {
        std::string pictureName, title;  // An empty one is that of `Normal`.
    };

    explicit Button(std::string pictureName = {}, std::string title = {}, Size size = {});
    void setPicture(const std::string& pictureName);
    void setTitle(const std::string& title);
    void overrideAppearance(State state, PictureAndTitle appearance);
    void setTitleStyle(const struct TextStyle& style);
    void setSelected(bool isSelected);
    bool isSelected() const { return isSelected_; }
    Text& title();
    std::string title(State state) const { return appearances_[state].title; }

    void setTapHandler(Scope::Handler handler, TapOptions options = {});
    void triggerTap();  // Does what a tap does, unless the button accepts no touches.

    bool touchBegan(const Touch& touch) override;
    void touchMoved(const Touch& touch) override;
    void touchEnded(const Touch& touch) override;
    void touchCancelled(const Touch& touch) override;

protected:
    void updateAppearance() override;
    void onSizeChanged() override;
    void onEnterActiveScene() override;

private:
    void runTapActionUnlessTooSoon();
    void startRepeatTimer();
    bool containsTouch(const Touch& touch) const;
    void setPressed(bool isPressed);
    void endPress();
    Node& nodeShowingPress();

    std::array<PictureAndTitle, 4> appearances_;
    Picture* picture_ = nullptr;
    Text* title_ = nullptr;
    std::shared_ptr<Scope::Handler> tapHandler_;
    TapOptions tapOptions_;
    TaskHandle repeatTimer_;
    // This is the transform from the start of the touch, since the button shrinks while it is pressed.
    std::optional<AffineTransform> sceneToButtonAtTouchStart_;
    double lastTapAtRealSeconds_ = -1;
    float unpressedScaleX_ = 1, unpressedScaleY_ = 1;
    bool isSelected_ = false, isPressed_ = false, hasActed_ = false;
};

// A button gets the handler itself; any other node gets an invisible button as a child.
Button& makeTappable(Node& node, Scope::Handler handler, TapOptions options = {});
