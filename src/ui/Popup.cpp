#include "ui/Popup.h"

#include <cmath>

#include "engine/Clock.h"
#include "engine/Effect.h"
#include "engine/Picture.h"
#include "engine/Sound.h"
#include "engine/Stage.h"
#include "ui/Motions.h"
#include "ui/PopupsWait.h"

namespace {

constexpr double growSeconds = 0.1, vanishSeconds = 0.12, shineSeconds = 0.25;
constexpr float firstOpacity = 80;       // of a panel that appears
constexpr double longestSurprise = 0.5;  // seconds in which a finger may still mean what was there before
constexpr float longestTap = 20;         // points; whoever moves further is scrolling
constexpr float shine = 0.0058f, leastShine = 1.8f, mostShine = 3.6f;  // for a panel's height: it shows at the edges

// When a popup was last opened or closed, in real time.
struct LastChange {
    double at = -longestSurprise;
};

void rememberChange() {
    context().service<LastChange>().at = theClock().real();
}

// Darkens the screen behind a popup.
class Shade : public ColorLayer {
public:
    Shade(Size size, Color color) : ColorLayer(size, color), strength_(color.a) {}
    float strength() const { return strength_; }

private:
    const float strength_;  // 0 to 255, once the shade is fully there
};

// The last look of a closed popup, while it fades. It takes no touches, and nobody finds anything in it.
class Afterimage : public Widget {
public:
    explicit Afterimage(Node& popup) : look_(popup.size()) {
        setPosition(popup.position());
        setZ(popup.z());
        while (!popup.children().empty()) {
            Node& part = look_.add(popup.children().front()->take());
            if (auto* const shade = dynamic_cast<Shade*>(&part)) shade_ = shade;
        }
        run(*this, sequence(fadeTo(vanishSeconds, 0, Ease::In), removeSelf()));
    }

    // Another popup keeps the screen dark from now on. Returns how dark it still is, from 0 to 255.
    float giveUpShade() {
        if (!shade_ || !shade_->visible()) return 0;
        shade_->setVisible(false);
        return shade_->strength() * opacity() / 255;
    }

protected:
    void draw(Painter& painter) override { look_.paint(painter); }

private:
    Node look_;
    Shade* shade_ = nullptr;
};

// The siblings that are drawn after a node although none of them has a higher z.
List<Ref<Node>> siblingsOver(const Node& node) {
    List<Ref<Node>> over;
    bool isOver = false;
    for (const auto& sibling : node.parent()->children()) {
        if (isOver && sibling->z() == node.z()) over.emplace_back(*sibling);
        isOver = isOver || sibling.get() == &node;
    }
    return over;
}

void bringToFront(Node& node) {
    const int z = node.z();
    node.setZ(z + 1);
    node.setZ(z);
}

// The screen gets dark softly, and stays dark from one popup to the next.
Action darken() {
    return tween(growSeconds, [first = std::optional<float>()](Node& node, float share) mutable {
        if (!first) {
            float darkness = 0;
            for (const auto& other : node.parent()->parent()->children())
                if (auto* const image = dynamic_cast<Afterimage*>(other.get()))
                    darkness = std::max(darkness, image->giveUpShade());
            first = std::min(255.f, 255 * darkness / std::max(1.f, static_cast<Shade&>(node).strength()));
        }
        node.setOpacity(std::lerp(*first, 255.f, share));
    });
}

}  // namespace

Popup::Popup(const Frame& frame)
    : Widget(stage().room()), Screen(static_cast<Widget&>(*this)), closesOnShade_(frame.closesOnShade) {
    post("popup.opens");
    rememberChange();
    setTouchable(true);
    setZ(frame.z);
    Shade& shade = make<Shade>(size(), frame.shade);
    shade.setOpacity(0);
    run(shade, darken());
    panel_ = &load(frame.layout, *this, frame.size);
    if (frame.shines) {
        panel_->setZ(1);
        const float scale = std::clamp(panel_->size().height * shine, leastShine, mostShine);
        Effect& light = showEffect(*this, *this, "xiakejinjie_xunhuan", {.scale = scale, .loop = true});
        run(light, appear(shineSeconds, 0));
    }
    for (const std::string& closer : frame.closers)
        if (ui.has(closer)) closers_.emplace_back(onTap(closer, [this] { back(); }, {.sound = sfx::close}));
    if (frame.grows) {
        panel_->setScale(0.6f);
        Node& lid = make<ColorLayer>(size(), Color{0, 0, 0, 0});  // until things are where they will be touched
        lid.setTouchable(true);
        run(*panel_, together(scaleTo(growSeconds, 1, Ease::Out), appear(growSeconds, firstOpacity)),
            [&lid] { lid.remove(); });
    } else {
        run(*this, appear(growSeconds, firstOpacity));
    }
}

// It may have been made under a scene of another shape than the one it stands in.
void Popup::onEnter() {
    const Size before = size(), now = stage().scene()->size();
    if (now == before) return;
    setSize(now);
    for (const auto& child : children()) {
        if (child.get() != panel_ && child->size() == before)
            child->setSize(now);
        else
            child->setPosition(child->position() + Point{now.width - before.width, now.height - before.height} * 0.5f);
    }
}

void Popup::close() {
    if (std::exchange(closing_, true)) return;
    const Handler closed = std::move(closed_);
    rememberChange();
    const Ref<Node> below = entered() ? parent() : nullptr;
    const List<Ref<Node>> over = below ? siblingsOver(*this) : List<Ref<Node>>();
    std::unique_ptr<Node> self = retire();
    if (self && visible() && below && below->entered()) {
        below->make<Afterimage>(*self);
        for (const Ref<Node>& sibling : over)  // what was hidden by them stays so
            if (sibling) bringToFront(*sibling);
    }
    bury(std::move(self));
    tell(closed);
}

void Popup::onClosed(Handler what) {
    closed_ = std::move(what);
}

void Popup::touchEnded(const Touch& touch) {
    const auto isBeside = [this](ScreenPoint at) { return !panel_->covers(panel_->local(at)); };
    const Point way = touch.movedInAll();
    const bool isTap = std::hypot(way.x, way.y) < longestTap;
    const bool isMeant = touch.since - context().service<LastChange>().at > longestSurprise;
    if (closesOnShade_ && isTap && isMeant && isBeside(touch.start) && isBeside(touch.at)) closeByTapBeside();
}

void Popup::closeByTapBeside() {
    const auto closer = std::ranges::find_if(closers_, [](const Ref<Button>& one) { return one && one->seen(); });
    if (closer != closers_.end()) return (*closer)->press();
    if (Button* const obvious = obviousButton()) return obvious->press();
    sound().play(sfx::close);
    back();
}

Button* Popup::obviousButton() {
    for (const char* name : {"confirmBtn", "confirm_btn", "okBtn", "btn_know"}) {
        auto* const button = ui.has(name) ? dynamic_cast<Button*>(&ui[name]) : nullptr;
        if (button && button->visible()) return button;
    }
    return nullptr;
}

bool Popup::key(Key key) {
    if (key == Key::Back) back();
    if (key != Key::Enter) return true;
    if (Button* const obvious = obviousButton()) obvious->press();
    return true;
}

namespace {

struct Waiting {
    int builders = 0;
    List<std::unique_ptr<Popup>> popups;
};

}  // namespace

void openPopup(std::unique_ptr<Popup> popup) {
    Scene* const scene = stage().scene();
    if (auto& waiting = context().service<Waiting>(); waiting.builders > 0 || !scene)
        waiting.popups.push_back(std::move(popup));
    else
        scene->add(std::move(popup));
}

PopupsWait::PopupsWait() {
    ++context().service<Waiting>().builders;
}

PopupsWait::~PopupsWait() {
    auto& waiting = context().service<Waiting>();
    if (--waiting.builders > 0) return;
    for (auto& popup : std::exchange(waiting.popups, {})) openPopup(std::move(popup));
}
