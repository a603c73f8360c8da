#include "engine/Fonts.h"

#include <SDL_ttf.h>

#include <algorithm>
#include <cmath>

#include "engine/Files.h"
#include "engine/Log.h"

std::string fontPath() {
    for (const char* ending : {".ttf", ".otf", ".ttc"})
        if (const auto names = files().list("fonts", ending); !names.empty())
            return files().find(names.front()).value_or("");
    return "/usr/share/fonts/truetype/lxgw-wenkai/LXGWWenKai-Regular.ttf";
}

Fonts::Fonts() {
    if (TTF_Init() != 0) logError("no fonts: {}", TTF_GetError());
}

Fonts::~Fonts() {
    if (font_) TTF_CloseFont(font_);
    TTF_Quit();
}

TTF_Font* Fonts::passing(float pixelSize, int outline) {
    const int size = std::max(1, int(std::lround(pixelSize)));
    if (!font_ && !missing_) {
        const std::string path = fontPath();
        font_ = TTF_OpenFont(path.c_str(), size);  // reads letters from the file as they are needed
        missing_ = !font_;
        if (missing_)
            logError("no font {}: {}", path, TTF_GetError());
        else
            TTF_SetFontHinting(font_, TTF_HINTING_NONE);  // lines are as wide for their height at every scale
    }
    if (!font_) return nullptr;
    if (TTF_GetFontOutline(font_) != outline) TTF_SetFontOutline(font_, outline);
    TTF_SetFontSize(font_, size);
    return font_;
}
