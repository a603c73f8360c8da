/*
 * Shows one world's map at a time, with a list of world tiles to switch between them, and
 * registers the campaign screens with the navigator. shownWorldId_ ties the parts together: the
 * tiles, the music, the weather and the key of the saved scroll offset depend on it. A tap passes
 * the checks for progress or level first, then missing data is fetched, and then showWorld()
 * rebuilds the map. Entering the scene starts the music and draws attention to a new world, or to
 * the one where a player of too low a level can continue.
 */
#include "game/Campaign/WorldScene.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/AudioPlayer.h"
#include "engine/Effect.h"
#include "engine/ScrollView.h"
#include "game/Campaign/ChapterScene.h"
#include "game/Campaign/OpenedBanner.h"
#include "game/Campaign/WorldMapView.h"
#include "game/Core/Navigator.h"
#include "game/Player/Campaign.h"
#include "game/Story/StoryPopup.h"
#include "ui/Badges.h"
#include "ui/Toast.h"

namespace {

// When the map opens, this much of it is visible below the newest chapter.
constexpr float visibleBelowChapter = 182;
constexpr Color inactiveTint = {120, 120, 120, 255};

// The animated weather of a world.
struct Weather {
    int worldId;
    const char* effect;
};
// Worlds that are not listed here have no weather.
constexpr Weather weathers[] = {{11, "home_day"}, {12, "maple_fall"}, {15, "home_night"}, {16, "snow"}};

List<int> allWorlds() {
    List<int> ids;
    for (const Json& row : table("data_world_world").rows()) ids.push_back(row["id"].toInt());
    // The order of the tiles follows the ids, whatever the order of the table is.
    std::ranges::sort(ids);
    return ids;
}

// The scroll offset of a map is kept under this key. The key of the newest world changes with each new chapter, so that
// the map then shows that chapter.
std::string scrollOffsetKey(int worldId) {
    // If the player stands at chapter 1203 of world 12, the key of world 12 ends in 1203 and those
    // of the other worlds end in 0. Once 1204 opens, the offset saved under 1203 is no longer
    // found, and restoreScrollPosition() goes to the chapter instead.
    const Campaign::StagePath& furthest = campaign().furthestOpenStage();
    return worldRow(worldId)["background"].toString() +
           std::to_string(furthest.worldId == worldId ? furthest.chapterId : 0);
}

}  // namespace

WorldScene::WorldScene(int worldIdOrZeroForLast, bool showsBadgesAndArrow)
    : BaseScene({.secondBarLayout = "campaign/worlds", .contentLayout = "campaign/world", .backgroundPicture = ""}),
      showsBadgesAndArrow_(showsBadgesAndArrow) {
    // A requested world comes first, then the one shown last, and finally the world of the
    // furthest stage. This must be settled before the list is attached, because its rows compare
    // their id with shownWorldId_.
    shownWorldId_ = worldIdOrZeroForLast ? worldIdOrZeroForLast : campaign().lastShownWorldId;
    if (shownWorldId_ == 0) shownWorldId_ = campaign().furthestOpenStage().worldId;
    worldList_.attachTo(ui["worlds"], {.records = allWorlds,
                                       .layout = "campaign/world_tile",
                                       .fillRow =
                                           [this](Ui& tile, int id) {
                                               const bool isOpen = id <= campaign().furthestOpenStage().worldId,
                                                          isShown = id == shownWorldId_;
                                               tile.setPicture("landSprite", worldRow(id)["icon"].toString() + ".png");
                                               tile.setText("nameLabel", worldRow(id)["name"].toString());
                                               tile.setVisible("lockSprite", !isOpen);
                                               tile.setVisible("chosenSprite", isShown);
                                               tile["landSprite"].setTint(isShown ? Color() : inactiveTint);
                                               setBadge(tile["markNode"],
                                                        showsBadgesAndArrow_ && campaign().worldHasClaimableChest(id));
                                           },
                                       .onRowTap = [this](int id) { checkThenSwitchToWorld(id); },
                                       .onScrolled = [this] { hideArrow(); },
                                       .lastVisitOffsetKey = "big_map_up_icon",
                                       .gap = 6});
    showWorld(shownWorldId_);
}

void WorldScene::onEnterActiveScene() {
    audio().playMusic("sound/" + worldRow(shownWorldId_)["bgm"].toString());
    // This needs the tiles in place, since both the arrow and the effect are positioned by them.
    // The constructor has already filled the list and scrolled it to the shown world.
    announceNewWorldOrPointBack();
}

void WorldScene::saveScrollPosition() {
    auto& map = ui.get<ScrollView>("map");
    // Stores the distance to the maximum: an offset of 600 out of 900 is kept as 300. If the
    // maximum is 800 on the next visit, the map opens at 500. The key depends on shownWorldId_, so
    // this has to run before another world is shown.
    player().scrollOffsets()[scrollOffsetKey(shownWorldId_)] = map.maxOffset() - map.offset();
}

void WorldScene::showWorld(int worldId) {
    shownWorldId_ = worldId;
    campaign().lastShownWorldId = worldId;
    auto& map = ui.get<ScrollView>("map");
    map.content().destroyChildren();
    auto& mapView = map.content().makeChild<WorldMapView>(
        WorldMapView::Options{.worldId = worldId,
                              .onChapterTap = [this](int chapterId) { checkThenOpenChapter(chapterId); },
                              .showsChestBadges = showsBadgesAndArrow_});
    // The content size has to be set before the scroll position is restored, because the restored
    // offset is computed from maxOffset().
    map.setContentSize(mapView.size());
    restoreScrollPosition();
    if (weatherEffect_) weatherEffect_->destroy();
    if (const auto* weather = std::ranges::find(weathers, worldId, &Weather::worldId); weather != std::end(weathers)) {
        weatherEffect_ = ui["sky"].makeChild<Effect>(weather->effect);
        weatherEffect_->place({.parentAnchor = Point{0.5f, 0.5f}});
    }
    // The tiles are filled again so that the highlight moves to the new world. After that, the
    // list jumps to its tile.
    worldList_.refresh();
    worldList_.scrollToRow(worldListIndexOf(worldId), ScrollMotion::Instant);
}

// The saved offset is measured from the bottom, because the height of the view can change. Without one, the newest
// world shows the newest chapter, and other worlds show their end.
void WorldScene::restoreScrollPosition() {
    auto& map = ui.get<ScrollView>("map");
    const Campaign::StagePath& furthest = campaign().furthestOpenStage();
    const auto savedOffset = player().scrollOffsets().find(scrollOffsetKey(shownWorldId_));
    if (savedOffset != player().scrollOffsets().end()) return map.setOffset(map.maxOffset() - savedOffset->second);
    // Heights on the map count from its bottom, but an offset of 0 shows its top. With a chapter
    // at 700 and a maximum of 1000, the lower edge of the view should be at 700 - 182 = 518, so
    // the offset is 1000 - 518 = 482.
    const float bottom = WorldMapView::positionOf(furthest.chapterId).y - visibleBelowChapter;
    map.setOffset({0, furthest.worldId == shownWorldId_ ? map.maxOffset().y - bottom : 0});
}

void WorldScene::hideArrow() {
    if (worldListArrow_) worldListArrow_->destroy();
}

void WorldScene::checkThenSwitchToWorld(int worldId) {
    if (worldId == shownWorldId_) return;
    // The message names the world with the preceding id as the one to finish first, so the ids of
    // neighbouring worlds have to be consecutive.
    if (worldId > campaign().furthestOpenStage().worldId)
        return showToast(tr("@WorldAhead", worldRow(worldId - 1)["name"].toString()));
    sendAll(*this, campaign().requestsForMissingWorld(worldId), [this, worldId](const List<Json>&) {
        // A failed request has already shown its error.
        if (!campaign().requestsForMissingWorld(worldId).empty()) return;
        // The position must be saved while shownWorldId_ still names the old world, as showWorld()
        // replaces both the id and the map.
        saveScrollPosition();
        hideArrow();
        showWorld(worldId);
        // showWorld() does not touch the music, because onEnterActiveScene() starts it for the
        // first world. A switch has to do it here.
        audio().playMusic("sound/" + worldRow(worldId)["bgm"].toString());
        pointBackFromLockedWorld();
    });
}

void WorldScene::checkThenOpenChapter(int chapterId) {
    const Json row = chapterRow(chapterId);
    const std::string name = row["name"].toString();
    // The level is checked before the progress, so a chapter that fails both checks reports the
    // missing level.
    if (player().level() < row["level"].toInt())
        return showToast(fmt::format("[{}] {}{}", name, row["level"].toInt(), tr("@GuildShopUnlock")));
    if (chapterId > campaign().furthestOpenStage().chapterId) {
        const Json nextChapter = chapterRow(campaign().furthestOpenStage().chapterId);
        return showToast(tr("@FieldAhead", nextChapter["name"].toString()));
    }
    // The screen changes in the callback, after the story. The callback captures only the id, so
    // it does not depend on this scene.
    playChapterStoryOnce(*this, chapterId, [chapterId] {
        navigator().goToScreen(ScreenId::ChapterScreen, Json::object({{"submapID", chapterId}}));
    });
}

void WorldScene::announceNewWorldOrPointBack() {
    const int newWorldId = campaign().takeNewWorldId();
    if (newWorldId == 0) return pointBackFromLockedWorld();
    showOpenedBanner(*this, tr("@NewWorldMapUnlock"), worldRow(newWorldId)["name"].toString());
    // The arrow comes first because pointArrowAtTile() scrolls the list to the new tile. The
    // effect below needs that tile to be visible and is left out if it is not.
    if (showsBadgesAndArrow_) pointArrowAtTile(newWorldId);
    if (const auto center = worldListTileCenter(newWorldId))
        playEffectOnce(*this, *this, "kaiqidaguankadonghua", {.position = *center, .zOrder = 4, .scale = 0.6f});
}

// If the player's level is too low for the newest world, the arrow points to the world before it.
void WorldScene::pointBackFromLockedWorld() {
    // If the level suffices, this chapter belongs to the newest world. That world is then the
    // shown one, and pointArrowAtTile() returns without an arrow. If the newest world starts with
    // a chapter above the player's level, the chapter found lies in the world before, and the
    // arrow points there.
    const Json chapter = chapterRow(WorldMapView::furthestPlayableChapterId());
    if (showsBadgesAndArrow_ && shownWorldId_ == campaign().furthestOpenStage().worldId)
        pointArrowAtTile(chapter["world"].toInt(shownWorldId_));
}

void WorldScene::pointArrowAtTile(int worldId) {
    if (worldId == shownWorldId_) return;
    // Scrolling comes before the arrow is created for two reasons: the tile has a center only
    // while it is visible, and a scroll of the list removes the arrow through onScrolled.
    worldList_.scrollToRow(worldListIndexOf(worldId), ScrollMotion::Instant);
    hideArrow();
    const auto center = worldListTileCenter(worldId);
    if (!center) return;
    // The effect is placed 90 below the center of the tile and turned by half a circle.
    worldListArrow_ = loopEffect(*this, *this, "guide_arrow", {.position = *center - Point{0, 90}, .zOrder = 4});
    worldListArrow_->setRotation(180);
}

// Returns the position of the world among the rows of the list, or -1 if the list does not contain
// it.
int WorldScene::worldListIndexOf(int worldId) const {
    const auto& worldIds = worldList_.records();
    const auto found = std::ranges::find(worldIds, worldId);
    return found == worldIds.end() ? -1 : int(found - worldIds.begin());
}

// The result is empty if the tile of the world is not visible.
std::optional<Point> WorldScene::worldListTileCenter(int worldId) {
    Ui* tile = worldList_.visibleRowUi(worldListIndexOf(worldId));
    // The center is converted from scene coordinates to those of this scene node, in which the
    // arrow and the effects are placed.
    return tile ? std::optional(toLocal((*tile)["landSprite"].sceneCenter())) : std::nullopt;
}

void registerCampaignScreens(Navigator& navigator) {
    // Without a world in the argument, the last shown one is used. If that is 0, the constructor
    // of WorldScene falls back to the world of the furthest stage.
    const auto worldOf = [](const Json& arg) { return arg["bigMapID"].toInt(campaign().lastShownWorldId); };
    const auto buildMap = [worldOf](const Json& arg, const List<Json>&) {
        return std::make_unique<WorldScene>(worldOf(arg));
    };
    navigator.add(ScreenId::CampaignScreen,
                  {.requests = [worldOf](const Json& arg) { return campaign().requestsForMissingWorld(worldOf(arg)); },
                   .build = buildMap});

    // The argument is {submapID, battleId}: a chapter and, optionally, the stage that opens with it.
    const auto buildChapter = [](const Json& arg, const List<Json>& replies) {
        // Replies exist only if something had to be requested, so a chapter without them was taken
        // from stored data and is not marked as up to date.
        return std::make_unique<ChapterScene>(ChapterScene::Options{.chapterId = arg["submapID"].toInt(),
                                                                    .stageIdToOpen = arg["battleId"].toInt(),
                                                                    .isChapterUpToDate = !replies.empty()});
    };
    const auto fetchChapter = [](const Json& arg) {
        // Outdated data has to be dropped first, so that the next line counts it as missing and
        // requests it again.
        campaign().forgetOutdatedData();
        return campaign().requestsForMissingChapter(arg["submapID"].toInt());
    };
    navigator.add(ScreenId::ChapterScreen, {.requests = fetchChapter, .build = buildChapter});
}
