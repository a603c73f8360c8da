#pragma once
#include <string>

#include "engine/Context.h"

typedef struct _TTF_Font TTF_Font;

// The file of the one typeface that everything is written in: the package's own, else the system's.
std::string fontPath();

// That typeface, opened at first need. Texts keep their letters in atlases and pictures are drawn once, so one font
// that takes on the size asked for serves them all.
class Fonts {
public:
    Fonts();
    ~Fonts();
    Fonts(const Fonts&) = delete;

    // To draw with at once: the next call changes its size. Null if there is no font file at all.
    TTF_Font* passing(float pixelSize, int outline = 0);

private:
    TTF_Font* font_ = nullptr;
    bool missing_ = false;
};

inline Fonts& fonts() {
    return context().service<Fonts>();
}
