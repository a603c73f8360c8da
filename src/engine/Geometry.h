#pragma once
#include <cmath>
#include <cstdint>

// Design points: 640 wide, y upwards.
struct Point {
    float x = 0, y = 0;
    friend Point operator+(Point a, Point b) { return {a.x + b.x, a.y + b.y}; }
    friend Point operator-(Point a, Point b) { return {a.x - b.x, a.y - b.y}; }
    friend Point operator*(Point a, float factor) { return {a.x * factor, a.y * factor}; }
    friend bool operator==(Point, Point) = default;
};

struct Size {
    float width = 0, height = 0;
    friend Size operator*(Size a, float factor) { return {a.width * factor, a.height * factor}; }
    friend bool operator==(Size, Size) = default;
};

struct Rect {
    float x = 0, y = 0, width = 0, height = 0;
    bool contains(Point point) const {
        return point.x >= x && point.x < x + width && point.y >= y && point.y < y + height;
    }
    friend bool operator==(Rect, Rect) = default;
};

// Space at the four edges of a box.
struct Edges {
    float left = 0, top = 0, right = 0, bottom = 0;
    friend bool operator==(Edges, Edges) = default;
};

// A point of the whole scene; `node.local(point)` tells where that is within a node.
struct ScreenPoint {
    float x = 0, y = 0;
    friend Point operator-(ScreenPoint a, ScreenPoint b) { return {a.x - b.x, a.y - b.y}; }
    friend bool operator==(ScreenPoint, ScreenPoint) = default;
};

// How a node's points become its parent's: moved, turned, scaled.
struct AffineTransform {
    float a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;
    Point operator()(Point point) const { return {a * point.x + c * point.y + tx, b * point.x + d * point.y + ty}; }
    // First `inner`, then this.
    AffineTransform operator*(const AffineTransform& inner) const {
        return {a * inner.a + c * inner.b, b * inner.a + d * inner.b,        a * inner.c + c * inner.d,
                b * inner.c + d * inner.d, a * inner.tx + c * inner.ty + tx, b * inner.tx + d * inner.ty + ty};
    }
    AffineTransform inverse() const {
        const float det = a * d - b * c;
        if (det == 0) return {0, 0, 0, 0, 0, 0};
        return {d / det, -b / det, -c / det, a / det, (c * ty - d * tx) / det, (b * tx - a * ty) / det};
    }
};

struct Color {
    std::uint8_t r = 255, g = 255, b = 255, a = 255;
    friend bool operator==(Color, Color) = default;
    Color withAlpha(std::uint8_t alpha) const { return {r, g, b, alpha}; }
};

// As people see it, from 0 to 1.
inline float relativeLuminance(Color color) {
    const auto toLinear = [](std::uint8_t channel) { return std::pow(float(channel) / 255, 2.2f); };
    return 0.2126f * toLinear(color.r) + 0.7152f * toLinear(color.g) + 0.0722f * toLinear(color.b);
}

// 0xRRGGBB, as the tables and layouts write colours.
constexpr Color rgb(std::uint32_t hex) {
    return {std::uint8_t(hex >> 16), std::uint8_t(hex >> 8), std::uint8_t(hex), 255};
}

// What words stand on.
enum class Background { Dark, Paper };

// What words are written in: a shade for dark grounds and one for paper. A single colour is the same on both.
struct AdaptiveColor {
    constexpr AdaptiveColor(Color color) : onDark(color), onPaper(color) {}
    constexpr AdaptiveColor(Color colorOnDark, Color colorOnPaper) : onDark(colorOnDark), onPaper(colorOnPaper) {}
    Color on(Background background) const { return background == Background::Dark ? onDark : onPaper; }
    friend bool operator==(const AdaptiveColor&, const AdaptiveColor&) = default;

    Color onDark, onPaper;
};
