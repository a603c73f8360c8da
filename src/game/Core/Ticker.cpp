#include "game/Core/Ticker.h"

#include <algorithm>

namespace {

constexpr const char* wakes = "Ticker.wakes";
constexpr float pace = 90;  // points a second

// Whoever wrote them may have begun new lines.
Words inOneLine(Words words) {
    for (Piece& piece : words.pieces)
        std::ranges::replace_if(
            piece.text, [](char c) { return c == '\n' || c == '\r'; }, ' ');
    return words;
}

}  // namespace

void News::wake() const {
    post(wakes);
}

Ticker::Ticker(News& news, Size size, const TextStyle& style)
    : Widget(size), news_(news), text_(make<RichText>(Words(), style)) {
    setClip(true);
    text_.place({.at = Point{0, size.height / 2}, .anchor = Point{0, 0.5f}});
    on(wakes, [this] {
        if (!runs_) roll();
    });
}

// While it was covered, the news may have gone on in another ticker.
void Ticker::onEnter() {
    stop(text_);
    roll();
}

void Ticker::roll() {
    if (news_.line_.pieces.empty()) {
        news_.line_ = inOneLine(news_.next());
        news_.gone_ = 0;
    }
    if (const bool runs = !news_.line_.pieces.empty(); runs != std::exchange(runs_, runs) && changed_) changed_(runs);
    text_.setVisible(runs_);
    if (!runs_) return;

    text_.setWords(news_.line_);
    const float from = news_.gone_, way = size().width + text_.size().width - from;
    const auto move = [this, from, way](Node& text, float share) {
        news_.gone_ = from + way * share;
        text.setX(size().width - news_.gone_);
    };
    move(text_, 0);  // the line before ended in another place
    run(text_, sequence(tween(std::max(way, 0.f) / pace, move), call([this] {
                            news_.line_ = {};
                            roll();
                        })));
}
