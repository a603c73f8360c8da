#include "game/Campaign/WorldMapView.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Effect.h"
#include "engine/Picture.h"
#include "engine/Settings.h"
#include "game/Core/DeviceStrength.h"
#include "game/Player/Campaign.h"
#include "game/Player/PlayerSettingsKey.h"
#include "ui/Badges.h"

namespace {

// The clouds are moved up by this distance to keep the name readable.
constexpr float aboveName = 18;
// The coordinates in the table count cells of this size. The road passes a chapter at a point `foot` above its
// position.
constexpr float grid = 32, foot = -34;
constexpr int firstField = 1101;
constexpr Color worn = rgb(0xf7e0a6), edge = {60, 40, 20, 110}, ahead = {255, 250, 232, 170};

Json fieldRow(int id) {
    return table("data_field_field").find(id);
}

Point bend(Point from, Point to, float t) {
    const Point by = to - from, first = from + Point{by.x * 0.8f, by.y * 0.1f},
                last = to - Point{by.x * 0.8f, by.y * 0.1f};
    const float u = 1 - t;
    return from * (u * u * u) + first * (3 * u * u * t) + last * (3 * u * t * t) + to * (t * t * t);
}

}  // namespace

Point WorldMapView::positionOf(int chapter) {
    const Json row = fieldRow(chapter);
    return {row["x_axis"].toInt() * grid, row["y_axis"].toInt() * grid};
}

int WorldMapView::nextPlayableChapter() {
    const int next = campaign().furthestProgress().chapter;
    int last = next;
    for (const Json& field : table("data_field_field").rows())
        if (const int id = field["id"].toInt(); id <= next && field["level"].toInt() <= player().level()) last = id;
    return last;
}

WorldMapView::WorldMapView(Options options) : Screen(static_cast<Widget&>(*this)), options_(std::move(options)) {
    const Json world = table("data_world_world").find(options_.world);
    auto& land = makeChild<Picture>(fmt::format("ui/jpg_bg/bigmap/{}.jpg", world["background"].toString("bigmap_1")));
    land.setAnchor({0, 0});
    setSize(land.size());
    drawRoad(world["arr_field"]);
    for (const Json& id : world["arr_field"]) addChapter(fieldRow(id.toInt()));
}

void WorldMapView::drawRoad(const Json& chapters) {
    auto& road = makeChild<VectorDrawing>(size());
    const Campaign::Progress& furthest = campaign().furthestProgress();
    for (int i = 0; i + 1 < int(chapters.size()); ++i) {
        const int field = chapters[i].toInt();
        const Json stages = fieldRow(field)["arr_battle"];
        // This is the share of the road to the next chapter that the player has travelled.
        float done = field < furthest.chapter ? 1.f : 0.f;
        for (int stage = 0; field == furthest.chapter && stage < int(stages.size()); ++stage)
            if (stages[stage].toInt() == furthest.stage) done = float(stage) / float(stages.size());

        const Point from = positionOf(field) + Point{0, foot},
                    to = positionOf(chapters[i + 1].toInt()) + Point{0, foot};
        constexpr int steps = 28;
        for (const auto& [width, color] : {std::pair{13.f, edge}, {8.f, worn}})
            for (int step = 0; float(step) < done * steps; ++step) {
                const Point here = bend(from, to, float(step) / steps);
                road.addLine(here, bend(from, to, std::min(done, float(step + 1) / steps)), width, color);
                if (color == worn) road.addDot(here, width / 2, color);
            }
        for (int step = int(done * steps) + 1; step < steps; ++step)
            if (step % 2 == 0) road.addDot(bend(from, to, float(step) / steps), 3.4f, ahead);
    }
}

void WorldMapView::addChapter(const Json& chapter) {
    const int id = chapter["id"].toInt();
    const bool current = id == campaign().furthestProgress().chapter;
    Ui place;
    Node& node = addChild(loadLayout("campaign/place", place), {.offset = positionOf(id)});
    node.setName(current ? "nextField" : id < campaign().furthestProgress().chapter ? "wonField" : "farField");
    place.setPicture("landSprite", fmt::format("lvl/{}.png", chapter["icon"].toString()));
    place.setText("nameLabel", chapter["name"].toString(), current ? rgb(0xff7a62) : rgb(0xffffff));
    place.setText("starsLabel", fmt::format("{}/{}", campaign().chapterStars(id), chapter["star"].toInt()));
    const int level = chapter["level"].toInt();
    // The next chapter also requires a certain level.
    const bool closed = current && player().level() < level;
    place.setVisible("starsRow", !closed);
    place.setVisible("levelLabel", closed);
    place.setText("levelLabel", fmt::format("{}{}", level, tr("@GuildShopUnlock")));
    if (options_.showsBadges) setBadge(place["plateNode"], campaign().hasClaimableChest(id));
    if (!options_.onChapterTap) return;

    onTap(node, [this, id] { options_.onChapterTap(id); });
    if (id == firstField) nameForGuide("putongfuben_btn_niujiacun1", node);
    if (id == firstField + 1) nameForGuide("bigmap_second_lvl", node);
    if (id == nextPlayableChapter() && id != firstField) {
        node.makeChild<Effect>("dangqianguankatexiao_bo").place({.parentShare = Point{0.5f, 0.38f}, .zOrder = -1});
        node.makeChild<Effect>("dangqianguankatexiao_jiantou").place({.parentShare = Point{0.5f, 0.94f}, .zOrder = 2});
    }
    coverWithClouds(chapter);
}

void WorldMapView::coverWithClouds(const Json& chapter) {
    const int id = chapter["id"].toInt(), furthest = campaign().furthestProgress().chapter;
    if (campaign().chapterStars(id) > 0 || id < furthest) return;
    const Point at = positionOf(id) + Point{chapter["cloud_x"].toInt() * 1.f, chapter["cloud_y"].toInt() + aboveName};
    const auto told = [&](const char* column, const char* simple) {
        const std::string clouds = chapter[column].toString();
        return clouds.empty() || isStrongDevice() ? clouds : simple;
    };
    if (const std::string clouds = told("cloud_live_anim", "yun1_piaodong"); id > furthest && !clouds.empty())
        makeChild<Effect>(clouds).place({.offset = at, .zOrder = 3});
    const std::string seen = playerSettingsKey(fmt::format("big{}", id)), part = told("cloud_die_anim", "yun1_sankai");
    if (id > furthest || settings()[seen].toBool()) return;
    settings().set(seen, true);
    if (!part.empty()) showEffect(*this, *this, part, {.offset = at, .zOrder = 3});
}
