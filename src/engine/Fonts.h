#pragma once
#include <string>

#include "engine/Context.h"

typedef struct _TTF_Font TTF_Font;

bool isReadableFont(const std::string& path);

// Opens the fonts when they are first needed. Each font is opened once and changes its size for every use, since the
// results are kept elsewhere: texts keep their characters in the `GlyphAtlas`, and pictures are drawn once.
class Fonts {
public:
    Fonts();
    ~Fonts();
    Fonts(const Fonts&) = delete;

    // Returns the text font, which is valid until the next call, or null if there is no font file.
    TTF_Font* temporaryFont(float pixelSize, int outlinePixels = 0);
    // Returns the symbol font if only that has the character.
    TTF_Font* temporaryFontFor(char32_t character, float pixelSize, int outlinePixels);

private:
    struct FontFace {
        TTF_Font* font = nullptr;
        bool isMissing = false;
    };
    TTF_Font* openAndResize(FontFace& face, std::string (*findPath)(), float pixelSize, int outlinePixels);

    FontFace textFace_, symbolFace_;
};

inline Fonts& fonts() {
    return context().service<Fonts>();
}
