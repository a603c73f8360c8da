#pragma once
#include <string>
#include <vector>

#include "engine/Node.h"

enum class Align { Left, Center, Right };
// What happens to a text that is too long for its box. `Shrink` reduces the font size down to 60 %, then uses further
// lines if the box is high enough, and at last ends the text with an ellipsis.
enum class TextFit { Ellipsis, Shrink, Overflow };

struct TextStyle {
    float fontSize = 22;
    AdaptiveColor color = rgb(0xf3e6c8);
    Color outlineColor = {0, 0, 0, 0};  // Transparent: no outline.
    float outlineWidth = 2;
    Color shadowColor = {0, 0, 0, 0};   // Transparent: no shadow.
    float boxWidth = 0, boxHeight = 0;  // Where it is 0, the box is as large as the text.
    bool wrapsLines = true;
    Align align = Align::Left;
    TextFit fit = TextFit::Ellipsis;
    float letterSpacing = 0;
    float lineGap = 4;
};

// Draws a text of one style. Its size is up to date after each call.
class Text : public Node {
public:
    explicit Text(std::string text = {}, TextStyle style = {});

    void setText(std::string text);
    void setText(std::string text, AdaptiveColor color);
    void setStyle(const TextStyle& style);
    void setTextColor(AdaptiveColor color);  // `setTint` would also tint the outline and the shadow.
    const std::string& text() const { return text_; }
    const TextStyle& style() const { return style_; }
    int lineCount() const { return int(lines_.size()); }
    float unwrappedWidth() const { return unwrappedWidth_; }  // The width that the text would have in an unlimited box.
    std::string textAsDrawn() const;                          // The text as it is drawn, with line breaks and ellipses.
    bool isTruncated() const { return isTruncated_; }
    Rect textBounds() const;  // The area of the lines, which may be larger than the box.
    // The time of the last change while the text was on the screen.
    double lastVisibleChangeAtGameSeconds() const { return lastVisibleChangeAtGameSeconds_; }

    std::string displayedText() const override { return text_; }

protected:
    void draw(Painter& painter) override;

private:
    struct PlacedLetter {
        char32_t character;
        float x;
    };
    struct Line {
        std::vector<PlacedLetter> letters;
        float width = 0;
    };
    void updateLayout();
    void fitToBox(bool canShrink);
    void breakLines(float fontSize);
    bool truncateToBox();  // Returns whether anything was cut off.
    float availableLineWidth() const;
    void truncateWithEllipsis(Line& line, float maxWidth);
    float linesHeight() const;
    float topY() const;
    void avoidOrphans();  // Moves characters to a last line that would be too short.
    void askParentForWidth();

    std::string text_;
    TextStyle style_;
    std::vector<Line> lines_;
    float effectiveFontSize_ = 0, lineHeight_ = 0, unwrappedWidth_ = 0;
    bool mayWrapLines_ = false, isTruncated_ = false;
    double lastVisibleChangeAtGameSeconds_ = -1e9;
    unsigned rendererGeneration_ = 0;
};
