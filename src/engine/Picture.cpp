#include "engine/Picture.h"

#include <algorithm>
#include <cmath>

#include "engine/Artist.h"
#include "engine/Painter.h"
#include "engine/Texture.h"

Picture::Picture(std::string name) {
    setAnchor({0.5f, 0.5f});
    setPicture(name);
}

Picture::Picture(std::string name, Size size) : Picture(std::move(name)) {
    setSize(size);
}

void Picture::setPicture(const std::string& name) {
    if (name == picture_) return;
    picture_ = name;
    texture_ = greyed_ = nullptr;
    if (!sized_) {
        setSize(name.empty() ? Size{} : textures().sizeOf(name));
        sized_ = false;
    }
    changed();
}

void Picture::setMirrored(bool mirrored) {
    mirrored_ = mirrored;
    changed();
}

void Picture::draw(Painter& painter) {
    if (picture_.empty()) return;
    const bool grey = painter.state().grey;
    std::shared_ptr<Texture>& texture = grey ? greyed_ : texture_;
    if (!texture)
        texture = textures().get(grey ? withDetail(picture_, "disabled") : picture_);
    else
        textures().renew(texture);
    const bool stretched = size() != texture->size && texture->stretch != Edges{};
    if (stretched)
        painter.ninePart(*texture, size());
    else if (mirrored_)
        painter.image(*texture, {0, 0, size().width, size().height}, Rect{1, 0, -1, 1});
    else
        painter.image(*texture, {0, 0, size().width, size().height});
}

void Gauge::setShare(float share) {
    share = std::isfinite(share) ? std::clamp(share, 0.f, 1.f) : 0;
    if (share == share_) return;
    share_ = share;
    changed();
}

void Gauge::draw(Painter& painter) {
    const float width = size().width * share_;
    const float left = from_ == Align::Left    ? 0
                       : from_ == Align::Right ? size().width - width
                                               : (size().width - width) / 2;
    if (painter.clip({left, 0, width, size().height})) Picture::draw(painter);
    painter.unclip();
}

void ColorLayer::setHoles(std::vector<Rect> holes) {
    holes_ = std::move(holes);
    changed();
}

bool ColorLayer::covers(Point local) const {
    return Node::covers(local) &&
           std::none_of(holes_.begin(), holes_.end(), [&](const Rect& hole) { return hole.contains(local); });
}

// Strips between the upper and lower edges of the holes, each less the holes that cross it.
void ColorLayer::draw(Painter& painter) {
    const Color fill = fill_.on(ground());
    if (holes_.empty()) return painter.fill({0, 0, size().width, size().height}, fill);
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
            if (hole.y >= high || hole.y + hole.height <= low) continue;
            if (hole.x > x) painter.fill({x, low, std::min(hole.x, size().width) - x, high - low}, fill);
            x = std::max(x, hole.x + hole.width);
        }
        if (x < size().width) painter.fill({x, low, size().width - x, high - low}, fill);
    }
}

void Sketch::line(Point from, Point to, float width, Color color) {
    strokes_.push_back({from, to, width, color, false});
    changed();
}

void Sketch::dot(Point middle, float radius, Color color) {
    strokes_.push_back({middle, middle, radius, color, true});
    changed();
}

void Sketch::clear() {
    strokes_.clear();
    changed();
}

void Sketch::draw(Painter& painter) {
    for (const Stroke& stroke : strokes_) {
        if (!stroke.round) {
            painter.line(stroke.from, stroke.to, stroke.width, stroke.color);
            continue;
        }
        constexpr int sides = 20;
        for (int i = 0; i < sides; ++i) {
            const auto rim = [&](int k) {
                const float angle = float(k) / sides * 2 * float(M_PI);
                return stroke.from + Point{std::cos(angle), std::sin(angle)} * stroke.width;
            };
            painter.triangle(stroke.from, rim(i), rim(i + 1), stroke.color);
        }
    }
}
