#include "game/Meridian/MeridianView.h"

#include <cmath>

#include "data/Player.h"
#include "data/Property.h"
#include "engine/Layout.h"
#include "engine/Picture.h"
#include "engine/Sound.h"

namespace {

constexpr Size drawn{520, 460};  // without the glow around the body
constexpr float largest = 1.2f;
constexpr float pointRadius = 20;
constexpr int woman = 2;
constexpr double stride = 0.1;  // seconds from point to point

float turned(Point from, Point to) {
    return -std::atan2(to.y - from.y, to.x - from.x) * 57.29578f;
}

// What it gives in all, and how far it is raised.
std::string told(const MeridianPoint& point, int level) {
    const double sum = point.gives(level);
    const std::string value = sum > 0 ? propertyValue(point.property, sum, {.decimals = 1}) : "0";
    return fmt::format("{} {}\nLv{}", propertyName(point.property), value, level);
}

}  // namespace

MeridianView::MeridianView(Size room) : Widget(drawn) {
    setAnchor({0.5f, 0.5f});
    setScale(std::min({room.width / drawn.width, room.height / drawn.height, largest}));
}

Point MeridianView::middleOf(int point) {
    const Node& mark = ui_[fmt::format("{}_mark", point)];
    const Node& whole = ui_[fmt::format("point{}", point)];
    return {whole.box().x + mark.position().x, whole.box().y + mark.position().y};
}

void MeridianView::fadeOutOldPath() {
    if (children().empty()) return;
    auto old = std::make_unique<Node>(size());
    while (!children().empty()) old->add(children().front()->take());
    run(add(std::move(old), {.z = 1}), sequence(fadeTo(changeSeconds, 0), removeSelf()));
}

void MeridianView::build(int path) {
    path_ = path;
    fadeOutOldPath();
    channels_.clear();
    add(loadLayout(fmt::format("meridian/path_{}", path), ui_), {.from = Point{0.5f, 0.5f}});
    ui_.picture("body", fmt::format("meridian/body_{}{}", path, player().card() == woman ? "?woman=1" : ""));
    showEffect(*this, ui_["body"], "meridian_breath", {.loop = true});

    Node& all = *ui_["body"].parent();
    for (int point = 1; point < Meridians::points; ++point) {
        const Point from = middleOf(point), to = middleOf(point + 1);
        const float length = std::hypot(to.x - from.x, to.y - from.y) - 2 * pointRadius;
        const std::string picture = fmt::format("meridian/channel_{}?w={:.0f}", path, length);
        for (const char* const state : {"", "&lit=1"}) {
            Node& channel = all.make<Picture>(picture + state);
            channel.setRotation(turned(from, to));
            channel.place({.at = Point{(from.x + to.x) / 2, (from.y + to.y) / 2}, .anchor = Point{0.5f, 0.5f}});
            if (*state) channels_.push_back(channel);
        }
    }
    for (int point = 1; point <= Meridians::points; ++point) ui_[fmt::format("point{}", point)].setZ(1);
    next_ = showEffect(*this, all, "meridian_next", {.scale = 0.8f, .loop = true});
}

void MeridianView::show(const Meridians& meridians, int path) {
    if (path != path_) build(path);
    for (int number = 1; number <= Meridians::points; ++number) {
        const MeridianPoint point(path, number);
        const int level = meridians.levelOf(path, number);
        const char* const state = level == 0 ? "" : level < point.levels() ? "&lit=1" : "&lit=1&full=1";
        ui_.picture(fmt::format("{}_mark", number),
                    fmt::format("meridian/point_{}?glyph={}{}", path, point.name, state));
        ui_.text(fmt::format("{}_tellLabel", number), told(point, level), palette(level > 0 ? "gold" : "text"));
        if (number == 1) continue;
        Node& channel = *channels_[std::size_t(number) - 2];
        stop(channel);
        channel.setVisible(level > 0);
        channel.setOpacity(255);
    }
    const int next = meridians.nextOn(path);
    next_->setVisible(next > 0);
    if (next > 0) next_->setPosition(middleOf(next));
}

void MeridianView::light(int point) {
    Node& all = *ui_["body"].parent();
    const Point to = middleOf(point);
    sound().play("u_jinglianfeixing");
    const auto flash = [this, &all, to] { showEffect(*this, all, "meridian_open", {.at = to, .z = 3}); };
    if (point == 1) return flash();

    const Point from = middleOf(point - 1);
    Effect& runner = showEffect(*this, all, "meridian_runner", {.at = from, .z = 2, .loop = true});
    runner.setRotation(turned(from, to));
    run(runner, moveTo(stride, to), [flash, gone = Ref<Node>(runner)] {
        if (gone) gone->remove();
        flash();
    });
}
