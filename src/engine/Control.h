#pragma once
#include <array>
#include <optional>
#include <string>

#include "engine/Scope.h"

class Picture;
class Text;

// Keeps something from taking touches until the last copy is gone.
using InputBlock = std::shared_ptr<void>;

// Something to press. It takes touches while it is enabled and nothing holds it, so that letting go never revives what
// was switched off meanwhile.
class Control : public Widget {
public:
    explicit Control(Size size = {});
    void setEnabled(bool isEnabled);
    bool isEnabled() const { return isEnabled_; }
    InputBlock blockInput();
    bool acceptsTouches() const { return isEnabled_ && inputBlockCount_ == 0; }

    // The control whose handler runs now; empty outside of handlers.
    static WeakRef<Control> ofRunningHandler();
    void runHandler(const Scope::Handler& handler);  // runs it as one of this control's

protected:
    virtual void updateAppearance() {}

private:
    bool isEnabled_ = true;
    int inputBlockCount_ = 0;
};

// Holds several at once.
InputBlock blockInput(std::initializer_list<Control*> controls);

// How a press is taken, heard and shown.
struct TapOptions {
    bool firesOnPress = false;         // else on release inside
    double minIntervalSeconds = 0.4;   // seconds in which a second press does not count
    double repeatIntervalSeconds = 0;  // held down: again and again at this interval
    Scope::Handler onLongPress;        // held down, instead of the tap
    double longPressSeconds = 0.45;    // seconds until it counts as held down
    Scope::Handler onRelease;          // the finger has gone, after all that it did
    std::string soundName;
    enum class PressEffect {
        None,
        Shrink,
        Grey
    } pressEffect = PressEffect::Shrink;  // while pressed, where no picture shows it
};

// A button with a picture and a title for each of its states; those that are not given are derived from the first.
// Without any picture it is a place to press on whatever it lies on.
class Button : public Control {
public:
    enum State { Normal, Pressed, Disabled, Selected };
    struct Appearance {
        std::string pictureName, title;
    };

    explicit Button(std::string pictureName = {}, std::string title = {}, Size size = {});
    void setPicture(const std::string& pictureName);  // of all states
    void setTitle(const std::string& title);
    void setAppearance(State state, Appearance appearance);
    void setTitleStyle(const struct TextStyle& style);
    void setSelected(bool isSelected);
    bool isSelected() const { return isSelected_; }
    Text& title();
    std::string title(State state) const { return appearances_[state].title; }

    void setTapHandler(Scope::Handler handler, TapOptions options = {});
    void triggerTap();  // as if it had been touched

    bool touchBegan(const Touch& touch) override;
    void touchMoved(const Touch& touch) override;
    void touchEnded(const Touch& touch) override;
    void touchCancelled(const Touch& touch) override;

protected:
    void updateAppearance() override;
    void onSizeChanged() override;
    void onEnter() override;

private:
    void tryTapAction();
    void startPressTimer();  // to count how long it is held
    bool containsTouch(const Touch& touch) const;
    void setPressed(bool isPressed);
    void endPress();
    Node& nodeShowingPress();

    std::array<Appearance, 4> appearances_;
    Picture* picture_ = nullptr;
    Text* title_ = nullptr;
    std::shared_ptr<Scope::Handler> tapHandler_;
    TapOptions tapOptions_;
    TaskHandle pressTimer_;
    std::optional<AffineTransform> sceneToButton_;  // from the scene to here, while a finger is on it
    double lastTapAt_ = -1;
    float unpressedScaleX_ = 1, unpressedScaleY_ = 1;  // of what the press shrinks
    bool isSelected_ = false, isPressed_ = false, hasActed_ = false;
};

// Makes any node a thing to tap: a button gets the handler, anything else a button laid over it.
Button& makeTappable(Node& node, Scope::Handler handler, TapOptions options = {});
