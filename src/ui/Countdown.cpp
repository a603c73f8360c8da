#include "ui/Countdown.h"

#include "data/Texts.h"
#include "engine/Control.h"
#include "engine/Text.h"

namespace {

constexpr double late = 0.01;  // so that the figure has surely changed
constexpr double leastWait = 1;
constexpr double behind = 1;  // the servers' clocks may be

// Lives in its label, so that a label has only one and takes it along.
struct Counting : Widget {};

class Ticking : public Counting {
public:
    Ticking(Node& label, const Moment& until, std::function<void()> over, Countdown how)
        : label_(label), until_(until), over_(std::move(over)), how_(std::move(how)) {
        show();
    }

protected:
    // It may have been covered for a while.
    void onEnter() override {
        show();
        next_.stop();
        waitForNext();
    }

private:
    void show() {
        std::string text = fillText(how_.text, {timeText(std::max(0., until_.left()), how_.style)});
        if (auto* button = dynamic_cast<Button*>(&label_)) return button->setTitle(std::move(text));
        if (auto* words = dynamic_cast<Text*>(&label_)) words->setText(std::move(text));
    }

    void waitForNext() {
        const double left = until_.left();
        // What comes of its end may start it again, and must not do so all the time.
        const double wait = left > 0 ? left - std::ceil(left) + 1 + late : leastWait;
        next_ = after(wait, [this] { tick(); }, {.real = true});
    }

    void tick() {
        show();
        if (!until_.over()) return waitForNext();
        const auto over = std::move(over_);
        remove();
        over();
    }

    Node& label_;
    const Moment until_;
    std::function<void()> over_;
    const Countdown how_;
    Running next_;
};

}  // namespace

void countDown(Node& label, const Moment& until, std::function<void()> over, Countdown how) {
    stopCountdown(label);
    label.add(std::make_unique<Ticking>(label, until, std::move(over), std::move(how)));
}

void countDown(Node& label, const Moment& until, Question atEnd, Countdown how) {
    atEnd.answer.quiet = true;
    const auto ask = [&label, atEnd = std::move(atEnd)] {
        auto& asking = label.make<Counting>();
        asking.after(behind, [&asking, atEnd] { fetch(asking, atEnd); }, {.real = true});
    };
    countDown(label, until, ask, std::move(how));
}

void stopCountdown(Node& label) {
    for (const auto& child : label.children())
        if (dynamic_cast<Counting*>(child.get())) return child->remove();
}
