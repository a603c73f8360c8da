#pragma once
#include <algorithm>
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/Geometry.h"

struct SDL_Surface;
struct SurfaceDeleter {
    void operator()(SDL_Surface* surface) const;
};
using SurfacePtr = std::unique_ptr<SDL_Surface, SurfaceDeleter>;

// Also for what is no number, which is the least then: a shape may say anything.
inline float clampNanToMin(float min, float value, float max) {
    return std::min(max, std::max(min, value));
}

// On a canvas points are pixels, and y goes downwards.
struct Subpath {
    std::vector<Point> points;
    bool isClosed = true;
};
using Path = std::vector<Subpath>;

// How much of each pixel a shape covers, 0 to 255, within the box that it touches.
struct Mask {
    Mask() = default;
    Mask(int left, int top, int maskWidth, int maskHeight)  // of no particular cover yet
        : x(left),
          y(top),
          width(maskWidth),
          height(maskHeight),
          coverage_(new std::uint8_t[std::size_t(maskWidth) * maskHeight]) {}
    std::uint8_t* row(int rowIndex) { return coverage_.get() + std::size_t(rowIndex) * width; }
    const std::uint8_t* row(int rowIndex) const { return coverage_.get() + std::size_t(rowIndex) * width; }
    bool empty() const { return !coverage_; }
    std::size_t pixelCount() const { return std::size_t(width) * height; }
    Mask copy() const;

    int x = 0, y = 0, width = 0, height = 0;

private:
    std::unique_ptr<std::uint8_t[]> coverage_;
};

Mask blurred(const Mask& mask, float radius);
Path strokeOutline(const Path& path, float lineWidth, bool isRound);  // the outline of a line of that width

// One colour, or colours that change along a line or outwards from a centre.
struct Paint {
    enum class Kind { Solid, LinearGradient, RadialGradient } kind = Kind::Solid;
    struct ColorStop {
        float offset;
        Color color;
    };
    std::vector<ColorStop> colorStops = {{0, Color{0, 0, 0, 255}}};
    AffineTransform pixelsToGradient;  // canvas pixels to the gradient's own space: 0 to 1 along x, or from the centre
};

// Pixels to draw on, with smooth edges. Shapes become masks, masks can be softened and cut, and paint goes through
// them.
class Canvas {
public:
    Canvas(int width, int height);
    int width() const { return width_; }
    int height() const { return height_; }

    Mask maskOf(const Path& path) const;
    void paint(const Mask& mask, const Paint& paint, float opacity = 1, const Mask* clipMask = nullptr);
    void paint(const Path& path, const Paint& paint, float opacity = 1, const Mask* clipMask = nullptr);
    void addPaperGrain(float strength, unsigned seed);  // of paper
    SurfacePtr takePixels();                            // straight alpha, ARGB8888

private:
    struct PixelBounds {
        int left, top, right, bottom;
    };
    PixelBounds boundsOf(const Path& path) const;
    static void fillMaskRows(const Path& path, Mask& mask, int firstRow, int endRow);

    int width_, height_;
    SurfacePtr pixels_;  // multiplied by their alpha until they are taken
};
