/*
 * Draws a world as a picture with a road and its fields, using campaign() for how far the player
 * has come and the tables for where things lie. Road, field nodes and clouds share the coordinates
 * of placeOf(), so they stay aligned. The picture reads the progress while it is constructed and
 * does not follow later changes. The callback for a touch also decides whether markers and clouds
 * are shown.
 */
#include "game/Campaign/WorldPicture.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Effect.h"
#include "engine/Picture.h"
#include "engine/Settings.h"
#include "game/Core/Device.h"
#include "game/Player/Campaign.h"
#include "game/Player/OwnKey.h"
#include "ui/Badges.h"

namespace {

constexpr float aboveName = 18;         // of the clouds, so that it can be read
constexpr float grid = 32, foot = -34;  // where the road passes a field
constexpr int firstField = 1101;
constexpr Color worn = rgb(0xf7e0a6), edge = {60, 40, 20, 110}, ahead = {255, 250, 232, 170};

Value fieldRow(int id) {
    return table("data_field_field").find(id);
}

// A cubic Bezier curve that leaves and arrives almost level, because the control points take 80%
// of the horizontal but 10% of the vertical distance. From (0, 0) to (200, -100) they are (160,
// -10) and (40, -90).
Point bend(Point from, Point to, float t) {
    const Point by = to - from, first = from + Point{by.x * 0.8f, by.y * 0.1f},
                last = to - Point{by.x * 0.8f, by.y * 0.1f};
    const float u = 1 - t;
    return from * (u * u * u) + first * (3 * u * u * t) + last * (3 * u * t * t) + to * (t * t * t);
}

}  // namespace

Point WorldPicture::placeOf(int field) {
    const Value row = fieldRow(field);
    // The table counts in cells, so a field at 10, 5 lies at (320, 160).
    return {row["x_axis"].toInt() * grid, row["y_axis"].toInt() * grid};
}

int WorldPicture::goesOnAt() {
    const int next = campaign().furthest().field;
    int last = next;
    // The loop keeps the last row that fits both conditions, which relies on the rows being
    // ordered by id. If 1105 is next but needs level 30, a player of level 25 gets 1104, provided
    // that its level is at most 25.
    for (const Value& field : table("data_field_field").rows())
        if (const int id = field["id"].toInt(); id <= next && field["level"].toInt() <= player().level()) last = id;
    return last;
}

WorldPicture::WorldPicture(Options options) : Screen(static_cast<Widget&>(*this)), options_(std::move(options)) {
    const Value world = table("data_world_world").find(options_.world);
    // A world without a background in its table row uses bigmap_1.
    auto& land = make<Picture>(fmt::format("ui/jpg_bg/bigmap/{}.jpg", world["background"].toString("bigmap_1")));
    land.setAnchor({0, 0});
    setSize(land.size());
    drawRoad(world["arr_field"]);
    for (const Value& id : world["arr_field"]) addField(fieldRow(id.toInt()));
}

void WorldPicture::drawRoad(const Value& fields) {
    auto& road = make<Sketch>(size());
    const Campaign::Place& furthest = campaign().furthest();
    for (int i = 0; i + 1 < int(fields.size()); ++i) {
        const int field = fields[i].toInt();
        const Value stages = fieldRow(field)["arr_battle"];
        float done = field < furthest.field ? 1.f : 0.f;  // of the way to the next field
        // The stages before the furthest one count as done: if it is the second of 4, its index 1
        // gives 0.25. The loop does nothing for other fields, which are either done or not begun.
        for (int stage = 0; field == furthest.field && stage < int(stages.size()); ++stage)
            if (stages[stage].toInt() == furthest.stage) done = float(stage) / float(stages.size());

        const Point from = placeOf(field) + Point{0, foot}, to = placeOf(fields[i + 1].toInt()) + Point{0, foot};
        constexpr int steps = 28;
        // The wide edge comes first and the narrower worn road second, so that the edge remains
        // visible on both sides.
        for (const auto& [width, color] : {std::pair{13.f, edge}, {8.f, worn}})
            for (int step = 0; float(step) < done * steps; ++step) {
                const Point here = bend(from, to, float(step) / steps);
                // The last piece stops at done, even if that lies between two steps.
                road.line(here, bend(from, to, std::min(done, float(step + 1) / steps)), width, color);
                if (color == worn) road.dot(here, width / 2, color);
            }
        // The dots ahead begin after the worn part. With done at 0.25, the lines cover the steps 0
        // to 6 and end at 7, and the first dot is at 8.
        for (int step = int(done * steps) + 1; step < steps; ++step)
            if (step % 2 == 0) road.dot(bend(from, to, float(step) / steps), 3.4f, ahead);
    }
}

void WorldPicture::addField(const Value& field) {
    const int id = field["id"].toInt();
    const bool current = id == campaign().furthest().field;
    Ui place;
    Node& node = add(loadLayout("campaign/place", place), {.at = placeOf(id)});
    node.setName(current ? "nextField" : id < campaign().furthest().field ? "wonField" : "farField");
    place.picture("landSprite", fmt::format("lvl/{}.png", field["icon"].toString()));
    place.text("nameLabel", field["name"].toString(), current ? rgb(0xff7a62) : rgb(0xffffff));
    place.text("starsLabel", fmt::format("{}/{}", campaign().stars(id), field["star"].toInt()));
    const int level = field["level"].toInt();
    // Fields further ahead are not marked as closed here, even if their level is too high. They
    // show their stars, and cover() puts clouds over them.
    const bool closed = current && player().level() < level;  // the next one, from that level on
    place.show("starsRow", !closed);
    place.show("levelLabel", closed);
    place.text("levelLabel", fmt::format("{}{}", level, tr("@GuildShopUnlock")));
    if (options_.badges) setBadge(place["plateNode"], campaign().hasWaitingChest(id));
    // A mere view stops here, without touches, guide names, markers or clouds.
    if (!options_.visit) return;

    onTap(node, [this, id] { options_.visit(id); });
    if (id == firstField) guide("putongfuben_btn_niujiacun1", node);
    if (id == firstField + 1) guide("bigmap_second_lvl", node);
    // The effects mark the field where the player can go on, but not the very first one.
    if (id == goesOnAt() && id != firstField) {
        node.make<Effect>("dangqianguankatexiao_bo").place({.from = Point{0.5f, 0.38f}, .z = -1});
        node.make<Effect>("dangqianguankatexiao_jiantou").place({.from = Point{0.5f, 0.94f}, .z = 2});
    }
    cover(field);
}

void WorldPicture::cover(const Value& field) {
    const int id = field["id"].toInt(), furthest = campaign().furthest().field;
    if (campaign().stars(id) > 0 || id < furthest) return;
    const Point at = placeOf(id) + Point{field["cloud_x"].toInt() * 1.f, field["cloud_y"].toInt() + aboveName};
    // Picks the effect for the clouds: nothing if the table names none, its own effect on a strong
    // device, and the simple one elsewhere.
    const auto told = [&](const char* column, const char* simple) {
        const std::string clouds = field[column].toString();
        return clouds.empty() || isStrongDevice() ? clouds : simple;
    };
    // Drifting clouds stay over the fields beyond the furthest one, while the furthest field
    // itself goes on to the parting below.
    if (const std::string clouds = told("cloud_live_anim", "yun1_piaodong"); id > furthest && !clouds.empty())
        make<Effect>(clouds).place({.at = at, .z = 3});
    const std::string seen = ownKey(fmt::format("big{}", id)), part = told("cloud_die_anim", "yun1_sankai");
    if (id > furthest || settings()[seen].toBool()) return;
    // Remembered under the player's own key before the effect starts, so that the clouds do not
    // part again on the next visit.
    settings().set(seen, true);
    if (!part.empty()) showEffect(*this, *this, part, {.at = at, .z = 3});
}
