#include "engine/Control.h"

#include "engine/Artist.h"
#include "engine/Carefully.h"
#include "engine/Clock.h"
#include "engine/Picture.h"
#include "engine/Sound.h"
#include "engine/Text.h"
#include "engine/TouchArea.h"

namespace {

struct InUse {
    Ref<Control> control;
};

constexpr float pressedScale = 0.93f;
constexpr float besideTitle = 8;
constexpr float disabledTitle = 140;  // its opacity, of 255
const char* const states[] = {"", "down", "disabled", "selected"};

// Any picture can be asked for in a state: "button/jade?w=200&down".
std::string inState(const std::string& picture, int state) {
    if (picture.empty() || state == Button::Up) return picture;
    return withDetail(picture, states[state]);
}

}  // namespace

Control::Control(Size size) : Widget(size) {
    setTouchable(true);
}

void Control::setEnabled(bool enabled) {
    if (enabled == enabled_) return;
    enabled_ = enabled;
    showState();
}

Hold Control::hold() {
    ++holds_;
    return Hold(this, [self = Ref<Control>(*this)](void*) {
        if (self) --self->holds_;
    });
}

Ref<Control> Control::inUse() {
    return context().service<InUse>().control;
}

void Control::use(const Scope::Handler& handler) {
    if (!handler) return;
    Ref<Control>& now = context().service<InUse>().control;
    const Ref<Control> before = std::exchange(now, Ref<Control>(*this));
    carefully(handler);
    now = before;
}

Hold hold(std::initializer_list<Control*> controls) {
    auto all = std::make_shared<std::vector<Hold>>();
    for (Control* control : controls)
        if (control) all->push_back(control->hold());
    return all;
}

Button::Button(std::string picture, std::string title, Size size) {
    setAnchor({0.5f, 0.5f});
    if (size != Size{}) setSize(size);
    setPicture(picture);
    setTitle(title);
}

void Button::setPicture(const std::string& picture) {
    for (int state = Up; state <= Selected; ++state) faces_[std::size_t(state)].picture = inState(picture, state);
    showState();
}

void Button::setTitle(const std::string& title) {
    for (Face& face : faces_) face.title = title;
    showState();
}

void Button::setFace(State state, Face face) {
    faces_[state] = std::move(face);
    showState();
}

Text& Button::title() {
    if (!title_) {
        title_ = &make<Text>("", TextStyle{.size = 24, .color = rgb(0xfff2d2), .shadow = {0, 0, 0, 150}, .spacing = 2});
        onSize();
    }
    return *title_;
}

void Button::setTitleStyle(const TextStyle& style) {
    title().setStyle(style);
    onSize();
}

void Button::setSelected(bool selected) {
    if (selected == selected_) return;
    selected_ = selected;
    showState();
}

void Button::showState() {
    const State state = !enabled() ? Disabled : pressed_ ? Down : selected_ ? Selected : Up;
    const Face& face = faces_[state];
    if (!face.picture.empty()) {
        if (!picture_) {
            picture_ = &make<Picture>(face.picture);
            picture_->setZ(-1);
            if (size() == Size{})
                setSize(picture_->size());
            else
                picture_->setSize(size());
        }
        picture_->setPicture(face.picture);
    }
    if (title_ || !face.title.empty()) {
        title().setText(face.title);
        title().setOpacity(state == Disabled ? disabledTitle : 255);
    }
    onSize();
}

void Button::onSize() {
    const Point middle{size().width / 2, size().height / 2};
    if (picture_) {
        picture_->setSize(size());
        picture_->setPosition(middle);
    }
    if (!title_) return;
    title_->setPosition({middle.x, middle.y + 2});
    const float room = std::max(0.f, size().width - 2 * besideTitle);
    TextStyle style = title_->style();
    if (style.width == room) return;
    style.width = room;  // a long title gets smaller
    style.wrap = false;
    style.align = Align::Center;
    style.fit = Fit::Shrink;
    title_->setStyle(style);
}

void Button::setTap(Scope::Handler what, Tap how) {
    handler_ = std::make_shared<Scope::Handler>(std::move(what));
    tap_ = std::move(how);
}

void Button::press() {
    if (takesTouches()) act();
}

void Button::act() {
    const double now = theClock().real();
    if (tap_.repeat == 0 && lastTap_ >= 0 && now - lastTap_ < tap_.guard) return;
    lastTap_ = now;
    if (!tap_.sound.empty()) sound().play(tap_.sound);
    if (const auto kept = handler_) use(*kept);  // it may be replaced while it runs
}

// Without a look of its own, a button shows the press on what it covers.
Node& Button::look() {
    const bool covers = !picture_ && !title_ && parent() && parent()->size() == size();
    return covers ? *parent() : *this;
}

void Button::setPressed(bool pressed) {
    if (pressed == pressed_) return;
    pressed_ = pressed;
    Node& shown = look();
    if (tap_.look == Tap::Look::Shrink && shown.anchor() == Point{0.5f, 0.5f}) {
        if (pressed) {
            scaleX_ = shown.scaleX();
            scaleY_ = shown.scaleY();
            shown.setScale(scaleX_ * pressedScale, scaleY_ * pressedScale);
        } else {
            shown.setScale(scaleX_, scaleY_);
        }
    } else if (tap_.look == Tap::Look::Grey) {
        shown.setGrey(pressed);
    }
    showState();
}

void Button::onEnter() {
    setPressed(false);
}

bool Button::touchBegan(const Touch&) {
    if (!takesTouches()) {  // it covers what lies below all the same
        post("control.held");
        return true;
    }
    acted_ = false;
    atRest_ = toScene().inverse();
    setPressed(true);
    const Ref<Button> self = *this;
    if (tap_.onPress) {
        acted_ = true;
        act();
        if (!self) return true;
    }
    keepOn();
    return true;
}

void Button::keepOn() {
    if (tap_.longPress && !acted_)
        holding_ = after(tap_.patience, [this] {
            acted_ = true;
            use(Handler(tap_.longPress));
        });
    else if (tap_.repeat > 0)
        holding_ = after(tap_.patience, [this] {
            holding_ = every(tap_.repeat, [this] {
                acted_ = true;
                if (takesTouches()) act();
            });
        });
}

// As it lay when the finger came: the press makes it smaller, and its rim counts all the same.
bool Button::reaches(const Touch& touch) const {
    return atRest_ && touchDistance(*this, (*atRest_)({touch.at.x, touch.at.y}));
}

void Button::touchMoved(const Touch& touch) {
    const bool inside = reaches(touch);
    if (inside == pressed_) return;
    setPressed(inside);
    inside ? keepOn() : holding_.stop();
}

void Button::touchEnded(const Touch& touch) {
    const Ref<Button> self = *this;
    if (reaches(touch) && !acted_ && takesTouches() && seen()) {
        letGo();
        acted_ = true;
        act();
    }
    if (self) touchCancelled(touch);
}

void Button::touchCancelled(const Touch&) {
    letGo();
    if (std::exchange(acted_, false)) use(Handler(tap_.released));
}

void Button::letGo() {
    holding_.stop();
    atRest_.reset();
    setPressed(false);
}

namespace {

// Lies over something else, and stays as large as that is.
struct Cover : Button {
    void onParentSize() override {
        setSize(parent()->size());
        place({.from = Point{0.5f, 0.5f}});
    }
};

}  // namespace

Button& onTap(Node& node, Scope::Handler what, Tap how) {
    auto* button = dynamic_cast<Button*>(&node);
    if (!button) {
        for (const auto& child : node.children())
            if (child->name() == "tap") button = dynamic_cast<Button*>(child.get());
        if (!button) {
            auto& cover = node.make<Cover>();
            cover.setName("tap");
            cover.onParentSize();
            button = &cover;
        }
    }
    button->setTap(std::move(what), std::move(how));
    return *button;
}
