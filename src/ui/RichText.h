#pragma once
#include <functional>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>

#include "engine/List.h"
#include "engine/Text.h"

// Words in one look, or a picture among words. What is left out is as in the rest of the text.
struct Piece {
    Piece(const char* words) : text(words) {}
    Piece(std::string words, std::optional<Ink> ink = {}, float height = 0)
        : text(std::move(words)), color(ink), size(height) {}
    static Piece image(std::string name, float height = 0);  // as high as a line, unless it says more

    std::string text;
    std::optional<Ink> color;
    float size = 0;
    std::string picture, link;
};

// What a text is made of: "words", or {"costs ", {"50", gold}, " coins"}, or markup.
struct Words {
    Words() = default;
    Words(const char* text) : pieces{Piece(text)} {}
    Words(std::string text) : pieces{Piece(std::move(text))} {}
    Words(std::initializer_list<Piece> all) : pieces(all) {}

    std::string plain() const;

    List<Piece> pieces;
};

// Tables, mails and notices write: <font size="22" color="#563b20">text</font>, <a href="…">link</a>, </br> for a new
// line, and #8260; for a slash, since a bare one does not show.
Words markup(std::string_view text);
std::optional<Color> colorOf(std::string_view text);  // "#563b20", or without its sign
std::string escaped(std::string_view text);  // a name or anything else that a player wrote, to be put into markup

// A text of several looks. Its style says what a piece leaves open, and how wide it may get. Layouts have it as
// <rich name="textLabel" width="fill"/>.
class RichText : public Node {
public:
    explicit RichText(Words words = {}, const TextStyle& style = {});
    void setWords(Words words);
    void setStyle(const TextStyle& style);
    void onLink(std::function<void(const std::string& address)> what);  // a link was touched

    std::string words() const override { return words_.plain(); }

protected:
    void onSize() override;

private:
    void arrange();
    void addLink(Node& words, const std::string& address);

    Words words_;
    TextStyle style_;
    List<Ref<Node>> parts_;
    float width_ = 0;  // that it gave itself
    std::function<void(const std::string&)> link_;
};
