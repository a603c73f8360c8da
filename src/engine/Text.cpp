#include "engine/Text.h"

#include <algorithm>
#include <cmath>

#include "engine/Clock.h"
#include "engine/Glyphs.h"
#include "engine/LineBreak.h"
#include "engine/Painter.h"
#include "engine/Utf8.h"

namespace {

constexpr std::u32string_view neverFirst = U"，。！？、；：·）》」』”’%…,.!?;:)]}";
constexpr std::u32string_view neverLast = U"（《「『“‘([{";

bool partOfWord(char32_t c) {
    return c > ' ' && c < 0x2e80 && neverFirst.find(c) == neverFirst.npos;
}

int pixelsOf(float size) {
    return std::max(1, int(std::lround(size * textures().scale())));
}

float shareOf(Align align) {
    return align == Align::Left ? 0 : align == Align::Center ? 0.5f : 1;
}

}  // namespace

bool mayBreak(char32_t before, char32_t after) {
    const bool inNumber = (before == '.' || before == ',' || before == ':') && after >= '0' && after <= '9';
    if (after == ' ' || inNumber) return false;
    if (neverFirst.find(after) != neverFirst.npos || neverLast.find(before) != neverLast.npos) return false;
    return !(partOfWord(before) && partOfWord(after));
}

// A number stays in one piece: if it is too long for its box, it gets smaller.
static bool isNumber(std::string_view text) {
    return text.find_first_not_of("0123456789.,/%+-") == text.npos;
}

Text::Text(std::string text, TextStyle style) : text_(std::move(text)), style_(style) {
    setAnchor({0.5f, 0.5f});
    arrange();
}

void Text::setText(std::string text) {
    if (text == text_) return;
    if (entered() && !text_.empty()) changedAt_ = theClock().game();
    const float needed = longest_;
    text_ = std::move(text);
    arrange();
    if (style_.width == 0 || longest_ == needed) return;
    setSize({0, size().height});  // whoever gave it this width may have another one for it now
    arrange();
}

void Text::setText(std::string text, Ink color) {
    setInk(color);
    if (text != text_) setText(std::move(text));
}

void Text::setStyle(const TextStyle& style) {
    style_ = style;
    arrange();
}

void Text::setInk(Ink color) {
    if (color == style_.color) return;
    style_.color = color;
    changed();
}

void Text::arrange() {
    changed();
    generation_ = textures().generation();
    const bool number = isNumber(text_);
    wraps_ = style_.wrap && !number;
    fit(style_.fit == Fit::Shrink || (style_.wrap && number));
    if (cut_ && !wraps_ && !number && style_.fit == Fit::Shrink && style_.height >= 2 * lineHeight_ + style_.lineGap) {
        wraps_ = true;
        fit(true);
    }

    float width = 0;
    for (const Line& line : lines_) width = std::max(width, line.width);
    float height = lineHeight_ * float(lines_.size()) + style_.lineGap * float(lines_.size() - 1);
    if (style_.width > 0) width = style_.width;
    if (style_.height > 0) height = style_.height;
    setSize({width, height});
}

void Text::fit(bool shrinks) {
    constexpr float largest = 1000;
    float size = std::min(style_.size, largest);
    breakLines(size);
    cut_ = cutToBox();
    while (cut_ && shrinks && size > style_.size * 0.6f && size > 14) {
        breakLines(--size);
        cut_ = cutToBox();
    }
}

float Text::room() const {
    return style_.width > 0 ? style_.width + 0.5f : 0;
}

void Text::breakLines(float size) {
    const float scale = textures().scale();
    const int pixels = pixelsOf(size);
    Glyphs& all = glyphs();
    drawnSize_ = size;
    lineHeight_ = all.lineHeight(pixels) / scale;
    lines_.assign(1, {});
    if (size == style_.size) longest_ = 0;
    float inOne = 0;  // how long the line would be if it were not broken

    const float room = wraps_ ? this->room() : 0;
    bool broken = false;     // the line before, for want of room
    std::size_t mayEnd = 0;  // the letter before which the line may be broken
    for (const char32_t c : utf8::points(text_)) {
        if (c == '\r') continue;
        if (c == '\n') {
            lines_.push_back({});
            mayEnd = 0;
            broken = false;
            inOne = 0;
            continue;
        }
        Line* line = &lines_.back();
        const float advance = all.get(c, pixels, 0).advance / scale + style_.spacing;
        if (room > 0 && !line->letters.empty() && mayBreak(line->letters.back().character, c))
            mayEnd = line->letters.size();
        const bool over = room > 0 && line->width + advance - style_.spacing > room;
        if (over && !line->letters.empty() && c != ' ') {
            Line next;
            if (mayEnd > 0 && mayEnd < line->letters.size()) {
                const float from = line->letters[mayEnd].x;
                for (std::size_t i = mayEnd; i < line->letters.size(); ++i)
                    next.letters.push_back({line->letters[i].character, line->letters[i].x - from});
                next.width = line->width - from;
                line->width = from;
                line->letters.resize(mayEnd);
            }
            lines_.push_back(std::move(next));
            line = &lines_.back();
            mayEnd = 0;
            broken = true;
        }
        line->letters.push_back({c, line->width});
        line->width += advance;
        inOne += advance;
        if (size == style_.size) longest_ = std::max(longest_, inOne - style_.spacing);
    }
    if (broken) fillLast();
    for (Line& line : lines_)
        if (!line.letters.empty()) line.width -= style_.spacing;
}

bool Text::cutToBox() {
    if (style_.fit == Fit::Run) return false;
    bool cut = false;
    const float room = this->room();
    if (style_.height > 0) {
        const auto most = std::max<std::size_t>(
            1, std::size_t((style_.height + style_.lineGap + 1) / (lineHeight_ + style_.lineGap)));
        if (lines_.size() > most) {
            cut = true;
            lines_.resize(most);
            endInDots(lines_.back(), room > 0 ? room : lines_.back().width);
        }
    }
    if (wraps_ || room == 0) return cut;
    for (Line& line : lines_) {
        if (line.width <= room) continue;
        cut = true;
        endInDots(line, room);
    }
    return cut;
}

void Text::fillLast() {
    Line &last = lines_.back(), &before = lines_[lines_.size() - 2];
    const std::size_t count = before.letters.size(), from = firstForLast(before.letters, last.letters.size());
    if (from == count) return;

    const float start = before.letters[from].x, moved = before.width - start;
    for (Letter& letter : last.letters) letter.x += moved;
    for (std::size_t i = count; i-- > from;)
        last.letters.insert(last.letters.begin(), {before.letters[i].character, before.letters[i].x - start});
    last.width += moved;
    before.width = start;
    before.letters.resize(from);
}

std::string Text::shown() const {
    std::string all;
    for (const Line& line : lines_) {
        if (&line != &lines_.front()) all += '\n';
        for (const Letter& letter : line.letters) utf8::append(all, letter.character);
    }
    return all;
}

void Text::endInDots(Line& line, float room) {
    const float dots = glyphs().get(U'…', pixelsOf(drawnSize_), 0).advance / textures().scale();
    while (!line.letters.empty() && line.width + dots > room) {
        line.width = line.letters.back().x;
        line.letters.pop_back();
    }
    line.letters.push_back({U'…', line.width});
    line.width += dots;
}

float Text::height() const {
    return lineHeight_ * float(lines_.size()) + style_.lineGap * float(lines_.size() - 1);
}

float Text::top() const {
    return size().height - (style_.height > 0 ? std::max(0.f, (size().height - height()) / 2) : 0);
}

Rect Text::written() const {
    float width = 0;
    for (const Line& line : lines_) width = std::max(width, line.width);
    return {(size().width - width) * shareOf(style_.align), top() - height(), width, height()};
}

void Text::draw(Painter& painter) {
    if (generation_ != textures().generation()) arrange();  // the window has another size now
    const float scale = textures().scale();
    const int pixels = pixelsOf(drawnSize_);
    const int outline = style_.outline.a ? std::max(1, int(std::lround(style_.outlineWidth * scale))) : 0;
    const float share = shareOf(style_.align);

    const auto pass = [&](int edge, Point shift, Color color) {
        if (color.a == 0) return;
        float y = top() + shift.y;
        for (const Line& line : lines_) {
            const float x = (size().width - line.width) * share + shift.x;
            for (const Letter& letter : line.letters) {
                const Glyph& glyph = glyphs().get(letter.character, pixels, edge);
                if (!glyph.page) continue;
                const float width = glyph.width / scale, height = glyph.height / scale;
                painter.image(*glyph.page,
                              {x + letter.x + glyph.x / scale, y - glyph.y / scale - height, width, height},
                              glyph.share, color);
            }
            y -= lineHeight_ + style_.lineGap;
        }
    };
    pass(outline, {0, -1.5f}, style_.shadow);
    if (outline) pass(outline, {}, style_.outline);
    pass(0, {}, style_.color.on(ground()));
}
