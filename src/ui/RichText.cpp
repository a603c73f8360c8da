/*
 * Turns markup into styled runs and lays these out as child nodes, with line breaks, alignment,
 * pictures and links. `parseMarkup` cuts the text at its tags. `arrange` then measures every
 * character, lets a `LineBreaker` distribute them over lines, joins neighbours of the same run
 * into one node and places the nodes from the top down. Changing the text, the style or the width
 * runs `arrange` again, which replaces the nodes it made before. Runs are referred to by pointer
 * during this, so the text must not change until it is done.
 */
#include "ui/RichText.h"

#include <charconv>

#include "engine/Control.h"
#include "engine/GlyphAtlas.h"
#include "engine/LineBreak.h"
#include "engine/ParseFloat.h"
#include "engine/Picture.h"
#include "engine/Utf8.h"

// Skips everything up to the first '#', if there is one, and needs six hexadecimal digits after
// it. "#ff8000" and "ff8000" give the same color, "#fff" gives none because reading stops after
// three digits, and whatever follows the sixth digit is ignored.
std::optional<Color> parseHexColor(std::string_view hexText) {
    if (const auto sign = hexText.find('#'); sign != hexText.npos) hexText.remove_prefix(sign + 1);
    std::uint32_t hex = 0;
    const auto [end, error] =
        std::from_chars(hexText.data(), hexText.data() + std::min<std::size_t>(6, hexText.size()), hex, 16);
    if (error != std::errc() || end - hexText.data() != 6) return {};
    return rgb(hex);
}

namespace {

// Shared by the parser and `escapeMarkup`, so both directions agree. '#' has to be escaped as
// well, because the other escapes begin with it: the literal text "#60;" is written as "#35;60;"
// and read back unchanged instead of becoming '<'.
constexpr std::pair<char, std::string_view> escapes[] = {{'/', "#8260;"}, {'<', "#60;"}, {'>', "#62;"}, {'#', "#35;"}};

// Lines end after a punctuation mark if it is among this many last letters.
constexpr std::size_t maxLettersAfterMark = 4;

// The share of a line's height that lies below the baseline.
constexpr float descentShare = 0.2f;

// Colors from tables and servers may be hard to read on some backgrounds. They are darkened for paper and lightened for
// dark backgrounds.
AdaptiveColor withReadableContrast(AdaptiveColor color) {
    // These are relative luminances. Darkening takes 5% off each channel per step, so 200 becomes
    // 190 and then 180; lightening moves each channel 5% closer to 255, so 0 becomes 12. The cast
    // drops fractions, and the transparency is kept.
    constexpr float lightestOnPaper = 0.135f, darkestOnDark = 0.36f;
    const auto mapChannels = [](Color oneColor, const auto& change) {
        return Color{std::uint8_t(change(oneColor.r)), std::uint8_t(change(oneColor.g)),
                     std::uint8_t(change(oneColor.b)), oneColor.a};
    };
    while (relativeLuminance(color.onPaper) > lightestOnPaper)
        color.onPaper = mapChannels(color.onPaper, [](float channel) { return channel * 0.95f; });
    while (relativeLuminance(color.onDark) < darkestOnDark)
        color.onDark = mapChannels(color.onDark, [](float channel) { return 255 - (255 - channel) * 0.95f; });
    return color;
}

// A character, or a picture with the character 0.
struct Letter {
    char32_t character;
    const TextRun* run;
    float width;
};
using Line = List<Letter>;

// Splits markup into runs. The tags that are open determine the style of the current run.
class MarkupParser {
public:
    explicit MarkupParser(std::string_view text) {
        while (!text.empty()) {
            // A '<' without any '>' after it is no tag and stays in the text as a character.
            const auto end = text.front() == '<' ? text.find('>') : text.npos;
            if (end != text.npos) {
                // The text so far has to be stored before the tag changes the style, or it would
                // take on the style that follows it.
                finishRun();
                readTag(text.substr(1, end - 1));
                text.remove_prefix(end + 1);
            } else {
                readCharacter(text);
            }
        }
        finishRun();
    }
    RichString result;

private:
    void readCharacter(std::string_view& text) {
        for (const auto& [character, written] : escapes)
            if (text.starts_with(written)) {
                text.remove_prefix(written.size());
                currentRun_.text += character;
                return;
            }
        // A bare '/' or '>' is dropped; they appear only in their escaped form. Copying single
        // bytes keeps UTF-8 intact, since no byte of a longer sequence equals one of these
        // characters.
        if (text.front() != '/' && text.front() != '>') currentRun_.text += text.front();
        text.remove_prefix(1);
    }

    void readTag(std::string_view tag) {
        const bool isClosing = tag.starts_with('/'), isSelfClosing = tag.ends_with('/');
        if (isClosing) tag.remove_prefix(1);
        // The tag "</>" is already empty here, because its one slash was removed as the closing
        // one.
        if (isSelfClosing) tag.remove_suffix(tag.empty() ? 0 : 1);
        const std::string_view name = tag.substr(0, tag.find(' '));
        const auto value = [&](std::string_view key) {
            // The space before the key keeps "size" from matching the end of a longer attribute
            // name. A value reaches to the next space, even within quotes, and loses its quotes.
            const auto at = tag.find(" " + std::string(key) + "=");
            if (at == tag.npos) return std::string();
            std::string found(tag.substr(at + key.size() + 2));
            found.resize(std::min(found.find(' '), found.size()));
            std::erase_if(found, [](char c) { return c == '"' || c == '\''; });
            return found;
        };
        const bool isLineBreak = name == "br" && (isClosing || isSelfClosing), isParagraph = name == "p" && !isClosing;
        if (isLineBreak || isParagraph) result.runs.push_back("\n");
        if (name == "img" && !isClosing) result.runs.push_back(TextRun::image(value("src")));
        if (name == "a") currentRun_.linkAddress = isClosing ? "" : value("href");
        // Styles are not stacked: a closing tag of any name and a new font tag both return to the
        // default color and size. Only the link address survives until its own closing tag.
        if (isClosing || name == "font") {
            currentRun_.color.reset();
            currentRun_.fontSize = 0;
        }
        if (name == "font" && !isClosing) {
            if (const std::string color = value("color"); !color.empty()) currentRun_.color = parseHexColor(color);
            parseFloat(value("size"), currentRun_.fontSize);
        }
    }

    // Clears the text but keeps the style, which goes on for the text after the tag. Tags that
    // follow each other directly leave no empty run.
    void finishRun() {
        if (currentRun_.text.empty()) return;
        result.runs.push_back(currentRun_);
        currentRun_.text.clear();
    }

    TextRun currentRun_ = "";
};

float fontSizeOf(const TextRun& run, const TextStyle& style) {
    return run.fontSize > 0 ? run.fontSize : style.fontSize;
}

std::unique_ptr<Node> makeRunNode(const TextRun& run, std::string text, TextStyle style) {
    style.fontSize = fontSizeOf(run, style);
    if (!run.pictureName.empty()) {
        auto picture = std::make_unique<Picture>(run.pictureName);
        // Scales the picture to 1.3 times the font size and keeps its proportions: at size 20, one
        // of 52 by 52 becomes 26 by 26. The `max` prevents a division by zero for a picture
        // without height.
        picture->setSize(picture->size() * (style.fontSize * 1.3f / std::max(1.f, picture->size().height)));
        return picture;
    }
    if (run.color) style.color = withReadableContrast(*run.color);
    // The lines are already broken when this node is made, so it must not wrap or fit its text
    // into a box again.
    style.boxWidth = style.boxHeight = 0;
    return std::make_unique<Text>(std::move(text), style);
}

// Where lines end: as late as possible, or after a punctuation mark near their end.
enum class BreakPosition { Latest, NearMarks };

// Fills one line after the other. Each line contains at least one letter.
class LineBreaker {
public:
    LineBreaker(float maxWidth, BreakPosition position)
        : maxWidth_(maxWidth), prefersMarks_(position == BreakPosition::NearMarks) {}
    // Starts with one empty line, so `lines.back()` is valid from the first letter on.
    List<Line> lines = List<Line>(1);
    // A word was longer than a line.
    bool isWordSplit = false;

    // Appends a letter to the last line and, if it does not fit, first moves the end of that line
    // to a new one. A line break character only starts a line and is not stored.
    void add(const Letter& letter) {
        if (letter.character == '\n') {
            isPreviousLineFull_ = false;
            return newLine();
        }
        Line& line = lines.back();
        // A picture stays on one line with the letter after it, such as a coin with its number.
        const char32_t before = line.empty() ? 0 : line.back().character;
        // A break is allowed before any picture but not directly after one, as `before` is 0
        // there.
        if (!line.empty() && (!letter.character || (before && canBreakBetween(before, letter.character))))
            lastBreakIndex_ = line.size();
        if (lastBreakIndex_ == line.size() && preferredLineEnds.find(before) != preferredLineEnds.npos)
            lastMarkIndex_ = lastBreakIndex_;
        // A `maxWidth_` of 0 means no limit. A space may stick out, because spaces at the end are
        // removed when the line is broken, and a letter wider than the whole line is still
        // accepted if it is the first.
        if (maxWidth_ > 0 && width_ + letter.width > maxWidth_ && !line.empty() && letter.character != ' ') {
            const bool markNear =
                prefersMarks_ && lastMarkIndex_ > 0 && line.size() - lastMarkIndex_ <= maxLettersAfterMark;
            // Prefers the mark, then the last allowed break, and cuts the word only if there is
            // neither. With 20 letters in the line and a mark that ends at 17, three letters move
            // down; with a mark that ends at 15, five would, so the last allowed break is used.
            const std::size_t end = markNear ? lastMarkIndex_ : lastBreakIndex_ > 0 ? lastBreakIndex_ : line.size();
            isWordSplit |= lastBreakIndex_ == 0;
            Line rest(line.begin() + std::ptrdiff_t(end), line.end());
            line.resize(end, letter);
            while (!line.empty() && line.back().character == ' ') line.pop_back();
            newLine();
            // `newLine` has reset the width to 0, so the letters that move down have to be counted
            // again before the new one is added.
            for (const Letter& taken : rest) width_ += taken.width;
            lines.back() = std::move(rest);
            isPreviousLineFull_ = true;
        }
        lines.back().push_back(letter);
        width_ += letter.width;
    }

    // Moves letters from the end of the line before down to the last line, unless a line break
    // character separated them or there is just one line. A full previous line implies that there
    // are at least two. The letters are inserted before they are erased, as `from` points into the
    // previous line.
    void lengthenLastLine() {
        if (!isPreviousLineFull_) return;
        Line &lastLine = lines.back(), &previousLine = lines[lines.size() - 2];
        const auto from =
            previousLine.begin() + std::ptrdiff_t(firstIndexToMoveToLastLine(previousLine, lastLine.size()));
        lastLine.insert(lastLine.begin(), from, previousLine.end());
        previousLine.erase(from, previousLine.end());
    }

private:
    void newLine() {
        lines.emplace_back();
        width_ = 0;
        lastBreakIndex_ = lastMarkIndex_ = 0;
    }

    float maxWidth_, width_ = 0;
    // The last line began because the one before it was full.
    bool isPreviousLineFull_ = false;
    bool prefersMarks_;
    // The line may be broken before this letter.
    std::size_t lastBreakIndex_ = 0;
    // The letter after the last punctuation mark.
    std::size_t lastMarkIndex_ = 0;
};

LineBreaker breakLines(const List<Letter>& letters, float maxWidth, BreakPosition position = BreakPosition::Latest) {
    LineBreaker breaker(maxWidth, position);
    for (const Letter& letter : letters) breaker.add(letter);
    return breaker;
}

// Uses the lowest possible number of lines but makes them equally long, so that the last line is not a single
// character.
LineBreaker breakEvenly(const List<Letter>& letters, float maxWidth) {
    // The full width gives the lowest number of lines, which the search must keep. It then halves
    // the interval between half and full width until 4 or less remains: for 400 it tries 300
    // first, then 250 if that worked or 350 if it did not, and so on.
    LineBreaker best = breakLines(letters, maxWidth);
    float minWidth = maxWidth / 2, currentWidth = maxWidth;
    while (best.lines.size() > 1 && currentWidth - minWidth > 4) {
        const float triedWidth = (minWidth + currentWidth) / 2;
        LineBreaker narrower = breakLines(letters, triedWidth);
        // A narrower width is also refused if it splits a word, even when the number of lines
        // stays the same.
        const bool isWorse = narrower.lines.size() > best.lines.size() || narrower.isWordSplit;
        if (isWorse) {
            minWidth = triedWidth;
        } else {
            currentWidth = triedWidth;
            best = std::move(narrower);
        }
    }
    // Starts at the narrowest width found and widens it by 8 until breaks near punctuation marks
    // need no additional line. The first such result wins; without one, the even lines remain.
    for (float wider = currentWidth; best.lines.size() > 1 && wider <= maxWidth; wider += 8) {
        LineBreaker atMarks = breakLines(letters, wider, BreakPosition::NearMarks);
        if (atMarks.lines.size() == best.lines.size() && atMarks.isWordSplit == best.isWordSplit) return atMarks;
    }
    return best;
}

}  // namespace

TextRun TextRun::image(std::string pictureName, float fontSizeToMatch) {
    TextRun run("", {}, fontSizeToMatch);
    run.pictureName = std::move(pictureName);
    return run;
}

// Pictures leave no trace here, since their runs have no text.
std::string RichString::plainText() const {
    std::string result;
    for (const TextRun& run : runs) result += run.text;
    return result;
}

RichString parseMarkup(std::string_view text) {
    return MarkupParser(text).result;
}

std::string escapeMarkup(std::string_view text) {
    std::string result;
    for (const char c : text) {
        const auto escape = std::ranges::find(escapes, c, &std::pair<char, std::string_view>::first);
        if (escape == std::end(escapes))
            result += c;
        else
            result += escape->second;
    }
    return result;
}

RichText::RichText(RichString text, const TextStyle& style) : text_(std::move(text)), style_(style) {
    setAnchor({0.5f, 0.5f});
    arrange();
}

void RichText::setText(RichString text) {
    text_ = std::move(text);
    arrange();
}

void RichText::setStyle(const TextStyle& style) {
    style_ = style;
    arrange();
}

void RichText::onLinkTap(std::function<void(const std::string&)> handler) {
    onLinkTap_ = std::move(handler);
}

void RichText::arrange() {
    // Other children, such as effects, stay.
    for (const WeakRef<Node>& part : std::exchange(partNodes_, {}))
        if (part) part->destroy();
    const float scale = textures().pixelsPerPoint();
    List<Letter> letters;
    for (const TextRun& run : text_.runs) {
        const float size = fontSizeOf(run, style_);
        if (!run.pictureName.empty()) letters.push_back({0, &run, makeRunNode(run, "", style_)->size().width});
        for (const char32_t c : utf8::toCodePoints(run.text)) {
            // Glyphs are measured at their size in pixels, then converted back to points: at a
            // scale of 2, size 24 is looked up as 48, and an advance of 26 counts as 13.
            const float advance = glyphAtlas().get(c, std::max(1, int(std::lround(size * scale))), 0).advance / scale;
            letters.push_back({c, &run, advance + style_.letterSpacing});
        }
    }

    const float maxWidth = style_.wrapsLines ? style_.boxWidth : 0;
    // Centered text gets lines of similar length. Other text fills its lines, and then only the
    // last one may receive letters from the line above.
    LineBreaker broken = style_.align == Align::Center ? breakEvenly(letters, maxWidth) : breakLines(letters, maxWidth);
    if (style_.align != Align::Center) broken.lengthenLastLine();

    struct Row {
        List<std::pair<const TextRun*, std::unique_ptr<Node>>> parts;
        Size size;
    };
    List<Row> rows;
    // Starting at minus one gap leaves gaps only between rows: three rows of 30 with a gap of 4
    // give -4 + 3 * 34 = 98.
    Size totalSize{0, -style_.lineGap};
    for (const Line& line : broken.lines) {
        Row& row = rows.emplace_back();
        for (std::size_t i = 0; i < line.size();) {
            const TextRun* run = line[i].run;
            std::string text;
            for (; i < line.size() && line[i].run == run; ++i)
                if (line[i].character) utf8::appendCodePoint(text, line[i].character);
            auto part = makeRunNode(*run, std::move(text), style_);
            row.size = {row.size.width + part->size().width, std::max(row.size.height, part->size().height)};
            row.parts.emplace_back(run, std::move(part));
        }
        // An empty line has no nodes to measure, so it takes the height of an empty text;
        // otherwise two line breaks in a row would leave no blank line.
        if (line.empty()) row.size.height = makeRunNode("", "", style_)->size().height;
        totalSize = {std::max(totalSize.width, row.size.width), totalSize.height + row.size.height + style_.lineGap};
    }
    if (style_.boxWidth > 0) totalSize.width = style_.boxWidth;
    // Without letters there is still one empty line, which must not take up any height.
    if (letters.empty()) totalSize.height = 0;
    // Has to be stored before `setSize`: `onSizeChanged` compares with it and would otherwise take
    // this width for a new one and arrange again.
    widthAfterArranging_ = totalSize.width;
    setSize(totalSize);

    float y = totalSize.height;
    for (Row& row : rows) {
        y -= row.size.height;
        // The number of the alignment sets the share of the free width on the left: 0 leaves none,
        // 1 half and 2 all of it.
        float x = (totalSize.width - row.size.width) * float(style_.align) / 2;
        for (auto& [run, part] : row.parts) {
            const Size size = part->size();
            // Raises smaller text so that the baselines meet: in a row of 40, text of 20 moves up
            // by 4, and both baselines lie at 8. Pictures are centered in the row instead.
            const float up = (row.size.height - size.height) * (run->pictureName.empty() ? descentShare : 0.5f);
            Node& added = addChild(std::move(part), {.offset = Point{x, y + up}, .anchor = Point{0, 0}});
            partNodes_.emplace_back(added);
            if (!run->linkAddress.empty()) addLink(added, run->linkAddress);
            x += size.width;
        }
        y -= style_.lineGap;
    }
}

void RichText::onSizeChanged() {
    // Changes of the height alone are ignored. A new width becomes the box width, which wraps the
    // text only if the style allows it.
    if (size().width == widthAfterArranging_) return;
    style_.boxWidth = size().width;
    arrange();
}

// Underlines the node and makes it tappable. It has to be a `Text`, whose color the line takes;
// the parser gives pictures no link address. The line lies halfway between the baseline and the
// lower edge, at 3 for a height of 30.
void RichText::addLink(Node& textNode, const std::string& address) {
    const Size size = textNode.size();
    textNode.makeChild<ColorLayer>(Size{size.width, 1.5f}, static_cast<Text&>(textNode).style().color)
        .setY(size.height * descentShare / 2);
    // The handler is looked up at the time of the tap, so `onLinkTap` may be called after the text
    // was arranged. Without a handler, a tap does nothing.
    makeTappable(textNode, [this, address] {
        if (onLinkTap_) onLinkTap_(address);
    });
}
