/*
 * Finds, opens and resizes a text font and a symbol font. Both getters go through `openAndResize`,
 * which opens a face on first use and afterwards only changes the size and outline of that same
 * font. A returned pointer therefore shows the latest request, so callers must measure or render
 * before they ask again. The path is passed as a function, so that the folder is searched only
 * when a face has to be opened.
 */
#include "engine/Fonts.h"

#include <SDL_ttf.h>

#include <algorithm>
#include <cmath>

#include "engine/Files.h"
#include "engine/Log.h"

namespace {

// The first font is the one for texts, and the second one has symbols.
std::string packagedFont(std::size_t fontIndex) {
    // The index counts within one ending: two .ttf files serve the indexes 0 and 1, but one .ttf
    // and one .otf give nothing for index 1.
    for (const char* ending : {".ttf", ".otf", ".ttc"})
        if (const auto names = files().relativePathsDirectlyIn("fonts", ending); names.size() > fontIndex)
            return files().findPath(names[fontIndex]).value_or("");
    return {};
}

// The package's own fonts are preferred to those of the system.
std::string textFontPath() {
    const std::string packagedPath = packagedFont(0);
    return packagedPath.empty() ? "/usr/share/fonts/truetype/lxgw-wenkai/LXGWWenKai-Regular.ttf" : packagedPath;
}

std::string symbolFontPath() {
    const std::string packagedPath = packagedFont(1);
    return packagedPath.empty() ? "/usr/share/fonts/truetype/ancient-scripts/Symbola_hint.ttf" : packagedPath;
}

}  // namespace

bool isReadableFont(const std::string& path) {
    // SDL_ttf counts its initializations, so this pair does not shut the library down under a
    // living `Fonts`.
    TTF_Init();
    TTF_Font* const font = TTF_OpenFont(path.c_str(), 20);
    if (font) TTF_CloseFont(font);
    TTF_Quit();
    return font;
}

Fonts::Fonts() {
    if (TTF_Init() != 0) logError("could not initialize fonts: {}", TTF_GetError());
}

Fonts::~Fonts() {
    for (const FontFace& face : {textFace_, symbolFace_})
        if (face.font) TTF_CloseFont(face.font);
    TTF_Quit();
}

TTF_Font* Fonts::openAndResize(FontFace& face, std::string (*findPath)(), float pixelSize, int outlinePixels) {
    constexpr float maxSize = 1000;  // Layouts and pictures could ask for a size that takes minutes to render.
    constexpr int maxOutlinePixels = 100;
    // A size of 0.3 rounds to 0 and becomes 1, and 5000 becomes 1000.
    const int size = std::max(1, int(std::lround(std::min(pixelSize, maxSize))));
    outlinePixels = std::min(outlinePixels, maxOutlinePixels);
    // A failure is remembered, so that a missing font is searched for and logged once instead of
    // at every use.
    if (!face.font && !face.isMissing) {
        const std::string file = findPath();
        face.font = TTF_OpenFont(file.c_str(), size);
        face.isMissing = !face.font;
        if (face.isMissing)
            logError("could not open the font {}: {}", file, TTF_GetError());
        else
            TTF_SetFontHinting(face.font, TTF_HINTING_NONE);  // Hinting would change the proportions with the size.
    }
    if (!face.font) return nullptr;
    if (TTF_GetFontOutline(face.font) != outlinePixels) TTF_SetFontOutline(face.font, outlinePixels);
    TTF_SetFontSize(face.font, size);
    return face.font;
}

TTF_Font* Fonts::temporaryFont(float pixelSize, int outlinePixels) {
    return openAndResize(textFace_, textFontPath, pixelSize, outlinePixels);
}

TTF_Font* Fonts::temporaryFontFor(char32_t character, float pixelSize, int outlinePixels) {
    TTF_Font* const textFont = temporaryFont(pixelSize, outlinePixels);
    // The symbol font is a separate face, so opening or resizing it leaves `textFont` as it was.
    if (!textFont || TTF_GlyphIsProvided32(textFont, character)) return textFont;
    TTF_Font* const symbolFont = openAndResize(symbolFace_, symbolFontPath, pixelSize, outlinePixels);
    return symbolFont && TTF_GlyphIsProvided32(symbolFont, character) ? symbolFont : textFont;
}
