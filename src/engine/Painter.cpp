/*
 * Turns pictures, rectangles, lines and triangles into vertices, and collects them until flush
 * sends them to SDL in one call. A batch has one texture and one clip rectangle, so a change of
 * either has to flush first. Positions and colours are computed when a primitive is added, so a
 * change of transform or tint needs no flush. Drawing belongs between beginFrame and endFrame,
 * which sends the last batch.
 */
#include "engine/Painter.h"

#include <algorithm>
#include <cmath>

void Painter::beginFrame(SDL_Renderer* renderer, const AffineTransform& sceneToPixels) {
    renderer_ = renderer;
    state_ = {};
    state_.transform = sceneToPixels;
    primitiveCount_ = primitiveCountAtLastObserverCall_ = 0;
    clipRects_.clear();
}

void Painter::endFrame() {
    flush();
}

// Multiplies the given values into the inherited ones. The caller keeps the returned state and
// hands it to restoreState after drawing the node and its descendants.
Painter::State Painter::combineStateAndGetPrevious(const AffineTransform& transform, Color tint, float opacity255,
                                                   bool isGreyscale) {
    const State before = state_;
    state_.transform = before.transform * transform;
    state_.red *= tint.r / 255.f;
    state_.green *= tint.g / 255.f;
    state_.blue *= tint.b / 255.f;
    // Both factors range from 0 to 255: a tint alpha of 128 and an opacity of 128 leave about a
    // quarter of the inherited alpha.
    state_.alpha *= tint.a / 255.f * opacity255 / 255.f;
    // A descendant cannot switch greyscale off again.
    state_.isGreyscale = before.isGreyscale || isGreyscale;
    return before;
}

bool Painter::pushClipAndTestVisibility(Rect localRect) {
    const Point a = state_.transform({localRect.x, localRect.y}),
                b = state_.transform({localRect.x + localRect.width, localRect.y + localRect.height});
    // The transform may flip an axis, so the corners are put in order before the size is taken.
    const int left = int(std::round(std::min(a.x, b.x))), right = int(std::round(std::max(a.x, b.x)));
    const int top = int(std::round(std::min(a.y, b.y))), bottom = int(std::round(std::max(a.y, b.y)));
    SDL_Rect rect{left, top, right - left, bottom - top};
    // An empty intersection is pushed with size 0. popClip then still finds its entry, and clips
    // nested inside stay empty too.
    if (!clipRects_.empty() && !SDL_IntersectRect(&rect, &clipRects_.back(), &rect)) rect.w = rect.h = 0;
    // The primitives collected so far belong to the previous clip and must be drawn before it
    // changes.
    flush();
    clipRects_.push_back(rect);
    SDL_RenderSetClipRect(renderer_, &rect);
    return rect.w > 0 && rect.h > 0;
}

// Needs a matching push, since it removes an entry without checking for one. The flush comes first
// so that the waiting primitives are still cut by the clip that ends here.
void Painter::popClip() {
    flush();
    clipRects_.pop_back();
    SDL_RenderSetClipRect(renderer_, clipRects_.empty() ? nullptr : &clipRects_.back());
}

SDL_Color Painter::toOutputColor(Color tint) const {
    float r = tint.r * state_.red, g = tint.g * state_.green, b = tint.b * state_.blue;
    // The weights add up to 1, so white stays white, while a pure red of 200 becomes 60 in all
    // three channels.
    if (state_.isGreyscale) r = g = b = r * 0.3f + g * 0.59f + b * 0.11f;
    // The conversion to Uint8 cuts off the fraction, so adding 0.5 rounds to the nearest value.
    return {Uint8(r + 0.5f), Uint8(g + 0.5f), Uint8(b + 0.5f), Uint8(tint.a * state_.alpha + 0.5f)};
}

// A null texture stands for plain colour, so alternating between pictures and fills starts a new
// batch each time.
void Painter::setTexture(SDL_Texture* texture) {
    if (texture == texture_) return;
    flush();
    texture_ = texture;
}

void Painter::flush() {
    if (vertices_.usedCount > 0)
        SDL_RenderGeometry(renderer_, texture_, vertices_.elements.data(), vertices_.usedCount,
                           indices_.elements.data(), indices_.usedCount);
    // Only the counts are reset; the arrays keep their memory for the next batch.
    vertices_.usedCount = indices_.usedCount = 0;
}

void Painter::callObserverIfAnythingDrawn(const Node& node) {
    flush();
    // The exchange stores the current count and returns the old one. Primitives with alpha 0 are
    // not counted, so a node that added only those is not reported.
    if (std::exchange(primitiveCountAtLastObserverCall_, primitiveCount_) != primitiveCount_) drawObserver_(node);
}

// The corners go around the quad from the upper left one: upper right, lower right, lower left.
// Texture coordinates are assigned in the same order.
void Painter::addQuad(const Texture* texture, const SDL_FPoint (&corners)[4], Rect normalizedTextureRegion,
                      SDL_Color color) {
    if (color.a == 0) return;
    // This has to come before usedCount is read, because a flush resets the count and the indices
    // would then point past the new batch.
    setTexture(texture ? texture->sdlTexture : nullptr);
    const int first = vertices_.usedCount;
    const float right = normalizedTextureRegion.x + normalizedTextureRegion.width,
                bottom = normalizedTextureRegion.y + normalizedTextureRegion.height;
    SDL_Vertex* const corner = vertices_.allocate(4);
    corner[0] = {corners[0], color, {normalizedTextureRegion.x, normalizedTextureRegion.y}};
    corner[1] = {corners[1], color, {right, normalizedTextureRegion.y}};
    corner[2] = {corners[2], color, {right, bottom}};
    corner[3] = {corners[3], color, {normalizedTextureRegion.x, bottom}};
    int* index = indices_.allocate(6);
    // Two triangles share the diagonal from corner 0 to corner 2. The second quad of a batch gets
    // the indices 4, 5, 6, 4, 6, 7.
    for (const int one : {0, 1, 2, 0, 2, 3}) *index++ = first + one;
    ++primitiveCount_;
}

void Painter::drawImage(const Texture& texture, Rect target, Rect normalizedTextureRegion, Color tint) {
    if (!texture.sdlTexture) return;
    const AffineTransform& transform = state_.transform;
    const bool isUpright = transform.isUpright();
    if (isUpright) {  // Whole pixels keep the picture sharp and adjacent pictures without a gap.
        float left = transform.a * target.x + transform.tx,
              right = transform.a * (target.x + target.width) + transform.tx;
        // The upper edge comes from the larger local y, because y points up in the node and down
        // in pixels.
        float top = transform.d * (target.y + target.height) + transform.ty,
              bottom = transform.d * target.y + transform.ty;
        const float sourceWidth = texture.pixelWidth * normalizedTextureRegion.width,
                    sourceHeight = texture.pixelHeight * normalizedTextureRegion.height;
        left = std::round(left);
        top = std::round(top);
        // A target less than a pixel off the picture's own size is drawn at exactly that size,
        // without scaling. For a source width of 100 and edges at 10.4 and 110.9, left becomes 10
        // and right 110 instead of 111.
        right = std::abs(right - left - sourceWidth) < 1 ? left + std::round(sourceWidth) : std::round(right);
        bottom = std::abs(bottom - top - sourceHeight) < 1 ? top + std::round(sourceHeight) : std::round(bottom);
        addQuad(&texture, {{left, top}, {right, top}, {right, bottom}, {left, bottom}}, normalizedTextureRegion,
                toOutputColor(tint));
        return;
    }
    // Here the corners keep their fractions, since rounding each one separately would distort a
    // rotated picture.
    const Point a = transform({target.x, target.y + target.height}),
                b = transform({target.x + target.width, target.y + target.height});
    const Point c = transform({target.x + target.width, target.y}), d = transform({target.x, target.y});
    addQuad(&texture, {{a.x, a.y}, {b.x, b.y}, {c.x, c.y}, {d.x, d.y}}, normalizedTextureRegion, toOutputColor(tint));
}

void Painter::drawNineSlice(const Texture& texture, Size targetSize, Color tint) {
    const Edges& edges = texture.nineSliceEdgesInPoints;
    const Size textureSize = texture.sizeInPoints;
    if (!texture.sdlTexture || textureSize.width <= 0 || textureSize.height <= 0) return;
    // If the target is smaller than both edges together, they shrink, the longer one first.
    const auto edgeLength = [](float edge, float other, float room) {
        // Edges of 30 and 10 in a room of 30 become 20 and 10; in a room of 100 both keep their
        // length.
        return std::min(edge, std::max(room / 2, room - other));
    };
    const float x[] = {0, edgeLength(edges.left, edges.right, targetSize.width),
                       targetSize.width - edgeLength(edges.right, edges.left, targetSize.width), targetSize.width};
    // Runs from the top down to match v, so row 0 is the top row in both.
    const float y[] = {targetSize.height, targetSize.height - edgeLength(edges.top, edges.bottom, targetSize.height),
                       edgeLength(edges.bottom, edges.top, targetSize.height), 0};
    // These shares use the full edges even if the drawn ones have shrunk, so the corners are
    // squeezed and not cut off.
    const float u[] = {0, edges.left / textureSize.width, 1 - edges.right / textureSize.width, 1};
    const float v[] = {0, edges.top / textureSize.height, 1 - edges.bottom / textureSize.height, 1};
    // The slices share their corners, which are on whole pixels if the picture is upright. Otherwise thin lines would
    // show between them.
    const AffineTransform& transform = state_.transform;
    const bool isUpright = transform.isUpright();
    SDL_FPoint corners[4][4];
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column) {
            const Point p = transform({x[column], y[row]});
            corners[row][column] = isUpright ? SDL_FPoint{std::round(p.x), std::round(p.y)} : SDL_FPoint{p.x, p.y};
        }
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column) {
            // Slices without area are left out, such as the middle column when the edges fill the
            // whole width.
            if (x[column] >= x[column + 1] || y[row] <= y[row + 1]) continue;
            addQuad(&texture,
                    {corners[row][column], corners[row][column + 1], corners[row + 1][column + 1],
                     corners[row + 1][column]},
                    {u[column], v[row], u[column + 1] - u[column], v[row + 1] - v[row]}, toOutputColor(tint));
        }
}

void Painter::fillRect(Rect rect, Color color) {
    const AffineTransform& transform = state_.transform;
    const Point a = transform({rect.x, rect.y + rect.height}),
                b = transform({rect.x + rect.width, rect.y + rect.height});
    const Point c = transform({rect.x + rect.width, rect.y}), d = transform({rect.x, rect.y});
    if (transform.isUpright()) {
        // Here a is the upper left corner and c the lower right one. Rounding positions instead of
        // sizes lets rectangles with a common edge meet without a gap.
        const float left = std::round(a.x), right = std::round(c.x), top = std::round(a.y), bottom = std::round(c.y);
        addQuad(nullptr, {{left, top}, {right, top}, {right, bottom}, {left, bottom}}, {}, toOutputColor(color));
    } else {
        addQuad(nullptr, {{a.x, a.y}, {b.x, b.y}, {c.x, c.y}, {d.x, d.y}}, {}, toOutputColor(color));
    }
}

void Painter::drawLine(Point from, Point to, float width, Color color) {
    const Point along = to - from;
    const float length = std::hypot(along.x, along.y);
    // Without a length there is no direction, and the next step would divide by zero.
    if (length == 0) return;
    // The direction turned by a right angle, half the width long. A line from (0, 0) to (10, 0)
    // with width 4 gives (0, 2).
    const Point side{-along.y / length * width / 2, along.x / length * width / 2};
    fillTriangle(from + side, to + side, to - side, color);
    fillTriangle(from + side, to - side, from - side, color);
}

void Painter::fillTriangle(Point a, Point b, Point c, Color color) {
    const SDL_Color shaded = toOutputColor(color);
    if (shaded.a == 0) return;
    // As in addQuad, the possible flush has to come before the count is read.
    setTexture(nullptr);
    const int first = vertices_.usedCount;
    SDL_Vertex* corner = vertices_.allocate(3);
    for (const Point p : {a, b, c}) {
        const Point on = state_.transform(p);
        *corner++ = {{on.x, on.y}, shaded, {0, 0}};
    }
    int* index = indices_.allocate(3);
    for (const int one : {0, 1, 2}) *index++ = first + one;
    ++primitiveCount_;
}
