#pragma once
#include <string>
#include <vector>

#include "engine/Node.h"

enum class Align { Left, Center, Right };
// What is too long for its box: ends in dots, gets smaller (and then takes further lines that the box has room for),
// runs on.
enum class TextFit { Ellipsis, Shrink, Overflow };

struct TextStyle {
    float fontSize = 22;
    AdaptiveColor color = rgb(0xf3e6c8);
    Color outlineColor = {0, 0, 0, 0};  // no alpha: none
    float outlineWidth = 2;
    Color shadowColor = {0, 0, 0, 0};
    float boxWidth = 0, boxHeight = 0;  // of its box; 0: as wide and high as the text
    bool wrapsLines = true;             // at the box's width
    Align align = Align::Left;
    TextFit fit = TextFit::Ellipsis;
    float letterSpacing = 0;  // between characters
    float lineGap = 4;
};

// Words on the screen. The size is right as soon as a call returns.
class Text : public Node {
public:
    explicit Text(std::string text = {}, TextStyle style = {});

    void setText(std::string text);
    void setText(std::string text, AdaptiveColor color);
    void setStyle(const TextStyle& style);
    void setTextColor(AdaptiveColor color);  // the fill alone; `setTint` tints all of it
    const std::string& text() const { return text_; }
    const TextStyle& style() const { return style_; }
    int lineCount() const { return int(lines_.size()); }
    float unwrappedWidth() const { return unwrappedWidth_; }  // how wide it would be if its box were no limit
    std::string wrappedText() const;                          // as it stands there, broken into lines
    bool isTruncated() const { return isTruncated_; }         // not all of it could be shown
    Rect textBounds() const;                                  // around its lines, which may run over its box
    double changedAt() const { return changedAt_; }           // in game time, before the player's eyes

    std::string displayedText() const override { return text_; }

protected:
    void draw(Painter& painter) override;

private:
    struct Letter {
        char32_t character;
        float x;
    };
    struct Line {
        std::vector<Letter> letters;
        float width = 0;
    };
    void updateLayout();
    void fitToBox(bool canShrink);
    void breakLines(float fontSize);
    bool truncateToBox();        // true when something had to go
    float maxLineWidth() const;  // for a line; 0: any
    void truncateWithEllipsis(Line& line, float maxWidth);
    float linesHeight() const;  // of its lines
    float topY() const;
    void avoidOrphans();  // a line of its own for one character looks like a mistake

    std::string text_;
    TextStyle style_;
    std::vector<Line> lines_;
    float effectiveFontSize_ = 0, lineHeight_ = 0, unwrappedWidth_ = 0;
    bool wrapsLines_ = false, isTruncated_ = false;
    double changedAt_ = -1e9;
    unsigned rendererGeneration_ = 0;
};
