#include "game/Manual/ManualFloorView.h"

#include <cmath>

#include "data/Manual.h"
#include "data/Property.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/AudioPlayer.h"
#include "engine/CallSoon.h"
#include "engine/Effect.h"
#include "engine/Text.h"
#include "ui/Toast.h"

namespace {

constexpr float width = 3, pace = 260;
constexpr Color dark = rgb(0x676767), shining = rgb(0xfbf39e);
// A star is wide enough for the text on it.
constexpr float across = 108;
constexpr const char *asleep = "manual/star", *awake = "manual/star_lit";

// Writes the properties that a point gives on its star. All of them share one value.
Text& tell(Node& star, const Json& point) {
    std::string lines, value;
    for (const Json& property : point["type"]) {
        lines += propertyName(property.toInt()) + "\n";
        value = propertyValueText(property.toInt(), point["number"].toDouble(), {.percentDecimals = 1});
    }
    // The text must not touch the rim of the star.
    constexpr float room = 70;
    TextStyle style{.fontSize = 20,
                    .color = rgb(0xffffff),
                    .outlineColor = rgb(0x2b2014),
                    .outlineWidth = 1.6f,
                    .align = Align::Center};
    if (point["type"].size() > 1 || Text(lines, style).size().width > room) style.fontSize = 17;
    return star.makeChild<Text>(lines + value, style);
}

float lengthOf(Point from, Point to) {
    return std::hypot(to.x - from.x, to.y - from.y);
}

float lengthOf(const List<Point>& way) {
    float length = 0;
    for (std::size_t i = 1; i < way.size(); ++i) length += lengthOf(way[i - 1], way[i]);
    return length;
}

// Returns the position after a share of the path.
Point along(const List<Point>& way, float share) {
    float left = lengthOf(way) * share;
    for (std::size_t i = 1; i < way.size(); ++i) {
        const float part = lengthOf(way[i - 1], way[i]);
        if (left <= part && part > 0) return way[i - 1] + (way[i] - way[i - 1]) * (left / part);
        left -= part;
    }
    return way.back();
}

}  // namespace

void ManualFloorView::show(int manual, int floor, int level) {
    destroyChildren();
    stars_.clear();
    paths_ = makeChild<VectorDrawing>(size());
    const auto place = [this](const Json& xy) {
        return Point{size().width / 2 + float(xy[0].toDouble()), size().height / 2 + float(xy[1].toDouble())};
    };
    const int number = table("data_miji_miji").find(manual)["number"].toInt();
    List<Point> way;
    for (int i = 1; i <= number; ++i) {
        // The star's own position comes first, then the bends of the path to the next star.
        const Json point = manualPointRow(manual, floor, i), places = point["xy"];
        if (places.size() == 0) {
            showToast(tr("@shujuyc"));
            continue;
        }
        way.push_back(place(places[0]));
        const bool lit = i <= level;
        for (std::size_t bend = 1; bend < way.size(); ++bend)
            paths_->addLine(way[bend - 1], way[bend], width, lit ? shining : dark);
        auto& look = makeChild<Picture>(lit ? awake : asleep, Size{across, across});
        look.place({.offset = way.back(), .anchor = Point{0.5f, 0.5f}, .zOrder = 1});
        tell(look, point).place({.parentShare = Point{0.5f, 0.5f}, .anchor = Point{0.5f, 0.5f}});
        stars_.push_back({i, std::exchange(way, {}), look});
        for (const Json& next : places) way.push_back(place(next));
    }
}

void ManualFloorView::lightStar(int number, Handler then) {
    const auto star = std::ranges::find(stars_, number, &Star::pointNumber);
    if (star == stars_.end()) return callSoon(*this, std::move(then));
    const List<Point>& way = star->pathFromPrevious;
    const auto shine = [this, at = way.back(), look = star->picture, then = std::move(then)] {
        if (look) look->setPicture(awake);
        audio().play("u_jinglianfeixing");
        showEffect(*this, *this, "ui_mjiyanxi_jihuo", {.offset = at, .zOrder = 2});
        then();
    };
    // No path leads to the first star.
    if (way.size() == 1) return shine();

    auto& spark = makeChild<Effect>("ui_mijiyanxi_xian");
    spark.place({.offset = way.front(), .zOrder = 2});
    const auto go = [this, way, last = way.front()](Node& node, float share) mutable {
        const Point now = along(way, share);
        paths_->addLine(last, now, width, shining);
        paths_->addDot(now, width / 2, shining);
        node.setPosition(last = now);
    };
    runAction(spark, sequence(tween(double(lengthOf(way) / pace), go), destroySelf()), shine);
}
