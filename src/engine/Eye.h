#pragma once
#include <SDL.h>

#include <string>
#include <vector>

#include "engine/Geometry.h"

class Node;
class Painter;
class Picture;
class Text;

// Looks at a picture of the screen as its readers do, and tells what they cannot read. It hears of every node that has
// drawn itself: so it knows what lies behind each letter, and what came to lie over it.
class Eye {
public:
    explicit Eye(Painter& painter);  // of the next frame
    ~Eye();
    Eye(const Eye&) = delete;

    // A line each, with tabs between what is wrong, where in which layout, the text, more about it, and its place in
    // pixels.
    std::vector<std::string> flaws() const;

private:
    using Pixel = std::uint32_t;
    struct Reading {
        const Text* text;
        SDL_Rect ink{};              // around its letters
        std::vector<int> letters{};  // their pixels, by number,
        std::vector<Pixel> drawn{};  // and how these were
        Color color{}, behind{};
        const Node* crossed = nullptr;  // the plate whose edge it crosses
        const Node* cover = nullptr;
        float covered = 0;  // its share
    };
    struct Plate {
        const Picture* picture;
        SDL_Rect box, shown;
    };

    void see(const Node& node);
    SDL_Rect change();
    bool isCurtain(const SDL_Rect& area) const;
    void lieOver(Reading& below, const Node& above, const SDL_Rect& area) const;
    Reading read(const Text& text, const SDL_Rect& area) const;
    const Node* plateCrossed(const Text& text, const SDL_Rect& ink) const;

    Painter& painter_;
    int width_ = 0, height_ = 0;
    std::vector<Pixel> before_, now_;
    std::vector<Reading> readings_;
    std::vector<Plate> plates_;
};
