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

constexpr int mostSweeps = 10;

Json stageRow(int id) {
    return table("data_battle_battle").find(id);
}
Json fieldRow(int id) {
    return table("data_field_field").find(id);
}
Json worldRow(int id) {
    return table("data_world_world").find(id);
}

// Returns 0 after the last entry.
int next(const Json& list, int id) {
    for (int i = 0; i + 1 < int(list.size()); ++i)
        if (list[i].toInt() == id) return list[i + 1].toInt();
    return 0;
}

int newer(int& told, int now) {
    return std::exchange(told, now) < now ? now : 0;
}

}  // namespace

void Campaign::loadWorld(int world, const Json& reply) {
    furthestProgress_ = {reply["1"].toInt(), reply["2"].toInt(), reply["3"].toInt()};
    if (announcedWorld_ == 0)
        std::tie(announcedWorld_, announcedChapter_, announcedStage_) =
            std::tie(furthestProgress_.world, furthestProgress_.chapter, furthestProgress_.stage);
    loadedWorlds_.insert(world);
    for (const auto& [field, stars] : reply["4"].entries()) starsByChapter_[field.toInt()] = stars.toInt();
    for (const Json& field : worldRow(world)["arr_field"]) claimableChapters_.erase(field.toInt());
    for (const auto& [field, waits] : reply["7"].entries())
        if (waits.toInt() == 1) claimableChapters_.insert(field.toInt());
    claimableWorlds_.clear();
    for (const auto& [id, waits] : reply["6"].entries())
        if (waits.toInt() == 1) claimableWorlds_.insert(id.toInt());
}

void Campaign::loadChapter(int id, const Json& reply) {
    const List<Chest> before = chapters_[id].chests;
    Chapter& chapter = chapters_[id] = {};
    for (const auto& [stage, state] : reply["1"].entries()) {
        const int most = stageRow(stage.toInt())["number"].toInt();
        // The tables do not have this stage.
        if (most == 0) continue;
        const int tries = state["cnt"].toInt();
        if (tries > most) reportToTesters(fmt::format("{}{}/{}", tr("@ServerLeftTimeError"), tries, most));
        if (tries < 0) reportToTesters(fmt::format("{}{}", tr("@ServerLeftTimeErrorDesc2"), tries));
        chapter.stages[stage.toInt()] = {std::clamp(tries, 0, most), state["max"].toInt(), state["star"].toInt()};
    }
    chapter.stars = reply["2"]["stars"].toInt();
    for (const Json& told : reply["2"]["box"]) {
        const std::size_t place = chapter.chests.size();
        Chest chest = Chest(told.toInt());
        if (chest < Chest::Closed || chest > Chest::Claimed) {
            reportToTesters(tr("@ServerStageStatusError") + told.toString());
            chest = place < before.size() ? before[place] : Chest::Closed;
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
    const Json world = fieldRow(chapterId)["world"], all = worldRow(world.toInt())["arr_field"];
    if (std::ranges::count(chests, Chest::Claimable) > 0) {
        claimableChapters_.insert(chapterId);
        claimableWorlds_.insert(world.toInt());
        return;
    }
    claimableChapters_.erase(chapterId);
    if (std::none_of(all.begin(), all.end(),
                     [&](const Json& field) { return claimableChapters_.contains(field.toInt()); }))
        claimableWorlds_.erase(world.toInt());
}

void Campaign::markChestClaimed(int id, int chestNumber) {
    const auto known = chapters_.find(id);
    if (known == chapters_.end() || chestNumber > int(known->second.chests.size())) return;
    known->second.chests[std::size_t(chestNumber) - 1] = Chest::Claimed;
    updateChestMarks(id);
}

void Campaign::startSweepCooldown(int chapter, const Json& seconds) {
    chapters_[chapter].sweepCooldownEnd = TimePoint::in(seconds);
    chapters_[chapter].isCooldownKnown = true;
}

CheckedPointer<const Campaign::Chapter> Campaign::chapter(int chapterId) const {
    const auto found = chapters_.find(chapterId);
    return found == chapters_.end() ? nullptr : &found->second;
}

int Campaign::chapterStars(int chapter) const {
    const auto found = starsByChapter_.find(chapter);
    return found == starsByChapter_.end() ? 0 : found->second;
}

void Campaign::recordWin(int id, int stars, int winCount) {
    const int place = stageRow(id)["field"].toInt();
    const auto known = chapters_.find(place);
    if (known == chapters_.end()) return;
    Chapter& field = known->second;
    const auto stage = field.stages.find(id), after = field.stages.find(id + 1);
    if (after != field.stages.end() && after->second.remainingTries == 0 && after->second.bestStars == 0)
        after->second.remainingTries = after->second.remainingSweeps = stageRow(id + 1)["number"].toInt();
    if (stage == field.stages.end()) return;

    if (stars > stage->second.bestStars) {
        stage->second.bestStars = stars;
        starsByChapter_[place] = ++field.stars;
        makeNextChestClaimable(place, field);
        advanceProgress(id);
    }
    stage->second.remainingTries = std::max(0, stage->second.remainingTries - winCount);
    stage->second.remainingSweeps = std::min(mostSweeps, stage->second.remainingTries);
}

void Campaign::recordSweep(int id, int stars, int winCount) {
    recordWin(id, stars, winCount);
    const auto known = chapters_.find(stageRow(id)["field"].toInt());
    if (known != chapters_.end()) known->second.isCooldownKnown = false;
}

// Chests become claimable one at a time, in their order.
void Campaign::makeNextChestClaimable(int chapterId, Chapter& chapter) {
    const auto closed = std::ranges::find(chapter.chests, Chest::Closed);
    if (closed == chapter.chests.end()) return;
    const Json needed = fieldRow(chapterId)[fmt::format("star{}", closed - chapter.chests.begin() + 1)];
    if (needed.isNull() || chapter.stars < needed.toInt()) return;
    *closed = Chest::Claimable;
    updateChestMarks(chapterId);
}

void Campaign::advanceProgress(int wonStage) {
    if (furthestProgress_.stage == 0 || furthestProgress_.stage > wonStage) return;
    const auto begin = [this](int world, int field) {
        furthestProgress_ = {world, field, fieldRow(field)["arr_battle"][0].toInt()};
    };
    if (const int nextStage = next(fieldRow(stageRow(wonStage)["field"].toInt())["arr_battle"], wonStage))
        furthestProgress_.stage = nextStage;
    else if (const int nextField = next(worldRow(furthestProgress_.world)["arr_field"], furthestProgress_.chapter))
        begin(furthestProgress_.world, nextField);
    else if (const Json world = worldRow(furthestProgress_.world + 1); !world.isNull()) {
        begin(furthestProgress_.world + 1, world["arr_field"][0].toInt());
        lastShownWorld = 0;
    }
}

int Campaign::takeNewWorld() {
    return newer(announcedWorld_, furthestProgress_.world);
}

int Campaign::takeNewChapter() {
    return newer(announcedChapter_, furthestProgress_.chapter);
}

int Campaign::takeNewStage() {
    return newer(announcedStage_, furthestProgress_.stage);
}

Request Campaign::chapterRequest(int chapter) const {
    const auto keep = [chapter](const Json& reply) { campaign().loadChapter(chapter, reply); };
    return {request::chapterState, {{"id", chapter}}, {.updateModels = keep}};
}

List<Request> Campaign::missingRequests(int id) {
    const long lost = ::requestClock().allOutdatedSince();
    if (std::exchange(lastLostRequest_, lost) != lost || isResultUnknown) chapters_.clear();
    if (std::exchange(isResultUnknown, false)) loadedWorlds_.clear();
    const int world = fieldRow(id)["world"].toInt();
    if (world == 0) return {};
    List<Request> questions = missingWorldRequests(world);
    if (!questions.empty() || !chapters_.contains(id)) questions.push_back(chapterRequest(id));
    return questions;
}

List<Request> Campaign::missingWorldRequests(int world) const {
    if (world ? loadedWorlds_.contains(world) : furthestProgress_.world > 0) return {};
    const auto keep = [world](const Json& reply) { campaign().loadWorld(world ? world : reply["1"].toInt(), reply); };
    return {{request::worldState, {{"id", world ? Json(world) : Json()}}, {.updateModels = keep}}};
}
