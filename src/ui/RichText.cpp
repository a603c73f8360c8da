#include "ui/RichText.h"

#include <charconv>

#include "engine/Control.h"
#include "engine/Glyphs.h"
#include "engine/LineBreak.h"
#include "engine/Picture.h"
#include "engine/Utf8.h"

std::optional<Color> colorOf(std::string_view text) {
    if (const auto sign = text.find('#'); sign != text.npos) text.remove_prefix(sign + 1);
    std::uint32_t hex = 0;
    const auto [end, error] =
        std::from_chars(text.data(), text.data() + std::min<std::size_t>(6, text.size()), hex, 16);
    if (error != std::errc() || end - text.data() != 6) return {};
    return rgb(hex);
}

namespace {

constexpr std::pair<char, std::string_view> escapes[] = {{'/', "#8260;"}, {'<', "#60;"}, {'>', "#62;"}, {'#', "#35;"}};

constexpr std::size_t nearMark = 4;

constexpr float below = 0.2f;  // the share of a line under its letters' feet

// Tables and servers name colours for any ground. On each they get as dark or as light as the palette is there.
Ink fitted(Ink ink) {
    constexpr float lightestOnPaper = 0.135f, darkestOnDark = 0.36f;
    const auto each = [](Color color, const auto& step) {
        return Color{std::uint8_t(step(color.r)), std::uint8_t(step(color.g)), std::uint8_t(step(color.b)), color.a};
    };
    while (lightness(ink.paper) > lightestOnPaper) ink.paper = each(ink.paper, [](float part) { return part * 0.95f; });
    while (lightness(ink.dark) < darkestOnDark)
        ink.dark = each(ink.dark, [](float part) { return 255 - (255 - part) * 0.95f; });
    return ink;
}

// A character, or a picture with 0 for one.
struct Letter {
    char32_t character;
    const Piece* piece;
    float width;
};
using Line = List<Letter>;

// What the tags so far say about the words that follow.
class Reader {
public:
    explicit Reader(std::string_view text) {
        while (!text.empty()) {
            const auto end = text.front() == '<' ? text.find('>') : text.npos;
            if (end != text.npos) {
                finish();
                readTag(text.substr(1, end - 1));
                text.remove_prefix(end + 1);
            } else {
                readCharacter(text);
            }
        }
        finish();
    }
    Words words;

private:
    void readCharacter(std::string_view& text) {
        for (const auto& [character, written] : escapes)
            if (text.starts_with(written)) {
                text.remove_prefix(written.size());
                look_.text += character;
                return;
            }
        if (text.front() != '/' && text.front() != '>') look_.text += text.front();
        text.remove_prefix(1);
    }

    void readTag(std::string_view tag) {
        const bool ends = tag.starts_with('/'), both = tag.ends_with('/');
        if (ends) tag.remove_prefix(1);
        if (both) tag.remove_suffix(tag.empty() ? 0 : 1);
        const std::string_view name = tag.substr(0, tag.find(' '));
        const auto value = [&](std::string_view key) {
            const auto at = tag.find(" " + std::string(key) + "=");
            if (at == tag.npos) return std::string();
            std::string found(tag.substr(at + key.size() + 2));
            found.resize(std::min(found.find(' '), found.size()));
            std::erase_if(found, [](char c) { return c == '"' || c == '\''; });
            return found;
        };
        if (name == "br" ? ends || both : name == "p" && !ends) words.pieces.push_back("\n");
        if (name == "img" && !ends) words.pieces.push_back(Piece::image(value("src")));
        if (name == "a") look_.link = ends ? "" : value("href");
        if (ends || name == "font") {
            look_.color.reset();
            look_.size = 0;
        }
        if (name == "font" && !ends) {
            if (const std::string color = value("color"); !color.empty()) look_.color = colorOf(color);
            const std::string size = value("size");
            std::from_chars(size.data(), size.data() + size.size(), look_.size);
        }
    }

    void finish() {
        if (look_.text.empty()) return;
        words.pieces.push_back(look_);
        look_.text.clear();
    }

    Piece look_ = "";
};

float sizeOf(const Piece& piece, const TextStyle& style) {
    return piece.size > 0 ? piece.size : style.size;
}

std::unique_ptr<Node> shown(const Piece& piece, std::string text, TextStyle style) {
    style.size = sizeOf(piece, style);
    if (!piece.picture.empty()) {
        auto picture = std::make_unique<Picture>(piece.picture);
        picture->setSize(picture->size() * (style.size * 1.3f / std::max(1.f, picture->size().height)));
        return picture;
    }
    if (piece.color) style.color = fitted(*piece.color);
    style.width = style.height = 0;
    return std::make_unique<Text>(std::move(text), style);
}

// Puts letters on a line until it is full, and always at least one.
class Breaker {
public:
    explicit Breaker(float room, bool atMarks = false) : room_(room), atMarks_(atMarks) {}
    List<Line> lines = List<Line>(1);
    bool torn = false;  // a word was too long

    void add(const Letter& letter) {
        if (letter.character == '\n') {
            full_ = false;
            return newLine();
        }
        Line& line = lines.back();
        // A picture stays with what follows: a coin with its number.
        const char32_t before = line.empty() ? 0 : line.back().character;
        if (!line.empty() && (!letter.character || (before && mayBreak(before, letter.character))))
            mayEnd_ = line.size();
        if (mayEnd_ == line.size() && endMarks.find(before) != endMarks.npos) mark_ = mayEnd_;
        if (room_ > 0 && width_ + letter.width > room_ && !line.empty() && letter.character != ' ') {
            const bool markNear = atMarks_ && mark_ > 0 && line.size() - mark_ <= nearMark;
            const std::size_t end = markNear ? mark_ : mayEnd_ > 0 ? mayEnd_ : line.size();
            torn |= mayEnd_ == 0;
            Line rest(line.begin() + std::ptrdiff_t(end), line.end());
            line.resize(end, letter);
            while (!line.empty() && line.back().character == ' ') line.pop_back();
            newLine();
            for (const Letter& taken : rest) width_ += taken.width;
            lines.back() = std::move(rest);
            full_ = true;
        }
        lines.back().push_back(letter);
        width_ += letter.width;
    }

    void fillLast() {
        if (!full_) return;
        Line &last = lines.back(), &before = lines[lines.size() - 2];
        const auto from = before.begin() + std::ptrdiff_t(firstForLast(before, last.size()));
        last.insert(last.begin(), from, before.end());
        before.erase(from, before.end());
    }

private:
    void newLine() {
        lines.emplace_back();
        width_ = 0;
        mayEnd_ = mark_ = 0;
    }

    float room_, width_ = 0;
    bool full_ = false;       // the line before the last, so that it was broken
    bool atMarks_;            // a line ends with part of a sentence, where there is one near its end
    std::size_t mayEnd_ = 0;  // the letter before which the line may be broken
    std::size_t mark_ = 0;    // the one behind the last mark
};

Breaker broken(const List<Letter>& letters, float room, bool atMarks = false) {
    Breaker breaker(room, atMarks);
    for (const Letter& letter : letters) breaker.add(letter);
    return breaker;
}

// No more lines than there have to be, but equally long ones, so that no single character is left for the last.
Breaker balanced(const List<Letter>& letters, float room) {
    Breaker best = broken(letters, room);
    float least = room / 2, most = room;
    while (best.lines.size() > 1 && most - least > 4) {
        const float middle = (least + most) / 2;
        Breaker narrower = broken(letters, middle);
        const bool worse = narrower.lines.size() > best.lines.size() || narrower.torn;
        (worse ? least : most) = middle;
        if (!worse) best = std::move(narrower);
    }
    for (float wider = most; best.lines.size() > 1 && wider <= room; wider += 8) {
        Breaker tidy = broken(letters, wider, true);
        if (tidy.lines.size() == best.lines.size() && tidy.torn == best.torn) return tidy;
    }
    return best;
}

}  // namespace

Piece Piece::image(std::string name, float height) {
    Piece piece("", {}, height);
    piece.picture = std::move(name);
    return piece;
}

std::string Words::plain() const {
    std::string all;
    for (const Piece& piece : pieces) all += piece.text;
    return all;
}

Words markup(std::string_view text) {
    return Reader(text).words;
}

std::string escaped(std::string_view text) {
    std::string safe;
    for (const char c : text) {
        const auto known = std::ranges::find(escapes, c, &std::pair<char, std::string_view>::first);
        known == std::end(escapes) ? void(safe += c) : void(safe += known->second);
    }
    return safe;
}

RichText::RichText(Words words, const TextStyle& style) : words_(std::move(words)), style_(style) {
    setAnchor({0.5f, 0.5f});
    arrange();
}

void RichText::setWords(Words words) {
    words_ = std::move(words);
    arrange();
}

void RichText::setStyle(const TextStyle& style) {
    style_ = style;
    arrange();
}

void RichText::onLink(std::function<void(const std::string&)> what) {
    link_ = std::move(what);
}

void RichText::arrange() {
    for (const Ref<Node>& part : std::exchange(parts_, {}))  // and nothing else that lies on it
        if (part) part->remove();
    const float scale = textures().scale();
    List<Letter> letters;
    for (const Piece& piece : words_.pieces) {
        const float size = sizeOf(piece, style_);
        if (!piece.picture.empty()) letters.push_back({0, &piece, shown(piece, "", style_)->size().width});
        for (const char32_t c : utf8::points(piece.text)) {
            const float advance = glyphs().get(c, std::max(1, int(std::lround(size * scale))), 0).advance / scale;
            letters.push_back({c, &piece, advance + style_.spacing});
        }
    }

    const float room = style_.wrap ? style_.width : 0;
    Breaker broke = style_.align == Align::Center ? balanced(letters, room) : broken(letters, room);
    if (style_.align != Align::Center) broke.fillLast();

    struct Row {
        List<std::pair<const Piece*, std::unique_ptr<Node>>> parts;
        Size size;
    };
    List<Row> rows;
    Size whole{0, -style_.lineGap};
    for (const Line& line : broke.lines) {
        Row& row = rows.emplace_back();
        for (std::size_t i = 0; i < line.size();) {
            const Piece* piece = line[i].piece;
            std::string text;
            for (; i < line.size() && line[i].piece == piece; ++i)
                if (line[i].character) utf8::append(text, line[i].character);
            auto part = shown(*piece, std::move(text), style_);
            row.size = {row.size.width + part->size().width, std::max(row.size.height, part->size().height)};
            row.parts.emplace_back(piece, std::move(part));
        }
        if (line.empty()) row.size.height = shown("", "", style_)->size().height;
        whole = {std::max(whole.width, row.size.width), whole.height + row.size.height + style_.lineGap};
    }
    if (style_.width > 0) whole.width = style_.width;
    if (letters.empty()) whole.height = 0;
    width_ = whole.width;
    setSize(whole);

    float y = whole.height;
    for (Row& row : rows) {
        y -= row.size.height;
        float x = (whole.width - row.size.width) * float(style_.align) / 2;
        for (auto& [piece, part] : row.parts) {
            const Size size = part->size();
            const float up = (row.size.height - size.height) * (piece->picture.empty() ? below : 0.5f);
            Node& added = add(std::move(part), {.at = Point{x, y + up}, .anchor = Point{0, 0}});
            parts_.emplace_back(added);
            if (!piece->link.empty()) addLink(added, piece->link);
            x += size.width;
        }
        y -= style_.lineGap;
    }
}

// Somebody gives it another width.
void RichText::onSize() {
    if (size().width == width_) return;
    style_.width = size().width;
    arrange();
}

void RichText::addLink(Node& words, const std::string& address) {
    const Size size = words.size();
    words.make<ColorLayer>(Size{size.width, 1.5f}, static_cast<Text&>(words).style().color)
        .setY(size.height * below / 2);
    onTap(words, [this, address] {
        if (link_) link_(address);
    });
}
