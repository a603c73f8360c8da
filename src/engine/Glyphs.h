#pragma once
#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/Context.h"
#include "engine/Texture.h"

// One character, drawn white, somewhere on a shared texture. All figures are pixels.
struct Glyph {
    const Texture* page = nullptr;  // none: nothing to draw, as for a space
    Rect share;                     // of the page
    float x = 0, y = 0;             // from the pen at the line's top to the picture's upper left corner, downwards
    float width = 0, height = 0;
    float advance = 0;
};

// The characters of all texts on the screen, each drawn once per size. Fill and outline stand apart, so that colours,
// scales and changing figures draw nothing new.
class Glyphs {
public:
    const Glyph& get(char32_t character, int pixels, int outline);
    float lineHeight(int pixels);
    void tidy();  // between frames: starts anew once too many are kept
    unsigned generation() const { return generation_; }

private:
    struct Page {
        std::shared_ptr<Texture> texture;
        int x = 0, y = 0, row = 0;
    };
    Glyph draw(char32_t character, int pixels, int outline);

    std::unordered_map<std::uint64_t, Glyph> known_;
    std::unordered_map<int, float> lineHeights_;
    std::vector<Page> pages_;
    unsigned generation_ = 1, screen_ = 0;
};

inline Glyphs& glyphs() {
    return context().service<Glyphs>();
}
