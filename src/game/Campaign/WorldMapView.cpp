/*
 * Builds the map of one world from the tables and the player's progress: the background sets the
 * size, then comes the road, then a node for each chapter. Everything is measured against the
 * furthest open stage. Chapters before it count as won, its own chapter is the next one, and later
 * ones lie under clouds. The map is drawn once in the constructor, so progress made afterwards
 * needs a new view.
 */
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
constexpr float cloudOffsetY = 18;
// The coordinates in the table count cells of this size. The road passes a chapter at a point `roadOffsetY` above its
// position.
constexpr float gridCellSize = 32, roadOffsetY = -34;
constexpr int firstChapterId = 1101;
constexpr Color travelledColor = rgb(0xf7e0a6), roadEdgeColor = {60, 40, 20, 110},
                untravelledColor = {255, 250, 232, 170};

// A cubic Bezier curve for t from 0 to 1. The control points lie 80% of the way across but only
// 10% of the way up, which makes an S-shaped bend. From (0, 0) to (100, 50) they are (80, 5) and
// (20, 45), and t = 0.5 gives the middle (50, 25).
Point curvePoint(Point from, Point to, float t) {
    const Point distance = to - from, firstControl = from + Point{distance.x * 0.8f, distance.y * 0.1f},
                secondControl = to - Point{distance.x * 0.8f, distance.y * 0.1f};
    const float u = 1 - t;
    return from * (u * u * u) + firstControl * (3 * u * u * t) + secondControl * (3 * u * t * t) + to * (t * t * t);
}

}  // namespace

Point WorldMapView::positionOf(int chapterId) {
    const Json row = chapterRow(chapterId);
    return {row["x_axis"].toInt() * gridCellSize, row["y_axis"].toInt() * gridCellSize};
}

int WorldMapView::furthestPlayableChapterId() {
    const int nextId = campaign().furthestOpenStage().chapterId;
    // The last matching row in the order of the table wins, so the rows have to be sorted by id.
    // If no row matches, the next chapter itself is the result.
    int playableId = nextId;
    for (const Json& row : table("data_field_field").rows())
        if (const int id = row["id"].toInt(); id <= nextId && row["level"].toInt() <= player().level()) playableId = id;
    return playableId;
}

// Widget is the first base class, so it is already constructed when UiController receives the
// reference to it.
WorldMapView::WorldMapView(Options options) : UiController(static_cast<Widget&>(*this)), options_(std::move(options)) {
    const Json world = worldRow(options_.worldId);
    auto& picture =
        makeChild<Picture>(fmt::format("ui/jpg_bg/bigmap/{}.jpg", world["background"].toString("bigmap_1")));
    picture.setAnchor({0, 0});
    setSize(picture.size());
    drawRoad(world["arr_field"]);
    for (const Json& id : world["arr_field"]) addChapter(chapterRow(id.toInt()));
}

void WorldMapView::drawRoad(const Json& chapterIds) {
    auto& road = makeChild<LinesAndDots>(size());
    const Campaign::StagePath& furthest = campaign().furthestOpenStage();
    // Each round draws the road from one chapter to its successor in the list, so the last chapter
    // starts none, and a list with fewer than two chapters has no road.
    for (int i = 0; i + 1 < int(chapterIds.listSize()); ++i) {
        const int chapterId = chapterIds[i].toInt();
        const Json stages = chapterRow(chapterId)["arr_battle"];
        // This is the share of the road to the next chapter that the player has travelled.
        float travelledShare = chapterId < furthest.chapterId ? 1.f : 0.f;
        // The furthest stage is open but not yet won, so it does not count: the fourth of 10
        // stages has index 3 and gives 0.3. If the stage is not in the list, the share stays 0.
        for (int stage = 0; chapterId == furthest.chapterId && stage < int(stages.listSize()); ++stage)
            if (stages[stage].toInt() == furthest.stageId) travelledShare = float(stage) / float(stages.listSize());

        const Point from = positionOf(chapterId) + Point{0, roadOffsetY},
                    to = positionOf(chapterIds[i + 1].toInt()) + Point{0, roadOffsetY};
        constexpr int steps = 28;
        // The edge is drawn along the whole travelled part before the narrower road, which leaves
        // (13 - 8) / 2 = 2.5 of it on both sides.
        for (const auto& [width, color] : {std::pair{13.f, roadEdgeColor}, {8.f, travelledColor}})
            for (int step = 0; float(step) < travelledShare * steps; ++step) {
                const Point point = curvePoint(from, to, float(step) / steps);
                // The end is capped at the travelled share. With 0.3, the steps 0 to 8 are drawn,
                // and the last line ends at 0.3 instead of 9 / 28.
                road.addLine(point, curvePoint(from, to, std::min(travelledShare, float(step + 1) / steps)), width,
                             color);
                // The dots round off the joints between the straight lines.
                if (color == travelledColor) road.addDot(point, width / 2, color);
            }
        // The rest of the road is dotted at even steps. After a share of 0.3 it starts at int(8.4)
        // + 1 = 9, so the first dot is at step 10. A share of 1 leaves no dots.
        for (int step = int(travelledShare * steps) + 1; step < steps; ++step)
            if (step % 2 == 0) road.addDot(curvePoint(from, to, float(step) / steps), 3.4f, untravelledColor);
    }
}

void WorldMapView::addChapter(const Json& row) {
    const int id = row["id"].toInt();
    const bool isNext = id == campaign().furthestOpenStage().chapterId;
    Ui chapterUi;
    Node& node = addChild(loadLayout("campaign/place", chapterUi), {.offset = positionOf(id)});
    node.setName(isNext ? "nextField" : id < campaign().furthestOpenStage().chapterId ? "wonField" : "farField");
    chapterUi.setPicture("landSprite", fmt::format("lvl/{}.png", row["icon"].toString()));
    chapterUi.setText("nameLabel", row["name"].toString(), isNext ? rgb(0xff7a62) : rgb(0xffffff));
    chapterUi.setText("starsLabel", fmt::format("{}/{}", campaign().chapterStars(id), row["star"].toInt()));
    const int level = row["level"].toInt();
    // The next chapter also requires a certain level.
    const bool isLocked = isNext && player().level() < level;
    chapterUi.setVisible("starsRow", !isLocked);
    chapterUi.setVisible("levelLabel", isLocked);
    chapterUi.setText("levelLabel", fmt::format("{}{}", level, tr("@GuildShopUnlock")));
    if (options_.showsChestBadges) setBadge(chapterUi["plateNode"], campaign().hasClaimableChest(id));
    // A map without the callback ends here, so it also has no guide names, no marker of the
    // current chapter and no clouds.
    if (!options_.onChapterTap) return;

    onTap(node, [this, id] { options_.onChapterTap(id); });
    if (id == firstChapterId) nameForGuide("putongfuben_btn_niujiacun1", node);
    if (id == firstChapterId + 1) nameForGuide("bigmap_second_lvl", node);
    // The marker stands where the player can fight now, which can be before the next chapter if
    // that one requires a higher level.
    if (id == furthestPlayableChapterId() && id != firstChapterId) {
        node.makeChild<Effect>("dangqianguankatexiao_bo").place({.parentAnchor = Point{0.5f, 0.38f}, .zOrder = -1});
        node.makeChild<Effect>("dangqianguankatexiao_jiantou").place({.parentAnchor = Point{0.5f, 0.94f}, .zOrder = 2});
    }
    showOrDispelChapterClouds(row);
}

void WorldMapView::showOrDispelChapterClouds(const Json& row) {
    const int id = row["id"].toInt(), furthestId = campaign().furthestOpenStage().chapterId;
    // Chapters with stars and those before the furthest one have been reached, so they have no
    // clouds.
    if (campaign().chapterStars(id) > 0 || id < furthestId) return;
    const Point cloudPosition =
        positionOf(id) + Point{row["cloud_x"].toInt() * 1.f, row["cloud_y"].toInt() + cloudOffsetY};
    // An empty column means no effect on any device. Otherwise a weak device gets the simple
    // effect in place of the one from the table.
    const auto effectFor = [&](const char* column, const char* simpleEffect) {
        const std::string effect = row[column].toString();
        return effect.empty() || isStrongDevice() ? effect : simpleEffect;
    };
    if (const std::string effect = effectFor("cloud_live_anim", "yun1_piaodong"); id > furthestId && !effect.empty())
        makeChild<Effect>(effect).place({.offset = cloudPosition, .zOrder = 3});
    const std::string settingsKey = playerSettingsKey(fmt::format("big{}", id)),
                      partingEffect = effectFor("cloud_die_anim", "yun1_sankai");
    // Only the furthest chapter gets past this line, and only until its key is set. The key is
    // stored before the effect is played, so the clouds part once.
    if (id > furthestId || settings()[settingsKey].toBool()) return;
    settings().set(settingsKey, true);
    if (!partingEffect.empty()) playEffectOnce(*this, *this, partingEffect, {.position = cloudPosition, .zOrder = 3});
}
