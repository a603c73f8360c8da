#pragma once
#include <algorithm>
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/Geometry.h"

struct SDL_Surface;
struct FreeSurface {
    void operator()(SDL_Surface* surface) const;
};
using Pixels = std::unique_ptr<SDL_Surface, FreeSurface>;

// Also for what is no number, which is the least then: a shape may say anything.
inline float bounded(float least, float value, float most) {
    return std::min(most, std::max(least, value));
}

// On a canvas points are pixels, and y goes downwards.
struct Loop {
    std::vector<Point> points;
    bool closed = true;
};
using Path = std::vector<Loop>;

// How much of each pixel a shape covers, 0 to 255, within the box that it touches.
struct Mask {
    Mask() = default;
    Mask(int left, int top, int wide, int high)  // of no particular cover yet
        : x(left), y(top), width(wide), height(high), cover_(new std::uint8_t[std::size_t(wide) * high]) {}
    std::uint8_t* row(int line) { return cover_.get() + std::size_t(line) * width; }
    const std::uint8_t* row(int line) const { return cover_.get() + std::size_t(line) * width; }
    bool empty() const { return !cover_; }
    std::size_t size() const { return std::size_t(width) * height; }
    Mask copy() const;

    int x = 0, y = 0, width = 0, height = 0;

private:
    std::unique_ptr<std::uint8_t[]> cover_;
};

Mask blurred(const Mask& mask, float radius);
Path stroked(const Path& path, float width, bool round);  // the outline of a line of that width

// One colour, or colours that change along a line or outwards from a centre.
struct Paint {
    enum class Kind { Plain, Linear, Radial } kind = Kind::Plain;
    struct Stop {
        float at;
        Color color;
    };
    std::vector<Stop> stops = {{0, Color{0, 0, 0, 255}}};
    Affine toUnit;  // canvas pixels to the gradient's own space: 0 to 1 along x, or from the centre
};

// Pixels to draw on, with smooth edges. Shapes become masks, masks can be softened and cut, and paint goes through
// them.
class Canvas {
public:
    Canvas(int width, int height);
    int width() const { return width_; }
    int height() const { return height_; }

    Mask fill(const Path& path) const;
    void paint(const Mask& mask, const Paint& paint, float opacity = 1, const Mask* within = nullptr);
    void paint(const Path& path, const Paint& paint, float opacity = 1, const Mask* within = nullptr);
    void grain(float strength, unsigned seed);  // of paper
    Pixels take();                              // straight alpha, ARGB8888

private:
    struct Box {
        int left, top, right, bottom;
    };
    Box box(const Path& path) const;
    static void cover(const Path& path, Mask& mask, int from, int to);

    int width_, height_;
    Pixels pixels_;  // multiplied by their alpha until they are taken
};
