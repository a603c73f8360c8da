/*
 * Joins the carnival's tables with the servers' replies and works out what a day offers, how far
 * the player is and where a badge is due. Each reply becomes a PlayerProgress: those for single
 * days are kept by day number, the one for the badges apart from them. progressOf() turns a table
 * row and such a progress into one task state, on which the gifts, the offer and the badge checks
 * rest. loadAndSelectToday() has to come first, because the current day is counted from its reply.
 * setShownDay() loads nothing, so a new day has no progress of its own until loadDayAndSelectIt()
 * gets its reply.
 */
#include "game/Carnival/Carnival.h"

#include "data/OptionalColumnsRegistrar.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Task/PlayerTasks.h"

namespace {

const OptionalColumnsRegistrar optionalTaskColumns{
    "data_kaifurenwu_kaifurenwu",
    {"mark", "shop_id", "shop_type", "shop_num", "shop_price", "shop_sale", "limit_cnt", "arr_description"}};
const OptionalColumnsRegistrar optionalDayColumns{"data_hefukuanghuan_hefukuanghuan", {"label2", "act_id2"}};

constexpr const char *tasksTable = "data_kaifurenwu_kaifurenwu", *missionsTable = "data_missiondefine_missiondefine";

struct CarnivalTable {
    const char* tableName;
    Badge badge;
};
// The position of an entry is the numeric value of its CarnivalKind, because badge() and
// pagesOfDay() use the kind as an index. A new kind needs its entry at the matching place.
constexpr CarnivalTable carnivalTables[] = {{"data_kaifukuanghuan_kaifukuanghuan", Badge::OpeningCarnival},
                                            {"data_hefukuanghuan_hefukuanghuan", Badge::MergeCarnival},
                                            {"data_cjkuanghuan_cjkuanghuan", Badge::FestivalCarnival}};

std::set<int> toIntSet(const Json& list) {
    std::set<int> all;
    for (const Json& one : list) all.insert(one.toInt());
    return all;
}

}  // namespace

// A sale page is known by its label, not by the kinds of its tasks. pagesOfDay() puts the "@" in
// front of the table's label, so the comparison includes it.
bool Carnival::DayPage::isSalePage() const {
    return labelKey == "@kf_banjiaqianggou";
}

Badge Carnival::badge() const {
    return carnivalTables[int(kind)].badge;
}

// A kind with the number 1 gets the text "@Festival1". For a festival the number comes from a
// server switch, so its title can differ from one festival to the next.
std::string Carnival::title() const {
    return tr(fmt::format("@Festival{}",
                          kind == CarnivalKind::Festival ? player().serverSwitchOrDefault("seven_day") : int(kind)));
}

// If the popup is still open after midnight, the next day has begun.
int Carnival::todayNumber() const {
    // Adds one day at most. Loaded on day 3, it gives 4 once the phone's date has changed, while
    // day 7 stays 7 because of the limit.
    return std::min(dayCount, todayNumberWhenLoaded_ + int(!isTodayInPhoneZone(todayLoadedAt_)));
}

void Carnival::loadAndSelectToday(const Json& reply) {
    // This time and the day number below belong together: todayNumber() adds a day as soon as this
    // time is no longer today.
    todayLoadedAt_ = TimePoint::in(0);
    todayNumberWhenLoaded_ = std::clamp(reply["dayIndex"].toInt(), 1, dayCount);
    loadDayAndSelectIt(reply);
}

// The servers send either the stock of the shown day or a list with that of each day.
void Carnival::loadDayAndSelectIt(const Json& reply) {
    // Selects the day named in the reply, even if another one is shown, so callers have to drop
    // late replies first. The limits turn 0 into 1 and 9 into 7, which keeps the stock index below
    // from becoming negative.
    shownDayNumber_ = std::clamp(reply["dayIndex"].toInt(), 1, dayCount);
    progressByDayNumber_[shownDayNumber_] = PlayerProgress(reply);
    const Json stock = reply["halfShopSurList"];
    // Cleared first, so that a reply without stock leaves the number unknown instead of keeping
    // that of another day.
    shownDayRemainingStockIfKnown_.reset();
    // With a list of seven numbers, day 3 reads index 2. A shorter list is taken as the stock of
    // the shown day alone, so index 0 is read.
    if (stock.listSize() > 0)
        shownDayRemainingStockIfKnown_ = stock[int(stock.listSize()) >= dayCount ? shownDayNumber_ - 1 : 0].toLong();
}

// This progress does not go into progressByDayNumber_, so isShownDayLoaded() stays false for a day
// that is known only from here.
void Carnival::loadAllDaysForBadges(const Json& reply) {
    progressForBadges_ = PlayerProgress(reply);
    areBadgesLoaded_ = true;
}

Carnival::PlayerProgress::PlayerProgress(const Json& reply)
    : claimedLoginDays(toIntSet(reply["loginAcceptStatus"])),
      claimedLoginChoiceDays(toIntSet(reply["loginChoicAcceptStatus"])) {
    addMissionsFrom(reply["missionList"]);
    // The keys are the day numbers. A day counts as purchased because it is listed; the value is
    // ignored.
    for (const auto& [day, yes] : reply["halfBuyStatus"].entries()) purchasedSaleDays.insert(day.toInt());
}

// The missions come in a single list or in one list for each day or page, so the records are searched recursively.
void Carnival::PlayerProgress::addMissionsFrom(const Json& record) {
    // A record with an id ends the descent. If an id occurs twice, the later record wins. The
    // status is limited before the cast, so 5 becomes Claimed and -1 becomes Unlisted, and
    // shownDayGifts() can calculate with it.
    if (record.has("missionDefineId"))
        progressByMissionId[record["missionDefineId"].toInt()] = {
            TaskState(std::clamp(record["status"].toInt(), int(Unlisted), int(Claimed))),
            record["missionDetail"].toLong()};
    else
        for (const auto& [key, one] : record.entries()) addMissionsFrom(one);
}

const Carnival::PlayerProgress& Carnival::shownDayProgress() const {
    // Static, because a reference to it is returned. The lookup uses find() since operator[] would
    // add an empty entry, and isShownDayLoaded() would then take the day for loaded.
    static const PlayerProgress unknown;
    const auto found = progressByDayNumber_.find(shownDayNumber_);
    return found == progressByDayNumber_.end() ? unknown : found->second;
}

void Carnival::setShownDay(int dayNumber) {
    shownDayNumber_ = dayNumber;
    // The number belonged to the day shown before. Progress that was loaded earlier stays in the
    // map and can be shown at once.
    shownDayRemainingStockIfKnown_.reset();
}

void Carnival::markClaimed(int taskId) {
    // Kept apart from the replies and applied last in progressOf(), so a reply that still has the
    // old state cannot offer the reward again.
    newlyClaimedTaskIds_.insert(taskId);
}

List<Carnival::DayPage> Carnival::pagesOfDay(int dayNumber) const {
    const Json row = table(carnivalTables[int(kind)].tableName).find(dayNumber);
    List<DayPage> pages;
    constexpr std::string_view labelPrefix = "label";
    // Not every table has all of the columns, so the code searches the row's entries.
    for (const auto& [column, label] : row.entries()) {
        // The rest of the column's name links a label to its tasks: "label2" leaves "2" and so
        // takes the ids from "act_id2".
        if (!column.toString().starts_with(labelPrefix)) continue;
        DayPage page{.labelKey = "@" + label.toString()};
        for (const Json& task : row["act_id" + column.toString().substr(labelPrefix.size())])
            page.taskIds.push_back(task.toInt());
        // The label itself is tested because labelKey already contains the "@" and is never empty.
        if (!label.toString().empty()) pages.push_back(std::move(page));
    }
    return pages;
}

// Later steps override earlier ones. For example, a login task of day 3 that is listed as NotDone
// becomes Done while the claimed days are 1 and 2, and Claimed once its id is among the newly
// claimed ones.
Carnival::TaskProgress Carnival::progressOf(const Json& taskRow, int dayNumber, const PlayerProgress& progress) const {
    const auto found = progress.progressByMissionId.find(taskRow["achieve_id"].toInt());
    const auto claimState = [&](const std::set<int>& claimedDays) {
        return claimedDays.contains(dayNumber) ? Claimed : Done;
    };
    TaskProgress taskProgress = found == progress.progressByMissionId.end() ? TaskProgress() : found->second;
    const int taskKind = taskRow["type"].toInt();
    // This comes before the check for Unlisted, so an offer gets a state even if the reply has no
    // mission for it. Done means here that it can still be bought.
    if (taskKind == HalfPrice) taskProgress.state = claimState(progress.purchasedSaleDays);
    if (taskProgress.state == Unlisted) return taskProgress;
    // For listed login tasks only the claimed days count, not the status sent. Nothing here checks
    // whether the day has come; that is up to the callers.
    if (taskKind == Login) taskProgress.state = claimState(progress.claimedLoginDays);
    if (taskKind == LoginChoice) taskProgress.state = claimState(progress.claimedLoginChoiceDays);
    if (newlyClaimedTaskIds_.contains(taskRow["id"].toInt())) taskProgress.state = Claimed;
    return taskProgress;
}

List<Gift> Carnival::shownDayGifts(const DayPage& page, bool hasProgrammeEnded,
                                   const std::function<void(int taskId)>& onOpenTask) const {
    List<Gift> gifts;
    for (const int id : page.taskIds) {
        const Json task = table(tasksTable).find(id), mission = table(missionsTable).find(task["achieve_id"]);
        const TaskProgress progress = progressOf(task, shownDayNumber_, shownDayProgress());
        if (progress.state == Unlisted) continue;
        const int taskKind = task["type"].toInt();
        const bool hasDestination = taskKind == ReachGoal && mission["navigation"].toInt() > 0,
                   needsRecharge = taskKind >= Recharge;
        // Without a goal to show, the goal is 0, and the limit below makes the progress 0 too.
        // With a goal of 10, an amount of 12 is shown as 10.
        const long long goal = task["show"].toInt() == 1 ? missionGoal(mission) : 0;
        std::optional<Gift::LinkButton> link;
        // The link copies `onOpenTask` and the id, so it still works after this method has
        // returned. Recharge and RechargeChoice are the last task kinds, so the comparison above
        // covers both.
        if (!hasProgrammeEnded && (hasDestination || needsRecharge))
            link = Gift::LinkButton{hasDestination ? "@GoThere" : "@GoRecharge", [=] { onOpenTask(id); }};
        // Unlisted tasks were skipped, so the subtraction gives 0 for NotDone, 1 for Done and 2
        // for Claimed. Gift::State has to keep this order.
        gifts.push_back({.state = Gift::State(progress.state - NotDone),
                         .giftId = id,
                         .title = mission["description"].toString(),
                         .progress = std::min(progress.amountDone, goal),
                         .goal = goal,
                         .items = itemStacksInRow(mission, {"rewardTypes", "rewardIds", "rewardNums"}),
                         .link = link,
                         .showsNotReachedMark = hasProgrammeEnded || (taskKind == ReachGoal && !hasDestination),
                         .isItemChoice = taskKind == LoginChoice || taskKind == RechargeChoice,
                         .isHighlighted = isRareHeroBookOrPet});
    }
    return gifts;
}

Carnival::Offer Carnival::shownDayOffer(const DayPage& page) const {
    // The first task of the page is the offer; further ones are ignored.
    const int id = page.taskIds.empty() ? 0 : page.taskIds.front();
    const Json task = table(tasksTable).find(id);
    // Until the shown day is loaded, the progress for the badges decides whether the offer was
    // bought, so an earlier purchase can already be seen.
    return {.itemStack = {{.kind = ItemKind(task["shop_type"].toInt()), .id = task["shop_id"].toInt()},
                          task["shop_num"].toLong()},
            .taskId = id,
            .normalPriceGold = task["shop_price"].toLong(),
            .salePriceGold = task["shop_sale"].toLong(),
            .totalStock = task["limit_cnt"].toLong(),
            .remainingStockIfKnown = shownDayRemainingStockIfKnown_,
            .isBought =
                progressOf(task, shownDayNumber_, isShownDayLoaded() ? shownDayProgress() : progressForBadges_).state ==
                Claimed};
}

bool Carnival::hasRewardOrSaleWaiting(const DayPage& page, int dayNumber, bool hasProgrammeEnded,
                                      const PlayerProgress& progress) const {
    // After the end nothing can be bought, but rewards on other pages still count.
    if (hasProgrammeEnded && page.isSalePage()) return false;
    return std::ranges::any_of(page.taskIds, [&](int id) {
        return progressOf(table(tasksTable).find(id), dayNumber, progress).state == Done;
    });
}

bool Carnival::hasRewardOrSaleWaiting(const DayPage& page, bool hasProgrammeEnded) const {
    return hasRewardOrSaleWaiting(page, shownDayNumber_, hasProgrammeEnded, shownDayProgress());
}

bool Carnival::hasRewardOrSaleWaiting(int dayNumber, bool hasProgrammeEnded) const {
    // Later days are ruled out here because progressOf() would report their unclaimed login
    // rewards and offers as Done.
    return areBadgesLoaded_ && dayNumber <= todayNumber() &&
           std::ranges::any_of(pagesOfDay(dayNumber), [&](const DayPage& page) {
               return hasRewardOrSaleWaiting(page, dayNumber, hasProgrammeEnded, progressForBadges_);
           });
}
