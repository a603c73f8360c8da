// Reads painted pictures. The extension decides which reader is used, so each input is tried with all of them.
#include "engine/ImageFile.h"
#include "fuzz/Fuzz.h"

void fuzz(std::string_view input) {
    constexpr int side = 64;
    for (const char* name : {"a.png", "a.jpg", "a.svg"}) {
        const std::string path = fuzzFolder().put(name, std::string(input));
        if (readImageSize(path) != Size{}) (void)loadImage(path, side, side);
    }
}
