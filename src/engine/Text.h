#pragma once
#include <string>
#include <vector>

#include "engine/Node.h"

enum class Align { Left, Center, Right };
// What is too long for its box: ends in dots, gets smaller (and then takes further lines that the box has room for),
// runs on.
enum class Fit { Dots, Shrink, Run };

struct TextStyle {
    float size = 22;
    Ink color = rgb(0xf3e6c8);
    Color outline = {0, 0, 0, 0};  // no alpha: none
    float outlineWidth = 2;
    Color shadow = {0, 0, 0, 0};
    float width = 0, height = 0;  // of its box; 0: as wide and high as the text
    bool wrap = true;             // at the box's width
    Align align = Align::Left;
    Fit fit = Fit::Dots;
    float spacing = 0;  // between characters
    float lineGap = 4;
};

// Words on the screen. The size is right as soon as a call returns.
class Text : public Node {
public:
    explicit Text(std::string text = {}, TextStyle style = {});

    void setText(std::string text);
    void setText(std::string text, Ink color);
    void setStyle(const TextStyle& style);
    void setInk(Ink color);  // the fill alone; `setColor` tints all of it
    const std::string& text() const { return text_; }
    const TextStyle& style() const { return style_; }
    int lines() const { return int(lines_.size()); }
    float longest() const { return longest_; }       // how wide it would be if its box were no limit
    std::string shown() const;                       // as it stands there, broken into lines
    bool cut() const { return cut_; }                // not all of it could be shown
    Rect written() const;                            // around its lines, which may run over its box
    double changedAt() const { return changedAt_; }  // in game time, before the player's eyes

    std::string words() const override { return text_; }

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
    void arrange();
    void fit(bool shrinks);
    void breakLines(float size);
    bool cutToBox();     // true when something had to go
    float room() const;  // for a line; 0: any
    void endInDots(Line& line, float room);
    float height() const;  // of its lines
    float top() const;
    void fillLast();  // a line of its own for one character looks like a mistake

    std::string text_;
    TextStyle style_;
    std::vector<Line> lines_;
    float drawnSize_ = 0, lineHeight_ = 0, longest_ = 0;
    bool wraps_ = false, cut_ = false;
    double changedAt_ = -1e9;
    unsigned generation_ = 0;
};
