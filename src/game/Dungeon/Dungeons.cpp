#include "game/Dungeon/Dungeons.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Platform.h"
#include "net/requests/Campaign.h"

namespace {

using enum DungeonKind;

// Larger counts from a server are cut off.
constexpr int maxCount = 9999;

int countOf(const Json& record, int fallback = 0) {
    return std::clamp(record.toInt(fallback), 0, maxCount);
}

Dungeons::Tries triesFrom(const Json& record) {
    const int maxPurchasesPerDay = record["limit"].toInt(-1);
    return {.remaining = countOf(record["surplusCnt"]),
            .purchasedToday = countOf(record["buyCnt"]),
            .maxDailyPurchasesIfKnown = maxPurchasesPerDay < 0 ? std::nullopt : std::optional(maxPurchasesPerDay),
            .nextPurchaseGold = record["spend"].toInt()};
}

}  // namespace

Request Dungeons::pageRequest(DungeonKind page) {
    const RequestType& request = page == EliteDungeon      ? request::eliteDungeons
                                 : page == ActivityDungeon ? request::activityDungeons
                                                           : request::trueBodyDungeons;
    return {request, {}, {.updateModels = [page](const Json& reply) { dungeons().load(page, reply); }}};
}

void Dungeons::load(DungeonKind page, const Json& reply) {
    if (page == EliteDungeon) {
        clearedEliteCount_ = countOf(reply["1"]);
        eliteTries_ = triesFrom(reply["2"]);
    } else if (page == ActivityDungeon) {
        activityDungeons_.clear();
        for (const auto& [id, record] : reply["1"].entries()) {
            if (activityDungeonRow(id.toInt()).isNull()) reportDataError(tr("@ServerDungeonTable") + id.toString());
            activityDungeons_.push_back({.id = id.toInt(),
                                         .isOpen = record["openCnt"].toInt() > 0,
                                         .tries = triesFrom(record),
                                         .extraTryItemId = record["itemId"].toInt(),
                                         .ownedExtraTryItemCount = record["num"].toLong()});
        }
        const auto sortKey = [](const ActivityDungeonState& dungeon) {
            const int order = activityDungeonRow(dungeon.id)["order"].toInt();
            return std::pair(!dungeon.isOpen, order);
        };
        std::erase_if(activityDungeons_,
                      [&](const ActivityDungeonState& dungeon) { return sortKey(dungeon).second <= 0; });
        std::ranges::sort(activityDungeons_, {}, sortKey);
    } else {
        trueBodyDungeons_.clear();
        for (const Json& record : reply["realBodyFBVOList"])
            trueBodyDungeons_.push_back({.id = record["fbId"].toInt(), .isOpen = record["battleState"].toInt() == 1});
        trueBodyTries_ = {.remaining = countOf(reply["lastFreeTimes"]),
                          .purchasedToday = countOf(reply["todayBuyTimes"]),
                          .nextPurchaseGold = reply["buyMoney"].toInt()};
    }
    updateBadge(page);
}

Dungeons::ActivityDungeonState Dungeons::activityDungeon(int id) const {
    const auto known = std::ranges::find(activityDungeons_, id, &ActivityDungeonState::id);
    return known == activityDungeons_.end() ? ActivityDungeonState{.id = id} : *known;
}

Dungeons::Tries& Dungeons::triesOf(DungeonKind page, int activityDungeonId) {
    if (page == EliteDungeon) return eliteTries_;
    if (page == TrueBodyDungeon) return trueBodyTries_;
    const auto known = std::ranges::find(activityDungeons_, activityDungeonId, &ActivityDungeonState::id);
    return known == activityDungeons_.end() ? unknownDungeonTries_ : known->tries;
}

void Dungeons::loadPurchase(DungeonKind page, int activityDungeonId, const Json& reply) {
    Tries& known = triesOf(page, activityDungeonId);
    known.remaining = countOf(reply["surplusCnt"], known.remaining + 1);
    known.purchasedToday = countOf(reply["buyCnt"], known.purchasedToday + 1);
    known.nextPurchaseGold = reply["spend"].toInt(known.nextPurchaseGold);
    updateBadge(page);
}

void Dungeons::countUsedTry(DungeonKind page, int activityDungeonId) {
    Tries& known = triesOf(page, activityDungeonId);
    known.remaining = std::max(known.remaining - 1, 0);
    updateBadge(page);
    if (page == EliteDungeon)
        player().scrollOffsets().erase(eliteScrollKey);  // The list then opens at the newest dungeon.
}

void Dungeons::updateBadge(DungeonKind page) {
    if (page == EliteDungeon) player().setBadgeCount(Badge::EliteDungeon, eliteTries_.remaining);
    if (page == TrueBodyDungeon) player().setBadgeCount(Badge::TrueBodyDungeon, trueBodyTries_.remaining);
    if (page != ActivityDungeon) return;
    int remainingTries = 0;
    for (const ActivityDungeonState& dungeon : activityDungeons_) {
        const Json levels = activityDungeonRow(dungeon.id)["arr_prebattle"];
        if (dungeon.isOpen && player().level() >= levels[0].toInt()) remainingTries += dungeon.tries.remaining;
    }
    player().setBadgeCount(Badge::ActivityDungeon, player().isInStoreReview() ? 0 : remainingTries);
}

Json activityDungeonRow(int dungeonId) {
    return table("data_huodongfuben_huodongfuben").find(dungeonId);
}
