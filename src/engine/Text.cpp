/*
 * Lays out a text as lines of placed letters and draws them with glyphs from the atlas.
 * updateLayout is the centre: fitToBox tries font sizes, for each of which breakLines builds
 * lines_ anew and truncateToBox cuts them to the box. The resulting lines_, lineHeight_ and
 * effectiveFontSize_ belong together and are what draw uses. Changes to the text or its metrics
 * therefore have to go through updateLayout, while a new colour only needs a redraw.
 */
#include "engine/Text.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/Clock.h"
#include "engine/GlyphAtlas.h"
#include "engine/LineBreak.h"
#include "engine/Painter.h"
#include "engine/Utf8.h"

namespace {

constexpr float unlimitedWidth = std::numeric_limits<float>::infinity();

int toPixels(float size) {
    return std::max(1, int(std::lround(size * textures().pixelsPerPoint())));
}

// The share of the free width that goes to the left of a line.
float alignmentShare(Align align) {
    return align == Align::Left ? 0 : align == Align::Center ? 0.5f : 1;
}

// Numbers are never wrapped. They shrink if they are too long for their box.
bool isNumber(std::string_view text) {
    return text.find_first_not_of("0123456789.,/%+-") == text.npos;
}

}  // namespace

Text::Text(std::string text, TextStyle style) : text_(std::move(text)), style_(style) {
    setAnchor({0.5f, 0.5f});
    updateLayout();
}

void Text::setText(std::string text) {
    if (text == text_) return;
    // Filling an empty text, or changing one outside the active scene, does not count as a visible
    // change.
    if (isInActiveScene() && !text_.empty()) lastVisibleChangeAtGameSeconds_ = theClock().gameSecondsSinceStart();
    // Saved now, because updateLayout overwrites unwrappedWidth_.
    const float previousWidth = unwrappedWidth_;
    text_ = std::move(text);
    updateLayout();
    if (style_.boxWidth > 0 && unwrappedWidth_ != previousWidth) askParentForWidth();
}

// A `SelfArrangingGroup` reacts to any new size by computing the width of its children again. If there is none, the
// text keeps the width of its style.
void Text::askParentForWidth() {
    // With a fixed box width, updateLayout would set the same size again. Going through width 0
    // makes it a new one.
    setSize({0, size().height});
    updateLayout();
}

void Text::setText(std::string text, AdaptiveColor color) {
    setTextColor(color);
    if (text != text_) setText(std::move(text));
}

void Text::setStyle(const TextStyle& style) {
    style_ = style;
    updateLayout();
}

void Text::setTextColor(AdaptiveColor color) {
    if (color == style_.color) return;
    style_.color = color;
    requestRedraw();
}

void Text::updateLayout() {
    requestRedraw();
    // Lets draw notice that the glyph measures are out of date.
    rendererGeneration_ = textures().rendererGeneration();
    const bool isNumeric = isNumber(text_);
    mayWrapLines_ = style_.wrapsLines && !isNumeric;
    // A number in a wrapping style may shrink whatever its fit is, since it cannot continue on a
    // second line.
    fitToBox(style_.fit == TextFit::Shrink || (style_.wrapsLines && isNumeric));
    // If a single line is cut off even at the smallest size, it is wrapped after all, provided
    // that two lines fit: with a line height of 20 and a gap of 4, the box needs 44. lineHeight_
    // is that of the shrunken size here, but fitToBox starts again from the full size.
    if (isTruncated_ && !mayWrapLines_ && !isNumeric && style_.fit == TextFit::Shrink &&
        style_.boxHeight >= 2 * lineHeight_ + style_.lineGap) {
        mayWrapLines_ = true;
        fitToBox(true);
    }

    float width = 0;
    for (const Line& line : lines_) width = std::max(width, line.width);
    if (style_.boxWidth > 0) width = style_.boxWidth;
    setSize({width, style_.boxHeight > 0 ? style_.boxHeight : linesHeight()});
}

// Goes down in steps of 1 until the text fits, or until the size reaches 60% of the style's or 14,
// whichever comes first. So 40 ends at 24 at the latest, and 20 at 14.
void Text::fitToBox(bool canShrink) {
    constexpr float minSize = 14, maxSize = 1000, minShare = 0.6f;
    float size = std::min(style_.fontSize, maxSize);
    breakLines(size);
    isTruncated_ = truncateToBox();
    while (isTruncated_ && canShrink && size > style_.fontSize * minShare && size > minSize) {
        // The lines have to be built again, as truncateToBox has removed letters from them.
        breakLines(--size);
        isTruncated_ = truncateToBox();
    }
}

float Text::availableLineWidth() const {
    constexpr float roundingTolerance = 0.5f;
    return style_.boxWidth > 0 ? style_.boxWidth + roundingTolerance : unlimitedWidth;
}

void Text::breakLines(float fontSize) {
    const float scale = textures().pixelsPerPoint();
    const int pixels = toPixels(fontSize);
    GlyphAtlas& atlas = glyphAtlas();
    effectiveFontSize_ = fontSize;
    lineHeight_ = atlas.lineHeight(pixels) / scale;
    // There is always at least one line, even for an empty text. lines_.back() and linesHeight
    // rely on this.
    lines_.assign(1, {});
    // Measured only at the full size, so that shrinking does not change the width that setText
    // compares.
    if (fontSize == style_.fontSize) unwrappedWidth_ = 0;
    float unbrokenWidth = 0;  // The width of the current paragraph if it were a single line.

    const float maxWidth = mayWrapLines_ ? availableLineWidth() : unlimitedWidth;
    bool wasWrapped = false;         // Whether the current line continues the previous one.
    std::size_t lastBreakIndex = 0;  // The last letter of the line before which it may be broken. 0: there is none.
    for (const char32_t c : utf8::toCodePoints(text_)) {
        if (c == '\r') continue;
        if (c == '\n') {
            lines_.push_back({});
            lastBreakIndex = 0;
            wasWrapped = false;
            unbrokenWidth = 0;
            continue;
        }
        Line* line = &lines_.back();
        const float advance = atlas.get(c, pixels, 0).advance / scale + style_.letterSpacing;
        // The index is the one that c is about to get, so a break may also fall directly before c.
        if (!line->letters.empty() && canBreakBetween(line->letters.back().character, c))
            lastBreakIndex = line->letters.size();
        // The spacing after the last letter does not count: at a width of 90, an advance of 12
        // that includes a spacing of 2 reaches 100.
        const bool isTooWide = line->width + advance - style_.letterSpacing > maxWidth;
        // Spaces may hang over the end instead of starting a new line. A first letter is placed
        // even if it is too wide, so no line stays empty because of it.
        if (isTooWide && !line->letters.empty() && c != ' ') {
            Line next;
            // Takes the letters after the last possible break along to the new line, shifted to
            // start at 0. Without such a break, the word is split before c.
            if (lastBreakIndex > 0 && lastBreakIndex < line->letters.size()) {
                const float from = line->letters[lastBreakIndex].x;
                for (std::size_t i = lastBreakIndex; i < line->letters.size(); ++i)
                    next.letters.push_back({line->letters[i].character, line->letters[i].x - from});
                next.width = line->width - from;
                line->width = from;
                line->letters.resize(lastBreakIndex);
            }
            lines_.push_back(std::move(next));
            // push_back may have moved the lines, so the old pointer is invalid.
            line = &lines_.back();
            lastBreakIndex = 0;
            wasWrapped = true;
        }
        line->letters.push_back({c, line->width});
        line->width += advance;
        unbrokenWidth += advance;
        if (fontSize == style_.fontSize)
            unwrappedWidth_ = std::max(unwrappedWidth_, unbrokenWidth - style_.letterSpacing);
    }
    // Comes before the spacing is removed below, since it adds up widths that still include it.
    // wasWrapped ensures that the last two lines belong to the same paragraph.
    if (wasWrapped) avoidOrphans();
    for (Line& line : lines_)
        if (!line.letters.empty()) line.width -= style_.letterSpacing;
}

bool Text::truncateToBox() {
    if (style_.fit == TextFit::Overflow) return false;
    bool wasTruncated = false;
    const float maxWidth = availableLineWidth();
    if (style_.boxHeight > 0) {
        // The gap is added because n lines have only n - 1 gaps, and the 1 allows for rounding. At
        // a height of 63, lines of 20 and a gap of 2, 66 / 22 allows 3 lines.
        const auto maxLineCount = std::max<std::size_t>(
            1, std::size_t((style_.boxHeight + style_.lineGap + 1) / (lineHeight_ + style_.lineGap)));
        if (lines_.size() > maxLineCount) {
            wasTruncated = true;
            lines_.resize(maxLineCount);
            // Without a width limit, the ellipsis has to fit into the line's present width, so it
            // replaces the last letters.
            truncateWithEllipsis(lines_.back(), maxWidth < unlimitedWidth ? maxWidth : lines_.back().width);
        }
    }
    // breakLines has already kept wrapped lines to the width.
    if (mayWrapLines_) return wasTruncated;
    for (Line& line : lines_) {
        if (line.width <= maxWidth) continue;
        wasTruncated = true;
        truncateWithEllipsis(line, maxWidth);
    }
    return wasTruncated;
}

void Text::avoidOrphans() {
    Line &lastLine = lines_.back(), &previousLine = lines_[lines_.size() - 2];
    const std::size_t count = previousLine.letters.size(),
                      from = firstIndexToMoveToLastLine(previousLine.letters, lastLine.letters.size());
    if (from == count) return;

    // With letters at 0, 10, 20 and 30, a width of 40 and from = 2, the last two move to 0 and 10
    // of the last line, whose own letters shift by 20.
    const float start = previousLine.letters[from].x, moved = previousLine.width - start;
    for (PlacedLetter& letter : lastLine.letters) letter.x += moved;
    // Runs backwards, because each letter is inserted at the front.
    for (std::size_t i = count; i-- > from;)
        lastLine.letters.insert(lastLine.letters.begin(),
                                {previousLine.letters[i].character, previousLine.letters[i].x - start});
    lastLine.width += moved;
    previousLine.width = start;
    previousLine.letters.resize(from);
}

std::string Text::textAsDrawn() const {
    std::string all;
    for (const Line& line : lines_) {
        if (&line != &lines_.front()) all += '\n';
        for (const PlacedLetter& letter : line.letters) utf8::appendCodePoint(all, letter.character);
    }
    return all;
}

void Text::truncateWithEllipsis(Line& line, float maxWidth) {
    const float dots = glyphAtlas().get(U'…', toPixels(effectiveFontSize_), 0).advance / textures().pixelsPerPoint();
    while (!line.letters.empty() && line.width + dots > maxWidth) {
        // The x of the removed letter is where the line ended before it.
        line.width = line.letters.back().x;
        line.letters.pop_back();
    }
    line.letters.push_back({U'…', line.width});
    line.width += dots;
}

float Text::linesHeight() const {
    return lineHeight_ * float(lines_.size()) + style_.lineGap * float(lines_.size() - 1);
}

// y grows upwards, so the first line is at the top of the box. In a box of 100, lines of 40 are
// centred and start at 70. Lines that are higher than the box start at its top.
float Text::topY() const {
    return size().height - (style_.boxHeight > 0 ? std::max(0.f, (size().height - linesHeight()) / 2) : 0);
}

Rect Text::textBounds() const {
    float width = 0;
    for (const Line& line : lines_) width = std::max(width, line.width);
    return {(size().width - width) * alignmentShare(style_.align), topY() - linesHeight(), width, linesHeight()};
}

void Text::draw(Painter& painter) {
    if (rendererGeneration_ != textures().rendererGeneration()) updateLayout();  // The window was resized.
    const float scale = textures().pixelsPerPoint();
    const int pixels = toPixels(effectiveFontSize_);
    // A visible outline is at least one pixel wide, even at a small scale.
    const int outline = style_.outlineColor.a ? std::max(1, int(std::lround(style_.outlineWidth * scale))) : 0;
    const float share = alignmentShare(style_.align);

    const auto drawLetters = [&](int outlineWidth, Point shift, Color color) {
        if (color.a == 0) return;
        float y = topY() + shift.y;
        for (const Line& line : lines_) {
            const float x = (size().width - line.width) * share + shift.x;
            for (const PlacedLetter& letter : line.letters) {
                const Glyph& glyph = glyphAtlas().get(letter.character, pixels, outlineWidth);
                // A glyph without a texture draws nothing, but the letters after it keep their
                // places, as x was set by breakLines.
                if (!glyph.texture) continue;
                const float width = glyph.width / scale, height = glyph.height / scale;
                painter.drawImage(*glyph.texture,
                                  {x + letter.x + glyph.leftFromPen / scale, y - glyph.topBelowLineTop / scale - height,
                                   width, height},
                                  glyph.normalizedTextureRegion, color);
            }
            y -= lineHeight_ + style_.lineGap;
        }
    };
    // The order matters, since later passes cover earlier ones: shadow, outline, letters. The
    // shadow uses the outline's width, so that it matches the whole shape.
    drawLetters(outline, {0, -1.5f}, style_.shadowColor);
    if (outline) drawLetters(outline, {}, style_.outlineColor);
    drawLetters(0, {}, style_.color.on(adaptiveColorBackground()));
}
