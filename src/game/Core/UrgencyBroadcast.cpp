/*
 * Holds urgent texts in a queue and hands them out one at a time to the ticker inside a band. A
 * loaded item joins the queue at once or, with a positive time, after a delay, and an accepted
 * addition calls `wake`. The band starts transparent and fades in or out as the ticker reports
 * that it runs or stops.
 */
#include "game/Core/UrgencyBroadcast.h"

#include "engine/Picture.h"

void UrgencyBroadcast::clear() {
    delays_.end();
    waiting_.clear();
    line_ = {};
}

void UrgencyBroadcast::load(const Value& items) {
    if (items.size() == 0) return;
    waiting_.clear();
    for (const Value& item : items) {
        const auto add = [this, text = item["string"].toString(), times = item["broadNum"].toInt()] {
            queue(text, times);
        };
        if (const double delay = item["time"].toDouble(); delay > 0)
            delays_.after(delay, add, {.real = true});
        else
            add();
    }
}

void UrgencyBroadcast::queue(const std::string& text, int times) {
    if (times <= 0 || text.empty()) return;
    // A text is queued once per showing, capped at 100, so a count of 250 adds 100 copies at the
    // end.
    waiting_.insert(waiting_.end(), std::size_t(std::min(times, 100)), text);
    wake();
}

Words UrgencyBroadcast::next() {
    if (waiting_.empty()) return {};
    const std::string text = std::move(waiting_.front());
    waiting_.pop_front();
    return text;
}

UrgencyBand::UrgencyBand() : Widget({640, 54}) {
    setAnchor({0.5f, 0.5f});
    setOpacity(0);
    make<Picture>("plate/dark?color=#8f2a23&strength=0.9", Size{size().width + 20, size().height})
        .setPosition({size().width / 2, size().height / 2});
    const TextStyle style{.size = 26, .color = rgb(0xffffff), .outline = rgb(0x000000)};
    make<Ticker>(urgencyBroadcast(), size(), style).onChange([this](bool runs) {
        run(*this, fadeTo(0.3, runs ? 255 : 0));
    });
}
