/*
 * Queues urgent texts and supplies them one by one to the ticker in a band. Loading a list
 * replaces the whole earlier one, both the waiting texts and those still on a timer. An accepted
 * text notifies the tickers, the queue is then drained from the front, and the band fades with the
 * ticker's running state.
 */
#include "game/Core/UrgentBroadcast.h"

#include "engine/Picture.h"

void UrgentBroadcast::clear() {
    delayTimers_.cancelAll();
    waitingTexts_.clear();
    currentText_ = {};
}

void UrgentBroadcast::load(const Json& messages) {
    // An empty list leaves the queue and the timers untouched, so earlier messages are still
    // shown.
    if (messages.listSize() == 0) return;
    delayTimers_.cancelAll();
    waitingTexts_.clear();
    for (const Json& message : messages) {
        // The timer may fire after `messages` is gone, so the handler keeps its own text and
        // count.
        const auto add = [this, text = message["string"].toString(), repeatCount = message["broadNum"].toInt()] {
            enqueue(text, repeatCount);
        };
        if (const double delaySeconds = message["time"].toDouble(); delaySeconds > 0)
            delayTimers_.runAfter(delaySeconds, add, {.usesRealTime = true});
        else
            add();
    }
}

void UrgentBroadcast::enqueue(const std::string& text, int timesToShow) {
    if (timesToShow <= 0 || text.empty()) return;
    waitingTexts_.insert(waitingTexts_.end(), std::size_t(std::min(timesToShow, 100)), text);
    notifyNewsTickers();
}

RichString UrgentBroadcast::takeNextText() {
    if (waitingTexts_.empty()) return {};
    const std::string text = std::move(waitingTexts_.front());
    waitingTexts_.pop_front();
    return text;
}

UrgentBroadcastBand::UrgentBroadcastBand() : Widget({640, 54}) {
    setAnchor({0.5f, 0.5f});
    setOpacity(0);
    makeChild<Picture>("plate/dark?color=#8f2a23&strength=0.9", Size{size().width + 20, size().height})
        .setPosition({size().width / 2, size().height / 2});
    const TextStyle style{.fontSize = 26, .color = rgb(0xffffff), .outlineColor = rgb(0x000000)};
    makeChild<NewsTicker>(urgentBroadcast(), size(), style).onRunningChanged([this](bool isRunning) {
        runAction(*this, fadeTo(0.3, isRunning ? 255 : 0));
    });
}
