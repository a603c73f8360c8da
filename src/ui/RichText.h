#pragma once
#include <functional>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>

#include "engine/List.h"
#include "engine/Text.h"

// Words in one look, or a picture among words. What is left out is as in the rest of the text.
struct TextRun {
    TextRun(const char* content) : text(content) {}
    TextRun(std::string content, std::optional<AdaptiveColor> runColor = {}, float runFontSize = 0)
        : text(std::move(content)), color(runColor), fontSize(runFontSize) {}
    static TextRun image(std::string picture, float height = 0);  // as high as a line, unless it says more

    std::string text;
    std::optional<AdaptiveColor> color;
    float fontSize = 0;
    std::string pictureName, linkAddress;
};

// What a text is made of: "words", or {"costs ", {"50", gold}, " coins"}, or markup.
struct RichString {
    RichString() = default;
    RichString(const char* text) : runs{TextRun(text)} {}
    RichString(std::string text) : runs{TextRun(std::move(text))} {}
    RichString(std::initializer_list<TextRun> textRuns) : runs(textRuns) {}

    std::string plainText() const;

    List<TextRun> runs;
};

// Tables, mails and notices write: <font size="22" color="#563b20">text</font>, <a href="…">link</a>, </br> for a new
// line, and #8260; for a slash, since a bare one does not show.
RichString parseMarkup(std::string_view text);
std::optional<Color> parseHexColor(std::string_view hexText);  // "#563b20", or without its sign
std::string escapeMarkup(std::string_view text);  // a name or anything else that a player wrote, to be put into markup

// A text of several looks. Its style says what a piece leaves open, and how wide it may get. Layouts have it as
// <rich name="textLabel" width="fill"/>.
class RichText : public Node {
public:
    explicit RichText(RichString text = {}, const TextStyle& style = {});
    void setText(RichString text);
    void setStyle(const TextStyle& style);
    void onLinkTap(std::function<void(const std::string& address)> handler);  // a link was touched

    std::string displayedText() const override { return text_.plainText(); }

protected:
    void onSizeChanged() override;

private:
    void arrange();
    void addLink(Node& textNode, const std::string& address);

    RichString text_;
    TextStyle style_;
    List<WeakRef<Node>> partNodes_;
    float ownWidth_ = 0;  // that it gave itself
    std::function<void(const std::string&)> onLinkTap_;
};
