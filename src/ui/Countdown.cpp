#include "ui/Countdown.h"

#include "data/Texts.h"
#include "engine/Control.h"
#include "engine/Text.h"

namespace {

// Each tick is a little late, so that the shown number has surely changed.
constexpr double tickDelaySeconds = 0.01;
constexpr double minWaitSeconds = 1;
// The servers' clocks may be slow.
constexpr double serverDelaySeconds = 1;

// A child of its label, so that it ends with the label and is found by the next countdown.
struct CountdownTimer : Widget {};

class TickingTimer : public CountdownTimer {
public:
    TickingTimer(Node& label, const TimePoint& endsAt, std::function<void()> onEnd, CountdownTextFormat textFormat)
        : label_(label), endsAt_(endsAt), onEnd_(std::move(onEnd)), textFormat_(std::move(textFormat)) {
        refresh();
    }

protected:
    // The label is outdated if another scene has covered it.
    void onEnterActiveScene() override {
        refresh();
        nextTick_.stop();
        scheduleNextTick();
    }

private:
    void refresh() {
        std::string text = fillNumberedPlaceholders(
            textFormat_.textTemplate, {durationText(std::max(0., endsAt_.secondsFromNow()), textFormat_.timeFormat)});
        if (auto* button = dynamic_cast<Button*>(&label_)) return button->setTitle(std::move(text));
        if (auto* textNode = dynamic_cast<Text*>(&label_)) textNode->setText(std::move(text));
    }

    void scheduleNextTick() {
        const double secondsLeft = endsAt_.secondsFromNow();
        // `onEnd` may start the countdown again, which must not happen without any pause.
        const double delaySeconds =
            secondsLeft > 0 ? secondsLeft - std::ceil(secondsLeft) + 1 + tickDelaySeconds : minWaitSeconds;
        nextTick_ = runAfter(delaySeconds, [this] { tick(); }, {.usesRealTime = true});
    }

    void tick() {
        refresh();
        if (!endsAt_.hasPassed()) return scheduleNextTick();
        const auto onEnd = std::move(onEnd_);
        destroy();
        onEnd();
    }

    Node& label_;
    const TimePoint endsAt_;
    std::function<void()> onEnd_;
    const CountdownTextFormat textFormat_;
    TaskHandle nextTick_;
};

}  // namespace

void startCountdown(Node& label, const TimePoint& endsAt, std::function<void()> onEnd, CountdownTextFormat textFormat) {
    stopCountdown(label);
    label.addChild(std::make_unique<TickingTimer>(label, endsAt, std::move(onEnd), std::move(textFormat)));
}

void startCountdown(Node& label, const TimePoint& endsAt, Request requestAtEnd, CountdownTextFormat textFormat) {
    requestAtEnd.handlers.isBackground = true;
    const auto sendRequest = [&label, requestAtEnd = std::move(requestAtEnd)] {
        auto& timer = label.makeChild<CountdownTimer>();
        timer.runAfter(serverDelaySeconds, [&timer, requestAtEnd] { fetchUntilSuccessful(timer, requestAtEnd); },
                       {.usesRealTime = true});
    };
    startCountdown(label, endsAt, sendRequest, std::move(textFormat));
}

void stopCountdown(Node& label) {
    for (const auto& child : label.children())
        if (dynamic_cast<CountdownTimer*>(child.get())) return child->destroy();
}
