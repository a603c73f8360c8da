/*
 * Draws one path from its layout and keeps the picture in step with a Meridians state. showPath()
 * rebuilds the nodes only when the path number changes, then updates the marks, texts, lit
 * channels and the sign at the next point. Channels are not part of the layout: they are created
 * to fit between the point positions read from it. playPointRaised() merely adds passing effects,
 * so showPath() must have built the path before.
 */
#include "game/Meridian/MeridianView.h"

#include <cmath>

#include "data/Player.h"
#include "data/Property.h"
#include "engine/AudioPlayer.h"
#include "engine/Layout.h"
#include "engine/Picture.h"

namespace {

// The glow around the body is not included.
constexpr Size viewSize{520, 460};
constexpr float maxScale = 1.2f;
constexpr float pointRadius = 20;
constexpr int femaleFigureId = 2;
constexpr double pointToPointSeconds = 0.1;

float rotationTowards(Point from, Point to) {
    // The minus reverses the direction in which atan2 counts, and the factor turns radians into
    // degrees. From (0, 0) to (10, 10) the result is -45.
    return -std::atan2(to.y - from.y, to.x - from.x) * 57.29578f;
}

// Returns the property that a point gives in total, and its level.
std::string pointText(const MeridianPointDefinition& point, int level) {
    // At level 0 the sum is 0, which is written without a sign or unit.
    const double total = point.totalValue(level);
    const std::string value =
        total > 0 ? signedPropertyValueText(point.propertyId, total, {.fixedPercentDecimals = 1}) : "0";
    return fmt::format("{} {}\nLv{}", propertyName(point.propertyId), value, level);
}

}  // namespace

MeridianView::MeridianView(Size availableSize) : Widget(viewSize) {
    setAnchor({0.5f, 0.5f});
    // The smaller ratio decides, so that the whole view fits. An area of 780 by 460 gives 1.5 and
    // 1, hence a scale of 1.
    setScale(std::min({availableSize.width / viewSize.width, availableSize.height / viewSize.height, maxScale}));
}

Point MeridianView::centerInLayout(int pointNumber) {
    const Node& mark = ui_[fmt::format("{}_mark", pointNumber)];
    const Node& pointNode = ui_[fmt::format("point{}", pointNumber)];
    // The mark's position is relative to its point node. With the node's corner at (100, 50) and
    // the mark at (20, 20), the centre is (120, 70).
    return {pointNode.unrotatedBoundsInParent().x + mark.position().x,
            pointNode.unrotatedBoundsInParent().y + mark.position().y};
}

void MeridianView::fadeOutOldPath() {
    if (children().empty()) return;
    // A common holder lets all old nodes fade and vanish together. Each detached child leaves the
    // list, which ends the loop.
    auto oldPath = std::make_unique<Node>(size());
    while (!children().empty()) oldPath->addChild(children().front()->detach());
    runAction(addChild(std::move(oldPath), {.zOrder = 1}), sequence(fadeTo(pathFadeSeconds, 0), destroySelf()));
}

void MeridianView::replacePath(int pathNumber) {
    pathNumber_ = pathNumber;
    // This must come before the new layout is added, or the new nodes would fade out too.
    fadeOutOldPath();
    channelLights_.clear();
    addChild(loadLayout(fmt::format("meridian/path_{}", pathNumber), ui_), {.parentAnchor = Point{0.5f, 0.5f}});
    ui_.setPicture("body", fmt::format("meridian/body_{}{}", pathNumber,
                                       player().characterCardId() == femaleFigureId ? "?woman=1" : ""));
    loopEffect(*this, ui_["body"], "meridian_breath");

    Node& parent = *ui_["body"].parent();
    for (int point = 1; point < Meridians::pointsPerPath; ++point) {
        const Point from = centerInLayout(point), to = centerInLayout(point + 1);
        // The channel ends at the rims of both points: centres 100 apart leave a length of 60.
        const float length = std::hypot(to.x - from.x, to.y - from.y) - 2 * pointRadius;
        const std::string picture = fmt::format("meridian/channel_{}?w={:.0f}", pathNumber, length);
        // Each channel is made twice, dark and then lit. Only the lit one is kept in the list, as
        // its state string is not empty.
        for (const char* const state : {"", "&lit=1"}) {
            Node& channel = parent.makeChild<Picture>(picture + state);
            channel.setRotation(rotationTowards(from, to));
            channel.place({.offset = Point{(from.x + to.x) / 2, (from.y + to.y) / 2}, .anchor = Point{0.5f, 0.5f}});
            if (*state) channelLights_.push_back(channel);
        }
    }
    // The channels were added after the points, so the points are raised above them.
    for (int point = 1; point <= Meridians::pointsPerPath; ++point) ui_[fmt::format("point{}", point)].setZOrder(1);
    nextPointMark_ = loopEffect(*this, parent, "meridian_next", {.scale = 0.8f});
}

void MeridianView::showPath(const Meridians& meridians, int pathNumber) {
    if (pathNumber != pathNumber_) replacePath(pathNumber);
    for (int number = 1; number <= Meridians::pointsPerPath; ++number) {
        const MeridianPointDefinition point(pathNumber, number);
        const int level = meridians.pointLevel(pathNumber, number);
        // A closed point is plain, an opened one is lit, and one at its highest level also gets
        // the full look.
        const char* const state = level == 0 ? "" : level < point.levelCount() ? "&lit=1" : "&lit=1&full=1";
        ui_.setPicture(fmt::format("{}_mark", number),
                       fmt::format("meridian/point_{}?glyph={}{}", pathNumber, point.name, state));
        ui_.setText(fmt::format("{}_tellLabel", number), pointText(point, level),
                    paletteColor(level > 0 ? "gold" : "text"));
        if (number == 1) continue;
        // The light that leads to point 2 has index 0. Point 1 has none and is skipped above.
        Node& channel = *channelLights_[std::size_t(number) - 2];
        stopOwnActions(channel);
        channel.setVisible(level > 0);
        // An action that was stopped midway may have left the channel partly transparent.
        channel.setOpacity(255);
    }
    const int next = meridians.nextPointNumberIfAny(pathNumber);
    nextPointMark_->setVisible(next > 0);
    if (next > 0) nextPointMark_->setPosition(centerInLayout(next));
}

void MeridianView::playPointRaised(int pointNumber) {
    Node& parent = *ui_["body"].parent();
    const Point to = centerInLayout(pointNumber);
    audio().play("u_jinglianfeixing");
    const auto flash = [this, &parent, to] {
        playEffectOnce(*this, parent, "meridian_open", {.position = to, .zOrder = 3});
    };
    if (pointNumber == 1) return flash();

    const Point from = centerInLayout(pointNumber - 1);
    Effect& runner = loopEffect(*this, parent, "meridian_runner", {.position = from, .zOrder = 2});
    runner.setRotation(rotationTowards(from, to));
    // The weak reference covers the case that the runner is already gone when the movement ends.
    runAction(runner, moveTo(pointToPointSeconds, to), [flash, runnerRef = WeakRef<Node>(runner)] {
        if (runnerRef) runnerRef->destroy();
        flash();
    });
}
