#include "ui/Popup.h"

#include <cmath>

#include "engine/AudioPlayer.h"
#include "engine/Clock.h"
#include "engine/Effect.h"
#include "engine/Picture.h"
#include "engine/SceneManager.h"
#include "ui/Animations.h"
#include "ui/PopupDeferral.h"

namespace {

constexpr double zoomSeconds = 0.1, fadeOutSeconds = 0.12, glowFadeSeconds = 0.25;
constexpr float startOpacity = 80;
// Touches shortly after a popup has opened or closed may be meant for what was there before.
constexpr double ignoredTouchSeconds = 0.5;
// A touch that moves further is not a tap.
constexpr float maxTapDistance = 20;
// The glow is as large as the panel needs to make it visible at the edges.
constexpr float glowScalePerHeight = 0.0058f, minGlowScale = 1.8f, maxGlowScale = 3.6f;

// The real time at which a popup was last opened or closed.
struct LastPopupChange {
    double at = -ignoredTouchSeconds;
};

void recordPopupChange() {
    context().service<LastPopupChange>().at = theClock().realSecondsSinceStart();
}

// Darkens the screen behind a popup.
class Shade : public ColorLayer {
public:
    Shade(Size size, Color color) : ColorLayer(size, color), maxOpacity_(color.a) {}
    float maxOpacity() const { return maxOpacity_; }

private:
    // The opacity of the finished shade, from 0 to 255.
    const float maxOpacity_;
};

// Draws a closed popup while it fades. It receives no touches, and its nodes cannot be found.
class FadingImage : public Widget {
public:
    explicit FadingImage(Node& popup) : content_(popup.size()) {
        setPosition(popup.position());
        setZOrder(popup.zOrder());
        while (!popup.children().empty()) {
            Node& child = content_.addChild(popup.children().front()->detach());
            if (auto* const shade = dynamic_cast<Shade*>(&child)) shade_ = shade;
        }
        runAction(*this, sequence(fadeTo(fadeOutSeconds, 0, Easing::In), destroySelf()));
    }

    // Lets another popup darken the screen instead. Returns the shade's last opacity, from 0 to 255.
    float hideShade() {
        if (!shade_ || !shade_->isVisible()) return 0;
        shade_->setVisible(false);
        return shade_->maxOpacity() * opacity255() / 255;
    }

protected:
    void draw(Painter& painter) override { content_.paintTree(painter); }

private:
    Node content_;
    Shade* shade_ = nullptr;
};

// Returns the siblings with the same z-order that are drawn later.
List<WeakRef<Node>> siblingsDrawnAfter(const Node& node) {
    List<WeakRef<Node>> later;
    bool isLater = false;
    for (const auto& sibling : node.parent()->children()) {
        if (isLater && sibling->zOrder() == node.zOrder()) later.emplace_back(*sibling);
        isLater = isLater || sibling.get() == &node;
    }
    return later;
}

void bringToFront(Node& node) {
    const int z = node.zOrder();
    node.setZOrder(z + 1);
    node.setZOrder(z);
}

// The z-order below the panel: the shade, and above it the popup that was closed before.
enum { ShadeZ = -3, FormerPopupZ };

// Hides the shades of popups that have just been closed, and returns their highest opacity, from 0 to 255. Their fading
// images move above the new popup's shade, unless that popup fades in as a whole.
float replaceFormerPopups(Node& popup, bool isOpaque) {
    float darkness = 0;
    List<FadingImage*> images;
    for (const auto& sibling : popup.parent()->children())
        if (auto* const image = dynamic_cast<FadingImage*>(sibling.get())) images.push_back(image);
    for (FadingImage* const image : images) {
        darkness = std::max(darkness, image->hideShade());
        if (!isOpaque) continue;
        image->moveToParentInPlace(popup);
        image->setZOrder(FormerPopupZ);
    }
    return darkness;
}

// The screen stays dark when one popup follows another.
Action darkenSoftly(bool isPopupOpaque) {
    return tween(zoomSeconds, [=, first = std::optional<float>()](Node& node, float share) mutable {
        if (!first) {
            const float darkness = replaceFormerPopups(*node.parent(), isPopupOpaque);
            first = std::min(255.f, 255 * darkness / std::max(1.f, static_cast<Shade&>(node).maxOpacity()));
        }
        node.setOpacity(std::lerp(*first, 255.f, share));
    });
}

}  // namespace

Popup::Popup(const PanelOptions& options)
    : Widget(scenes().topSceneSize()),
      UiController(static_cast<Widget&>(*this)),
      closesOnTapOutside_(options.closesOnTapOutside) {
    postNotice("popup.opens");
    recordPopupChange();
    setTouchable(true);
    setZOrder(options.zOrder);
    Shade& shade = makeChild<Shade>(size(), options.shadeColor);
    shade.setZOrder(ShadeZ);
    shade.setOpacity(0);
    runAction(shade, darkenSoftly(options.zoomsIn));
    panel_ = &addLayout(options.layout, *this, options.panelSize);
    if (options.hasGlow) {
        panel_->setZOrder(1);
        const float scale = std::clamp(panel_->size().height * glowScalePerHeight, minGlowScale, maxGlowScale);
        Effect& glow = loopEffect(*this, *this, "xiakejinjie_xunhuan", {.scale = scale});
        runAction(glow, fadeIn(glowFadeSeconds, 0));
    }
    for (const std::string& buttonName : options.closeButtonNames)
        if (ui.has(buttonName))
            closeButtons_.emplace_back(onTap(buttonName, [this] { goBack(); }, {.soundName = sfx::close}));
    if (options.zoomsIn) {
        panel_->setScale(0.6f);
        // Blocks touches until the panel has its full size.
        Node& inputShield = makeChild<ColorLayer>(size(), Color{0, 0, 0, 0});
        inputShield.setTouchable(true);
        runAction(*panel_, together(scaleTo(zoomSeconds, 1, Easing::Out), fadeIn(zoomSeconds, startOpacity)),
                  [&inputShield] { inputShield.destroy(); });
    } else {
        runAction(*this, fadeIn(zoomSeconds, startOpacity));
    }
}

// The popup may have been created while a scene of another size was open.
void Popup::onEnterActiveScene() {
    const Size oldSize = size(), newSize = scenes().topScene()->size();
    if (newSize == oldSize) return;
    setSize(newSize);
    for (const auto& child : children()) {
        if (child.get() != panel_ && child->size() == oldSize)
            child->setSize(newSize);
        else
            child->setPosition(child->position() +
                               Point{newSize.width - oldSize.width, newSize.height - oldSize.height} * 0.5f);
    }
}

void Popup::close() {
    if (std::exchange(isClosing_, true)) return;
    const Handler onClosed = std::move(onClosed_);
    recordPopupChange();
    const WeakRef<Node> below = isInActiveScene() ? parent() : nullptr;
    const List<WeakRef<Node>> siblings = below ? siblingsDrawnAfter(*this) : List<WeakRef<Node>>();
    std::unique_ptr<Node> self = endLifetimeAndDetach();
    if (self && isVisible() && below && below->isInActiveScene()) {
        below->makeChild<FadingImage>(*self);
        // The fading image must not cover what covered the popup.
        for (const WeakRef<Node>& sibling : siblings)
            if (sibling) bringToFront(*sibling);
    }
    destroyDetached(std::move(self));
    notifyOpener(onClosed);
}

void Popup::setCloseHandler(Handler handler) {
    onClosed_ = std::move(handler);
}

void Popup::touchEnded(const Touch& touch) {
    const auto isBeside = [this](ScenePoint at) { return !panel_->hitTest(panel_->toLocal(at)); };
    const Point movement = touch.totalMovement();
    const bool isTap = std::hypot(movement.x, movement.y) < maxTapDistance;
    const bool isMeant = touch.startedAtRealSeconds - context().service<LastPopupChange>().at > ignoredTouchSeconds;
    if (closesOnTapOutside_ && isTap && isMeant && isBeside(touch.startPosition) && isBeside(touch.position))
        pressCloseButtonOrGoBack();
}

void Popup::pressCloseButtonOrGoBack() {
    const auto closeButton = std::ranges::find_if(closeButtons_, [](const WeakRef<Button>& candidate) {
        return candidate && candidate->isVisibleInActiveScene();
    });
    if (closeButton != closeButtons_.end()) return (*closeButton)->triggerTap();
    audio().play(sfx::close);
    goBack();
}

Button* Popup::confirmButton() {
    for (const char* name : {"confirmBtn", "confirm_btn", "okBtn", "btn_know"}) {
        auto* const button = ui.has(name) ? dynamic_cast<Button*>(&ui[name]) : nullptr;
        if (button && button->isVisible()) return button;
    }
    return nullptr;
}

bool Popup::handleKey(Key key) {
    if (key == Key::Back) goBack();
    if (key != Key::Enter) return true;
    if (Button* const button = confirmButton()) button->triggerTap();
    return true;
}

namespace {

struct WaitingPopups {
    int builderCount = 0;
    List<std::unique_ptr<Popup>> popups;
};

}  // namespace

Popup& openPopup(std::unique_ptr<Popup> popup) {
    Popup& opened = *popup;
    Scene* const scene = scenes().topScene();
    if (auto& waiting = context().service<WaitingPopups>(); waiting.builderCount > 0 || !scene)
        waiting.popups.push_back(std::move(popup));
    else
        scene->addChild(std::move(popup));
    return opened;
}

PopupDeferral::PopupDeferral() {
    ++context().service<WaitingPopups>().builderCount;
}

PopupDeferral::~PopupDeferral() {
    auto& waiting = context().service<WaitingPopups>();
    if (--waiting.builderCount > 0) return;
    for (auto& popup : std::exchange(waiting.popups, {})) openPopup(std::move(popup));
}
