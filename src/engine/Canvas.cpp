/*
 * Draws smooth-edged shapes into a 32-bit surface without a graphics card. A path is cut to the
 * canvas and rasterized into a mask with one byte of coverage per pixel, and the mask is then
 * blended row by row with colours from a ramp. Lines are first turned into outlines, which can be
 * filled like other paths, and masks can be blurred before they are painted. While drawing, the
 * pixels are premultiplied, so no colour channel may exceed alpha. `takePixels` undoes this and
 * gives the surface away, so it has to be the last call.
 */
#include "engine/Canvas.h"

#include <SDL.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>

void SurfaceDeleter::operator()(SDL_Surface* surface) const {
    SDL_FreeSurface(surface);
}

namespace {

// Multiplies all four bytes of a pixel by factor / 255 and rounds them.
std::uint32_t scalePixel(std::uint32_t pixel, std::uint32_t factor) {
    // Two bytes are scaled at once, each with 16 bits of space, so that no product runs into its
    // neighbour. The factor must be at most 255.
    std::uint32_t even = (pixel & 0xff00ff) * factor + 0x800080;
    std::uint32_t odd = (pixel >> 8 & 0xff00ff) * factor + 0x800080;
    // Adding the upper byte before the shift divides by 255 instead of 256. For 255 * 255 + 128 =
    // 65153, adding 254 gives 65407, and the shift gives 255 again.
    even = (even + (even >> 8 & 0xff00ff)) >> 8 & 0xff00ff;
    // These bytes belong in the upper half of each 16 bits anyway, so they are masked but not
    // shifted back.
    odd = (odd + (odd >> 8 & 0xff00ff)) & 0xff00ff00;
    return even | odd;
}

// Computes how much of each pixel lies within a path. Each edge adds the area to its right to the pixels that it
// touches, positively if it leads downwards and negatively if upwards. The running sum along a row is then the
// coverage. Blocks of pixels without an edge are filled at once. The rasterizer works on a band of few rows, so that
// its data stays in the processor's cache.
class CoverageRasterizer {
public:
    static constexpr int maxRows = 48;

    explicit CoverageRasterizer(int width)
        : width_(width), blocks_((width + 2) / blockSize + 1), stride_(blocks_ * blockSize) {
        // The buffer only grows, and new elements are 0. A smaller mask can use it at once, since
        // `writeRows` clears what was touched.
        if (sums_.size() < std::size_t(stride_) * maxRows) sums_.resize(std::size_t(stride_) * maxRows);
        touched_.assign(std::size_t(blocks_) * maxRows, 0);
    }

    void beginBand(int left, int top, int height) { left_ = left, top_ = top, height_ = height; }

    // Edges may come in any order, but those of a closed outline must all be added, even those
    // beside the mask, or the running sums do not return to 0.
    void addEdge(Point from, Point to) {
        if (from.y == to.y) return;
        const float direction = from.y < to.y ? 1 : -1;
        // From here on the edge leads downwards, and only `direction` remembers which way it went.
        if (direction < 0) std::swap(from, to);
        if (to.y <= top_ || from.y >= top_ + height_) return;
        from = {from.x - left_, from.y - top_};
        to = {to.x - left_, to.y - top_};
        const float slope = (to.x - from.x) / (to.y - from.y);
        float x = from.x;
        // Moves the start to the upper border of the band, since the loop begins at row 0.
        if (from.y < 0) x -= from.y * slope;
        const int endLine = int(clampNanToMin(std::ceil(to.y), 0, float(height_)));
        for (int line = std::max(0, int(from.y)); line < endLine; ++line) {
            // The share of this row's height that the edge spans. An edge from 2.25 to 4 covers
            // 0.75 of row 2 and all of row 3.
            const float coveredHeight = std::min(line + 1.f, to.y) - std::max(float(line), from.y);
            const float next = x + slope * coveredHeight;
            // An edge left of the mask is moved to column 0, since everything to its right is
            // still inside. One beyond the right border lands in column `width_`, which is summed
            // but not written out.
            addEdgeInRow(line, clampNanToMin(x, 0, float(width_)), clampNanToMin(next, 0, float(width_)),
                         coveredHeight * direction);
            x = next;
        }
    }

    void writeRows(Mask& mask, int firstRow) {
        for (int line = 0; line < height_; ++line) {
            float* sums = sums_.data() + std::size_t(line) * stride_;
            std::uint8_t* touched = touched_.data() + std::size_t(line) * blocks_;
            std::uint8_t* out = mask.row(firstRow + line);
            float sum = 0;
            for (int x = 0; x < stride_; x += blockSize) {
                const int end = std::min(x + blockSize, width_);
                // Reading the mark also clears it, and the sums are set to 0 below, so the next
                // band finds an empty buffer.
                if (std::exchange(touched[x / blockSize], 0)) {
                    for (int i = x; i < end; ++i) out[i] = toCoverage(sum += sums[i]);
                    std::fill_n(sums + x, blockSize, 0.f);
                } else if (x < end) {
                    // Without an edge in the block, the sum cannot change, so a single value fills
                    // it.
                    std::memset(out + x, toCoverage(sum), std::size_t(end - x));
                }
            }
        }
    }

private:
    static constexpr int blockSize = 16;
    // The absolute value makes the direction of an outline irrelevant, and the limit keeps
    // overlaps of the same direction at full coverage. Parts of opposite direction cancel out,
    // which leaves holes. A sum of 0.5 becomes 128.
    static std::uint8_t toCoverage(float sum) { return std::uint8_t(std::min(std::abs(sum), 1.f) * 255 + 0.5f); }

    // Adds the part of an edge that crosses one row between x = a and x = b. Its height d is at most 1, and negative
    // for an upwards edge.
    void addEdgeInRow(int line, float a, float b, float d) {
        float* sums = sums_.data() + std::size_t(line) * stride_;
        const float x0 = std::min(a, b), x1 = std::max(a, b);
        const int first = int(x0), end = int(std::ceil(x1));
        std::uint8_t* touched = touched_.data() + std::size_t(line) * blocks_;
        // One pixel more than the edge crosses is marked, because the remainder of its height is
        // added there.
        for (int i = first / blockSize; i <= std::max(end, first + 1) / blockSize; ++i) touched[i] = 1;
        if (end <= first + 1) {
            // Within one pixel, the average x decides. A vertical edge at 3.25 with d = 1 adds
            // 0.75 to pixel 3 and 0.25 to pixel 4, so the running sum is 0.75 and then 1.
            const float middle = (x0 + x1) / 2 - first;
            sums[first] += d * (1 - middle);
            sums[first + 1] += d * middle;
            return;
        }
        // `s` is the height that the edge gains per pixel, `in` and `out` are the widths it
        // crosses in its first and last pixel. `head` and `tail` are the small triangles there.
        // From 0 to 2 with d = 1, the pixels get 0.25, 0.5 and 0.25, which sum up to 0.25, 0.75
        // and 1.
        const float s = 1 / (x1 - x0), in = 1 - (x0 - first), out = x1 - (end - 1);
        const float head = s * in * in / 2, tail = s * out * out / 2;
        sums[first] += d * head;
        if (end == first + 2) {
            sums[first + 1] += d * (1 - head - tail);
        } else {
            const float second = s * (in + 0.5f);
            sums[first + 1] += d * (second - head);
            for (int i = first + 2; i < end - 1; ++i) sums[i] += d * s;
            // The last pixel gets what is missing up to 1 - tail, so that all additions together
            // give exactly d, apart from rounding.
            sums[end - 1] += d * (1 - (second + (end - first - 3) * s) - tail);
        }
        sums[end] += d * tail;
    }

    int left_ = 0, top_ = 0, height_ = 0, width_, blocks_, stride_;
    // The sums are shared by all rasterizers of a thread, and are 0 between two bands.
    static thread_local std::vector<float> sums_;
    std::vector<std::uint8_t> touched_;
};
thread_local std::vector<float> CoverageRasterizer::sums_;

// The colours of a gradient in small steps. Since 256 shades are too few for wide gradients, a pattern of thresholds
// dithers them.
class ColorRamp {
public:
    // Needs at least one colour stop, and the offsets in ascending order, since `stop` only moves
    // forwards. A solid fill computes just the first shade.
    ColorRamp(const ColorOrGradient& fill, float opacity) {
        std::size_t stop = 0;
        const auto& stops = fill.colorStops;
        for (int i = 0; i <= (fill.kind == ColorOrGradient::Kind::Solid ? 0 : steps); ++i) {
            const float at = float(i) / steps;
            while (stop + 1 < stops.size() && stops[stop + 1].offset <= at) ++stop;
            const ColorOrGradient::ColorStop& a = stops[stop];
            const ColorOrGradient::ColorStop& b = stops[std::min(stop + 1, stops.size() - 1)];
            // Stops with the same offset make a hard edge and would divide by 0. Before the first
            // stop and after the last, the colour stays as it is there.
            const float t = b.offset > a.offset ? std::clamp((at - a.offset) / (b.offset - a.offset), 0.f, 1.f) : 0;
            const auto mix = [t](float from, float to) { return from + (to - from) * t; };
            const float alpha = mix(a.color.a, b.color.a) * opacity;
            // A single translucent shade is enough to rule out the plain copying in `blendRow`.
            isOpaque_ = isOpaque_ && alpha >= 255;
            shades_[i] = {channel(mix(a.color.b, b.color.b) * alpha / 255),
                          channel(mix(a.color.g, b.color.g) * alpha / 255),
                          channel(mix(a.color.r, b.color.r) * alpha / 255), channel(alpha)};
        }
    }

    // Computes the colours of a gradient where the coverage is not 0. `start` is the middle of the row's first pixel.
    void fillRow(std::vector<std::uint32_t>& colors, const std::uint8_t* coverage, const ColorOrGradient& fill,
                 Point start, int y) const {
        // For a solid fill, no branch applies and the colours remain as the caller has set them.
        const int width = int(colors.size());
        const AffineTransform& toGradient = fill.pixelsToGradient;
        const Point offset = toGradient(start);
        // Over the whole row, the gradient then moves by less than a step of the ramp, which is 1
        // / 512.
        const bool isConstant = std::abs(toGradient.a * width) < 0.001f;
        if (fill.kind == ColorOrGradient::Kind::LinearGradient && isConstant) {
            // Only the dithering differs, every 4 pixels.
            for (int i = 0; i < std::min(width, 4); ++i) colors[i] = pixelAt(offset.x, i, y);
            // The pattern of thresholds repeats after 4 pixels. Coverage is ignored here, since
            // later pixels copy from these.
            for (int i = 4; i < width; ++i) colors[i] = colors[i - 4];
        } else if (fill.kind == ColorOrGradient::Kind::LinearGradient) {
            for (int i = 0; i < width; ++i)
                if (coverage[i]) colors[i] = pixelAt(offset.x + toGradient.a * i, i, y);
        } else if (fill.kind == ColorOrGradient::Kind::RadialGradient) {
            for (int i = 0; i < width; ++i)
                if (coverage[i]) {
                    const float right = offset.x + toGradient.a * i, down = offset.y + toGradient.b * i;
                    colors[i] = pixelAt(std::sqrt(right * right + down * down), i, y);
                }
        }
    }
    bool isOpaque() const { return isOpaque_; }
    std::uint32_t solidPixel() const { return pixel(shades_[0], 128); }

private:
    std::uint32_t pixelAt(float offset, int x, int y) const {
        return pixel(shades_[int(clampNanToMin(offset, 0, 1) * steps + 0.5f)], thresholds[y & 3][x & 3]);
    }

    static constexpr int steps = 512;
    using Shade = std::array<std::uint16_t, 4>;
    // A shade holds 8 bits of fraction. A value of 100.5 becomes 101 where the threshold is at
    // least 128 and 100 elsewhere. All channels use the same threshold, so none can rise above
    // alpha.
    static std::uint32_t pixel(const Shade& shade, unsigned threshold) {
        return (shade[3] + threshold) >> 8 << 24 | (shade[2] + threshold) >> 8 << 16 |
               (shade[1] + threshold) >> 8 << 8 | (shade[0] + threshold) >> 8;
    }
    static constexpr std::uint8_t thresholds[4][4] = {
        {8, 136, 40, 168}, {200, 72, 232, 104}, {56, 184, 24, 152}, {248, 120, 216, 88}};
    // The largest value is 255 * 256 = 65280, so adding a threshold of up to 255 still gives 255
    // after the shift.
    static std::uint16_t channel(float value) { return std::uint16_t(std::clamp(value, 0.f, 255.f) * 256); }

    std::array<Shade, steps + 1> shades_;
    bool isOpaque_ = true;
};

// Replaces each pixel by the average of `boxSize` pixels around it. A row that equals the one before is copied from its
// result. The caller provides the buffer, so that it is allocated only once.
void blurRows(Mask& mask, int boxSize, std::vector<std::uint8_t>& paddedRow) {
    // Multiplying by this and shifting by 16 replaces a division per pixel. For a box of 3, the
    // share is 21845, and a sum of 765 gives 255.
    const unsigned share = 65536 / unsigned(boxSize);
    const auto width = std::size_t(mask.width);
    paddedRow.assign(width + 2 * std::size_t(boxSize), 0);
    std::uint8_t* const copy = paddedRow.data() + boxSize;
    for (int y = 0; y < mask.height; ++y) {
        std::uint8_t* row = mask.row(y);
        // `copy` still holds the input of the row before, while that row in the mask already has
        // its result.
        if (y > 0 && std::memcmp(copy, row, width) == 0) {
            std::memcpy(row, mask.row(y - 1), width);
            continue;
        }
        std::memcpy(copy, row, width);
        // Centres the box on the pixel, for which its size must be odd. The zeros on both sides of
        // the copy let the box reach beyond the row.
        const std::uint8_t* in = copy - boxSize / 2;
        unsigned sum = 0;
        // The sum starts one pixel short; each step adds the one that enters, writes the average
        // and removes the one that leaves.
        for (int i = 0; i < boxSize - 1; ++i) sum += in[i];
        for (int x = 0; x < mask.width; ++x) {
            sum += in[x + boxSize - 1];
            row[x] = std::uint8_t((sum * share + 32768) >> 16);
            sum -= in[x];
        }
    }
}

// Keeps one sum per column and goes through the mask by rows, so that memory is read in order. The
// input is copied, since rows that were overwritten are needed again when they leave the box.
void blurColumns(Mask& mask, int boxSize) {
    const unsigned share = 65536 / unsigned(boxSize);
    const auto width = std::size_t(mask.width);
    const Mask in = mask.copy();
    const std::vector<std::uint8_t> emptyRow(width);
    const auto inputRow = [&](int y) { return y < 0 || y >= mask.height ? emptyRow.data() : in.row(y); };
    std::vector<unsigned> sums(width, 0);
    // This is the box around row 0 without its last row, which enters in the first step of the
    // loop below.
    for (int i = -(boxSize / 2); i < boxSize / 2; ++i)
        for (std::size_t x = 0; x < width; ++x) sums[x] += inputRow(i)[x];
    for (int y = 0; y < mask.height; ++y) {
        const std::uint8_t* enteringRow = inputRow(y + boxSize / 2);
        const std::uint8_t* leavingRow = inputRow(y - boxSize / 2 - 1);
        std::uint8_t* row = mask.row(y);
        // If the same values enter and leave, the sums do not change, and neither does the result.
        if (y > 0 && std::memcmp(enteringRow, leavingRow, width) == 0) {
            std::memcpy(row, mask.row(y - 1), width);
            continue;
        }
        for (std::size_t x = 0; x < width; ++x) {
            // The difference may be negative and wrap around, but unsigned addition still ends at
            // the right sum.
            sums[x] += unsigned(enteringRow[x]) - leavingRow[x];
            row[x] = std::uint8_t((sums[x] * share + 32768) >> 16);
        }
    }
}

float crossProduct(Point a, Point b) {
    return a.x * b.y - a.y * b.x;
}

// Finds the outline of a line along a path. Its points are those of the path, moved to the side by half the width.
class StrokeOutliner {
public:
    StrokeOutliner(const Subpath& subpath, float halfWidth, bool isRound)
        : halfWidth_(halfWidth), isRound_(isRound), isClosed_(subpath.isClosed) {
        // Points that almost coincide are dropped, because `sideOffset` divides by the distance
        // between neighbours.
        const auto areEqual = [](Point a, Point b) { return std::hypot(a.x - b.x, a.y - b.y) <= 0.01f; };
        for (const Point p : subpath.points)
            if (points_.empty() || !areEqual(p, points_.back())) points_.push_back(p);
        if (isClosed_ && points_.size() > 1 && areEqual(points_.front(), points_.back())) points_.pop_back();
        // A closed path of two points only runs back on itself, so it is treated as an open line
        // with two ends.
        if (points_.size() == 2) isClosed_ = false;
    }

    // The outline of an open path runs along one side and back along the other. That of a closed path has two parts.
    void addOutlines(Path& result) const {
        if (points_.size() < 2) return;
        Subpath outline;
        addSide(outline.points, Direction::Forwards);
        // The second side runs the other way round. In the rasterizer the two directions cancel
        // out inside the ring, so only the line itself is filled.
        if (isClosed_) result.push_back(std::exchange(outline, {}));
        addSide(outline.points, Direction::Backwards);
        result.push_back(std::move(outline));
    }

private:
    enum class Direction { Forwards = 1, Backwards = -1 };

    Point sideOffset(int from, int to) const {
        const Point along = points_[to] - points_[from];
        // Turns the direction by a right angle and gives it the length of half the width. For a
        // line to the right, the offset points upwards on the canvas.
        return Point{along.y, -along.x} * (halfWidth_ / std::hypot(along.x, along.y));
    }

    void addArc(std::vector<Point>& outline, Point center, Point from, Point to) const {
        const float start = std::atan2(from.y, from.x);
        float turn = std::atan2(crossProduct(from, to), from.x * to.x + from.y * to.y);
        // The arc must always turn the same way, towards the outside. At the end of a line, `from`
        // and `to` are opposite, and the angle may come out as plus or minus half a turn; both end
        // up as plus half a turn.
        if (turn <= 0) turn += 6.2831853f;
        // Wider lines need more steps to look round: half a turn with a half width of 4 takes 12.
        const int steps = std::max(2, int(turn * std::sqrt(halfWidth_) * 2));
        for (int i = 0; i <= steps; ++i) {
            const float angle = start + turn * i / steps;
            outline.push_back(center + Point{std::cos(angle), std::sin(angle)} * halfWidth_);
        }
    }

    void addSide(std::vector<Point>& outline, Direction direction) const {
        const int count = int(points_.size()), step = int(direction);
        for (int i = 0; i < count; ++i) {
            const int index = direction == Direction::Forwards ? i : count - 1 - i;
            const int previousIndex = (index - step + count) % count, nextIndex = (index + step + count) % count;
            // The ends of an open path have only one neighbour, so the offset of the single line
            // there is used twice, and `addCorner` adds one point for it.
            const bool isFirst = i == 0 && !isClosed_, isLast = i == count - 1 && !isClosed_;
            const Point before = isFirst ? sideOffset(index, nextIndex) : sideOffset(previousIndex, index);
            const Point after = isLast ? before : sideOffset(index, nextIndex);
            addCorner(outline, points_[index], before, after);
            // Each side adds only the cap at its own end. The cap at the start comes from the side
            // that runs backwards.
            if (isLast && isRound_) addArc(outline, points_[index], before, before * -1);
        }
    }

    // The offsets are those of the lines before and after the corner.
    void addCorner(std::vector<Point>& outline, Point corner, Point before, Point after) const {
        constexpr float sharpestMiter = 0.12f, almostStraight = 1.9f;  // These are compared with 1 + cosine.
        const float onePlusCosine = 1 + (before.x * after.x + before.y * after.y) / (halfWidth_ * halfWidth_);
        const bool isRoundCorner = isRound_ && crossProduct(before, after) > 0;
        // The outer lines meet in one point if the corner is not too sharp; at a limit of 0.12, it
        // lies about 4 half widths away. Round corners need an arc only on the outer side, where
        // the cross product is positive, and only for turns of more than about 26 degrees.
        if (onePlusCosine > sharpestMiter && !(isRoundCorner && onePlusCosine < almostStraight))
            outline.push_back(corner + (before + after) * (1 / onePlusCosine));
        else if (isRoundCorner)
            addArc(outline, corner, before, after);
        else
            outline.insert(outline.end(), {corner + before, corner + after});
    }

    std::vector<Point> points_;
    float halfWidth_;
    bool isRound_, isClosed_;
};

// Draws premultiplied colours over a row of pixels.
void blendRow(std::uint32_t* pixels, const std::vector<std::uint32_t>& colors, const std::uint8_t* coverage,
              bool isOpaque) {
    const int width = int(colors.size());
    for (int i = 0; i < width; ++i) {
        if (i + 8 <= width) {  // Most groups of eight pixels are entirely inside or outside.
            std::uint64_t eight;
            std::memcpy(&eight, coverage + i, 8);
            // Coverage that is 255 throughout lets opaque colours replace the pixels without any
            // blending; coverage of 0 leaves them alone.
            if (eight == 0 || (eight == ~0ull && isOpaque)) {
                if (eight) std::memcpy(pixels + i, colors.data() + i, 32);
                // The loop adds the eighth.
                i += 7;
                continue;
            }
        }
        if (!coverage[i]) continue;
        const std::uint32_t color = coverage[i] == 255 ? colors[i] : scalePixel(colors[i], coverage[i]);
        // What is below keeps the share that alpha leaves. With an alpha of 128 over an opaque
        // pixel, 127 remain, which gives 255 again. As both are premultiplied, no channel
        // overflows into the next.
        pixels[i] = color >> 24 == 255 ? color : color + scalePixel(pixels[i], 255 - (color >> 24));
    }
}

}  // namespace

Mask Mask::copy() const {
    if (empty()) return {};
    Mask result(x, y, width, height);
    std::memcpy(result.row(0), row(0), pixelCount());
    return result;
}

// Three box blurs in a row are close to a Gaussian blur.
Mask blurred(const Mask& mask, float standardDeviation) {
    constexpr float maxDeviation = 400;
    // The lowest bit makes the size odd, so that the box has a middle. A deviation of 4 gives 8
    // and thus 9; a size of 1 would change nothing.
    const int boxSize = int(clampNanToMin(standardDeviation, 0, maxDeviation) * 1.88f + 0.5f) | 1;
    if (boxSize < 3 || mask.empty()) return mask.copy();
    // Each pass spreads the mask by half a box, so three passes with a box of 9 need 12 pixels on
    // each side. The position moves by as much, so the picture stays in place.
    const int margin = 3 * (boxSize / 2);
    Mask result(mask.x - margin, mask.y - margin, mask.width + 2 * margin, mask.height + 2 * margin);
    for (int y = 0; y < result.height; ++y) {
        std::uint8_t* row = result.row(y);
        const bool inside = y >= margin && y < margin + mask.height;
        std::memset(row, 0, std::size_t(inside ? margin : result.width));
        if (!inside) continue;
        std::memcpy(row + margin, mask.row(y - margin), std::size_t(mask.width));
        std::memset(row + margin + mask.width, 0, std::size_t(margin));
    }
    std::vector<std::uint8_t> line;
    for (int pass = 0; pass < 3; ++pass) {
        blurRows(result, boxSize, line);
        blurColumns(result, boxSize);
    }
    return result;
}

Path strokeOutline(const Path& path, float lineWidth, bool hasRoundCapsAndJoins) {
    constexpr float maxLineWidth = 4096;
    Path result;
    for (const Subpath& subpath : path) {
        StrokeOutliner outliner(subpath, clampNanToMin(lineWidth, 0, maxLineWidth) / 2, hasRoundCapsAndJoins);
        outliner.addOutlines(result);
    }
    return result;
}

Canvas::Canvas(int width, int height) : width_(std::max(1, width)), height_(std::max(1, height)) {
    premultipliedPixels_.reset(SDL_CreateRGBSurfaceWithFormat(0, width_, height_, 32, SDL_PIXELFORMAT_ARGB8888));
}

Canvas::PixelBounds Canvas::boundsWithinCanvas(const Path& path) const {
    // The limits start the wrong way round, so a path without points gives empty bounds.
    float left = float(width_), top = float(height_), right = 0, bottom = 0;
    for (const Subpath& subpath : path)
        for (const Point p : subpath.points) {
            left = std::min(left, p.x), right = std::max(right, p.x);
            top = std::min(top, p.y), bottom = std::max(bottom, p.y);
        }
    const int x = std::max(0, int(std::floor(left))), y = std::max(0, int(std::floor(top)));
    // The ends are exclusive and never lie before the start, so a path outside the canvas gives a
    // width or height of 0, not a negative one.
    return {x, y, std::max(x, std::min(width_, int(std::ceil(right)))),
            std::max(y, std::min(height_, int(std::ceil(bottom))))};
}

// Overwrites the whole mask, band by band. Each subpath is closed from its last point to the
// first, whether it is marked as closed or not.
void Canvas::writeCoverage(const Path& path, Mask& mask) {
    CoverageRasterizer rasterizer(mask.width);
    for (int row = 0; row < mask.height; row += CoverageRasterizer::maxRows) {
        rasterizer.beginBand(mask.x, mask.y + row, std::min(CoverageRasterizer::maxRows, mask.height - row));
        for (const Subpath& subpath : path)
            for (std::size_t i = 0, count = subpath.points.size(); i < count; ++i)
                rasterizer.addEdge(subpath.points[i], subpath.points[i + 1 < count ? i + 1 : 0]);
        rasterizer.writeRows(mask, row);
    }
}

Mask Canvas::maskOf(const Path& path) const {
    const PixelBounds bounds = boundsWithinCanvas(path);
    if (bounds.firstColumn >= bounds.endColumn || bounds.firstRow >= bounds.endRow) return {};
    Mask mask(bounds.firstColumn, bounds.firstRow, bounds.endColumn - bounds.firstColumn,
              bounds.endRow - bounds.firstRow);
    writeCoverage(path, mask);
    return mask;
}

void Canvas::paint(const Path& path, const ColorOrGradient& fill, float opacity, const Mask* clipMask) {
    const PixelBounds bounds = boundsWithinCanvas(path);
    if (bounds.firstColumn >= bounds.endColumn || bounds.firstRow >= bounds.endRow) return;
    Mask band(bounds.firstColumn, bounds.firstRow, bounds.endColumn - bounds.firstColumn,
              std::min(CoverageRasterizer::maxRows, bounds.endRow - bounds.firstRow));
    // One small mask is used for all bands, so a large shape needs no mask of its full size. 100
    // rows are painted as 48, 48 and 4.
    for (; band.y < bounds.endRow; band.y += band.height) {
        band.height = std::min(band.height, bounds.endRow - band.y);
        writeCoverage(path, band);
        paint(band, fill, opacity, clipMask);
    }
}

void Canvas::paint(const Mask& mask, const ColorOrGradient& fill, float opacity, const Mask* clipMask) {
    const int left = std::max({0, mask.x, clipMask ? clipMask->x : 0}),
              top = std::max({0, mask.y, clipMask ? clipMask->y : 0});
    int right = std::min(width_, mask.x + mask.width), bottom = std::min(height_, mask.y + mask.height);
    if (clipMask)
        right = std::min(right, clipMask->x + clipMask->width),
        bottom = std::min(bottom, clipMask->y + clipMask->height);
    // `ColorRamp` reads the first colour stop, so a fill without any must end here.
    if (left >= right || top >= bottom || fill.colorStops.empty()) return;

    const ColorRamp ramp(fill, opacity);
    const int width = right - left;
    // This is already all that a solid fill needs; gradients overwrite the colours row by row.
    std::vector<std::uint32_t> colors(std::size_t(width), ramp.solidPixel());
    std::vector<std::uint8_t> clippedCoverage(clipMask ? std::size_t(width) : 0);
    for (int y = top; y < bottom; ++y) {
        const std::uint8_t* coverage = mask.row(y - mask.y) + left - mask.x;
        if (clipMask) {
            const std::uint8_t* clip = clipMask->row(y - clipMask->y) + left - clipMask->x;
            for (int i = 0; i < width; ++i) clippedCoverage[i] = std::uint8_t((coverage[i] * clip[i] + 127) / 255);
            coverage = clippedCoverage.data();
        }
        // The row is passed as a canvas coordinate, so the dithering continues without a seam from
        // one band to the next.
        ramp.fillRow(colors, coverage, fill, {left + 0.5f, y + 0.5f}, y);
        auto* row = reinterpret_cast<std::uint32_t*>(static_cast<std::uint8_t*>(premultipliedPixels_->pixels) +
                                                     y * premultipliedPixels_->pitch);
        blendRow(row + left, colors, coverage, ramp.isOpaque());
    }
}

void Canvas::addPaperGrain(float maxDarkeningShare, unsigned seed) {
    constexpr int chunk = 64;  // With a fixed number of bytes, the compiler can vectorize the loop.
    std::array<std::uint8_t, chunk * 64> noise;
    // The state must not be 0, since this generator would then return 0 forever.
    std::uint32_t state = seed * 2654435761u | 1;
    const auto next = [&] { return state ^= state << 13, state ^= state >> 17, state ^= state << 5; };
    for (std::size_t i = 0; i < noise.size(); i += 4) {
        // The three colours are darkened by the same amount and alpha by none, so they still do
        // not exceed it. With a share of 0.1, the amount is at most 25.
        noise[i] = noise[i + 1] = noise[i + 2] = std::uint8_t((next() >> 8 & 255) * maxDarkeningShare);
        noise[i + 3] = 0;
    }
    for (int y = 0; y < height_; ++y) {
        auto* row = static_cast<std::uint8_t*>(premultipliedPixels_->pixels) + y * premultipliedPixels_->pitch;
        const int length = width_ * 4;
        for (int x = 0; x < length; x += chunk) {
            // Picks one of 64 pieces of noise at random for every 16 pixels, so that the grain
            // does not visibly repeat.
            const std::uint8_t* less = noise.data() + (next() >> 8) % 64 * chunk;
            if (x + chunk <= length)
                for (int i = 0; i < chunk; ++i) row[x + i] = row[x + i] > less[i] ? row[x + i] - less[i] : 0;
            else
                for (int i = 0; i < length - x; ++i) row[x + i] = row[x + i] > less[i] ? row[x + i] - less[i] : 0;
        }
    }
}

SurfacePtr Canvas::takePixels() {
    for (int y = 0; y < height_; ++y) {
        auto* row = reinterpret_cast<std::uint32_t*>(static_cast<std::uint8_t*>(premultipliedPixels_->pixels) +
                                                     y * premultipliedPixels_->pitch);
        for (int x = 0; x < width_; ++x) {
            const std::uint32_t p = row[x], alpha = p >> 24;
            if (alpha == 255 || alpha == 0) continue;
            // Divides by alpha with rounding: a channel of 64 with an alpha of 128 becomes 128.
            const auto full = [&](int shift) {
                return std::min(255u, ((p >> shift & 255) * 255 + alpha / 2) / alpha) << shift;
            };
            row[x] = alpha << 24 | full(16) | full(8) | full(0);
        }
    }
    // The canvas has no surface after this, so nothing may be painted on it any more.
    return std::move(premultipliedPixels_);
}
