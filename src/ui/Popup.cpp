#include "ui/Popup.h"

#include "engine/Clock.h"
#include "engine/Effect.h"
#include "engine/Picture.h"
#include "engine/Stage.h"
#include "ui/PopupsWait.h"

namespace {
constexpr double shadeGrace = 0.5;
constexpr double growSeconds = 0.1;
constexpr float shine = 0.0058f, leastShine = 1.8f, mostShine = 3.6f;  // for a panel's height: it shows at the edges
}  // namespace

Popup::Popup(const Frame& frame)
    : Widget(stage().room()),
      Screen(static_cast<Widget&>(*this)),
      closesOnShade_(frame.closesOnShade),
      openedAt_(theClock().real()) {
    post("popup.opens");
    setTouchable(true);
    setZ(frame.z);
    make<ColorLayer>(size(), frame.shade);
    panel_ = &load(frame.layout, *this, frame.size);
    if (frame.shines) {
        panel_->setZ(1);
        const float scale = std::clamp(panel_->size().height * shine, leastShine, mostShine);
        showEffect(*this, *this, "xiakejinjie_xunhuan", {.scale = scale, .loop = true});
    }
    for (const std::string& closer : frame.closers)
        if (ui.has(closer)) onTap(closer, [this] { back(); }, {.sound = sfx::close});
    if (frame.grows) {
        panel_->setScale(0.6f);
        Node& lid = make<ColorLayer>(size(), Color{0, 0, 0, 0});  // until things are where they will be touched
        lid.setTouchable(true);
        run(*panel_, scaleTo(growSeconds, 1, Ease::Out), [&lid] { lid.remove(); });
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
    remove();
    tell(closed);
}

void Popup::onClosed(Handler what) {
    closed_ = std::move(what);
}

void Popup::touchEnded(const Touch& touch) {
    if (closesOnShade_ && theClock().real() - openedAt_ > shadeGrace && !panel_->covers(panel_->local(touch.at)))
        back();
}

bool Popup::key(Key key) {
    if (key == Key::Back) back();
    if (key != Key::Enter) return true;
    for (const char* name : {"confirmBtn", "confirm_btn", "okBtn", "btn_know"}) {
        auto* const obvious = ui.has(name) ? dynamic_cast<Button*>(&ui[name]) : nullptr;
        if (!obvious || !obvious->visible()) continue;
        obvious->press();
        break;  // the box may be gone
    }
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
