#pragma once
#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/Context.h"
#include "engine/Texture.h"

// A white character on a shared texture. All lengths are in pixels.
struct Glyph {
    const Texture* texture = nullptr;  // A character without pixels, such as a space, has no texture.
    Rect normalizedTextureRegion;      // The whole texture is 1 wide and high.
    // The offset leads from the pen at the top of the line to the upper left corner. Y goes downwards.
    float leftFromPen = 0, topBelowLineTop = 0;
    float width = 0, height = 0;
    float advance = 0;
};

// Keeps the characters of all texts on the screen, so that each is drawn only once per size. Fill and outline are
// separate glyphs, which are coloured when a text is drawn.
class GlyphAtlas {
public:
    const Glyph& get(char32_t character, int pixelSize, int outlinePixels);
    float lineHeight(int pixelSize);
    // Must only be called between frames, since all glyphs may become invalid.
    void clearIfFullOrOutdated();

private:
    struct Page {
        std::shared_ptr<Texture> texture;
        int nextX = 0, rowY = 0, rowHeight = 0;
    };
    Glyph drawGlyph(char32_t character, int pixelSize, int outlinePixels);

    std::unordered_map<std::uint64_t, Glyph> glyphs_;
    std::unordered_map<int, float> lineHeights_;
    std::vector<Page> pages_;
    unsigned textureGeneration_ = 0;
};

inline GlyphAtlas& glyphAtlas() {
    return context().service<GlyphAtlas>();
}
