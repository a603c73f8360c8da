#include "game/Carnival/Carnival.h"

#include "data/OptionalColumns.h"
#include "data/Tables.h"
#include "data/Texts.h"

namespace {

const OptionalColumns someGoals{
    "data_kaifurenwu_kaifurenwu",
    {"mark", "shop_id", "shop_type", "shop_num", "shop_price", "shop_sale", "limit_cnt", "arr_description"}};
const OptionalColumns someDays{"data_hefukuanghuan_hefukuanghuan", {"label2", "act_id2"}};

constexpr const char *tasksTable = "data_kaifurenwu_kaifurenwu", *missionsTable = "data_missiondefine_missiondefine";

struct CarnivalTable {
    const char* tableName;
    Badge badge;
};
constexpr CarnivalTable carnivalTables[] = {{"data_kaifukuanghuan_kaifukuanghuan", Badge::OpeningCarnival},
                                            {"data_hefukuanghuan_hefukuanghuan", Badge::MergeCarnival},
                                            {"data_cjkuanghuan_cjkuanghuan", Badge::FestivalCarnival}};

std::set<int> toIntSet(const Json& list) {
    std::set<int> all;
    for (const Json& one : list) all.insert(one.toInt());
    return all;
}

// The parameters of a mission are a text such as "[3,20]", whose last number is the goal.
long long goalOf(const Json& mission) {
    const std::string text = mission["prams"].toString();
    const std::size_t from = text.find_last_of("[,") + 1;
    return Json(text.substr(from, text.find(']', from) - from)).toLong();
}

}  // namespace

bool Carnival::DayPage::hasSale() const {
    return label == "kf_banjiaqianggou";
}

Badge Carnival::badge() const {
    return carnivalTables[int(kind)].badge;
}

std::string Carnival::title() const {
    return tr(
        fmt::format("@Festival{}", kind == CarnivalKind::Festival ? player().serverSwitch("seven_day") : int(kind)));
}

// If the popup is still open after midnight, the next day has begun.
int Carnival::today() const {
    return std::min(dayCount, today_ + int(!isToday(enteredAt_)));
}

void Carnival::loadToday(const Json& reply) {
    enteredAt_ = TimePoint::in(0);
    today_ = std::clamp(reply["dayIndex"].toInt(), 1, dayCount);
    loadShownDay(reply);
}

// The servers send either the stock of the shown day or a list with that of each day.
void Carnival::loadShownDay(const Json& reply) {
    shownDay_ = std::clamp(reply["dayIndex"].toInt(), 1, dayCount);
    progressByDay_[shownDay_] = PlayerProgress(reply);
    const Json stock = reply["halfShopSurList"];
    remainingStock_.reset();
    if (stock.size() > 0) remainingStock_ = stock[int(stock.size()) >= dayCount ? shownDay_ - 1 : 0].toLong();
}

void Carnival::loadAllDays(const Json& reply) {
    progressForBadges_ = PlayerProgress(reply);
}

Carnival::PlayerProgress::PlayerProgress(const Json& reply)
    : loginDays(toIntSet(reply["loginAcceptStatus"])), choiceDays(toIntSet(reply["loginChoicAcceptStatus"])) {
    addTasks(reply["missionList"]);
    for (const auto& [day, yes] : reply["halfBuyStatus"].entries()) purchaseDays.insert(day.toInt());
}

// The missions come in a single list or in one list for each day or page, so the records are searched recursively.
void Carnival::PlayerProgress::addTasks(const Json& record) {
    if (record.has("missionDefineId"))
        progressByTask[record["missionDefineId"].toInt()] = {record["status"].toInt(),
                                                             record["missionDetail"].toLong()};
    else
        for (const auto& [key, one] : record.entries()) addTasks(one);
}

const Carnival::PlayerProgress& Carnival::shownDayProgress() const {
    static const PlayerProgress unknown;
    const auto found = progressByDay_.find(shownDay_);
    return found == progressByDay_.end() ? unknown : found->second;
}

void Carnival::selectDay(int day) {
    shownDay_ = day;
    remainingStock_.reset();
}

void Carnival::markClaimed(int taskId) {
    claimedTasks_.insert(taskId);
}

List<Carnival::DayPage> Carnival::pages(int day) const {
    const Json row = table(carnivalTables[int(kind)].tableName).find(day);
    List<DayPage> pages;
    constexpr std::string_view labelPrefix = "label";
    // Not every table has all of the columns, so the code searches the row's entries.
    for (const auto& [column, label] : row.entries()) {
        if (!column.toString().starts_with(labelPrefix)) continue;
        DayPage page{.label = label.toString()};
        for (const Json& task : row["act_id" + column.toString().substr(labelPrefix.size())])
            page.taskIds.push_back(task.toInt());
        if (!page.label.empty()) pages.push_back(std::move(page));
    }
    return pages;
}

Carnival::TaskProgress Carnival::progressOf(const Json& task, int day, const PlayerProgress& progress) const {
    const auto found = progress.progressByTask.find(task["achieve_id"].toInt());
    const auto claimState = [&](const std::set<int>& claimedDays) {
        return claimedDays.contains(day) ? Claimed : Done;
    };
    TaskProgress taskProgress = found == progress.progressByTask.end() ? TaskProgress() : found->second;
    const int taskKind = task["type"].toInt();
    if (taskKind == HalfPrice) taskProgress.state = claimState(progress.purchaseDays);
    if (taskProgress.state == 0) return taskProgress;
    if (taskKind == Login) taskProgress.state = claimState(progress.loginDays);
    if (taskKind == LoginChoice) taskProgress.state = claimState(progress.choiceDays);
    if (claimedTasks_.contains(task["id"].toInt())) taskProgress.state = Claimed;
    return taskProgress;
}

List<Gift> Carnival::gifts(const DayPage& page, bool hasEnded,
                           const std::function<void(int taskId)>& onOpenTask) const {
    List<Gift> gifts;
    for (const int id : page.taskIds) {
        const Json task = table(tasksTable).find(id), mission = table(missionsTable).find(task["achieve_id"]);
        const TaskProgress progress = progressOf(task, shownDay_, shownDayProgress());
        if (progress.state == 0) continue;
        const int taskKind = task["type"].toInt();
        const bool hasDestination = taskKind == ReachGoal && mission["navigation"].toInt() > 0,
                   needsRecharge = taskKind >= Recharge;
        const long long goal = task["show"].toInt() == 1 ? goalOf(mission) : 0;
        Gift::LinkButton link;
        if (!hasEnded && (hasDestination || needsRecharge))
            link = {hasDestination ? "@GoThere" : "@GoRecharge", [=] { onOpenTask(id); }};
        gifts.push_back({.state = Gift::State(std::clamp(progress.state, int(Open), int(Claimed)) - Open),
                         .giftId = id,
                         .title = mission["description"].toString(),
                         .progress = std::min(progress.progress, goal),
                         .goal = goal,
                         .items = itemStacksInRow(mission, {"rewardTypes", "rewardIds", "rewardNums"}),
                         .link = link,
                         .isMissed = hasEnded || (taskKind == ReachGoal && !hasDestination),
                         .isItemChoice = taskKind == LoginChoice || taskKind == RechargeChoice,
                         .isHighlighted = isTopGrade});
    }
    return gifts;
}

Carnival::Offer Carnival::saleOffer(const DayPage& page) const {
    const int id = page.taskIds.empty() ? 0 : page.taskIds.front();
    const Json task = table(tasksTable).find(id);
    return {.itemStack = {{.kind = ItemKind(task["shop_type"].toInt()), .id = task["shop_id"].toInt()},
                          task["shop_num"].toLong()},
            .taskId = id,
            .normalPrice = task["shop_price"].toLong(),
            .salePrice = task["shop_sale"].toLong(),
            .totalStock = task["limit_cnt"].toLong(),
            .remainingStock = remainingStock_,
            .isBought =
                progressOf(task, shownDay_, isDayLoaded() ? shownDayProgress() : progressForBadges_).state == Claimed};
}

bool Carnival::hasWaitingReward(const DayPage& page, int day, bool hasEnded, const PlayerProgress& progress) const {
    if (hasEnded && page.hasSale()) return false;
    return std::ranges::any_of(
        page.taskIds, [&](int id) { return progressOf(table(tasksTable).find(id), day, progress).state == Done; });
}

bool Carnival::hasWaitingReward(const DayPage& page, bool hasEnded) const {
    return hasWaitingReward(page, shownDay_, hasEnded, shownDayProgress());
}

bool Carnival::hasWaitingReward(int day, bool hasEnded) const {
    return day <= today() && std::ranges::any_of(pages(day), [&](const DayPage& page) {
               return hasWaitingReward(page, day, hasEnded, progressForBadges_);
           });
}
