/*
 * Keeps a local copy of the campaign's progress, which replies fill and wins advance without
 * waiting for the server. `loadWorld` sets the furthest open stage and the chest marks, and
 * `loadChapter` sets the stages and chests of one chapter. `recordWin` then updates tries, stars,
 * chests and the furthest stage in that copy, but does nothing for a chapter that is not loaded.
 * Scenes therefore first send what the `requestsForMissing...` methods return. The sets of
 * claimable chests are derived from the chests and have to be updated whenever those change.
 */
#include "game/Player/Campaign.h"

#include <algorithm>

#include "data/Freshness.h"
#include "data/OptionalColumnsRegistrar.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Platform.h"
#include "net/requests/Campaign.h"

namespace {

const OptionalColumnsRegistrar someWorlds{"data_world_world", {"preworld"}};

// Returns 0 after the last entry.
int nextAfter(const Json& list, int id) {
    // In the list 11, 12, 13, the id 12 gives 13. An id that is not in the list gives 0 too.
    for (int i = 0; i + 1 < int(list.listSize()); ++i)
        if (list[i].toInt() == id) return list[i + 1].toInt();
    return 0;
}

// Stores the current id in any case, but returns it only if it has grown. With 3 announced and 5
// current, the first call returns 5 and the next one 0, so an opening is reported once and skipped
// ids are not reported.
int takeIncrease(int& announced, int current) {
    return std::exchange(announced, current) < current ? current : 0;
}

}  // namespace

Json stageRow(int stageId) {
    return table("data_battle_battle").find(stageId);
}

Json chapterRow(int chapterId) {
    return table("data_field_field").find(chapterId);
}

Json worldRow(int worldId) {
    return table("data_world_world").find(worldId);
}

void Campaign::loadWorld(int worldId, const Json& reply) {
    furthestOpenStage_ = {reply["1"].toInt(), reply["2"].toInt(), reply["3"].toInt()};
    // On the first load, what is already open counts as announced. Otherwise the `takeNew...`
    // methods would report old progress as new.
    if (announcedWorldId_ == 0)
        std::tie(announcedWorldId_, announcedChapterId_, announcedStageId_) =
            std::tie(furthestOpenStage_.worldId, furthestOpenStage_.chapterId, furthestOpenStage_.stageId);
    loadedWorlds_.insert(worldId);
    for (const auto& [chapter, stars] : reply["4"].entries()) starsByChapter_[chapter.toInt()] = stars.toInt();
    // Only the marks of this world's chapters are dropped before the reply sets them again, so the
    // marks of other worlds survive. The set of worlds below is replaced as a whole.
    for (const Json& chapter : worldRow(worldId)["arr_field"]) chaptersWithClaimableChest_.erase(chapter.toInt());
    for (const auto& [chapter, isClaimable] : reply["7"].entries())
        if (isClaimable.toInt() == 1) chaptersWithClaimableChest_.insert(chapter.toInt());
    worldsWithClaimableChest_.clear();
    for (const auto& [markedWorldId, isClaimable] : reply["6"].entries())
        if (isClaimable.toInt() == 1) worldsWithClaimableChest_.insert(markedWorldId.toInt());
}

void Campaign::loadChapter(int chapterId, const Json& reply) {
    // The next line resets the chapter, so the old chests are copied first. They replace
    // unreadable states further down.
    const List<Chest> chestsBefore = loadedChapters_[chapterId].chests;
    ChapterProgress& chapter = loadedChapters_[chapterId] = {};
    for (const auto& [stage, state] : reply["1"].entries()) {
        const int maxTries = stageRow(stage.toInt())["number"].toInt();
        // The tables do not have this stage.
        if (maxTries == 0) continue;
        const int tries = state["cnt"].toInt();
        if (tries > maxTries) logDataError(fmt::format("{}{}/{}", tr("@ServerLeftTimeError"), tries, maxTries));
        if (tries < 0) logDataError(fmt::format("{}{}", tr("@ServerLeftTimeErrorDesc2"), tries));
        // Tries outside the range are logged above and then limited: with a maximum of 5, 7
        // becomes 5 and -1 becomes 0.
        chapter.stagesById[stage.toInt()] = {std::clamp(tries, 0, maxTries), state["star"].toInt()};
    }
    chapter.earnedStars = reply["2"]["stars"].toInt();
    for (const Json& record : reply["2"]["box"]) {
        const std::size_t chestIndex = chapter.chests.size();
        Chest chest = Chest(record.toInt());
        // An unknown state falls back to what this chest was before the reply, or to closed. A
        // chest is added for it nevertheless, because the position in the list is the chest's
        // number.
        if (chest < Chest::Closed || chest > Chest::Claimed) {
            logDataError(tr("@ServerStageStatusError") + record.toString());
            chest = chestIndex < chestsBefore.size() ? chestsBefore[chestIndex] : Chest::Closed;
        }
        chapter.chests.push_back(chest);
    }
    chapter.sweepCooldownEndsAt = TimePoint::in(reply["2"]["secWait"]);
    chapter.skipCooldownGold = reply["2"]["cdClrCnt"].toInt();
    fullBags.load(reply["3"]);
    // This reads the chests from `loadedChapters_`, so it has to follow the loop that fills them.
    updateClaimableChestSets(chapterId);
}

// A world is in its set as long as any of its chapters has a claimable chest.
void Campaign::updateClaimableChestSets(int chapterId) {
    const List<Chest>& chests = loadedChapters_[chapterId].chests;
    const Json world = chapterRow(chapterId)["world"], chapterIds = worldRow(world.toInt())["arr_field"];
    if (std::ranges::count(chests, Chest::Claimable) > 0) {
        chaptersWithClaimableChest_.insert(chapterId);
        worldsWithClaimableChest_.insert(world.toInt());
        return;
    }
    // The chapter has to leave its set before the test below, or it would count itself and keep
    // its world marked.
    chaptersWithClaimableChest_.erase(chapterId);
    if (std::none_of(chapterIds.begin(), chapterIds.end(),
                     [&](const Json& chapter) { return chaptersWithClaimableChest_.contains(chapter.toInt()); }))
        worldsWithClaimableChest_.erase(world.toInt());
}

void Campaign::markChestClaimed(int chestChapterId, int chestNumber) {
    const auto chapter = loadedChapters_.find(chestChapterId);
    if (chapter == loadedChapters_.end() || chestNumber > int(chapter->second.chests.size())) return;
    // Chests are numbered from 1, so chest 1 is at index 0.
    chapter->second.chests[std::size_t(chestNumber) - 1] = Chest::Claimed;
    updateClaimableChestSets(chestChapterId);
}

void Campaign::endSweepCooldown(int chapterId) {
    const auto chapter = loadedChapters_.find(chapterId);
    if (chapter == loadedChapters_.end()) return;
    chapter->second.sweepCooldownEndsAt = TimePoint::in(0);
    // The cooldown is over, so its length is known again after `recordSweep` had marked it as
    // unknown.
    chapter->second.isCooldownKnown = true;
}

CheckedPointer<const Campaign::ChapterProgress> Campaign::chapter(int chapterId) const {
    const auto chapter = loadedChapters_.find(chapterId);
    return chapter == loadedChapters_.end() ? nullptr : &chapter->second;
}

int Campaign::chapterStars(int chapterId) const {
    const auto stars = starsByChapter_.find(chapterId);
    return stars == starsByChapter_.end() ? 0 : stars->second;
}

void Campaign::recordWin(int wonStageId, int difficultyNumber, int winCount) {
    const int chapterId = stageRow(wonStageId)["field"].toInt();
    const auto chapter = loadedChapters_.find(chapterId);
    if (chapter == loadedChapters_.end()) return;
    ChapterProgress& chapterState = chapter->second;
    const auto wonStage = chapterState.stagesById.find(wonStageId),
               nextStage = chapterState.stagesById.find(wonStageId + 1);
    // A following stage without tries and stars counts as not yet opened, so the win gives it the
    // daily tries from the table.
    if (nextStage != chapterState.stagesById.end() && nextStage->second.remainingTriesToday == 0 &&
        nextStage->second.bestStars == 0)
        nextStage->second.remainingTriesToday = stageRow(wonStageId + 1)["number"].toInt();
    if (wonStage == chapterState.stagesById.end()) return;

    // The difficulty number doubles as the number of stars. With 1 star so far, a win at
    // difficulty 2 earns another one and may open a chest or a stage, while a further win at
    // difficulty 1 merely uses up a try.
    if (difficultyNumber > wonStage->second.bestStars) {
        wonStage->second.bestStars = difficultyNumber;
        starsByChapter_[chapterId] = ++chapterState.earnedStars;
        makeEarnedChestClaimable(chapterId, chapterState);
        advanceProgress(wonStageId);
    }
    wonStage->second.remainingTriesToday = std::max(0, wonStage->second.remainingTriesToday - winCount);
}

void Campaign::recordSweep(int sweptStageId, int difficultyNumber, int winCount) {
    recordWin(sweptStageId, difficultyNumber, winCount);
    const auto chapter = loadedChapters_.find(stageRow(sweptStageId)["field"].toInt());
    // The flag stays false until `loadChapter` or `endSweepCooldown` sets the cooldown anew.
    if (chapter != loadedChapters_.end()) chapter->second.isCooldownKnown = false;
}

// Chests become claimable one at a time, in their order.
void Campaign::makeEarnedChestClaimable(int chapterId, ChapterProgress& chapter) {
    const auto closedChest = std::ranges::find(chapter.chests, Chest::Closed);
    if (closedChest == chapter.chests.end()) return;
    // The columns count from 1: the chest at index 1 needs the stars in `star2`. If that is 20, it
    // stays closed at 19 stars. A chest without a column stays closed too.
    const Json neededStars = chapterRow(chapterId)[fmt::format("star{}", closedChest - chapter.chests.begin() + 1)];
    if (neededStars.isNull() || chapter.earnedStars < neededStars.toInt()) return;
    *closedChest = Chest::Claimable;
    updateClaimableChestSets(chapterId);
}

void Campaign::advanceProgress(int wonStageId) {
    // Nothing moves before a world has been loaded, or when the won stage lies before the furthest
    // one. The comparison relies on stage ids that grow along the campaign.
    if (furthestOpenStage_.stageId == 0 || furthestOpenStage_.stageId > wonStageId) return;
    const auto startChapter = [this](int world, int chapter) {
        furthestOpenStage_ = {world, chapter, chapterRow(chapter)["arr_battle"][0].toInt()};
    };
    // Tries the next stage of the chapter, then the first stage of the next chapter, then that of
    // the next world. After the last world the furthest stage stays where it is.
    if (const int nextStage = nextAfter(chapterRow(stageRow(wonStageId)["field"].toInt())["arr_battle"], wonStageId))
        furthestOpenStage_.stageId = nextStage;
    else if (const int nextChapter =
                 nextAfter(worldRow(furthestOpenStage_.worldId)["arr_field"], furthestOpenStage_.chapterId))
        startChapter(furthestOpenStage_.worldId, nextChapter);
    else if (const Json world = worldRow(furthestOpenStage_.worldId + 1); !world.isNull()) {
        startChapter(furthestOpenStage_.worldId + 1, world["arr_field"][0].toInt());
        // 0 stands for the furthest world, which is now the one that has just opened.
        lastShownWorldId = 0;
    }
}

int Campaign::takeNewWorldId() {
    return takeIncrease(announcedWorldId_, furthestOpenStage_.worldId);
}

int Campaign::takeNewChapterId() {
    return takeIncrease(announcedChapterId_, furthestOpenStage_.chapterId);
}

int Campaign::takeNewStageId() {
    return takeIncrease(announcedStageId_, furthestOpenStage_.stageId);
}

Request Campaign::chapterRequest(int chapterId) const {
    // This method is const, so the reply goes through `campaign()` to reach the model that it
    // changes.
    const auto updateModels = [chapterId](const Json& reply) { campaign().loadChapter(chapterId, reply); };
    return {request::chapterState, {{"id", chapterId}}, {.updateModels = updateModels}};
}

void Campaign::forgetOutdatedData() {
    const long outdatedSince = ::requestCounter().allDataOutdatedSinceRequestNumber();
    // The exchange has to stay on the left of `||`, or an unknown battle result would skip storing
    // the new number. The flag is reset in the next statement because it is still needed here.
    if (std::exchange(chaptersOutdatedSinceRequestNumber_, outdatedSince) != outdatedSince || isBattleResultUnknown)
        loadedChapters_.clear();
    if (std::exchange(isBattleResultUnknown, false)) loadedWorlds_.clear();
}

List<Request> Campaign::requestsForMissingChapter(int chapterId) const {
    const int world = chapterRow(chapterId)["world"].toInt();
    // The tables do not know this chapter, so there is nothing to request.
    if (world == 0) return {};
    List<Request> requests = requestsForMissingWorld(world);
    // When the world has to be fetched, the chapter is requested along with it, even if it is
    // loaded.
    if (!requests.empty() || !loadedChapters_.contains(chapterId)) requests.push_back(chapterRequest(chapterId));
    return requests;
}

List<Request> Campaign::requestsForMissingWorld(int worldIdOrZeroForFurthest) const {
    if (worldIdOrZeroForFurthest ? loadedWorlds_.contains(worldIdOrZeroForFurthest) : furthestOpenStage_.worldId > 0)
        return {};
    const auto updateModels = [worldIdOrZeroForFurthest](const Json& reply) {
        // A request for world 0 learns from the reply which world it got. If `1` holds 4, the
        // reply is loaded as world 4.
        campaign().loadWorld(worldIdOrZeroForFurthest ? worldIdOrZeroForFurthest : reply["1"].toInt(), reply);
    };
    return {{request::worldState,
             {{"id", worldIdOrZeroForFurthest ? Json(worldIdOrZeroForFurthest) : Json()}},
             {.updateModels = updateModels}}};
}
