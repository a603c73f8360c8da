#include "ui/Toast.h"

#include <cmath>

#include "engine/Clock.h"
#include "engine/Context.h"
#include "engine/Picture.h"
#include "engine/SceneManager.h"
#include "ui/FreeSpace.h"
#include "ui/Overlay.h"
#include "ui/Popup.h"

namespace {

constexpr float maxWidth = 520, minWidth = 200, textMargin = 20;
// Toasts appear above the title of a popup of usual size.
constexpr float standardHeightAboveMiddle = 174;
constexpr float riseDistance = 60;
// The toast is invisible until its place has been found.
constexpr float invisibleOpacity = 1;
constexpr double readingSeconds = 1.5, permanentSeconds = 1e9;
constexpr double placeUpdateSeconds = 0.3;
// A toast moves by this share of the distance in each frame, but at most by `maxStep` points.
constexpr float glideShare = 0.25, maxStep = 16;
// A toast only moves if it then hides this much less content, in square points.
constexpr float minGainForMoving = 600;

// All visible toasts. When a popup opens, toasts that were visible long enough to be read fade, and the others move.
struct Toasts {
    struct ShownToast {
        std::string text;
        double seconds;
        WeakRef<Node> message;
        // The area in which the toast comes to rest.
        Rect area = {};
        double shownAt = theClock().realSecondsSinceStart();
    };
    List<ShownToast> shown;
    std::string permanentText;
    Scope scope;

    Toasts() {
        scope.onNotice("popup.opens", [this] {
            for (const ShownToast& old : shown)
                if (old.message && old.seconds < permanentSeconds &&
                    theClock().realSecondsSinceStart() - old.shownAt > readingSeconds)
                    overlay().runAction(*old.message, sequence(fadeTo(0.2, 0), destroySelf()));
                else if (old.message)
                    riseToPlace(old);
        });
    }

    // The place is found when the animation starts, since the screen may only then show what the toast is about.
    void riseToPlace(const ShownToast& shownToast) {
        const auto move = [this, to = std::optional<Rect>()](Node& node, float share) mutable {
            if (!to) to = findArea(node);
            node.setPosition({to->x + to->width / 2, to->y - riseDistance * (1 - share)});
            node.setOpacity(std::max(invisibleOpacity, 255 * share));
        };
        shownToast.message->setOpacity(invisibleOpacity);
        overlay().runAction(*shownToast.message,
                            sequence(tween(0.5, move, Easing::Out), stayAndFade(shownToast.seconds)));
    }

    Action stayAndFade(double seconds) {
        const auto stay = [this, to = Rect(), lastSearchAt = -placeUpdateSeconds * 2](Node& node, float) mutable {
            if (theClock().gameSecondsSinceStart() - lastSearchAt > placeUpdateSeconds) {
                to = findArea(node);
                lastSearchAt = theClock().gameSecondsSinceStart();
            }
            const Point distance = Point{to.x + to.width / 2, to.y} - node.position();
            const float length = std::hypot(distance.x, distance.y);
            node.setPosition(node.position() + distance * std::min(glideShare, maxStep / std::max(1.f, length)));
        };
        return sequence(tween(seconds, stay), fadeTo(2, 0, Easing::In), destroySelf());
    }

    // The same text is not shown twice: the toast pulses and stays longer.
    void repeat(ShownToast& shownToast, double seconds) {
        seconds = std::max(seconds, shownToast.seconds);  // A permanent toast stays permanent.
        shownToast.seconds = seconds;
        shownToast.shownAt = theClock().realSecondsSinceStart();
        Node& message = *shownToast.message;
        overlay().stopOwnActions(message);
        overlay().runAction(message, fadeTo(0.1, 255));
        overlay().runAction(message, sequence(scaleTo(0.08, 1.1f, Easing::Out), scaleTo(0.12, 1)));
        overlay().runAction(message, stayAndFade(seconds));
    }

    // Finds a place that hides neither content nor other toasts. Content below a popup counts less, since the toast may
    // stay longer than the popup.
    Rect findArea(const Node& message) {
        const Scene& scene = *scenes().topScene();
        List<Rect> occupied = contentAreasWithTextTwice(scene, overlay()), popupContent;
        for (const auto& child : scene.children())
            if (dynamic_cast<const Popup*>(child.get())) popupContent = contentAreasWithTextTwice(*child, overlay());
        for (int times = 0; times < 9; ++times)
            occupied.insert(occupied.end(), popupContent.begin(), popupContent.end());
        for (const ShownToast& other : shown)
            if (other.message && other.message.get() != &message) occupied.push_back(other.area);
        const Size size = message.size(), overlaySize = overlay().size();
        Rect area{(overlaySize.width - size.width) / 2, overlaySize.height / 2 + standardHeightAboveMiddle, size.width,
                  size.height};
        area = findLeastCoveringArea(area, 5, occupied);
        const auto shownToast =
            std::ranges::find(shown, &message, [](const ShownToast& each) { return each.message.get(); });
        if (shownToast == shown.end()) return area;
        if (shownToast->area.width == 0 ||
            totalOverlapArea(shownToast->area, occupied) > totalOverlapArea(area, occupied) + minGainForMoving)
            shownToast->area = area;
        return shownToast->area;
    }
};

std::unique_ptr<Node> makePlate(const std::string& text, const TextStyle& style) {
    auto label = std::make_unique<Text>(text, style);
    if (label->size().width > maxWidth) {
        TextStyle wrapped = style;
        wrapped.boxWidth = maxWidth;
        label->setStyle(wrapped);
        wrapped.boxHeight = std::min(label->size().height, overlay().size().height - 2 * textMargin);
        wrapped.fit = TextFit::Shrink;
        label->setStyle(wrapped);
    }
    const Size size{std::max(minWidth, label->size().width + 80), label->size().height + textMargin};
    auto plate = std::make_unique<Picture>("plate/tip", size);
    plate->addChild(std::move(label), {.parentAnchor = Point{0.5f, 0.5f}});
    return plate;
}

Point overlayCenter() {
    return {overlay().size().width / 2, overlay().size().height / 2};
}

}  // namespace

void showToast(const std::string& text, double seconds) {
    if (text.empty()) return;
    Toasts& toasts = context().service<Toasts>();
    std::erase_if(toasts.shown, [](const Toasts::ShownToast& old) { return !old.message; });
    const auto same = std::ranges::find(toasts.shown, text, &Toasts::ShownToast::text);
    if (same != toasts.shown.end()) return toasts.repeat(*same, seconds);
    Node& message = overlay().addChild(
        makePlate(text, {.fontSize = 22, .color = rgb(0xfff2d2), .align = Align::Center}), {.anchor = Point{0.5f, 0}});
    toasts.shown.push_back({text, seconds, message});
    toasts.riseToPlace(toasts.shown.back());
}

void setPermanentToast(const std::string& text) {
    Toasts& toasts = context().service<Toasts>();
    if (text == toasts.permanentText) return;
    for (const Toasts::ShownToast& old : toasts.shown)
        if (old.message && old.seconds == permanentSeconds) old.message->destroy();
    toasts.permanentText = text;
    showToast(text, permanentSeconds);
}

void showBanner(const std::string& text, double seconds) {
    Node& shown = overlay().addChild(makePlate(text, {.fontSize = 30,
                                                      .color = rgb(0xf6dc9c),
                                                      .shadowColor = {0, 0, 0, 160},
                                                      .align = Align::Center,
                                                      .letterSpacing = 4}));
    shown.setPosition(overlayCenter());
    shown.setScale(0.1f);
    overlay().runAction(
        shown, sequence(scaleTo(0.3, 1, Easing::Back), wait(seconds), scaleTo(0.2, 0.2f, Easing::In), destroySelf()));
}
