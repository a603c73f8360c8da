#pragma once
#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/Context.h"
#include "engine/Texture.h"

// One character, drawn white, somewhere on a shared texture. All figures are pixels.
struct Glyph {
    const Texture* texture = nullptr;  // none: nothing to draw, as for a space
    Rect textureArea;                  // of the page
    float offsetX = 0, offsetY = 0;    // from the pen at the line's top to the picture's upper left corner, downwards
    float width = 0, height = 0;
    float advance = 0;
};

// The characters of all texts on the screen, each drawn once per size. Fill and outline stand apart, so that colours,
// scales and changing figures draw nothing new.
class GlyphAtlas {
public:
    const Glyph& get(char32_t character, int pixelSize, int outlinePixels);
    float lineHeight(int pixelSize);
    void clearIfFull();  // between frames: starts anew once too many are kept
    unsigned generation() const { return generation_; }

private:
    struct Page {
        std::shared_ptr<Texture> texture;
        int nextX = 0, rowY = 0, rowHeight = 0;
    };
    Glyph drawGlyph(char32_t character, int pixelSize, int outlinePixels);

    std::unordered_map<std::uint64_t, Glyph> glyphs_;
    std::unordered_map<int, float> lineHeights_;
    std::vector<Page> pages_;
    unsigned generation_ = 1, textureGeneration_ = 0;
};

inline GlyphAtlas& glyphAtlas() {
    return context().service<GlyphAtlas>();
}
