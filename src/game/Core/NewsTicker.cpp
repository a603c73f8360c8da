/*
 * Scrolls one text after the other through a widget. The current text and its distance live in the
 * source, so whichever ticker runs next continues there. When a text has passed, the next one is
 * taken; an empty one stops the ticker until the source posts its notice.
 */
#include "game/Core/NewsTicker.h"

#include <algorithm>

namespace {

constexpr const char* newTextNotice = "Ticker.wakes";
constexpr float pointsPerSecond = 90;

// Texts from servers may contain line breaks.
RichString inOneLine(RichString line) {
    for (TextRun& run : line.runs)
        std::ranges::replace_if(
            run.text, [](char c) { return c == '\n' || c == '\r'; }, ' ');
    return line;
}

}  // namespace

void NewsTickerSource::notifyNewsTickers() const {
    postNotice(newTextNotice);
}

NewsTicker::NewsTicker(NewsTickerSource& source, Size size, const TextStyle& style)
    : Widget(size), source_(source), text_(makeChild<RichText>(RichString(), style)) {
    setClipsChildren(true);
    text_.place({.offset = Point{0, size.height / 2}, .anchor = Point{0, 0.5f}});
    // A running ticker takes the next text by itself, so the notice matters only to an idle one.
    onNotice(newTextNotice, [this] {
        if (!isRunning_) scrollCurrentOrNextText();
    });
}

// Another ticker may have continued the text while this one was covered.
void NewsTicker::onEnterActiveScene() {
    stopOwnActions(text_);
    scrollCurrentOrNextText();
}

void NewsTicker::scrollCurrentOrNextText() {
    if (source_.currentText_.runs.empty()) {
        source_.currentText_ = inOneLine(source_.takeNextText());
        source_.scrolledDistance_ = 0;
    }
    // The exchange stands left of `&&`, so `isRunning_` is updated even without a handler.
    if (const bool isRunning = !source_.currentText_.runs.empty();
        isRunning != std::exchange(isRunning_, isRunning) && onRunningChanged_)
        onRunningChanged_(isRunning);
    text_.setVisible(isRunning_);
    if (!isRunning_) return;

    text_.setText(source_.currentText_);
    const float startDistance = source_.scrolledDistance_,
                remainingDistance = size().width + text_.size().width - startDistance;
    const auto move = [this, startDistance, remainingDistance](Node& text, float share) {
        source_.scrolledDistance_ = startDistance + remainingDistance * share;
        text.setX(size().width - source_.scrolledDistance_);
    };
    // The text starts at the right edge, or where the last ticker has left it.
    move(text_, 0);
    // With a width of 300 and a text of 150, 450 points take 5 seconds; if 270 are done, the other
    // 180 take 2. The remainder can be negative after a wider ticker, hence the `max`.
    runAction(text_, sequence(tween(std::max(remainingDistance, 0.f) / pointsPerSecond, move), call([this] {
                                  source_.currentText_ = {};
                                  scrollCurrentOrNextText();
                              })));
}
