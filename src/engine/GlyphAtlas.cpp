/*
 * Draws characters in white and packs them onto shared texture pages, so that a text can be put
 * together from regions of a few textures. `get` answers from a map or lets `drawGlyph` render,
 * crop and place the character on the last page. The glyphs hold plain pointers to textures that
 * the pages own. Glyphs and pages are therefore dropped together in `clearIfFullOrOutdated`, and
 * references from `get` last until then.
 */
#include "engine/GlyphAtlas.h"

#include <SDL.h>
#include <SDL_ttf.h>

#include <algorithm>

#include "engine/Canvas.h"
#include "engine/Fonts.h"
#include "engine/Utf8.h"

namespace {

constexpr int pageSize = 1024;
// This is checked only when clearing, so one frame may go beyond it; the seventh page leads to a
// fresh start.
constexpr std::size_t maxPages = 6;

// Right and bottom are exclusive: ink in the columns 3 to 7 gives left 3 and width 5. Without ink
// the width is not positive, which the caller checks.
SDL_Rect inkBoundsOf(const SDL_Surface& rendered) {
    const auto hasInk = [&](int x, int y) {
        return static_cast<const Uint8*>(rendered.pixels)[y * rendered.pitch + x * 4 + 3] != 0;
    };
    int left = rendered.w, right = 0, top = rendered.h, bottom = 0;
    for (int y = 0; y < rendered.h; ++y)
        for (int x = 0; x < rendered.w; ++x)
            if (hasInk(x, y)) {
                left = std::min(left, x);
                right = std::max(right, x + 1);
                top = std::min(top, y);
                bottom = std::max(bottom, y + 1);
            }
    return {left, top, right - left, bottom - top};
}

}  // namespace

const Glyph& GlyphAtlas::get(char32_t character, int pixelSize, int outlinePixels) {
    // The outline must stay below 256, or it would run into the bits of the size. For 'A' (0x41),
    // size 20 and outline 2, the key is 0x4100001402.
    const std::uint64_t key =
        std::uint64_t(character) << 32 | std::uint64_t(pixelSize) << 8 | std::uint64_t(outlinePixels);
    const auto found = glyphs_.find(key);
    if (found != glyphs_.end()) return found->second;
    // Glyphs without a texture are stored too, so a character that could not be drawn is not tried
    // again until the atlas is cleared.
    return glyphs_.emplace(key, drawGlyph(character, pixelSize, outlinePixels)).first->second;
}

Glyph GlyphAtlas::drawGlyph(char32_t character, int pixelSize, int outlinePixels) {
    Glyph glyph;
    if (utf8::isInvisible(character)) return glyph;
    TTF_Font* const textFont = fonts().temporaryFont(float(pixelSize), outlinePixels);
    if (!textFont) {
        glyph.advance = float(pixelSize);
        return glyph;
    }
    const int lineAscent = TTF_FontAscent(textFont);
    TTF_Font* const font = fonts().temporaryFontFor(character, float(pixelSize), outlinePixels);
    int left = 0, right = 0, low = 0, high = 0, advance = 0;
    TTF_GlyphMetrics32(font, character, &left, &right, &low, &high, &advance);
    glyph.advance = float(advance);
    // A space ends here: it moves the pen by its advance but takes no room on a page.
    if (right <= left) return glyph;
    SurfacePtr rendered(TTF_RenderGlyph32_Blended(font, character, {255, 255, 255, 255}));
    if (!rendered) return glyph;

    const SDL_Rect ink = inkBoundsOf(*rendered);
    if (ink.w <= 0) return glyph;
    if (ink.w + 2 > pageSize || ink.h + 2 > pageSize) return glyph;

    Page* page = pages_.empty() ? nullptr : &pages_.back();
    // Characters fill rows from left to right. At nextX 1000, a width of 30 needs 1031 pixels, so
    // a new row starts below the tallest character of this one.
    if (page && page->nextX + ink.w + 1 > pageSize) {
        page->nextX = 0;
        page->rowY += page->rowHeight;
        page->rowHeight = 0;
    }
    if (!page || page->rowY + ink.h + 1 > pageSize) {
        SurfacePtr empty(SDL_CreateRGBSurfaceWithFormat(0, pageSize, pageSize, 32, SDL_PIXELFORMAT_ARGB8888));
        pages_.push_back({textures().createFromSurface(*empty)});
        page = &pages_.back();
    }
    const SDL_Rect target{page->nextX, page->rowY, ink.w, ink.h};
    // The source starts at the first inked pixel but keeps the pitch of the whole rendering, so
    // that each row skips the margins.
    if (page->texture->sdlTexture)
        SDL_UpdateTexture(page->texture->sdlTexture, &target,
                          static_cast<const Uint8*>(rendered->pixels) + ink.y * rendered->pitch + ink.x * 4,
                          rendered->pitch);
    // The free pixel keeps neighbours from bleeding into each other when the texture is scaled.
    page->nextX += ink.w + 1;
    page->rowHeight = std::max(page->rowHeight, ink.h + 1);

    glyph.texture = page->texture.get();
    glyph.normalizedTextureRegion = {float(target.x) / pageSize, float(target.y) / pageSize, float(target.w) / pageSize,
                                     float(target.h) / pageSize};
    glyph.leftFromPen = float(std::min(0, left + outlinePixels) - outlinePixels + ink.x);
    // The difference of the ascents puts both fonts on one baseline: with ascents of 30 for the
    // text and 26 for the symbol, the symbol moves down by 4.
    glyph.topBelowLineTop = float(ink.y - outlinePixels + lineAscent - TTF_FontAscent(font));
    glyph.width = float(ink.w);
    glyph.height = float(ink.h);
    return glyph;
}

float GlyphAtlas::lineHeight(int pixelSize) {
    const auto found = lineHeights_.find(pixelSize);
    if (found != lineHeights_.end()) return found->second;
    TTF_Font* font = fonts().temporaryFont(float(pixelSize), 0);
    // Without a font, size 20 gives a line of 24. These heights outlive a clearing, since they do
    // not depend on textures.
    return lineHeights_[pixelSize] = font ? float(TTF_FontHeight(font)) : pixelSize * 1.2f;
}

void GlyphAtlas::clearIfFullOrOutdated() {
    if (pages_.size() <= maxPages && textureGeneration_ == textures().rendererGeneration()) return;
    textureGeneration_ = textures().rendererGeneration();
    glyphs_.clear();
    pages_.clear();
}
