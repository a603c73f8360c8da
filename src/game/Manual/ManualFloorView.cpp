/*
 * Draws one floor of a manual as stars joined by bent paths, and animates the lighting of a single
 * star. showFloor rebuilds everything and records in stars_ how each star is reached. lightStar
 * relies on these records and draws the lit path into the same paths_ layer, over the unlit one,
 * so showFloor has to run first.
 */
#include "game/Manual/ManualFloorView.h"

#include <cmath>

#include "data/Manual.h"
#include "data/Property.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/AudioPlayer.h"
#include "engine/Effect.h"
#include "engine/PendingCalls.h"
#include "engine/Text.h"
#include "ui/Toast.h"

namespace {

constexpr float pathWidth = 3, pathSpeed = 260;
constexpr Color unlitPathColor = rgb(0x676767), litPathColor = rgb(0xfbf39e);
// A star is wide enough for the text on it.
constexpr float starSize = 108;
constexpr const char *starPicture = "manual/star", *litStarPicture = "manual/star_lit";

// Writes the properties that a point gives on its star. All of them share one value.
Text& addStarText(Node& star, const Json& point) {
    // Each name ends with a line break and the shared value follows the last one, so two
    // properties make three lines. The value is formatted anew for each property, and the format
    // of the last one stays.
    std::string lines, value;
    for (const Json& property : point["type"]) {
        lines += propertyName(property.toInt()) + "\n";
        value = signedPropertyValueText(property.toInt(), point["number"].toDouble(), {.fixedPercentDecimals = 1});
    }
    // The text must not touch the rim of the star.
    constexpr float maxTextWidth = 70;
    TextStyle style{.fontSize = 20,
                    .color = rgb(0xffffff),
                    .outlineColor = rgb(0x2b2014),
                    .outlineWidth = 1.6f,
                    .align = Align::Center};
    // The width is measured at the larger font size and without the value. Several properties, or
    // one name wider than 70, switch to the smaller font.
    if (point["type"].listSize() > 1 || Text(lines, style).size().width > maxTextWidth) style.fontSize = 17;
    return star.makeChild<Text>(lines + value, style);
}

float lengthOf(Point from, Point to) {
    return std::hypot(to.x - from.x, to.y - from.y);
}

float lengthOf(const List<Point>& path) {
    float length = 0;
    for (std::size_t i = 1; i < path.size(); ++i) length += lengthOf(path[i - 1], path[i]);
    return length;
}

// Returns the position after a share of the path.
Point pointOnPath(const List<Point>& path, float share) {
    // For a path (0,0), (30,0), (30,70) and a share of 0.5, the remaining length starts at 50. The
    // first segment takes 30 of it, and 20 of the next 70 leads to (30,20).
    float remainingLength = lengthOf(path) * share;
    for (std::size_t i = 1; i < path.size(); ++i) {
        const float segmentLength = lengthOf(path[i - 1], path[i]);
        // Segments without length are passed over, since they would cause a division by zero.
        if (remainingLength <= segmentLength && segmentLength > 0)
            return path[i - 1] + (path[i] - path[i - 1]) * (remainingLength / segmentLength);
        remainingLength -= segmentLength;
    }
    // This is reached by a path with a single point, or when rounding leaves a small rest after
    // the last segment.
    return path.back();
}

}  // namespace

void ManualFloorView::showFloor(int manualId, int floorNumber, int learnedPointCount) {
    // The old stars and lines are children of this widget, so they go before the new ones are
    // made, and the records about them are cleared as well.
    destroyChildren();
    stars_.clear();
    paths_ = makeChild<LinesAndDots>(size());
    const auto positionOf = [this](const Json& xy) {
        // The table gives offsets from the middle: at a width of 600, an x of -50 lies at 250.
        return Point{size().width / 2 + float(xy[0].toDouble()), size().height / 2 + float(xy[1].toDouble())};
    };
    const int pointCount = table("data_miji_miji").find(manualId)["number"].toInt();
    List<Point> path;
    for (int i = 1; i <= pointCount; ++i) {
        // The star's own position comes first, then the bends of the path to the next star.
        const Json point = manualPointRow(manualId, floorNumber, i), positions = point["xy"];
        // A point without positions gets no star. The path collected so far is kept, so the next
        // star is joined to the last one that was shown.
        if (positions.listSize() == 0) {
            showToast(tr("@shujuyc"));
            continue;
        }
        path.push_back(positionOf(positions[0]));
        const bool isLit = i <= learnedPointCount;
        // A path takes the state of the star at its end, so the path from the last learned star to
        // the next one stays unlit.
        for (std::size_t bend = 1; bend < path.size(); ++bend)
            paths_->addLine(path[bend - 1], path[bend], pathWidth, isLit ? litPathColor : unlitPathColor);
        auto& picture = makeChild<Picture>(isLit ? litStarPicture : starPicture, Size{starSize, starSize});
        picture.place({.offset = path.back(), .anchor = Point{0.5f, 0.5f}, .zOrder = 1});
        addStarText(picture, point).place({.parentAnchor = Point{0.5f, 0.5f}, .anchor = Point{0.5f, 0.5f}});
        // The star takes over the path, and an empty one is left to collect the next.
        stars_.push_back({i, std::exchange(path, {}), picture});
        // The next path begins at this star. Positions A, B1, B2 followed by a star at C give the
        // path A, B1, B2, C, while the first star's path holds only its own position.
        for (const Json& next : positions) path.push_back(positionOf(next));
    }
}

void ManualFloorView::lightStar(int starNumber, Handler then) {
    const auto star = std::ranges::find(stars_, starNumber, &Star::pointNumber);
    // A star that showFloor skipped cannot be lit, but the caller still gets its callback.
    if (star == stars_.end()) return callAfterCurrentHandler(*this, std::move(then));
    const List<Point>& path = star->pathFromPrevious;
    // The position and the picture are captured on their own, not through the entry in stars_,
    // because showFloor may clear the list while the spark is moving. The picture is a weak
    // reference and is checked before use.
    const auto lightUp = [this, starPosition = path.back(), picture = star->picture, then = std::move(then)] {
        if (picture) picture->setPicture(litStarPicture);
        audio().play("u_jinglianfeixing");
        playEffectOnce(*this, *this, "ui_mjiyanxi_jihuo", {.position = starPosition, .zOrder = 2});
        then();
    };
    // No path leads to the first star.
    if (path.size() == 1) return lightUp();

    auto& spark = makeChild<Effect>("ui_mijiyanxi_xian");
    spark.place({.offset = path.front(), .zOrder = 2});
    // previousPosition is kept between calls, so each step adds only the piece of line since the
    // last one. The dot rounds the joint between two pieces.
    const auto moveSpark = [this, path, previousPosition = path.front()](Node& node, float share) mutable {
        const Point position = pointOnPath(path, share);
        paths_->addLine(previousPosition, position, pathWidth, litPathColor);
        paths_->addDot(position, pathWidth / 2, litPathColor);
        node.setPosition(previousPosition = position);
    };
    // The duration follows from the length, so sparks move equally fast everywhere: a path of 520
    // takes 2 seconds.
    runAction(spark, sequence(tween(double(lengthOf(path) / pathSpeed), moveSpark), destroySelf()), lightUp);
}
