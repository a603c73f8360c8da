#include "ui/Toast.h"

#include "engine/Clock.h"
#include "engine/Context.h"
#include "engine/Picture.h"
#include "ui/Overlay.h"

namespace {

constexpr float widest = 520, least = 256, gap = 6;
constexpr float rise = 174;  // over the title of a usual box
constexpr double readIn = 1.5;

// Each stands on a place of its own, which moves up when the next one comes. Those that have been read make room for a
// popup.
struct Toasts {
    struct Shown {
        std::string text;
        Ref<Node> place;
        float y;
        double since = theClock().real();
    };
    std::vector<Shown> shown;
    Scope scope;

    Toasts() {
        scope.on("popup.opens", [this] {
            for (const Shown& old : shown)
                if (old.place && theClock().real() - old.since > readIn)
                    overlay().run(*old.place, sequence(fadeTo(0.2, 0), removeSelf()));
        });
    }
};

std::unique_ptr<Node> plate(const std::string& text, const TextStyle& style) {
    auto label = std::make_unique<Text>(text, style);
    if (label->size().width > widest) {
        TextStyle wrapped = style;
        wrapped.width = widest;
        label->setStyle(wrapped);
    }
    const Size size{std::max(least, label->size().width + 80), label->size().height + 28};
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
    auto& shown = context().service<Toasts>().shown;
    std::erase_if(shown, [&](const Toasts::Shown& old) {
        if (old.place && old.text == text) old.place->remove();
        return !old.place;
    });
    auto message = plate(text, {.size = 22, .color = rgb(0xfff2d2), .align = Align::Center});
    for (auto& [_, place, y, since] : shown) {
        y += message->size().height + gap;
        overlay().stop(*place);
        overlay().run(*place, moveTo(0.2, {middle().x, y}, Ease::Out));
    }
    Node& place = overlay().make<Node>();
    place.setPosition(middle());
    Node& moving = place.add(std::move(message), {.anchor = Point{0.5f, 0}});
    shown.push_back({text, place, middle().y});
    overlay().run(moving, sequence(moveBy(0.5, {0, rise}, Ease::Out), wait(seconds), fadeTo(2, 0, Ease::In)),
                  [place = Ref<Node>(place)] {
                      if (place) place->remove();
                  });
}

void banner(const std::string& text, double seconds) {
    Node& shown = overlay().add(plate(
        text, {.size = 30, .color = rgb(0xf6dc9c), .shadow = {0, 0, 0, 160}, .align = Align::Center, .spacing = 4}));
    shown.setPosition(middle());
    shown.setScale(0.1f);
    overlay().run(shown,
                  sequence(scaleTo(0.3, 1, Ease::Back), wait(seconds), scaleTo(0.2, 0.2f, Ease::In), removeSelf()));
}
