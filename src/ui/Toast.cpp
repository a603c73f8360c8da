#include "ui/Toast.h"

#include <cmath>

#include "engine/Clock.h"
#include "engine/Context.h"
#include "engine/Picture.h"
#include "engine/Stage.h"
#include "ui/Overlay.h"
#include "ui/Popup.h"
#include "ui/Told.h"

namespace {

constexpr float widest = 520, least = 200, aroundText = 20;
constexpr float usual = 174;  // above the middle: over the title of a usual box
constexpr float rise = 60;
constexpr float unseen = 1;  // so faint until its place is found
constexpr double readIn = 1.5, always = 1e9;
constexpr double looksAround = 0.3;
constexpr float glide = 0.25, longestStep = 16;  // of the way, and points, each frame
constexpr float worthMoving = 600;               // so much less is hidden elsewhere

// Those that have been read make room for a popup, and the others look for another place.
struct Toasts {
    struct Shown {
        std::string text;
        double seconds;
        Ref<Node> message;
        Rect area = {};  // where it comes to rest
        double since = theClock().real();
    };
    List<Shown> shown;
    std::string kept;  // the one that stays
    Scope scope;

    Toasts() {
        scope.on("popup.opens", [this] {
            for (const Shown& old : shown)
                if (old.message && old.seconds < always && theClock().real() - old.since > readIn)
                    overlay().run(*old.message, sequence(fadeTo(0.2, 0), removeSelf()));
                else if (old.message)
                    lift(old);
        });
    }

    // Its place is found when it begins: by then the screen shows what it speaks of. It makes way for what comes later.
    void lift(const Shown& one) {
        const auto move = [this, to = std::optional<Rect>()](Node& node, float share) mutable {
            if (!to) to = placeFor(node);
            node.setPosition({to->x + to->width / 2, to->y - rise * (1 - share)});
            node.setOpacity(std::max(unseen, 255 * share));
        };
        one.message->setOpacity(unseen);
        overlay().run(*one.message, sequence(tween(0.5, move, Ease::Out), stayAndFade(one.seconds)));
    }

    Action stayAndFade(double seconds) {
        const auto stay = [this, to = Rect(), looked = -looksAround * 2](Node& node, float) mutable {
            if (theClock().game() - looked > looksAround) {
                to = placeFor(node);
                looked = theClock().game();
            }
            const Point way = Point{to.x + to.width / 2, to.y} - node.position();
            const float length = std::hypot(way.x, way.y);
            node.setPosition(node.position() + way * std::min(glide, longestStep / std::max(1.f, length)));
        };
        return sequence(tween(seconds, stay), fadeTo(2, 0, Ease::In), removeSelf());
    }

    // The same message again: it stays where it is, pulses, and its time starts anew.
    void repeat(Shown& one, double seconds) {
        one.seconds = seconds;
        one.since = theClock().real();
        Node& message = *one.message;
        overlay().stop(message);
        overlay().run(message, fadeTo(0.1, 255));
        overlay().run(message, sequence(scaleTo(0.08, 1.1f, Ease::Out), scaleTo(0.12, 1)));
        overlay().run(message, stayAndFade(seconds));
    }

    // Where it hides nothing: neither what shows below it, nor another one. It may outlive a popup, so that what lies
    // under that counts as well, though much less.
    Rect placeFor(const Node& message) {
        const Scene& scene = *stage().scene();
        List<Rect> told = toldIn(scene, overlay()), above;
        for (const auto& child : scene.children())
            if (dynamic_cast<const Popup*>(child.get())) above = toldIn(*child, overlay());
        for (int times = 0; times < 9; ++times) told.insert(told.end(), above.begin(), above.end());
        for (const Shown& other : shown)
            if (other.message && other.message.get() != &message) told.push_back(other.area);
        const Size size = message.size(), room = overlay().size();
        Rect area{(room.width - size.width) / 2, room.height / 2 + usual, size.width, size.height};
        area = freePlace(area, 5, told);
        const auto one = std::ranges::find(shown, &message, [](const Shown& each) { return each.message.get(); });
        if (one == shown.end()) return area;
        if (one->area.width == 0 || hidden(one->area, told) > hidden(area, told) + worthMoving) one->area = area;
        return one->area;
    }
};

std::unique_ptr<Node> plate(const std::string& text, const TextStyle& style) {
    auto label = std::make_unique<Text>(text, style);
    if (label->size().width > widest) {
        TextStyle wrapped = style;
        wrapped.width = widest;
        label->setStyle(wrapped);
        wrapped.height = std::min(label->size().height, overlay().size().height - 2 * aroundText);
        wrapped.fit = Fit::Shrink;
        label->setStyle(wrapped);
    }
    const Size size{std::max(least, label->size().width + 80), label->size().height + aroundText};
    auto plate = std::make_unique<Picture>("plate/tip", size);
    plate->add(std::move(label), {.from = Point{0.5f, 0.5f}});
    return plate;
}

Point middle() {
    return {overlay().size().width / 2, overlay().size().height / 2};
}

}  // namespace

void toast(const std::string& text, double seconds) {
    if (text.empty()) return;
    Toasts& all = context().service<Toasts>();
    std::erase_if(all.shown, [](const Toasts::Shown& old) { return !old.message; });
    const auto same = std::ranges::find(all.shown, text, &Toasts::Shown::text);
    if (same != all.shown.end()) return all.repeat(*same, seconds);
    Node& message = overlay().add(plate(text, {.size = 22, .color = rgb(0xfff2d2), .align = Align::Center}),
                                  {.anchor = Point{0.5f, 0}});
    all.shown.push_back({text, seconds, message});
    all.lift(all.shown.back());
}

void keepTelling(const std::string& text) {
    Toasts& all = context().service<Toasts>();
    if (text == all.kept) return;
    for (const Toasts::Shown& old : all.shown)
        if (old.message && old.seconds == always) old.message->remove();
    all.kept = text;
    toast(text, always);
}

void banner(const std::string& text, double seconds) {
    Node& shown = overlay().add(plate(
        text, {.size = 30, .color = rgb(0xf6dc9c), .shadow = {0, 0, 0, 160}, .align = Align::Center, .spacing = 4}));
    shown.setPosition(middle());
    shown.setScale(0.1f);
    overlay().run(shown,
                  sequence(scaleTo(0.3, 1, Ease::Back), wait(seconds), scaleTo(0.2, 0.2f, Ease::In), removeSelf()));
}
