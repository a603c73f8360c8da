#pragma once
#include <string>

#include "engine/Context.h"

typedef struct _TTF_Font TTF_Font;

// The file of the one typeface that everything is written in, and of another for the signs that it lacks, as in chats:
// the package's own, else the system's.
std::string textFontPath();
std::string symbolFontPath();
bool isReadableFont(const std::string& path);  // that can be read

// That typeface, opened at first need. Texts keep their letters in atlases and pictures are drawn once, so one font
// that takes on the size asked for serves them all.
class Fonts {
public:
    Fonts();
    ~Fonts();
    Fonts(const Fonts&) = delete;

    // To draw with at once: the next call changes its size. Null if there is no font file at all.
    TTF_Font* temporaryFont(float pixelSize, int outlinePixels = 0);
    TTF_Font* temporaryFontFor(char32_t character, float pixelSize,
                               int outlinePixels);  // one that has it, if there is any

private:
    struct FontFace {
        TTF_Font* font = nullptr;
        bool isMissing = false;
    };
    TTF_Font* openAtSize(FontFace& face, std::string (*findPath)(), float pixelSize, int outlinePixels);

    FontFace textFace_, symbolFace_;
};

inline Fonts& fonts() {
    return context().service<Fonts>();
}
