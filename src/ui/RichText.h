#pragma once
#include <functional>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>

#include "engine/List.h"
#include "engine/Text.h"

// A part of a text with one style, or a picture. Colors and sizes that are not set are those of the whole text.
struct TextRun {
    TextRun(const char* content) : text(content) {}
    TextRun(std::string content, std::optional<AdaptiveColor> runColor = {}, float runFontSize = 0)
        : text(std::move(content)), color(runColor), fontSize(runFontSize) {}
    // Without a font size, the picture is as high as the line.
    static TextRun image(std::string pictureName, float fontSizeToMatch = 0);

    std::string text;
    std::optional<AdaptiveColor> color;
    float fontSize = 0;
    std::string pictureName, linkAddress;
};

// A text with several styles: "text", or {"costs ", {"50", gold}, " coins"}, or the result of `parseMarkup`.
struct RichString {
    RichString() = default;
    RichString(const char* text) : runs{TextRun(text)} {}
    RichString(std::string text) : runs{TextRun(std::move(text))} {}
    RichString(std::initializer_list<TextRun> textRuns) : runs(textRuns) {}

    std::string plainText() const;

    List<TextRun> runs;
};

// Reads the markup of tables, mails and news: <font size="22" color="#563b20">text</font>, <a href="…">link</a> and
// </br> for a new line. A slash is written as #8260;, since plain slashes are not shown.
RichString parseMarkup(std::string_view text);
// Reads "#563b20" or "563b20".
std::optional<Color> parseHexColor(std::string_view hexText);
// Escapes a text that a player typed, so that it can be inserted into markup.
std::string escapeMarkup(std::string_view text);

// A node that shows a `RichString`. Layouts create it with <rich name="textLabel" width="fill"/>.
class RichText : public Node {
public:
    explicit RichText(RichString text = {}, const TextStyle& style = {});
    void setText(RichString text);
    void setStyle(const TextStyle& style);
    void onLinkTap(std::function<void(const std::string& address)> handler);

    std::string displayedText() const override { return text_.plainText(); }

protected:
    void onSizeChanged() override;

private:
    void arrange();
    void addLink(Node& textNode, const std::string& address);

    RichString text_;
    TextStyle style_;
    List<WeakRef<Node>> partNodes_;
    // The width that resulted from the text. A different width was set from outside and changes the line breaks.
    float widthAfterArranging_ = 0;
    std::function<void(const std::string&)> onLinkTap_;
};
