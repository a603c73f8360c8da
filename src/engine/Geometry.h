#pragma once
#include <cmath>
#include <cstdint>

// Design points: 640 wide, y upwards.
struct Point {
    float x = 0, y = 0;
    friend Point operator+(Point a, Point b) { return {a.x + b.x, a.y + b.y}; }
    friend Point operator-(Point a, Point b) { return {a.x - b.x, a.y - b.y}; }
    friend Point operator*(Point a, float k) { return {a.x * k, a.y * k}; }
    friend bool operator==(Point, Point) = default;
};

struct Size {
    float width = 0, height = 0;
    friend Size operator*(Size a, float k) { return {a.width * k, a.height * k}; }
    friend bool operator==(Size, Size) = default;
};

struct Rect {
    float x = 0, y = 0, width = 0, height = 0;
    bool contains(Point p) const { return p.x >= x && p.x < x + width && p.y >= y && p.y < y + height; }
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
struct Affine {
    float a = 1, b = 0, c = 0, d = 1, x = 0, y = 0;
    Point operator()(Point p) const { return {a * p.x + c * p.y + x, b * p.x + d * p.y + y}; }
    // First `inner`, then this.
    Affine operator*(const Affine& inner) const {
        return {a * inner.a + c * inner.b, b * inner.a + d * inner.b,     a * inner.c + c * inner.d,
                b * inner.c + d * inner.d, a * inner.x + c * inner.y + x, b * inner.x + d * inner.y + y};
    }
    Affine inverse() const {
        const float det = a * d - b * c;
        if (det == 0) return {0, 0, 0, 0, 0, 0};
        return {d / det, -b / det, -c / det, a / det, (c * y - d * x) / det, (b * x - a * y) / det};
    }
};

struct Color {
    std::uint8_t r = 255, g = 255, b = 255, a = 255;
    friend bool operator==(Color, Color) = default;
    Color withAlpha(std::uint8_t alpha) const { return {r, g, b, alpha}; }
};

// As people see it, from 0 to 1.
inline float lightness(Color color) {
    const auto linear = [](std::uint8_t part) { return std::pow(float(part) / 255, 2.2f); };
    return 0.2126f * linear(color.r) + 0.7152f * linear(color.g) + 0.0722f * linear(color.b);
}

// 0xRRGGBB, as the tables and layouts write colours.
constexpr Color rgb(std::uint32_t hex) {
    return {std::uint8_t(hex >> 16), std::uint8_t(hex >> 8), std::uint8_t(hex), 255};
}

// What words stand on.
enum class Ground { Dark, Paper };

// What words are written in: a shade for dark grounds and one for paper. A single colour is the same on both.
struct Ink {
    constexpr Ink(Color both) : dark(both), paper(both) {}
    constexpr Ink(Color onDark, Color onPaper) : dark(onDark), paper(onPaper) {}
    Color on(Ground ground) const { return ground == Ground::Dark ? dark : paper; }
    friend bool operator==(const Ink&, const Ink&) = default;

    Color dark, paper;
};
