#include "engine/Fonts.h"

#include <SDL_ttf.h>

#include <algorithm>
#include <cmath>

#include "engine/Files.h"
#include "engine/Log.h"

namespace {

// The fonts of a package lie in one folder, in the order of their names.
std::string packaged(std::size_t number) {
    for (const char* ending : {".ttf", ".otf", ".ttc"})
        if (const auto names = files().list("fonts", ending); names.size() > number)
            return files().find(names[number]).value_or("");
    return {};
}

}  // namespace

std::string fontPath() {
    const std::string own = packaged(0);
    return own.empty() ? "/usr/share/fonts/truetype/lxgw-wenkai/LXGWWenKai-Regular.ttf" : own;
}

std::string signsPath() {
    const std::string own = packaged(1);
    return own.empty() ? "/usr/share/fonts/truetype/ancient-scripts/Symbola_hint.ttf" : own;
}

bool isFont(const std::string& path) {
    TTF_Init();
    TTF_Font* const font = TTF_OpenFont(path.c_str(), 20);
    if (font) TTF_CloseFont(font);
    TTF_Quit();
    return font;
}

Fonts::Fonts() {
    if (TTF_Init() != 0) logError("no fonts: {}", TTF_GetError());
}

Fonts::~Fonts() {
    for (const Face& face : {letters_, signs_})
        if (face.font) TTF_CloseFont(face.font);
    TTF_Quit();
}

TTF_Font* Fonts::sized(Face& face, std::string (*path)(), float pixelSize, int outline) {
    constexpr float largest = 1000;  // a single letter of any size would take minutes
    const int size = std::max(1, int(std::lround(std::min(pixelSize, largest))));
    outline = std::min(outline, 100);
    if (!face.font && !face.missing) {
        const std::string file = path();
        face.font = TTF_OpenFont(file.c_str(), size);  // reads letters from the file as they are needed
        face.missing = !face.font;
        if (face.missing)
            logError("no font {}: {}", file, TTF_GetError());
        else
            TTF_SetFontHinting(face.font, TTF_HINTING_NONE);  // lines are as wide for their height at every scale
    }
    if (!face.font) return nullptr;
    if (TTF_GetFontOutline(face.font) != outline) TTF_SetFontOutline(face.font, outline);
    TTF_SetFontSize(face.font, size);
    return face.font;
}

TTF_Font* Fonts::passing(float pixelSize, int outline) {
    return sized(letters_, fontPath, pixelSize, outline);
}

TTF_Font* Fonts::passingFor(char32_t letter, float pixelSize, int outline) {
    TTF_Font* const usual = passing(pixelSize, outline);
    if (!usual || TTF_GlyphIsProvided32(usual, letter)) return usual;
    TTF_Font* const other = sized(signs_, signsPath, pixelSize, outline);
    return other && TTF_GlyphIsProvided32(other, letter) ? other : usual;
}
