/*
 * Finds a place for a box where it covers little of what the player wants to read. First the node
 * tree is flattened into a list of visible areas in scene coordinates, then candidate positions
 * are tried on a coarse raster and the cheapest one wins. The cost adds the covered area to the
 * distance moved, multiplied by a weight that turns points into square points.
 */
#include "ui/FreeSpace.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/Picture.h"
#include "engine/SceneManager.h"

namespace {

// Pictures of this size and above count as background.
constexpr float minBackgroundSize = 240;
constexpr float step = 10;
constexpr float margin = 12, sidewaysWeight = 3;

// `view` is passed by value, so narrowing it at a clipping node affects its descendants but not
// its siblings. An invisible or excluded node drops out with its whole subtree.
void collectContentAreas(const Node& node, const Node& excluded, Rect view, List<Rect>& areas) {
    if (!node.isVisible() || &node == &excluded) return;
    const ScenePoint a = node.toScene({}), b = node.toScene({node.size().width, node.size().height});
    // Minimum and absolute difference give a proper rectangle even if the conversion to the scene
    // swaps the corners.
    const Rect seen =
        intersection(view, {std::min(a.x, b.x), std::min(a.y, b.y), std::abs(b.x - a.x), std::abs(b.y - a.y)});
    if (node.clipsChildren()) view = seen;
    // The visible part decides, not the full size: a picture of which 100 by 200 points can be
    // seen counts as content.
    const bool shows = dynamic_cast<const Picture*>(&node) && std::max(seen.width, seen.height) < minBackgroundSize;
    // The weight is the number of copies inserted: 2 for text, 1 for a small picture, 0 for
    // anything else.
    const int weight = !node.displayedText().empty() ? 2 : shows;
    if (areaOf(seen) > 0) areas.insert(areas.end(), std::size_t(weight), seen);
    for (const auto& child : node.children()) collectContentAreas(*child, excluded, view, areas);
}

}  // namespace

List<Rect> contentAreasWithTextTwice(const Node& node, const Node& excluded) {
    List<Rect> areas;
    collectContentAreas(node, excluded, {0, 0, scenes().topSceneSize().width, scenes().topSceneSize().height}, areas);
    return areas;
}

float totalOverlapArea(const Rect& box, const List<Rect>& occupied) {
    float sum = 0;
    for (const Rect& area : occupied) sum += areaOf(intersection(box, area));
    return sum;
}

float findLeastCoveringY(const Rect& box, float distanceWeight, const List<Rect>& occupied,
                         const Rect& buttonToKeepVisible) {
    const auto cost = [&](float y) {
        const Rect candidate{box.x, y, box.width, box.height};
        // With a weight of 50, moving by 20 points costs 1000, so it pays only if it uncovers more
        // than that. Covering a single square point of the button costs as much.
        return std::abs(y - box.y) * distanceWeight + areaOf(intersection(candidate, buttonToKeepVisible)) * 1000 +
               totalOverlapArea(candidate, occupied);
    };
    // A box taller than the scene would give a negative limit, which `std::clamp` does not allow
    // as an upper bound below 0.
    const float maxY = std::max(0.f, scenes().topSceneSize().height - box.height);
    float bestY = std::clamp(box.y, 0.f, maxY), lowestCost = cost(bestY);
    // Only a strictly lower cost replaces the start, so on a tie the box stays where it was.
    for (float y = 0; y <= maxY; y += step)
        if (const float candidateCost = cost(y); candidateCost < lowestCost) {
            lowestCost = candidateCost;
            bestY = y;
        }
    return bestY;
}

Rect findLeastCoveringArea(const Rect& box, float distanceWeight, const List<Rect>& occupied) {
    const float maxX = scenes().topSceneSize().width - box.width - margin;
    Rect best = box;
    float lowestCost = std::numeric_limits<float>::max();
    const auto tryPosition = [&](float x) {
        Rect candidate = box;
        candidate.x = x;
        candidate.y = findLeastCoveringY(candidate, distanceWeight, occupied);
        // For example, 20 points sideways and 10 up count as 70.
        const float away = std::abs(x - box.x) * sidewaysWeight + std::abs(candidate.y - box.y);
        if (const float cost = away * distanceWeight + totalOverlapArea(candidate, occupied); cost < lowestCost) {
            lowestCost = cost;
            best = candidate;
        }
    };
    // The original column comes first and therefore wins ties. It is also the only one tried if
    // the box is too wide for the loop to run.
    tryPosition(box.x);
    for (float x = margin; x <= maxX; x += 2 * step) tryPosition(x);
    return best;
}

float areaOf(const Rect& box) {
    return box.width * box.height;
}
