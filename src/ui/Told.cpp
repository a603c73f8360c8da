/*
 * Collects the screen areas that hold words or small pictures, and searches for a place where a
 * box covers little of them. An area may be listed twice to count double. The searches add up the
 * hidden area and a charge for the distance from the wished place, and take the cheapest
 * candidate.
 */
#include "ui/Told.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/Effect.h"
#include "engine/Picture.h"
#include "engine/Stage.h"

namespace {

constexpr float background = 240;  // pictures as large as this tell nothing
constexpr float step = 10;
constexpr float margin = 12, aside = 3;

void findTold(const Node& node, const Node& but, AnimatedTitles titles, Rect view, List<Rect>& told) {
    // This leaves out the whole subtree, not just the node.
    if (!node.visible() || &node == &but) return;
    // The two corners may come out swapped on screen, hence the minimum and the absolute
    // differences.
    const ScreenPoint a = node.onScreen({}), b = node.onScreen({node.size().width, node.size().height});
    const Rect seen = common(view, {std::min(a.x, b.x), std::min(a.y, b.y), std::abs(b.x - a.x), std::abs(b.y - a.y)});
    // Children of a clipping node only count where they show inside it; other nodes pass on the
    // view unchanged.
    if (node.clips()) view = seen;
    const bool shows = dynamic_cast<const Picture*>(&node) && std::max(seen.width, seen.height) < background;
    const bool ignored = titles == AnimatedTitles::Ignore && dynamic_cast<const Effect*>(&node);
    const int weight = !ignored && !node.words().empty() ? 2 : shows;  // words are hidden last of all
    // Words are entered twice, so hiding 100 square points of them costs 200, but only 100 for a
    // small picture.
    if (area(seen) > 0) told.insert(told.end(), std::size_t(weight), seen);
    for (const auto& child : node.children()) findTold(*child, but, titles, view, told);
}

}  // namespace

List<Rect> toldIn(const Node& node, const Node& but, AnimatedTitles titles) {
    List<Rect> told;
    findTold(node, but, titles, {0, 0, stage().room().width, stage().room().height}, told);
    return told;
}

float hidden(const Rect& box, const List<Rect>& told) {
    float sum = 0;
    for (const Rect& one : told) sum += area(common(box, one));
    return sum;
}

float freeHeight(const Rect& box, float nearness, const List<Rect>& told, const Rect& button) {
    const auto cost = [&](float y) {
        const Rect there{box.x, y, box.width, box.height};
        // With a nearness of 5, moving 20 points costs as much as hiding 100 square points. The
        // factor of 1000 makes covering the button a last resort.
        return std::abs(y - box.y) * nearness + area(common(there, button)) * 1000 + hidden(there, told);
    };
    // A box taller than the room gets 0 here, which leaves only height 0 to try.
    const float most = std::max(0.f, stage().room().height - box.height);
    // The wished height is the first candidate, and others must be strictly cheaper, so the box
    // does not move without a gain.
    float best = std::clamp(box.y, 0.f, most), least = cost(best);
    for (float y = 0; y <= most; y += step)
        if (const float now = cost(y); now < least) {
            least = now;
            best = y;
        }
    return best;
}

Rect freePlace(const Rect& box, float nearness, const List<Rect>& told) {
    // For a box nearly as wide as the room this falls below the margin; the loop then tries
    // nothing, and only the box's own x remains.
    const float most = stage().room().width - box.width - margin;
    Rect best = box;
    float least = std::numeric_limits<float>::max();
    const auto look = [&](float x) {
        Rect there = box;
        there.x = x;
        there.y = freeHeight(there, nearness, told);
        // Ten points sideways count like thirty up or down.
        const float away = std::abs(x - box.x) * aside + std::abs(there.y - box.y);
        if (const float cost = away * nearness + hidden(there, told); cost < least) {
            least = cost;
            best = there;
        }
    };
    look(box.x);
    for (float x = margin; x <= most; x += 2 * step) look(x);
    return best;
}

Rect common(const Rect& a, const Rect& b) {
    const float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    // Boxes that do not meet would give negative sizes, whose product could be a positive area;
    // the limit of 0 makes it zero.
    return {x, y, std::max(0.f, std::min(a.x + a.width, b.x + b.width) - x),
            std::max(0.f, std::min(a.y + a.height, b.y + b.height) - y)};
}

float area(const Rect& box) {
    return box.width * box.height;
}
