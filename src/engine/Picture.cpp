/*
 * Draws named pictures, partly filled bars, plain areas with holes, and lines with dots. Setters
 * store what to show and request a redraw; the drawing itself waits for draw. A picture holds
 * separate textures for its normal and its greyscale look, each fetched by the first draw that
 * needs it and dropped when the name changes. The bar reuses the picture's drawing inside a clip.
 */
#include "engine/Picture.h"

#include <algorithm>
#include <cmath>

#include "engine/Painter.h"
#include "engine/PictureRenderer.h"
#include "engine/Texture.h"

Picture::Picture(std::string pictureName) {
    setAnchor({0.5f, 0.5f});
    setPicture(pictureName);
}

Picture::Picture(std::string pictureName, Size size) : Picture(std::move(pictureName)) {
    setSize(size);
}

void Picture::setPicture(const std::string& pictureName) {
    if (pictureName == pictureName_) return;
    pictureName_ = pictureName;
    texture_ = greyscaleTexture_ = nullptr;
    if (!hasExplicitSize_) {
        setSize(pictureName.empty() ? Size{} : textures().pictureSize(pictureName));
        // setSize leads to onSizeChanged, which marks the size as explicit. Clearing the mark lets
        // the next picture bring its own size again.
        hasExplicitSize_ = false;
    }
    requestRedraw();
}

// draw does the flip: it reads the texture from x = 1 with a width of -1, so from right to left.
void Picture::setMirrored(bool mirrored) {
    isMirrored_ = mirrored;
    requestRedraw();
}

void Picture::draw(Painter& painter) {
    if (pictureName_.empty()) return;
    const bool isGreyscale = painter.state().isGreyscale;
    std::shared_ptr<Texture>& texture = isGreyscale ? greyscaleTexture_ : texture_;
    if (!texture)
        texture = textures().getOrRender(isGreyscale ? withPictureOption(pictureName_, "disabled") : pictureName_);
    else
        textures().replaceIfOutdated(texture);
    // Nine-slicing needs both a size other than the texture's own and edges that are not all zero.
    // Otherwise the whole image is scaled to the node.
    const bool isStretched = size() != texture->sizeInPoints && texture->nineSliceEdgesInPoints != Edges{};
    if (isStretched)
        painter.drawNineSlice(*texture, size());
    else if (isMirrored_)
        painter.drawImage(*texture, {0, 0, size().width, size().height}, Rect{1, 0, -1, 1});
    else
        painter.drawImage(*texture, {0, 0, size().width, size().height});
}

void Gauge::setShare(float filledShare) {
    // NaN would pass through clamp, so any value that is not finite, infinity included, counts as
    // 0.
    filledShare = std::isfinite(filledShare) ? std::clamp(filledShare, 0.f, 1.f) : 0;
    if (filledShare == filledShare_) return;
    filledShare_ = filledShare;
    requestRedraw();
}

void Gauge::draw(Painter& painter) {
    // With a width of 200 and a share of 0.25, the visible part is 50 wide. It starts at 0 for
    // Align::Left, at 150 for Align::Right and at 75 for any other side.
    const float width = size().width * filledShare_;
    const float left = fillSide_ == Align::Left    ? 0
                       : fillSide_ == Align::Right ? size().width - width
                                                   : (size().width - width) / 2;
    // popClip runs whether or not anything is visible, so that every push has its pop.
    if (painter.pushClipAndTestVisibility({left, 0, width, size().height})) Picture::draw(painter);
    painter.popClip();
}

void ColorLayer::setHoles(std::vector<Rect> holes) {
    holes_ = std::move(holes);
    requestRedraw();
}

bool ColorLayer::hitTest(Point localPoint) const {
    return Node::hitTest(localPoint) &&
           std::none_of(holes_.begin(), holes_.end(), [&](const Rect& hole) { return hole.contains(localPoint); });
}

// Cuts the area into horizontal strips at the upper and lower edges of the holes. Each strip is drawn without the holes
// that cross it.
void ColorLayer::draw(Painter& painter) {
    const Color fill = color_.on(adaptiveColorBackground());
    if (holes_.empty()) return painter.fillRect({0, 0, size().width, size().height}, fill);
    // In an area 100 high, a hole from y = 20 to 50 gives the edges 0, 20, 50 and 100, so three
    // strips. Clamping keeps holes that stick out from adding strips outside the area.
    std::vector<float> edges{0, size().height};
    for (const Rect& hole : holes_)
        for (const float y : {hole.y, hole.y + hole.height}) edges.push_back(std::clamp(y, 0.f, size().height));
    std::sort(edges.begin(), edges.end());
    std::vector<Rect> sorted = holes_;
    std::sort(sorted.begin(), sorted.end(), [](const Rect& a, const Rect& b) { return a.x < b.x; });
    for (std::size_t i = 0; i + 1 < edges.size(); ++i) {
        const float low = edges[i], high = edges[i + 1];
        if (high <= low) continue;
        float x = 0;
        for (const Rect& hole : sorted) {
            // No hole starts or ends inside a strip, so each one either crosses it in full or not
            // at all.
            if (hole.y >= high || hole.y + hole.height <= low) continue;
            if (hole.x > x) painter.fillRect({x, low, std::min(hole.x, size().width) - x, high - low}, fill);
            // The maximum matters for overlapping holes: a short one inside a longer one must not
            // move x back and fill part of the longer one.
            x = std::max(x, hole.x + hole.width);
        }
        if (x < size().width) painter.fillRect({x, low, size().width - x, high - low}, fill);
    }
}

void LinesAndDots::addLine(Point from, Point to, float width, Color color) {
    shapes_.push_back({from, to, width, color, false});
    requestRedraw();
}

void LinesAndDots::addDot(Point center, float radius, Color color) {
    // A dot stores its centre twice; draw uses the first one.
    shapes_.push_back({center, center, radius, color, true});
    requestRedraw();
}

void LinesAndDots::clear() {
    shapes_.clear();
    requestRedraw();
}

void LinesAndDots::draw(Painter& painter) {
    for (const LineOrDot& shape : shapes_) {
        if (!shape.isDot) {
            painter.drawLine(shape.from, shape.to, shape.lineWidthOrRadius, shape.color);
            continue;
        }
        constexpr int sides = 20;
        for (int i = 0; i < sides; ++i) {
            // A dot is a fan of 20 triangles of 18 degrees each. The last one ends at k = 20, a
            // full turn, which closes the circle.
            const auto rim = [&](int k) {
                const float angle = float(k) / sides * 2 * float(M_PI);
                return shape.from + Point{std::cos(angle), std::sin(angle)} * shape.lineWidthOrRadius;
            };
            painter.fillTriangle(shape.from, rim(i), rim(i + 1), shape.color);
        }
    }
}
