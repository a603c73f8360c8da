#include "engine/Painter.h"

#include <algorithm>
#include <cmath>

void Painter::begin(SDL_Renderer* renderer, const Affine& view) {
    renderer_ = renderer;
    state_ = {};
    state_.at = view;
    quads_ = told_ = 0;
    clips_.clear();
}

void Painter::end() {
    flush();
}

Painter::State Painter::enter(const Affine& transform, Color tint, float opacity, bool grey) {
    const State before = state_;
    state_.at = before.at * transform;
    state_.red *= tint.r / 255.f;
    state_.green *= tint.g / 255.f;
    state_.blue *= tint.b / 255.f;
    state_.alpha *= tint.a / 255.f * opacity / 255.f;
    state_.grey = before.grey || grey;
    return before;
}

bool Painter::clip(Rect local) {
    const Point a = state_.at({local.x, local.y}), b = state_.at({local.x + local.width, local.y + local.height});
    const int left = int(std::round(std::min(a.x, b.x))), right = int(std::round(std::max(a.x, b.x)));
    const int top = int(std::round(std::min(a.y, b.y))), bottom = int(std::round(std::max(a.y, b.y)));
    SDL_Rect rect{left, top, right - left, bottom - top};
    if (!clips_.empty() && !SDL_IntersectRect(&rect, &clips_.back(), &rect)) rect.w = rect.h = 0;
    flush();
    clips_.push_back(rect);
    SDL_RenderSetClipRect(renderer_, &rect);
    return rect.w > 0 && rect.h > 0;
}

void Painter::unclip() {
    flush();
    clips_.pop_back();
    SDL_RenderSetClipRect(renderer_, clips_.empty() ? nullptr : &clips_.back());
}

SDL_Color Painter::shade(Color tint) const {
    float r = tint.r * state_.red, g = tint.g * state_.green, b = tint.b * state_.blue;
    if (state_.grey) r = g = b = r * 0.3f + g * 0.59f + b * 0.11f;
    return {Uint8(r + 0.5f), Uint8(g + 0.5f), Uint8(b + 0.5f), Uint8(tint.a * state_.alpha + 0.5f)};
}

void Painter::use(SDL_Texture* texture) {
    if (texture == texture_) return;
    flush();
    texture_ = texture;
}

void Painter::flush() {
    if (corners_.used > 0)
        SDL_RenderGeometry(renderer_, texture_, corners_.all.data(), corners_.used, indices_.all.data(), indices_.used);
    corners_.used = indices_.used = 0;
}

void Painter::tell(const Node& node) {
    flush();
    if (std::exchange(told_, quads_) != quads_) watcher_(node);
}

void Painter::quad(const Texture* texture, const SDL_FPoint (&corners)[4], Rect share, SDL_Color color) {
    if (color.a == 0) return;
    use(texture ? texture->handle : nullptr);
    const int first = corners_.used;
    const float right = share.x + share.width, bottom = share.y + share.height;
    SDL_Vertex* const corner = corners_.more(4);
    corner[0] = {corners[0], color, {share.x, share.y}};
    corner[1] = {corners[1], color, {right, share.y}};
    corner[2] = {corners[2], color, {right, bottom}};
    corner[3] = {corners[3], color, {share.x, bottom}};
    int* index = indices_.more(6);
    for (const int one : {0, 1, 2, 0, 2, 3}) *index++ = first + one;
    ++quads_;
}

void Painter::image(const Texture& texture, Rect to, Rect share, Color tint) {
    if (!texture.handle) return;
    const Affine& at = state_.at;
    if (at.b == 0 && at.c == 0) {  // upright: on whole pixels, so that it stays sharp and edges meet
        float left = at.a * to.x + at.x, right = at.a * (to.x + to.width) + at.x;
        float top = at.d * (to.y + to.height) + at.y, bottom = at.d * to.y + at.y;
        const float wide = texture.pixelWidth * share.width, high = texture.pixelHeight * share.height;
        left = std::round(left);
        top = std::round(top);
        right = std::abs(right - left - wide) < 1 ? left + std::round(wide) : std::round(right);
        bottom = std::abs(bottom - top - high) < 1 ? top + std::round(high) : std::round(bottom);
        quad(&texture, {{left, top}, {right, top}, {right, bottom}, {left, bottom}}, share, shade(tint));
        return;
    }
    const Point a = at({to.x, to.y + to.height}), b = at({to.x + to.width, to.y + to.height});
    const Point c = at({to.x + to.width, to.y}), d = at({to.x, to.y});
    quad(&texture, {{a.x, a.y}, {b.x, b.y}, {c.x, c.y}, {d.x, d.y}}, share, shade(tint));
}

void Painter::ninePart(const Texture& texture, Size to, Color tint) {
    const Edges& keep = texture.stretch;
    const Size own = texture.size;
    if (!texture.handle || own.width <= 0 || own.height <= 0) return;
    // A box smaller than the kept edges squeezes them, the longer one first.
    const auto kept = [](float edge, float other, float room) {
        return std::min(edge, std::max(room / 2, room - other));
    };
    const float x[] = {0, kept(keep.left, keep.right, to.width), to.width - kept(keep.right, keep.left, to.width),
                       to.width};
    const float y[] = {to.height, to.height - kept(keep.top, keep.bottom, to.height),
                       kept(keep.bottom, keep.top, to.height), 0};
    const float u[] = {0, keep.left / own.width, 1 - keep.right / own.width, 1};
    const float v[] = {0, keep.top / own.height, 1 - keep.bottom / own.height, 1};
    // The parts share their edges, on whole pixels where the picture is upright: else hairlines show between them.
    const Affine& at = state_.at;
    const bool upright = at.b == 0 && at.c == 0;
    SDL_FPoint on[4][4];
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column) {
            const Point p = at({x[column], y[row]});
            on[row][column] = upright ? SDL_FPoint{std::round(p.x), std::round(p.y)} : SDL_FPoint{p.x, p.y};
        }
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column) {
            if (x[column] >= x[column + 1] || y[row] <= y[row + 1]) continue;
            quad(&texture, {on[row][column], on[row][column + 1], on[row + 1][column + 1], on[row + 1][column]},
                 {u[column], v[row], u[column + 1] - u[column], v[row + 1] - v[row]}, shade(tint));
        }
}

void Painter::fill(Rect to, Color color) {
    const Affine& at = state_.at;
    const Point a = at({to.x, to.y + to.height}), b = at({to.x + to.width, to.y + to.height});
    const Point c = at({to.x + to.width, to.y}), d = at({to.x, to.y});
    if (at.b == 0 && at.c == 0) {
        const float left = std::round(a.x), right = std::round(c.x), top = std::round(a.y), bottom = std::round(c.y);
        quad(nullptr, {{left, top}, {right, top}, {right, bottom}, {left, bottom}}, {}, shade(color));
    } else {
        quad(nullptr, {{a.x, a.y}, {b.x, b.y}, {c.x, c.y}, {d.x, d.y}}, {}, shade(color));
    }
}

void Painter::line(Point from, Point to, float width, Color color) {
    const Point along = to - from;
    const float length = std::hypot(along.x, along.y);
    if (length == 0) return;
    const Point side{-along.y / length * width / 2, along.x / length * width / 2};
    triangle(from + side, to + side, to - side, color);
    triangle(from + side, to - side, from - side, color);
}

void Painter::triangle(Point a, Point b, Point c, Color color) {
    const SDL_Color shaded = shade(color);
    if (shaded.a == 0) return;
    use(nullptr);
    const int first = corners_.used;
    SDL_Vertex* corner = corners_.more(3);
    for (const Point p : {a, b, c}) {
        const Point on = state_.at(p);
        *corner++ = {{on.x, on.y}, shaded, {0, 0}};
    }
    int* index = indices_.more(3);
    for (const int one : {0, 1, 2}) *index++ = first + one;
    ++quads_;
}
