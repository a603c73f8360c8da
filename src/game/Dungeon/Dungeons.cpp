/*
 * Holds the client's copy of all dungeon data: what is open or cleared, and how many tries are
 * left. `pageRequest` makes the request for one page, and its reply goes through `load`, which
 * replaces that page's data. Between such replies, `loadPurchase` and `countUsedTry` adjust the
 * counts in place. All three end by updating the badge of the kind concerned, so that the menu
 * agrees with the data.
 */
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

// Keeps counts between 0 and `maxCount`: -3 becomes 0 and 12000 becomes 9999. The fallback passes
// through the same limits.
int countOf(const Json& record, int fallback = 0) {
    return std::clamp(record.toInt(fallback), 0, maxCount);
}

Dungeons::Tries triesFrom(const Json& record) {
    // A missing or negative limit is stored as unknown. A limit of 0 is a real one and means that
    // nothing can be bought.
    const int maxPurchasesPerDay = record["limit"].toInt(-1);
    return {.remaining = countOf(record["surplusCnt"]),
            .purchasedToday = countOf(record["buyCnt"]),
            .maxDailyPurchasesIfKnown = maxPurchasesPerDay < 0 ? std::nullopt : std::optional(maxPurchasesPerDay),
            .nextPurchaseGold = record["spend"].toInt()};
}

}  // namespace

Request Dungeons::pageRequest(DungeonKind dungeonKind) {
    const RequestType& request = dungeonKind == EliteDungeon      ? request::eliteDungeons
                                 : dungeonKind == ActivityDungeon ? request::activityDungeons
                                                                  : request::trueBodyDungeons;
    return {request, {}, {.updateModels = [dungeonKind](const Json& reply) { dungeons().load(dungeonKind, reply); }}};
}

void Dungeons::load(DungeonKind dungeonKind, const Json& reply) {
    if (dungeonKind == EliteDungeon) {
        clearedEliteCount_ = countOf(reply["1"]);
        eliteTries_ = triesFrom(reply["2"]);
    } else if (dungeonKind == ActivityDungeon) {
        activityDungeons_.clear();
        for (const auto& [id, record] : reply["1"].entries()) {
            // A dungeon missing from the client's table is logged, and loading goes on with the
            // others.
            if (activityDungeonRow(id.toInt()).isNull()) logDataError(tr("@ServerDungeonTable") + id.toString());
            activityDungeons_.push_back({.id = id.toInt(),
                                         .isOpen = record["openCnt"].toInt() > 0,
                                         .tries = triesFrom(record),
                                         .extraTryItemId = record["itemId"].toInt(),
                                         .ownedExtraTryItemCount = record["num"].toLong()});
        }
        // False sorts before true, so open dungeons come first and the table's order decides
        // within each group. An open one with order 5 gives (false, 5) and stands before a closed
        // one with order 1, which gives (true, 1).
        const auto sortKey = [](const ActivityDungeonState& dungeon) {
            const int order = activityDungeonRow(dungeon.id)["order"].toInt();
            return std::pair(!dungeon.isOpen, order);
        };
        // An order of 0 or less keeps a dungeon off the list.
        std::erase_if(activityDungeons_,
                      [&](const ActivityDungeonState& dungeon) { return sortKey(dungeon).second <= 0; });
        std::ranges::sort(activityDungeons_, {}, sortKey);
    } else {
        trueBodyDungeons_.clear();
        for (const Json& record : reply["realBodyFBVOList"])
            trueBodyDungeons_.push_back({.id = record["fbId"].toInt(), .isOpen = record["battleState"].toInt() == 1});
        // This reply is read without a purchase limit, so the limit stays unknown for true bodies.
        trueBodyTries_ = {.remaining = countOf(reply["lastFreeTimes"]),
                          .purchasedToday = countOf(reply["todayBuyTimes"]),
                          .nextPurchaseGold = reply["buyMoney"].toInt()};
    }
    updateTriesBadge(dungeonKind);
}

// An unknown id gives a state with nothing but the id filled in, so callers need no check of their
// own.
Dungeons::ActivityDungeonState Dungeons::activityDungeon(int id) const {
    const auto known = std::ranges::find(activityDungeons_, id, &ActivityDungeonState::id);
    return known == activityDungeons_.end() ? ActivityDungeonState{.id = id} : *known;
}

// Returns a reference so that callers can change the counts. For an unknown activity it leads to a
// spare record, which keeps the change away from real dungeons. Do not hold the reference across a
// `load`, which clears the list of activities.
Dungeons::Tries& Dungeons::triesOf(DungeonKind dungeonKind, int activityDungeonId) {
    if (dungeonKind == EliteDungeon) return eliteTries_;
    if (dungeonKind == TrueBodyDungeon) return trueBodyTries_;
    const auto known = std::ranges::find(activityDungeons_, activityDungeonId, &ActivityDungeonState::id);
    return known == activityDungeons_.end() ? unknownDungeonTries_ : known->tries;
}

void Dungeons::loadPurchase(DungeonKind dungeonKind, int activityDungeonId, const Json& reply) {
    Tries& known = triesOf(dungeonKind, activityDungeonId);
    // If the reply leaves out the counts, one bought try is assumed: 2 left and 1 bought become 3
    // and 2. A missing price leaves the old one in place.
    known.remaining = countOf(reply["surplusCnt"], known.remaining + 1);
    known.purchasedToday = countOf(reply["buyCnt"], known.purchasedToday + 1);
    known.nextPurchaseGold = reply["spend"].toInt(known.nextPurchaseGold);
    updateTriesBadge(dungeonKind);
}

void Dungeons::countUsedTry(DungeonKind dungeonKind, int activityDungeonId) {
    Tries& known = triesOf(dungeonKind, activityDungeonId);
    // Stays at 0 when no try was known to be left.
    known.remaining = std::max(known.remaining - 1, 0);
    updateTriesBadge(dungeonKind);
    if (dungeonKind == EliteDungeon)
        player().scrollOffsets().erase(eliteScrollKey);  // The list then opens at the newest dungeon.
}

void Dungeons::updateTriesBadge(DungeonKind dungeonKind) {
    if (dungeonKind == EliteDungeon) player().setBadgeCount(Badge::EliteDungeon, eliteTries_.remaining);
    if (dungeonKind == TrueBodyDungeon) player().setBadgeCount(Badge::TrueBodyDungeon, trueBodyTries_.remaining);
    if (dungeonKind != ActivityDungeon) return;
    // The activities share one badge, which sums the tries of the open ones whose first level in
    // the table the player has reached. Two such dungeons with 2 and 3 tries show 5, and a closed
    // one adds nothing.
    int remainingTries = 0;
    for (const ActivityDungeonState& dungeon : activityDungeons_) {
        const Json levels = activityDungeonRow(dungeon.id)["arr_prebattle"];
        if (dungeon.isOpen && player().level() >= levels[0].toInt()) remainingTries += dungeon.tries.remaining;
    }
    player().setBadgeCount(Badge::ActivityDungeon, player().isInStoreReview() ? 0 : remainingTries);
}

// Gives a null row for an id that is not in the table, which `load` tests for.
Json activityDungeonRow(int dungeonId) {
    return table("data_huodongfuben_huodongfuben").find(dungeonId);
}
