/*
 * Keeps white pictures of characters on shared pages and hands out where each one lies and how far
 * it moves the pen. `get` looks a character up by sign, size and outline, and calls `draw` for a
 * new one. `draw` measures and renders it, trims the empty margins and fills the last page row by
 * row. `tidy` discards glyphs and pages at once and raises `generation_`, by which holders of old
 * references can tell that these are no longer valid.
 */
#include "engine/Glyphs.h"

#include <SDL.h>
#include <SDL_ttf.h>

#include <algorithm>

#include "engine/Canvas.h"
#include "engine/Fonts.h"

namespace {

constexpr int pageSide = 1024;
constexpr std::size_t mostPages = 6;

// What only tells how the sign before it is to look, or joins it with the next.
bool isUnseen(char32_t character) {
    return character == 0x200d || (character >= 0xfe00 && character <= 0xfe0f) ||
           (character >= 0x1f3fb && character <= 0x1f3ff);
}

}  // namespace

const Glyph& Glyphs::get(char32_t character, int pixels, int outline) {
    // The three values share one number: the outline has the lowest 8 bits, the size the next 24
    // and the character the upper half. A larger outline would make different requests collide.
    const std::uint64_t key = std::uint64_t(character) << 32 | std::uint64_t(pixels) << 8 | std::uint64_t(outline);
    const auto found = known_.find(key);
    if (found != known_.end()) return found->second;
    return known_.emplace(key, draw(character, pixels, outline)).first->second;
}

Glyph Glyphs::draw(char32_t character, int pixels, int outline) {
    Glyph glyph;
    // The empty glyph has an advance of 0, so such a character leaves no gap in the text.
    if (isUnseen(character)) return glyph;
    TTF_Font* const usual = fonts().passing(float(pixels), outline);
    if (!usual) {
        // Without a font the pen still moves by one size, so that the layout keeps room for the
        // character.
        glyph.advance = float(pixels);
        return glyph;
    }
    const int line = TTF_FontAscent(usual);
    TTF_Font* const font = fonts().passingFor(character, float(pixels), outline);
    int left = 0, right = 0, low = 0, high = 0, advance = 0;
    TTF_GlyphMetrics32(font, character, &left, &right, &low, &high, &advance);
    glyph.advance = float(advance);
    if (right <= left) return glyph;
    Pixels drawn(TTF_RenderGlyph32_Blended(font, character, {255, 255, 255, 255}));
    if (!drawn) return glyph;

    // Only the rows and columns that hold ink go on the page.
    const auto inked = [&](int x, int y) {
        return static_cast<const Uint8*>(drawn->pixels)[y * drawn->pitch + x * 4 + 3] != 0;
    };
    // The bounds start inside out, so that the first inked pixel sets all four. If there is none,
    // x0 stays at the width and x1 at 0, and the check below ends the drawing.
    int x0 = drawn->w, x1 = 0, y0 = drawn->h, y1 = 0;
    for (int y = 0; y < drawn->h; ++y)
        for (int x = 0; x < drawn->w; ++x)
            if (inked(x, y)) {
                x0 = std::min(x0, x);
                x1 = std::max(x1, x + 1);
                y0 = std::min(y0, y);
                y1 = std::max(y1, y + 1);
            }
    if (x0 >= x1) return glyph;
    const SDL_Rect ink{x0, y0, x1 - x0, y1 - y0};
    // A picture wider or higher than 1022 pixels would not fit even on an empty page. It keeps its
    // advance but is not drawn.
    if (ink.w + 2 > pageSide || ink.h + 2 > pageSide) return glyph;

    Page* page = pages_.empty() ? nullptr : &pages_.back();
    if (page && page->x + ink.w + 1 > pageSide) {
        page->x = 0;
        page->y += page->row;
        page->row = 0;
    }
    // This comes after the row change, since the new row may lie too low: at y 1000, a height of
    // 30 needs 1031 pixels and opens another page. Earlier pages are not filled any further.
    if (!page || page->y + ink.h + 1 > pageSide) {
        Pixels empty(SDL_CreateRGBSurfaceWithFormat(0, pageSide, pageSide, 32, SDL_PIXELFORMAT_ARGB8888));
        pages_.push_back({textures().fromSurface(*empty)});
        page = &pages_.back();
    }
    const SDL_Rect spot{page->x, page->y, ink.w, ink.h};
    if (page->texture->handle)
        SDL_UpdateTexture(page->texture->handle, &spot,
                          static_cast<const Uint8*>(drawn->pixels) + ink.y * drawn->pitch + ink.x * 4, drawn->pitch);
    page->x += ink.w + 1;
    page->row = std::max(page->row, ink.h + 1);

    glyph.page = page->texture.get();
    glyph.share = {float(spot.x) / pageSide, float(spot.y) / pageSide, float(spot.w) / pageSide,
                   float(spot.h) / pageSide};
    // The rendering begins at the pen or, if the character reaches further left, at its left edge.
    // With left -2, no outline and ink from column 0, x is -2.
    glyph.x = float(std::min(0, left + outline) - outline + ink.x);
    glyph.y = float(ink.y - outline + line - TTF_FontAscent(font));
    glyph.width = float(ink.w);
    glyph.height = float(ink.h);
    return glyph;
}

float Glyphs::lineHeight(int pixels) {
    const auto found = lineHeights_.find(pixels);
    if (found != lineHeights_.end()) return found->second;
    TTF_Font* font = fonts().passing(float(pixels), 0);
    return lineHeights_[pixels] = font ? float(TTF_FontHeight(font)) : pixels * 1.2f;
}

void Glyphs::tidy() {
    // Six pages are still kept. A new generation of the textures clears them however few there
    // are, because the glyphs point into the old ones.
    if (pages_.size() <= mostPages && screen_ == textures().generation()) return;
    screen_ = textures().generation();
    known_.clear();
    pages_.clear();
    ++generation_;
}
