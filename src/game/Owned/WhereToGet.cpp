/*
 * Shows how many fragments make a whole item and which stages yield them, with a button that leads
 * to each reached stage. The heading is filled at once, but the list waits for the state of the
 * world from the server, because the rows ask the campaign how far the player has come. Place
 * joins the table rows of a stage, its field and its world for both the rows and the jump.
 */
#include "game/Owned/WhereToGet.h"

#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Player/Campaign.h"
#include "net/requests/Campaign.h"
#include "ui/ItemIcon.h"

namespace {

struct Place {
    // The order of these members matters: they are initialized as declared, and field is looked up
    // through stage, then world through field.
    Value stage, field, world;

    explicit Place(int id)
        : stage(table("data_battle_battle").find(id)),
          field(table("data_field_field").find(stage["field"])),
          world(table("data_world_world").find(field["world"])) {}

    bool isReached() const {
        const Campaign::Place& furthest = campaign().furthest();
        // Both IDs must be within reach. If the furthest place is field 3 and stage 25, stage 26
        // in field 3 is not reached yet.
        return field["id"].toInt() <= furthest.field && stage["id"].toInt() <= furthest.stage;
    }
};

// Kinds without a case of their own are called equipment.
const char* nameOf(ITEM_TYPE kind) {
    switch (kind) {
        case ITEM_TYPE::xiake:
            return "@Hero";
        case ITEM_TYPE::chongwu:
            return "@pet";
        case ITEM_TYPE::cheats:
            return "@Cheats";
        case ITEM_TYPE::shizhuang:
            return "@shizhuang";
        default:
            return "@Equit";
    }
}

void bindStage(Ui& row, int id) {
    const Place place(id);
    row.text("worldLabel", place.world["name"].toString());
    row.text("fieldLabel", place.field["name"].toString());
    row.text("stageLabel", place.stage["name"].toString());
    row.text("goto_btn", tr(place.isReached() ? "@GoThere" : "@NotReachedYet"));
    row.enable("goto_btn", place.isReached());
}

// As high as the rows of all its stages, as far as there is room.
Size sizeFor(const Item& part) {
    // One stage gives 230 + 106 = 336 and four give 654, while five would need 760 and are cut to
    // 700. Without stages the height of one row is kept, which leaves room for the text of the
    // empty list.
    constexpr float around = 230, eachRow = 106, highest = 700;
    return {580, std::min(around + eachRow * float(std::max(part["output"].size(), std::size_t(1))), highest)};
}

void go(int id) {
    // The map screen is given the field as well as the stage, and only the stage is known here, so
    // the field is looked up.
    const Value field = Place(id).field["id"];
    navigator().setState(GAME_STATE::STATE_SUBMAP, Value::object({{"submapID", field}, {"battleId", id}}));
}

}  // namespace

WhereToGet::WhereToGet(Options options) : Popup({.layout = "campaign/where_to_get", .size = sizeFor(options.part)}) {
    const Item part = options.part;
    ui.icon("iconSprite", part);
    ui.text("nameLabel", part.name(), part.color());
    ui.text("descLabel", fmt::format("{}{}{}{}", tr("@Gether"), part.needed(), tr("@GetherPieceToCompound"),
                                     tr(nameOf(part.whole().kind))));
    // The part is captured by value because the reply arrives after the constructor and its local
    // variables are gone. The campaign has to be loaded before the list opens, or bindStage would
    // judge the stages by old progress.
    const auto show = [this, part](const Value& reply) {
        campaign().loadWorld(reply["1"].toInt(), reply);
        const auto stages = [part] {
            List<int> all;
            for (const Value& stage : part["output"]) all.push_back(stage.toInt());
            return all;
        };
        stages_.open(ui["listView"], {.rows = stages,
                                      .layout = "campaign/where_row",
                                      .bind = [](Ui& row, int stage) { bindStage(row, stage); },
                                      .touch = {{"goto_btn", [](int stage) { go(stage); }}},
                                      .empty = tr("@NoStageHasIt")});
    };
    fetch(*this, request::worldState, {}, show);
}
