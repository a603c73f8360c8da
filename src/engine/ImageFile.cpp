/*
 * Reads the size that an image file declares and decodes the file if that size is acceptable.
 * `loadImage` first calls `readImageSize`, which chooses a reader by file name or signature and
 * turns a size with a side outside 1 to 4096 into an empty one. An empty size thus also stands for
 * an unreadable file, and no decoder is started for it.
 */
#include "engine/ImageFile.h"

#include <SDL.h>
#include <SDL_image.h>

#include <fstream>
#include <sstream>

#include "engine/Log.h"
#include "engine/Xml.h"

namespace {

constexpr float maxSide = 4096;

bool isVector(const std::string& path) {
    return path.ends_with(".svg");
}

// Bytes beyond the end of the file are read as 0.
std::uint32_t readBigEndian(std::istream& file, int bytes) {
    std::uint32_t number = 0;
    for (; bytes > 0; --bytes) {
        const int byte = file.get();
        number = number << 8 | (byte == EOF ? 0 : std::uint32_t(byte));
    }
    return number;
}

// A JPEG consists of segments, each with a marker and a length. Those called "start of frame" contain the size.
Size jpegSize(std::istream& file) {
    const auto isStartOfFrame = [](std::uint32_t marker) {
        return marker >= 0xffc0 && marker <= 0xffcf && marker != 0xffc4 && marker != 0xffc8 && marker != 0xffcc;
    };
    while (file) {
        // The byte ff may be repeated before a marker, so ff ff c0 is first read as 0xffff and
        // then becomes 0xffc0.
        std::uint32_t marker = readBigEndian(file, 2);
        while (marker == 0xffff) marker = 0xff00 | readBigEndian(file, 1);
        const std::uint32_t length = readBigEndian(file, 2);
        if (marker < 0xff00 || length < 2) break;
        if (isStartOfFrame(marker)) {
            file.get();  // This byte is the number of bits per sample.
            const auto height = float(readBigEndian(file, 2)), width = float(readBigEndian(file, 2));
            return {width, height};
        }
        // The length includes its own two bytes, which are already read. Below 2, the subtraction
        // would wrap around, hence the check above.
        file.seekg(length - 2, std::ios::cur);
    }
    return {};
}

Size svgSize(std::istream& file) {
    std::ostringstream text;
    text << file.rdbuf();
    pugi::xml_document document;
    if (parseXml(text.str(), document)) return {};
    const pugi::xml_node drawing = document.document_element();
    const Size declared{drawing.attribute("width").as_float(), drawing.attribute("height").as_float()};
    if (declared.width > 0 && declared.height > 0) return declared;
    Size viewBox;
    // For "0 0 24 16", the first two numbers are skipped and the size becomes 24 by 16.
    std::sscanf(drawing.attribute("viewBox").value(), "%*f%*[ ,]%*f%*[ ,]%f%*[ ,]%f", &viewBox.width, &viewBox.height);
    return viewBox;
}

Size declaredSize(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    if (isVector(path)) return svgSize(file);
    constexpr std::uint32_t jpegSignature = 0xffd8, pngSignature = 0x8950;
    const std::uint32_t signature = readBigEndian(file, 2);
    if (signature == jpegSignature) return jpegSize(file);
    if (signature != pngSignature) return {};
    // Skips the 8 bytes of the signature and the length and type of the first chunk, 4 bytes each.
    file.seekg(16);
    const auto width = float(readBigEndian(file, 4)), height = float(readBigEndian(file, 4));
    return file ? Size{width, height} : Size{};
}

}  // namespace

Size readImageSize(const std::string& path) {
    const Size size = declaredSize(path);
    const auto fits = [](float side) { return side >= 1 && side <= maxSide; };
    return fits(size.width) && fits(size.height) ? size : Size{};
}

SurfacePtr loadImage(const std::string& path, int vectorWidth, int vectorHeight) {
    SDL_RWops* const file = readImageSize(path) == Size{} ? nullptr : SDL_RWFromFile(path.c_str(), "rb");
    // Neither decoder closes the file: the one for SVG has no such option, and the 0 turns it off
    // for the other.
    const SurfacePtr loaded(!file            ? nullptr
                            : isVector(path) ? IMG_LoadSizedSVG_RW(file, vectorWidth, vectorHeight)
                                             : IMG_Load_RW(file, 0));
    if (file) SDL_RWclose(file);
    SurfacePtr pixels(loaded ? SDL_ConvertSurfaceFormat(loaded.get(), SDL_PIXELFORMAT_ARGB8888, 0) : nullptr);
    if (!pixels) logDefect("{} is not an image, or too large", path);
    return pixels;
}
