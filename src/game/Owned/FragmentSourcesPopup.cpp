/*
 * Shows which stages yield a fragment and lets the player go there. The popup shows the fragment's
 * name and description at once, but attaches its list of stages only when the reply with the world
 * state has arrived. Each row then looks up its stage in the tables and compares it with the
 * campaign's progress to decide whether its button works.
 */
#include "game/Owned/FragmentSourcesPopup.h"

#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Player/Campaign.h"
#include "net/requests/Campaign.h"
#include "ui/ItemIcon.h"

namespace {

struct StageLocation {
    // Members are initialised in this order, and each lookup needs the one before: the stage names
    // its chapter, the chapter its world.
    Json stage, chapter, world;

    explicit StageLocation(int stageId)
        : stage(table("data_battle_battle").find(stageId)),
          chapter(table("data_field_field").find(stage["field"])),
          world(table("data_world_world").find(chapter["world"])) {}

    bool isReached() const {
        const Campaign::StagePath& furthest = campaign().furthestOpenStage();
        return chapter["id"].toInt() <= furthest.chapterId && stage["id"].toInt() <= furthest.stageId;
    }
};

const char* kindNameKey(ItemKind kind) {
    switch (kind) {
        case ItemKind::Hero:
            return "@Hero";
        case ItemKind::Pet:
            return "@pet";
        case ItemKind::Manual:
            return "@Cheats";
        case ItemKind::Costume:
            return "@shizhuang";
        default:
            return "@Equit";
    }
}

void fillStageRow(Ui& row, int stageId) {
    const StageLocation location(stageId);
    row.setText("worldLabel", location.world["name"].toString());
    row.setText("fieldLabel", location.chapter["name"].toString());
    row.setText("stageLabel", location.stage["name"].toString());
    row.setText("goto_btn", tr(location.isReached() ? "@GoThere" : "@NotReachedYet"));
    row.setEnabled("goto_btn", location.isReached());
}

// Works from the fragment alone, because the panel size is needed before any list exists. One
// stage gives 230 + 106 = 336, four give 654, and five would give 760 and are cut to 700. Without
// stages, one row's height is kept for the empty text.
Size sizeFor(const BagItem& fragment) {
    constexpr float otherHeight = 230, rowHeight = 106, maxHeight = 700;
    return {580, std::min(otherHeight + rowHeight * float(std::max(fragment["output"].listSize(), std::size_t(1))),
                          maxHeight)};
}

void openStage(int stageId) {
    const Json chapterId = StageLocation(stageId).chapter["id"];
    navigator().openNewScreen(ScreenId::ChapterScreen, Json::object({{"submapID", chapterId}, {"battleId", stageId}}));
}

}  // namespace

FragmentSourcesPopup::FragmentSourcesPopup(const BagItem& fragment)
    : Popup({.layout = "campaign/where_to_get", .panelSize = sizeFor(fragment)}) {
    ui.setIcon("iconSprite", fragment);
    ui.setText("nameLabel", fragment.name(), fragment.color());
    ui.setText("descLabel", fmt::format("{}{}{}{}", tr("@Gether"), fragment.fragmentsPerAssembly(),
                                        tr("@GetherPieceToCompound"), tr(kindNameKey(fragment.assembledItem().kind))));
    // Copies the fragment, since the constructor's reference may be gone when the reply comes. The
    // world is loaded first because the rows ask the campaign how far the player is.
    const auto loadStages = [this, fragment](const Json& reply) {
        campaign().loadWorld(reply["1"].toInt(), reply);
        const auto stageIds = [fragment] {
            List<int> ids;
            for (const Json& stageId : fragment["output"]) ids.push_back(stageId.toInt());
            return ids;
        };
        stageList_.attachTo(ui["listView"], {.records = stageIds,
                                             .layout = "campaign/where_row",
                                             .fillRow = [](Ui& row, int stageId) { fillStageRow(row, stageId); },
                                             .onPartTap = {{"goto_btn", [](int stageId) { openStage(stageId); }}},
                                             .emptyText = tr("@NoStageHasIt")});
    };
    fetchUntilSuccessful(*this, request::worldState, {}, loadStages);
}
