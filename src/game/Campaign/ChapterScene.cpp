/*
 * Shows one chapter: its part of the map, its chests along a gauge of stars, and its unlocked
 * stages. What refresh() draws comes from the campaign model and the chapter's table row, not
 * directly from a reply, so it can run again after a fetch, a changed stage or a changed chest.
 * Taps on stages and chests first pass checkUpToDateOrRefetch(), which holds them back until the
 * chapter has been fetched once. A second flag keeps fetches from overlapping.
 */
#include "game/Campaign/ChapterScene.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "engine/AudioPlayer.h"
#include "game/Campaign/OpenedBanner.h"
#include "game/Campaign/StagePopup.h"
#include "game/Campaign/WorldMapView.h"
#include "game/Core/Navigator.h"
#include "game/LineUp/FormationPopup.h"
#include "game/Player/StarChestPopup.h"
#include "game/Story/StoryPopup.h"
#include "ui/Badges.h"
#include "ui/ItemIcon.h"
#include "ui/Stars.h"
#include "ui/Toast.h"

namespace {

using ListedStage = ChapterScene::ListedStage;

// Chests count from 1, as in the names box_1 to box_3 and the row's keys star1 to star3. The list
// of chest states counts from 0, hence the subtraction in refresh().
constexpr int chestCount = 3;

// The newest stage comes first.
List<ListedStage> unlockedStages(int chapterId) {
    List<ListedStage> stages;
    if (const CheckedPointer<const Campaign::ChapterProgress> chapter = campaign().chapter(chapterId))
        for (const auto& [id, stage] : chapter->stagesById)
            if (id <= campaign().furthestOpenStage().stageId) stages.push_back({id, stage});
    std::ranges::reverse(stages);
    return stages;
}

// A stage is new until it is won with at least one star, wherever it stands in the list. Both
// looks are written out, so filling the same row again after a win removes the mark.
void fillStageRow(Ui& ui, const ListedStage& listed) {
    const auto& [id, stage] = listed;
    const Json row = stageRow(id);
    const bool isNew = stage.bestStars == 0;
    ui.setPicture("headIcon", bossPictureName(row["icon"].toString(), row["type"].toInt()));
    ui.setText("nameLabel", row["name"].toString());
    ui.get<Stars>("stars").setCount(std::min(stage.bestStars, 3), row["star"].toInt());
    ui.setText("triesLabel", fmt::format("{}/{}", stage.remainingTriesToday, row["number"].toInt()));
    ui.get<Button>("okBtn").setPicture(isNew ? "button/lacquer" : "button/jade");
    ui.setVisible("newSprite", isNew);
    attractAttention(ui["okBtn"], isNew);
}

}  // namespace

ChapterScene::ChapterScene(const Options& options)
    : BaseScene({.contentLayout = "campaign/field", .bottomLayout = "", .showsStaminaInsteadOfMoney = true}),
      chapterId_(options.chapterId),
      chapterRow_(chapterRow(chapterId_)),
      isUpToDate_(options.isChapterUpToDate) {
    // The space above the list shows the chapter's part of the map.
    Node& view = ui["view"];
    auto& map = view.makeChild<WorldMapView>(
        WorldMapView::Options{.worldId = chapterRow_["world"].toInt(), .showsChestBadges = false});
    // Aims to put the chapter at 44% of the view's height without baring an edge of the map. With
    // a view of 400 and a map of 1000, minY is -600: a chapter at 500 gives -324, one at 100 would
    // give 76 and is held at 0. std::clamp requires minY <= 0, so the map must be at least as tall
    // as the view.
    const float minY = view.size().height - map.size().height;
    map.place(
        {.offset = Point{0, std::clamp(view.size().height * 0.44f - WorldMapView::positionOf(chapterId_).y, minY, 0.f)},
         .zOrder = -1});
    view.setClipsChildren(true);

    for (int chest = 1; chest <= chestCount; ++chest)
        onTap(fmt::format("box_{}", chest), [this, chest] { openChestPopup(chest); });
    onTap("zhenrongBtn", [this] { openOwnFormation(*this); });
    nameForGuide("submap_btn_zhenrong", "zhenrongBtn");
    nameForGuide("submap_back_btn", "backBtn");
    nameForGuide("submap_baoxiang_box", "box_1");

    const std::string scrollOffsetKey = fmt::format("submap_{}", chapterId_);
    // The newest stage is at the top, where an old scroll offset could hide it. The offset must be
    // erased before attachTo(), which receives the same key.
    if (campaign().takeNewStageId()) player().scrollOffsets().erase(scrollOffsetKey);
    stageList_.attachTo(
        ui["listView"],
        {.records = [this] { return unlockedStages(chapterId_); },
         .layout = "campaign/stage_row",
         .fillRow = fillStageRow,
         .onPartTap = {{"okBtn", [this](const ListedStage& stage) { playStoryThenOpenStage(stage.id); }}},
         .onRowTap = [this](const ListedStage& stage) { playStoryThenOpenStage(stage.id); },
         .lastVisitOffsetKey = scrollOffsetKey});
    refresh();
    if (!isUpToDate_) refetchChapter(true);
    // An id of 0 means that no stage was asked for. Unlike a tap, this opens the popup without the
    // story and without waiting for the fetch.
    if (options.stageIdToOpen && options.stageIdToOpen <= campaign().furthestOpenStage().stageId)
        openStagePopup(options.stageIdToOpen);
}

void ChapterScene::onEnterActiveScene() {
    const Json world = worldRow(chapterRow_["world"].toInt());
    audio().playMusic("sound/" + world["bgm"].toString());
    const int newChapterId = campaign().takeNewChapterId();
    if (newChapterId > 0) showOpenedBanner(*this, tr("@NewDungeonUnlock"), chapterRow(newChapterId)["name"].toString());
}

void ChapterScene::goBack() {
    navigator().goToScreen(ScreenId::CampaignScreen, Json::object({{"bigMapID", chapterRow_["world"]}}));
}

void ChapterScene::refresh() {
    const CheckedPointer<const Campaign::ChapterProgress> chapter = campaign().chapter(chapterId_);
    // Until the chapter is known, the layout stays as it is; the reply to the fetch calls this
    // method again.
    if (!chapter) return;
    int totalStars = 0;
    // The sum covers the locked stages too, so the gauge fills up only when the whole chapter is
    // won with full stars.
    for (const Json& stage : chapterRow_["arr_battle"]) totalStars += stageRow(stage.toInt())["star"].toInt();
    ui.setText("curStarLabel", std::to_string(chapter->earnedStars));
    ui.setText("allStarLabel", fmt::format("/{}", totalStars));
    ui.setShare("starGauge", float(chapter->earnedStars) / float(std::max(totalStars, 1)));

    const Node& gauge = ui["starGauge"];
    for (int chest = 1; chest <= chestCount; ++chest) {
        const std::string chestName = fmt::format("box_{}", chest);
        const int needed = chapterRow_[fmt::format("star{}", chest)].toInt();
        ui.setVisible(chestName, needed > 0);
        if (needed == 0 || chest > int(chapter->chests.size())) continue;
        const Campaign::Chest state = chapter->chests[std::size_t(chest) - 1];
        const char* pictureState = state == Campaign::Chest::Claimable ? "open"
                                   : state == Campaign::Chest::Claimed ? "end"
                                                                       : "close";
        ui.get<Button>(chestName).setPicture(fmt::format("submap_box_{}_{}.png?w=72&h=66", pictureState, chest));
        ui.setText(fmt::format("needed{}", chest), std::to_string(needed));
        // Places the chest on the gauge by its share of the stars. With the gauge at 100, a width
        // of 300 and 30 of 60 stars needed, x is 250. The limit of 1 keeps a chest from standing
        // past the end.
        ui[chestName].setX(gauge.unrotatedBoundsInParent().x +
                           gauge.size().width * std::min(1.f, float(needed) / float(std::max(totalStars, 1))));
        attractAttention(ui[chestName], state == Campaign::Chest::Claimable);
    }
    // Sets the badge only where there is no count yet, so that a higher count is not lowered to 1.
    if (campaign().hasClaimableChest(chapterId_) && !player().badgeCount(Badge::CampaignChests))
        player().setBadgeCount(Badge::CampaignChests, 1);

    stageList_.refresh();
    if (stageList_.rowCount() > 0)
        if (Ui* newest = stageList_.visibleRowUi(0))
            nameForGuide("putongfuben_btn_niujiacunliebiao1", (*newest)["okBtn"]);
}

void ChapterScene::refetchChapter(bool isBackground) {
    // Sets the flag and reads its old value in one step; a call during a running fetch is dropped.
    // Both handlers must clear the flag, or no later fetch could start.
    if (std::exchange(isLoading_, true)) return;
    Request chapterRequest = campaign().chapterRequest(chapterId_);
    chapterRequest.handlers.isBackground = isBackground;
    chapterRequest.handlers.then = [this](const Json&) {
        isUpToDate_ = true;
        isLoading_ = false;
        refresh();
        if (stagePopup_) stagePopup_->refresh();
    };
    chapterRequest.handlers.onFailure = [this](const RequestError&) { isLoading_ = false; };
    sendAll(*this, {std::move(chapterRequest)});
}

// On false the tap is lost, not postponed: the player has to tap again once the data is there.
// After the first successful fetch this stays true, even while a later one is running.
bool ChapterScene::checkUpToDateOrRefetch() {
    if (isUpToDate_) return true;
    showToast(tr("@DataInRequest"));
    refetchChapter(false);
    return false;
}

void ChapterScene::playStoryThenOpenStage(int stageId) {
    if (checkUpToDateOrRefetch()) playStageStoryOnce(*this, stageId, [this, stageId] { openStagePopup(stageId); });
}

void ChapterScene::openStagePopup(int stageId) {
    stagePopup_ = findOrOpen<StagePopup>({.stageId = stageId, .onStageChanged = [this] {
                                              refresh();
                                              // The cooldown of sweeps and the free space in the bags may have changed.
                                              refetchChapter(true);
                                          }});
}

void ChapterScene::openChestPopup(int chestNumber) {
    if (checkUpToDateOrRefetch())
        findOrOpen<StarChestPopup>(
            {.chapterId = chapterId_, .chestNumber = chestNumber, .onChestChanged = [this] { refresh(); }});
}
