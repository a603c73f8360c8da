#include "game/Guide/GuideLayer.h"

#include <algorithm>
#include <cmath>

#include "data/Notices.h"
#include "data/Texts.h"
#include "engine/Effect.h"
#include "engine/Layout.h"
#include "engine/Picture.h"
#include "engine/Scroller.h"
#include "engine/Sound.h"
#include "engine/Stage.h"
#include "engine/Text.h"
#include "engine/Utf8.h"
#include "ui/Badges.h"
#include "ui/ChangeView.h"
#include "ui/Overlay.h"
#include "ui/Popup.h"
#include "ui/ThingCard.h"
#include "ui/Told.h"
#include "ui/Ui.h"

namespace {

constexpr float margin = 4;              // around the button
constexpr float glowWidth = 9;           // beyond the margin, so that the glow's round corners cover the hole's
constexpr int patience = 5;              // touches beside the button
constexpr float finger = 130;            // as long as its effect
constexpr float tall = 1050;             // in lower windows she and her words are smaller
enum { Above = 1, Below, Left, Right };  // where the finger comes from
constexpr std::size_t shortText = 12;

// A clause that fits into a line of so many letters is not broken.
std::string inClauses(const std::string& words, std::size_t letters) {
    if (letters == 0) return words;
    std::string told, clause;
    std::size_t line = 0;
    for (const char32_t c : utf8::points(words)) {
        utf8::append(clause, c);
        if (std::u32string_view(U"，。！？：").find(c) == std::u32string_view::npos) continue;
        const std::size_t length = utf8::count(clause);
        if (line > 0 && line + length > letters && length <= letters) {
            told += '\n';
            line = 0;
        }
        line += length;
        if (line > letters) line %= letters;
        told += std::exchange(clause, {});
    }
    return told + clause;
}

// Sees the press, and leaves it to the button. What the button does not get is none, unless the step asks for no more
// than a touch: then a button that is switched off will do.
class Witness : public Node {
public:
    Witness(Size size, const Node& button, bool touchWillDo, Scope::Handler pressed)
        : Node(size), button_(button), touchWillDo_(touchWillDo), pressed_(std::move(pressed)) {
        setName("guidedBtn");
        setTouchable(true);
    }
    bool looksOn() const override { return true; }
    bool touchBegan(const Touch& touch) override {
        const auto* control = dynamic_cast<const Control*>(button_.get());
        if (button_) toButton_ = button_->toScene().inverse();  // a pressed one may shrink
        taken_ = isOn(touch) && (!control || control->takesTouches() || (touchWillDo_ && !control->enabled()));
        return true;
    }
    void touchEnded(const Touch& touch) override {
        if (taken_ && isOn(touch)) pressed_();
    }

private:
    bool isOn(const Touch& touch) const { return button_ && button_->covers(toButton_({touch.at.x, touch.at.y})); }

    const Ref<const Node> button_;
    const bool touchWillDo_;
    const Scope::Handler pressed_;
    Affine toButton_;
    bool taken_ = false;
};

// As the player sees it; the row may ask for more than the button.
Rect holeOver(const Node& button, const Value& step) {
    const Affine there = button.toScene();
    const float scale = std::min(std::hypot(there.a, there.b), std::hypot(there.c, there.d));
    const Size size =
        Size{float(step["sizeX"].toDouble(button.size().width)), float(step["sizeY"].toDouble(button.size().height))} *
        scale;
    const ScreenPoint middle = button.middle();
    return {middle.x - size.width / 2 - margin, middle.y - size.height / 2 - margin, size.width + 2 * margin,
            size.height + 2 * margin};
}

// The popup that the button lies in, or the whole screen.
const Node& around(const Node& button) {
    const Node* node = &button;
    while (node->parent() && !dynamic_cast<const Popup*>(node)) node = node->parent();
    return *node;
}

// Cards, and values that have changed, are to be seen whole, however large they are.
void addCardsAndChanges(const Node& node, List<Rect>& told) {
    if (!node.visible()) return;
    if (dynamic_cast<const ThingCard*>(&node) || dynamic_cast<const ChangeView*>(&node)) {
        const ScreenPoint from = node.onScreen({}), to = node.onScreen({node.size().width, node.size().height});
        told.push_back({from.x, from.y, to.x - from.x, to.y - from.y});
    }
    for (const auto& child : node.children()) addCardsAndChanges(*child, told);
}

constexpr double darkenSeconds = 0.2, brightenSeconds = 0.12;
constexpr double longestPause = 0.5;  // between two steps on the same screen

}  // namespace

GuideShade::GuideShade(std::unique_ptr<ColorLayer> shade) {
    ColorLayer& dark = add(std::move(shade));
    on("stage.changes", [&dark] {  // the button is gone
        dark.setHoles({});
        dark.removeChildren();
    });
    run(*this, wait(longestPause), [this] { fade(brightenSeconds); });
}

void GuideShade::fade(double seconds) {
    end();
    run(*this, sequence(fadeTo(seconds, 0), removeSelf()));
}

GuideLayer::GuideLayer(const Value& step, Node& button, Handler pressed, Handler refused)
    : Widget(stage().scene()->size()),
      button_(button),
      middle_(button.middle()),
      hole_(holeOver(button, step)),
      refused_(std::move(refused)) {
    setTouchable(bool(refused_));
    after(step["delay"].toDouble() / 1000, [this, step, pressed = std::move(pressed)] { open(step, pressed); });
}

Ref<GuideShade> GuideLayer::leave() {
    Ref<GuideShade> shade;
    if (dark_ && entered()) {
        std::unique_ptr<Node> dark = dark_->take();
        shade = overlay().add(
            std::make_unique<GuideShade>(std::unique_ptr<ColorLayer>(static_cast<ColorLayer*>(dark.release()))),
            {.z = -1});
    }
    remove();
    return shade;
}

void GuideLayer::onEnter() {
    if (!touchable()) return;
    post(NoticeKey::LOCK_TABLEVIEW);
    for (Node* around = button_ ? button_->parent() : nullptr; around; around = around->parent())
        if (auto* view = dynamic_cast<Scroller*>(around)) locked_.emplace_back(*view)->setLocked(true);
}

void GuideLayer::onExit() {
    if (!touchable()) return;
    for (const Ref<Scroller>& view : std::exchange(locked_, {}))
        if (view) view->setLocked(false);
    post(NoticeKey::UNLOCK_TABLEVIEW);
}

bool GuideLayer::touchBegan(const Touch&) {
    if (!open_) return true;
    if (++astray_ >= patience)
        refused_();
    else if (speech_)
        answerStrayTouch();
    return true;
}

// Her words grow for a moment, so that a touch beside the button isn't swallowed without any answer.
void GuideLayer::answerStrayTouch() {
    run(*speech_, sequence(scaleTo(0.08, speechScale() * 1.06f), scaleTo(0.14, speechScale())));
}

float GuideLayer::speechScale() const {
    return std::min(1.f, size().height / tall);
}

void GuideLayer::open(const Value& step, const Handler& pressed) {
    if (!button_) return;
    open_ = true;
    make<Witness>(Size{hole_.width, hole_.height}, *button_, step["isTouch"].toInt() == 1, pressed)
        .setPosition({hole_.x, hole_.y});
    if (!touchable()) return;
    still_ = keepLuresStill();  // only her finger calls now
    const auto shade = std::uint8_t(step["isDark"].toInt() ? step["opacity"].toInt() : 0);
    auto& dark = make<ColorLayer>(size(), Color{0, 0, 0, shade});
    dark.setHoles({hole_});
    dark.setOpacity(0);
    if (shade > 0)
        dark.make<Picture>("highlight", Size{hole_.width + 2 * glowWidth, hole_.height + 2 * glowWidth})
            .setPosition({hole_.x + hole_.width / 2, hole_.y + hole_.height / 2});
    run(dark, fadeTo(darkenSeconds, 255));
    if (shade > 0) dark_ = dark;
    for (const auto& child : overlay().children())
        if (auto* const old = dynamic_cast<GuideShade*>(child.get())) old->fade(darkenSeconds);
    List<Rect> told = toldIn(around(*button_), *this, AnimatedTitles::Ignore);
    addCardsAndChanges(around(*button_), told);
    told.push_back(point(step, told));
    speak(step, told);
}

// From where the row says, if there is room for a finger and it hides little; at words and at titles from the side, so
// that they can be read. What the hand lies on.
Rect GuideLayer::point(const Value& step, const List<Rect>& told) {
    constexpr Size hand{80, 110};
    constexpr float fromEnd = 40, fromEdge = margin + 16, muchMore = 2;
    const int from = step["dir"].toInt(Above);
    const auto* button = dynamic_cast<const Button*>(button_.get());
    const bool hasTitle = button && !button->title(Button::Up).empty();
    const float right = hole_.x + hole_.width;
    Point at{middle_.x, middle_.y};
    if (hasTitle)
        at.x = right - fromEdge;
    else if (!button_->words().empty())
        at.x = right - fromEnd;
    const bool mirrored = at.x > size().width - finger;
    if (hasTitle && mirrored) at.x = hole_.x + fromEdge;
    const float left = mirrored ? at.x - hand.width : at.x;
    const Rect above{left, at.y, hand.width, hand.height}, below{left, at.y - hand.height, hand.width, hand.height};
    const bool mayBeAbove = from == Above && middle_.y < size().height - finger;
    const bool fromAbove = middle_.y < finger || (mayBeAbove && hidden(above, told) <= muchMore * hidden(below, told));
    Effect& shown = showEffect(*this, *this, "guide_finger", {.at = at, .loop = true});
    shown.setScale(mirrored ? -1 : 1, fromAbove ? -1 : 1);
    shown.setRotation(from == Left ? -90 : from == Right ? 90 : 0);
    appear(shown, step["arrow_appear_time"]);
    return fromAbove ? above : below;
}

void GuideLayer::appear(Node& node, const Value& times) {
    node.setOpacity(0);
    run(node, sequence(wait(times[0].toDouble() / 1000), fadeTo(times[1].toDouble() / 1000, 255)));
}

bool GuideLayer::pointsAt(const Node& button) const {
    const Point moved = button.middle() - middle_;
    return button_.get() == &button && std::hypot(moved.x, moved.y) < 1;
}

// She stands where the row says, or as near to it as there is room: beside the button and the finger, and where she
// hides the least of what is told there.
void GuideLayer::speak(const Value& step, const List<Rect>& told) {
    constexpr float heights[] = {0.4375f, 0.25f, 0.7f};
    const int wanted = step["pos"].toInt(1), shown = step["showGirl"].toInt(1);
    if (wanted < 1 || wanted > 6 || shown == 0) return;
    const bool right = wanted % 2 == 0;

    Ui ui;
    Node& speech = add(loadLayout("guide/speech", ui));
    auto& intro = ui.get<Text>("introLabel");
    TextStyle style = intro.style();
    intro.setText(inClauses(step["intro"].toString(tr("@xinshouydxmm")), std::size_t(style.width / style.size)));
    style.align = utf8::count(intro.text()) < shortText ? Align::Center : Align::Left;
    intro.setStyle(style);
    ui.picture("bubble", right ? "guide/speech_right" : "guide/speech_left");
    ui.show("leftFigure", !right && shown != 2);
    ui.show("rightFigure", right && shown != 2);
    speech_ = speech;
    speech.setScale(speechScale());
    const Size room = speech.size() * speech.scaleX();
    speech.setPosition(
        {right ? size().width - room.width / 2 : room.width / 2, heights[(wanted - 1) / 2] * size().height});
    speech.setY(freeHeight(speech.box(), 15, told, hole_) + room.height / 2);
    sound().play("guide_speak");
    appear(speech, step["girl_appear_time"]);
}
