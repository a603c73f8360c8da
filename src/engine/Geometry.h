#pragma once
#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdint>
#include <optional>
#include <string_view>

// The unit is design points: the screen is 640 wide, and y goes upwards.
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

// The width or height is 0 if the rectangles do not overlap.
inline Rect intersection(const Rect& a, const Rect& b) {
    const float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    return {x, y, std::max(0.f, std::min(a.x + a.width, b.x + b.width) - x),
            std::max(0.f, std::min(a.y + a.height, b.y + b.height) - y)};
}

// Distances from the four edges of a rectangle.
struct Edges {
    float left = 0, top = 0, right = 0, bottom = 0;
    friend bool operator==(Edges, Edges) = default;
};

// A point in the coordinates of the scene. `Node::toLocal` turns it into a point within a node.
struct ScenePoint {
    float x = 0, y = 0;
    friend Point operator-(ScenePoint a, ScenePoint b) { return {a.x - b.x, a.y - b.y}; }
    friend bool operator==(ScenePoint, ScenePoint) = default;
};

// Moves, rotates and scales points, for instance from a node to its parent.
struct AffineTransform {
    float a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;
    Point operator()(Point point) const { return {a * point.x + c * point.y + tx, b * point.x + d * point.y + ty}; }
    // The result applies `inner` first.
    AffineTransform operator*(const AffineTransform& inner) const {
        return {a * inner.a + c * inner.b, b * inner.a + d * inner.b,        a * inner.c + c * inner.d,
                b * inner.c + d * inner.d, a * inner.tx + c * inner.ty + tx, b * inner.tx + d * inner.ty + ty};
    }
    // Returns the smallest upright rectangle around the corners of the transformed one.
    Rect boundingBoxOf(const Rect& rect) const {
        const float right = rect.x + rect.width, top = rect.y + rect.height;
        const Point corners[] = {(*this)({rect.x, rect.y}), (*this)({right, rect.y}), (*this)({rect.x, top}),
                                 (*this)({right, top})};
        const auto [minX, maxX] = std::minmax({corners[0].x, corners[1].x, corners[2].x, corners[3].x});
        const auto [minY, maxY] = std::minmax({corners[0].y, corners[1].y, corners[2].y, corners[3].y});
        return {minX, minY, maxX - minX, maxY - minY};
    }
    bool isUpright() const { return b == 0 && c == 0; }  // Whether it neither rotates nor skews.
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

// Returns how bright people see a colour, from 0 to 1.
inline float relativeLuminance(Color color) {
    const auto toLinear = [](std::uint8_t channel) { return std::pow(float(channel) / 255, 2.2f); };
    return 0.2126f * toLinear(color.r) + 0.7152f * toLinear(color.g) + 0.0722f * toLinear(color.b);
}

// The number has the form 0xRRGGBB.
constexpr Color rgb(std::uint32_t hex) {
    return {std::uint8_t(hex >> 16), std::uint8_t(hex >> 8), std::uint8_t(hex), 255};
}

// Accepts "#rrggbb" and "#rrggbbaa", and nothing else.
inline std::optional<Color> colorFromHexCode(std::string_view text) {
    if (!text.starts_with('#') || (text.size() != 7 && text.size() != 9)) return {};
    std::uint32_t hex = 0;
    const char* const textEnd = text.data() + text.size();
    const auto [end, error] = std::from_chars(text.data() + 1, textEnd, hex, 16);
    if (error != std::errc() || end != textEnd) return {};
    return text.size() == 7 ? rgb(hex) : rgb(hex >> 8).withAlpha(std::uint8_t(hex));
}

// What a text is drawn on.
enum class Background { Dark, Paper };

// The colour of a text: a light shade for dark backgrounds and a dark one for paper. A single colour is used on both.
struct AdaptiveColor {
    constexpr AdaptiveColor(Color color) : onDark(color), onPaper(color) {}
    constexpr AdaptiveColor(Color colorOnDark, Color colorOnPaper) : onDark(colorOnDark), onPaper(colorOnPaper) {}
    Color on(Background background) const { return background == Background::Dark ? onDark : onPaper; }
    friend bool operator==(const AdaptiveColor&, const AdaptiveColor&) = default;

    Color onDark, onPaper;
};
