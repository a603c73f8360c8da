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

// Like std::clamp, but returns `min` for NaN: the numbers of a shape can be anything.
inline float clampNanToMin(float value, float min, float max) {
    return std::min(max, std::max(min, value));
}

// On a canvas, points are in pixels, and y goes downwards.
struct Subpath {
    std::vector<Point> points;
    bool isClosed = true;
};
using Path = std::vector<Subpath>;

// How much of each pixel a shape covers, from 0 to 255, within the bounds of the shape.
struct Mask {
    Mask() = default;
    // The coverage is uninitialized.
    Mask(int left, int top, int maskWidth, int maskHeight)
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

Mask blurred(const Mask& mask, float standardDeviation);
// Returns the area that a line of this width along the path covers.
Path strokeOutline(const Path& path, float lineWidth, bool hasRoundCapsAndJoins);

struct ColorOrGradient {
    enum class Kind { Solid, LinearGradient, RadialGradient } kind = Kind::Solid;
    struct ColorStop {
        float offset;
        Color color;
    };
    std::vector<ColorStop> colorStops = {{0, Color{0, 0, 0, 255}}};
    // In the gradient's own space, the offset is x, or the distance from (0, 0) for a radial gradient.
    AffineTransform pixelsToGradient;
};

// Draws shapes with smooth edges. A shape can become a mask first, which can be blurred and used for clipping.
class Canvas {
public:
    Canvas(int width, int height);
    int width() const { return width_; }
    int height() const { return height_; }

    Mask maskOf(const Path& path) const;
    void paint(const Mask& mask, const ColorOrGradient& fill, float opacity = 1, const Mask* clipMask = nullptr);
    void paint(const Path& path, const ColorOrGradient& fill, float opacity = 1, const Mask* clipMask = nullptr);
    void addPaperGrain(float maxDarkeningShare, unsigned seed);
    // Returns ARGB8888 without premultiplied alpha. The canvas cannot be used afterwards.
    SurfacePtr takePixels();

private:
    struct PixelBounds {
        int firstColumn, firstRow, endColumn, endRow;
    };
    PixelBounds boundsWithinCanvas(const Path& path) const;
    static void writeCoverage(const Path& path, Mask& mask);

    int width_, height_;
    SurfacePtr premultipliedPixels_;
};
