#include "game/Player/Campaign.h"

#include <algorithm>

#include "data/Freshness.h"
#include "data/OptionalColumns.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Platform.h"
#include "net/requests/Campaign.h"

namespace {

const OptionalColumns someWorlds{"data_world_world", {"preworld"}};

constexpr int maxSweeps = 10;

Json stageRow(int id) {
    return table("data_battle_battle").find(id);
}
Json chapterRow(int id) {
    return table("data_field_field").find(id);
}
Json worldRow(int id) {
    return table("data_world_world").find(id);
}

// Returns 0 after the last entry.
int nextAfter(const Json& list, int id) {
    for (int i = 0; i + 1 < int(list.size()); ++i)
        if (list[i].toInt() == id) return list[i + 1].toInt();
    return 0;
}

int takeIncrease(int& announced, int current) {
    return std::exchange(announced, current) < current ? current : 0;
}

}  // namespace

void Campaign::loadWorld(int world, const Json& reply) {
    furthestProgress_ = {reply["1"].toInt(), reply["2"].toInt(), reply["3"].toInt()};
    if (announcedWorld_ == 0)
        std::tie(announcedWorld_, announcedChapter_, announcedStage_) =
            std::tie(furthestProgress_.world, furthestProgress_.chapter, furthestProgress_.stage);
    loadedWorlds_.insert(world);
    for (const auto& [chapter, stars] : reply["4"].entries()) starsByChapter_[chapter.toInt()] = stars.toInt();
    for (const Json& chapter : worldRow(world)["arr_field"]) chaptersWithClaimableChest_.erase(chapter.toInt());
    for (const auto& [chapter, isClaimable] : reply["7"].entries())
        if (isClaimable.toInt() == 1) chaptersWithClaimableChest_.insert(chapter.toInt());
    worldsWithClaimableChest_.clear();
    for (const auto& [worldId, isClaimable] : reply["6"].entries())
        if (isClaimable.toInt() == 1) worldsWithClaimableChest_.insert(worldId.toInt());
}

void Campaign::loadChapter(int id, const Json& reply) {
    const List<Chest> chestsBefore = chapters_[id].chests;
    Chapter& chapter = chapters_[id] = {};
    for (const auto& [stage, state] : reply["1"].entries()) {
        const int maxTries = stageRow(stage.toInt())["number"].toInt();
        // The tables do not have this stage.
        if (maxTries == 0) continue;
        const int tries = state["cnt"].toInt();
        if (tries > maxTries) reportToTesters(fmt::format("{}{}/{}", tr("@ServerLeftTimeError"), tries, maxTries));
        if (tries < 0) reportToTesters(fmt::format("{}{}", tr("@ServerLeftTimeErrorDesc2"), tries));
        chapter.stages[stage.toInt()] = {std::clamp(tries, 0, maxTries), state["max"].toInt(), state["star"].toInt()};
    }
    chapter.stars = reply["2"]["stars"].toInt();
    for (const Json& record : reply["2"]["box"]) {
        const std::size_t chestIndex = chapter.chests.size();
        Chest chest = Chest(record.toInt());
        if (chest < Chest::Closed || chest > Chest::Claimed) {
            reportToTesters(tr("@ServerStageStatusError") + record.toString());
            chest = chestIndex < chestsBefore.size() ? chestsBefore[chestIndex] : Chest::Closed;
        }
        chapter.chests.push_back(chest);
    }
    chapter.sweepCooldownEnd = TimePoint::in(reply["2"]["secWait"]);
    chapter.skipCooldownGold = reply["2"]["cdClrCnt"].toInt();
    fullBags.load(reply["3"]);
    updateChestMarks(id);
}

// On the map, a chapter is marked until its last chest is claimed, and a world until its last chapter is no longer
// marked.
void Campaign::updateChestMarks(int chapterId) {
    const List<Chest>& chests = chapters_[chapterId].chests;
    const Json world = chapterRow(chapterId)["world"], chapterIds = worldRow(world.toInt())["arr_field"];
    if (std::ranges::count(chests, Chest::Claimable) > 0) {
        chaptersWithClaimableChest_.insert(chapterId);
        worldsWithClaimableChest_.insert(world.toInt());
        return;
    }
    chaptersWithClaimableChest_.erase(chapterId);
    if (std::none_of(chapterIds.begin(), chapterIds.end(),
                     [&](const Json& chapter) { return chaptersWithClaimableChest_.contains(chapter.toInt()); }))
        worldsWithClaimableChest_.erase(world.toInt());
}

void Campaign::markChestClaimed(int chapterId, int chestNumber) {
    const auto chapter = chapters_.find(chapterId);
    if (chapter == chapters_.end() || chestNumber > int(chapter->second.chests.size())) return;
    chapter->second.chests[std::size_t(chestNumber) - 1] = Chest::Claimed;
    updateChestMarks(chapterId);
}

void Campaign::startSweepCooldown(int chapter, const Json& seconds) {
    chapters_[chapter].sweepCooldownEnd = TimePoint::in(seconds);
    chapters_[chapter].isCooldownKnown = true;
}

CheckedPointer<const Campaign::Chapter> Campaign::chapter(int chapterId) const {
    const auto chapter = chapters_.find(chapterId);
    return chapter == chapters_.end() ? nullptr : &chapter->second;
}

int Campaign::chapterStars(int chapter) const {
    const auto stars = starsByChapter_.find(chapter);
    return stars == starsByChapter_.end() ? 0 : stars->second;
}

void Campaign::recordWin(int stageId, int stars, int winCount) {
    const int chapterId = stageRow(stageId)["field"].toInt();
    const auto chapter = chapters_.find(chapterId);
    if (chapter == chapters_.end()) return;
    Chapter& chapterState = chapter->second;
    const auto wonStage = chapterState.stages.find(stageId), nextStage = chapterState.stages.find(stageId + 1);
    if (nextStage != chapterState.stages.end() && nextStage->second.remainingTries == 0 &&
        nextStage->second.bestStars == 0)
        nextStage->second.remainingTries = nextStage->second.remainingSweeps = stageRow(stageId + 1)["number"].toInt();
    if (wonStage == chapterState.stages.end()) return;

    if (stars > wonStage->second.bestStars) {
        wonStage->second.bestStars = stars;
        starsByChapter_[chapterId] = ++chapterState.stars;
        makeNextChestClaimable(chapterId, chapterState);
        advanceProgress(stageId);
    }
    wonStage->second.remainingTries = std::max(0, wonStage->second.remainingTries - winCount);
    wonStage->second.remainingSweeps = std::min(maxSweeps, wonStage->second.remainingTries);
}

void Campaign::recordSweep(int stageId, int stars, int winCount) {
    recordWin(stageId, stars, winCount);
    const auto chapter = chapters_.find(stageRow(stageId)["field"].toInt());
    if (chapter != chapters_.end()) chapter->second.isCooldownKnown = false;
}

// Chests become claimable one at a time, in their order.
void Campaign::makeNextChestClaimable(int chapterId, Chapter& chapter) {
    const auto closedChest = std::ranges::find(chapter.chests, Chest::Closed);
    if (closedChest == chapter.chests.end()) return;
    const Json neededStars = chapterRow(chapterId)[fmt::format("star{}", closedChest - chapter.chests.begin() + 1)];
    if (neededStars.isNull() || chapter.stars < neededStars.toInt()) return;
    *closedChest = Chest::Claimable;
    updateChestMarks(chapterId);
}

void Campaign::advanceProgress(int wonStage) {
    if (furthestProgress_.stage == 0 || furthestProgress_.stage > wonStage) return;
    const auto startChapter = [this](int world, int chapter) {
        furthestProgress_ = {world, chapter, chapterRow(chapter)["arr_battle"][0].toInt()};
    };
    if (const int nextStage = nextAfter(chapterRow(stageRow(wonStage)["field"].toInt())["arr_battle"], wonStage))
        furthestProgress_.stage = nextStage;
    else if (const int nextChapter =
                 nextAfter(worldRow(furthestProgress_.world)["arr_field"], furthestProgress_.chapter))
        startChapter(furthestProgress_.world, nextChapter);
    else if (const Json world = worldRow(furthestProgress_.world + 1); !world.isNull()) {
        startChapter(furthestProgress_.world + 1, world["arr_field"][0].toInt());
        lastShownWorld = 0;
    }
}

int Campaign::takeNewWorld() {
    return takeIncrease(announcedWorld_, furthestProgress_.world);
}

int Campaign::takeNewChapter() {
    return takeIncrease(announcedChapter_, furthestProgress_.chapter);
}

int Campaign::takeNewStage() {
    return takeIncrease(announcedStage_, furthestProgress_.stage);
}

Request Campaign::chapterRequest(int chapterId) const {
    const auto updateModels = [chapterId](const Json& reply) { campaign().loadChapter(chapterId, reply); };
    return {request::chapterState, {{"id", chapterId}}, {.updateModels = updateModels}};
}

List<Request> Campaign::missingRequests(int chapterId) {
    const long lastLostRequest = ::requestClock().allOutdatedSince();
    if (std::exchange(lastLostRequest_, lastLostRequest) != lastLostRequest || isResultUnknown) chapters_.clear();
    if (std::exchange(isResultUnknown, false)) loadedWorlds_.clear();
    const int world = chapterRow(chapterId)["world"].toInt();
    if (world == 0) return {};
    List<Request> requests = missingWorldRequests(world);
    if (!requests.empty() || !chapters_.contains(chapterId)) requests.push_back(chapterRequest(chapterId));
    return requests;
}

List<Request> Campaign::missingWorldRequests(int world) const {
    if (world ? loadedWorlds_.contains(world) : furthestProgress_.world > 0) return {};
    const auto updateModels = [world](const Json& reply) {
        campaign().loadWorld(world ? world : reply["1"].toInt(), reply);
    };
    return {{request::worldState, {{"id", world ? Json(world) : Json()}}, {.updateModels = updateModels}}};
}
