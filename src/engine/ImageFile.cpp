#include "engine/ImageFile.h"

#include <SDL.h>
#include <SDL_image.h>

#include <fstream>
#include <sstream>

#include "engine/Log.h"
#include "engine/Xml.h"

namespace {

constexpr float longestSide = 4096;

bool isVector(const std::string& path) {
    return path.ends_with(".svg");
}

// Behind the end of the file there are only zeros.
std::uint32_t readNumber(std::istream& file, int bytes) {
    std::uint32_t number = 0;
    for (; bytes > 0; --bytes) {
        const int byte = file.get();
        number = number << 8 | (byte == EOF ? 0 : std::uint32_t(byte));
    }
    return number;
}

// A photo is a row of parts, each with its mark and length; one of them tells the size.
Size photoSize(std::istream& file) {
    while (file) {
        std::uint32_t mark = readNumber(file, 2);
        while (mark == 0xffff) mark = 0xff00 | readNumber(file, 1);
        const std::uint32_t length = readNumber(file, 2);
        if (mark < 0xff00 || length < 2) break;
        if (mark >= 0xffc0 && mark <= 0xffcf && mark != 0xffc4 && mark != 0xffc8 && mark != 0xffcc) {
            file.get();
            const auto height = float(readNumber(file, 2)), width = float(readNumber(file, 2));
            return {width, height};
        }
        file.seekg(length - 2, std::ios::cur);
    }
    return {};
}

Size vectorSize(std::istream& file) {
    std::ostringstream text;
    text << file.rdbuf();
    pugi::xml_document document;
    if (readXml(text.str(), document)) return {};
    const pugi::xml_node drawing = document.document_element();
    const Size told{drawing.attribute("width").as_float(), drawing.attribute("height").as_float()};
    if (told.width > 0 && told.height > 0) return told;
    Size box;
    std::sscanf(drawing.attribute("viewBox").value(), "%*f%*[ ,]%*f%*[ ,]%f%*[ ,]%f", &box.width, &box.height);
    return box;
}

Size toldSize(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    if (isVector(path)) return vectorSize(file);
    const std::uint32_t first = readNumber(file, 2);
    if (first == 0xffd8) return photoSize(file);
    if (first != 0x8950) return {};
    file.seekg(16);
    const auto width = float(readNumber(file, 4)), height = float(readNumber(file, 4));
    return file ? Size{width, height} : Size{};
}

}  // namespace

Size imageSize(const std::string& path) {
    const Size size = toldSize(path);
    const auto fits = [](float side) { return side >= 1 && side <= longestSide; };
    return fits(size.width) && fits(size.height) ? size : Size{};
}

Pixels loadImage(const std::string& path, int width, int height) {
    SDL_RWops* const file = imageSize(path) == Size{} ? nullptr : SDL_RWFromFile(path.c_str(), "rb");
    const Pixels loaded(!file            ? nullptr
                        : isVector(path) ? IMG_LoadSizedSVG_RW(file, width, height)
                                         : IMG_Load_RW(file, 0));
    if (file) SDL_RWclose(file);
    Pixels pixels(loaded ? SDL_ConvertSurfaceFormat(loaded.get(), SDL_PIXELFORMAT_ARGB8888, 0) : nullptr);
    if (!pixels) logMissing("{} is no picture, or too large", path);
    return pixels;
}
