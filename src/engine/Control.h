#pragma once
#include <array>
#include <optional>
#include <string>

#include "engine/Scope.h"

class Picture;
class Text;

// Keeps something from taking touches until the last copy is gone.
using Hold = std::shared_ptr<void>;

// Something to press. It takes touches while it is enabled and nothing holds it, so that letting go never revives what
// was switched off meanwhile.
class Control : public Widget {
public:
    explicit Control(Size size = {});
    void setEnabled(bool enabled);
    bool enabled() const { return enabled_; }
    Hold hold();
    bool takesTouches() const { return enabled_ && holds_ == 0; }

    // The control whose handler runs now; empty outside of handlers.
    static Ref<Control> inUse();
    void use(const Scope::Handler& handler);  // runs it as one of this control's

protected:
    virtual void showState() {}

private:
    bool enabled_ = true;
    int holds_ = 0;
};

// Holds several at once.
Hold hold(std::initializer_list<Control*> controls);

// How a press is taken, heard and shown.
struct Tap {
    bool onPress = false;      // else on release inside
    double guard = 0.4;        // seconds in which a second press does not count
    double repeat = 0;         // held down: again and again at this interval
    Scope::Handler longPress;  // held down, instead of the tap
    double patience = 0.45;    // seconds until it counts as held down
    Scope::Handler released;   // the finger has gone, after all that it did
    std::string sound;
    enum class Look { None, Shrink, Grey } look = Look::Shrink;  // while pressed, where no picture shows it
};

// A button with a picture and a title for each of its states; those that are not given are derived from the first.
// Without any picture it is a place to press on whatever it lies on.
class Button : public Control {
public:
    enum State { Up, Down, Disabled, Selected };
    struct Face {
        std::string picture, title;
    };

    explicit Button(std::string picture = {}, std::string title = {}, Size size = {});
    void setPicture(const std::string& picture);  // of all states
    void setTitle(const std::string& title);
    void setFace(State state, Face face);
    void setTitleStyle(const struct TextStyle& style);
    void setSelected(bool selected);
    bool selected() const { return selected_; }
    Text& title();
    std::string title(State state) const { return faces_[state].title; }

    void setTap(Scope::Handler what, Tap how = {});
    void press();  // as if it had been touched

    bool touchBegan(const Touch& touch) override;
    void touchMoved(const Touch& touch) override;
    void touchEnded(const Touch& touch) override;
    void touchCancelled(const Touch& touch) override;

protected:
    void showState() override;
    void onSize() override;
    void onEnter() override;

private:
    void act();
    void keepOn();  // to count how long it is held
    bool reaches(const Touch& touch) const;
    void setPressed(bool pressed);
    void letGo();
    Node& look();

    std::array<Face, 4> faces_;
    Picture* picture_ = nullptr;
    Text* title_ = nullptr;
    std::shared_ptr<Scope::Handler> handler_;
    Tap tap_;
    Running holding_;
    std::optional<Affine> atRest_;  // from the scene to here, while a finger is on it
    double lastTap_ = -1;
    float scaleX_ = 1, scaleY_ = 1;  // of what the press shrinks
    bool selected_ = false, pressed_ = false, acted_ = false;
};

// Makes any node a thing to tap: a button gets the handler, anything else a button laid over it.
Button& onTap(Node& node, Scope::Handler what, Tap how = {});
