/*
 * Works out the state of tasks on demand from an account's deeds and possessions, and pays their
 * rewards. taskProgress measures a row, listed turns that into a record with a status, and daily
 * and road choose which rows are shown. Points, chests and the badge are all derived from these
 * records. Only finish times and taken rewards are stored, so a claim must be noted in chestsTaken
 * or roadTaken to keep it from being paid again.
 */
#include <algorithm>

#include "standin/DeadlineRegistration.h"
#include "standin/Design.h"
#include "standin/Welfare.h"

// Daily tasks, with chests for their points, and growth tasks, of which each kind continues with the next one.
namespace {

// These numbers go into the replies as missionCategory.
enum Category { Daily = 1, Road };
// Replies send these numbers as status, and the code below reads them back from the finished
// records.
enum State { Open = 1, Done, Taken };
// The highest ids of both kinds of tasks.
constexpr int lastDaily = 100, lastOfRoad = 200;
// The code for refusals whose own text gives the reason.
constexpr int notThere = 0;
constexpr const char* table = "data_missiondefine_missiondefine";

Json rowOf(const Json& task) {
    return designTable(table).find(task);
}

long long goalOf(const Json& row) {
    const std::string numbers = row["prams"].toString();
    // The goal is the last number in the brackets: "[3,50]" gives 50. In a text without brackets
    // or commas, from is npos, so from + 1 wraps to 0 and the whole text is read.
    const std::size_t from = numbers.find_last_of("[,");
    return Json(numbers.substr(from + 1, numbers.find(']') - from - 1)).toLong();
}

int strongestPiece(const Account& account) {
    // Without any equipment the result stays 0.
    int level = 0;
    for (const Json& piece : account.itemsIn(BagKind::Equipment)) level = std::max(level, piece["level"].toInt());
    return level;
}

long long heroes(const Account& account) {
    const Json all = account.itemsIn(BagKind::Hero);
    return std::ranges::count_if(all, [](const Json& hero) { return !isOwnFigure(hero); });
}

long long fieldsWon(Account& account) {
    return std::ranges::count_if(designTable("data_field_field").rows(), [&](const Json& field) {
        // A field counts as won when its last stage has at least one star; the stages before it
        // are not looked at. The field must list at least one stage.
        const Json stages = field["arr_battle"];
        return account["stageStars"][stages[std::ptrdiff_t(stages.size()) - 1].toString()].toInt() > 0;
    });
}

Json listed(Account& account, const Json& row, Category category) {
    const long long done = taskProgress(account, row);
    const bool reached = done >= goalOf(row);
    // This refers to the stored value, so the assignment below changes the account. Times of daily
    // tasks go among today's values, those of growth tasks among the lasting ones.
    Account::StoredValue finished = category == Daily ? account.todaysValue("tasksFinished") : account["roadFinished"];
    const std::string task = row["id"].toString();
    // Only the first time is kept; later calls find an entry and leave it.
    if (reached && finished[task].isNull()) finished = finished.with({{task, nowMs()}});
    return Json::object({{"missionDefineId", row["id"]},
                         {"missionCategory", category},
                         {"status", !reached            ? Open
                                    : category == Daily ? Taken
                                                        : Done},
                         {"missionDetail", done},
                         {"finishTime", finished[task].toLong()}});
}

// The daily tasks of the player's level.
std::vector<Json> daily(Account& account) {
    const int level = account["level"].toInt();
    std::vector<Json> all;
    // Ids up to 100 are daily tasks. Tasks above the player's level are left out, so they bring no
    // points either.
    for (const Json& row : designTable(table).rows())
        if (row["id"].toInt() <= lastDaily && row["level"].toInt() <= level) all.push_back(listed(account, row, Daily));
    return all;
}

// The first growth task of each kind whose reward was not taken.
std::vector<Json> road(Account& account) {
    std::vector<Json> all;
    std::string kind;
    for (const Json& row : designTable(table).rows()) {
        const int id = row["id"].toInt();
        // Taken tasks are skipped before the kind is compared, so the next task of the same kind
        // takes their place.
        if (id <= lastDaily || id > lastOfRoad || isAmong(account["roadTaken"], id)) continue;
        // A row is listed only if its icon differs from that of the last row that got this far.
        // This gives one task per kind as long as the rows of a kind stand together in the table.
        if (std::exchange(kind, row["icon"].toString()) != row["icon"].toString())
            all.push_back(listed(account, row, Road));
    }
    return all;
}

int points(Account& account) {
    int sum = 0;
    // Daily tasks need no claim: once reached they have the status Taken, and their points count
    // at once.
    for (const Json& task : daily(account))
        if (task["status"].toInt() == Taken) sum += rowOf(task["missionDefineId"])["jifen"].toInt();
    return sum;
}

void give(Account& account, const Json& row) {
    account.addRewards(rewardCentreItemsFrom(row, rewardColumns));
}

Json list(Account& account) {
    std::vector<Json> all = daily(account);
    // The order of the reply is daily tasks, growth tasks, then activity tasks.
    for (const Json& task : road(account)) all.push_back(task);
    for (const Json& task : activityTaskStates(account)) all.push_back(task);
    return Json::object({{"missions", all},
                         {"extendMissionDefines", activityTasks()},
                         {"dailyMission", Json::object({{"jifen", points(account)},
                                                        {"reawrds", account.todaysValue("chestsTaken")}})}});
}

bool hasChest(Account& account, const Json& chest) {
    // Points are not spent, so one total can open several chests: 60 points open those for 20, 40
    // and 60.
    return points(account) >= chest["jifen"].toInt() && !isAmong(account.todaysValue("chestsTaken"), chest["id"]);
}

// Chests that were earned but not opened move to the reward centre at midnight.
void endDay(Account& account) {
    constexpr int reason = 33;
    for (Account* one : realPlayers(account)) {
        // The daily login task always has progress 1, so without this test absent players could
        // collect points for it.
        if (one->todaysDeedCount("login") == 0) continue;  // The player was not online today.
        std::vector<Json> things;
        for (const Json& chest : designTable("data_jifenjiangli_jifenjiangli").rows())
            if (hasChest(*one, chest))
                for (const Json& thing : rewardCentreItemsFrom(chest, rewardColumns)) things.push_back(thing);
        if (!things.empty()) addToRewardCentre(*one, reason, things);
    }
}

Json openChest(Account& account, const Json& asked) {
    const Json row = designTable("data_jifenjiangli_jifenjiangli").find(asked["id"]);
    // An unknown chest is refused with the same text as too few points. The null test comes first,
    // before the row is read.
    if (row.isNull() || points(account) < row["jifen"].toInt()) throw RequestRefused{notThere, "积分不足"};
    if (isAmong(account.todaysValue("chestsTaken"), asked["id"])) throw RequestRefused{notThere, "已经领取过了"};
    account.todaysValue("chestsTaken").append(asked["id"].toInt());
    give(account, row);
    return Json::object({{"0", ""}});
}

Json takeReward(Account& account, const Json& asked) {
    // Activity tasks share this request. If one was claimed here, growth tasks are not touched.
    if (claimActivityTask(account, asked["id"].toInt())) return Json::object({{"0", ""}});
    // Only a task that is listed now can be claimed, so no step of a kind can be skipped. The copy
    // also serves below to find out what is new.
    const std::vector<Json> before = road(account);
    const auto task = std::ranges::find_if(
        before, [&](const Json& one) { return one["missionDefineId"].toInt() == asked["id"].toInt(); });
    if (task == before.end() || (*task)["status"].toInt() != Done) throw RequestRefused{notThere, "任务尚未完成"};
    give(account, rowOf(asked["id"]));
    account["roadTaken"].append(asked["id"].toInt());
    std::vector<Json> next;
    // Taking the reward uncovers the next task of its kind. If 101 and 120 were listed and 101 is
    // taken, the list may now hold 102 and 120, and only 102 is sent. After the last task of a
    // kind, nothing is.
    for (const Json& one : road(account))
        if (std::ranges::none_of(before, [&](const Json& old) {
                return old["missionDefineId"].toInt() == one["missionDefineId"].toInt();
            }))
            next.push_back(one);
    return Json::object({{"0", ""}, {"acceptMissions", next}});
}

}  // namespace

Json taskBadge(Account& account) {
    int waiting = 0;
    // Each chest that can be opened adds 1, as true counts as 1.
    for (const Json& chest : designTable("data_jifenjiangli_jifenjiangli").rows()) waiting += hasChest(account, chest);
    for (const Json& task : road(account)) waiting += task["status"].toInt() == Done;
    return waiting;
}

long long taskProgress(Account& account, const Json& row, long long since) {
    const std::string deed = row["deed"].toString();
    const long long goal = goalOf(row);
    const bool isDaily = row["id"].toInt() <= lastDaily;
    // For a daily task the request itself shows that the player is there, so the progress is 1
    // without any count.
    if (deed == "login") return isDaily ? 1 : playedDayCount(account);
    if (deed == "level") return account["level"].toLong();
    if (deed == "power") return account["attack"].toLong();
    if (deed == "stars") {
        long long stars = 0;
        for (const auto& [stage, won] : account["stageStars"].entries()) stars += won.toLong();
        return stars;
    }
    if (deed == "fields") return fieldsWon(account);
    if (deed == "forged") return strongestPiece(account);
    if (deed == "heroes") return heroes(account);
    // A lower place is better, so progress is all or nothing. With goal 10, a best place of 7
    // gives 10 and one of 15 gives 0. Without a best place the default 11 gives 0 too.
    if (deed == "arenaPlace") return account["arenaBest"].toLong(goal + 1) <= goal ? goal : 0;
    // Counted deeds stop at the goal, so 12 of 10 shows as 10, while the values above may exceed
    // it. Daily tasks ignore since.
    return std::min(isDaily ? account.todaysDeedCount(deed) : account.deedCount(deed, since), goal);
}

const StoredNamesRegistration tasksKeeps = {"tasksFinished", "chestsTaken", "roadFinished", "roadTaken"};
const HandlerRegistration tasksAnswers = {
    {"mission.list", list}, {"mission.dailyReward", openChest}, {"mission.reward", takeReward}};
const DeadlineRegistration tasksEndings = {{[](Account&) { return endOfPeriod(EveryDay); }, endDay}};
