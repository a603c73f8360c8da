#include <algorithm>

#include "standin/Design.h"
#include "standin/Endings.h"
#include "standin/Welfare.h"

// What he is asked to do: tasks that begin anew every day, with chests for their points, and marks on the road of his
// growth, each of which follows another one.
namespace {

enum Category { Daily = 1, Road };
enum State { Open = 1, Done, Taken };
constexpr int lastDaily = 100, lastOfRoad = 200;  // among the tasks
constexpr int notThere = 0;
constexpr const char* table = "data_missiondefine_missiondefine";

Value rowOf(const Value& task) {
    return design(table).find(task);
}

long long goalOf(const Value& row) {
    const std::string numbers = row["prams"].toString();
    const std::size_t from = numbers.find_last_of("[,");
    return Value(numbers.substr(from + 1, numbers.find(']') - from - 1)).toLong();
}

int strongestPiece(const Account& account) {
    int level = 0;
    for (const Value& piece : account.list(BAG_TYPE::zhuangbei)) level = std::max(level, piece["level"].toInt());
    return level;
}

long long heroes(const Account& account) {
    const Value all = account.list(BAG_TYPE::xiake);
    return std::ranges::count_if(all, [](const Value& hero) { return !isOwnFigure(hero); });
}

long long fieldsWon(Account& account) {
    return std::ranges::count_if(design("data_field_field").rows(), [&](const Value& field) {
        const Value stages = field["arr_battle"];
        return account["stageStars"][stages[std::ptrdiff_t(stages.size()) - 1].toString()].toInt() > 0;
    });
}

Value listed(Account& account, const Value& row, Category category) {
    const long long done = taskProgress(account, row);
    const bool reached = done >= goalOf(row);
    Account::Kept finished = category == Daily ? account.today("tasksFinished") : account["roadFinished"];
    const std::string task = row["id"].toString();
    if (reached && finished[task].isNull()) finished = finished.with({{task, moment()}});
    return Value::object({{"missionDefineId", row["id"]},
                          {"missionCategory", category},
                          {"status", !reached            ? Open
                                     : category == Daily ? Taken
                                                         : Done},
                          {"missionDetail", done},
                          {"finishTime", finished[task].toLong()}});
}

// Those that he can do by now.
std::vector<Value> daily(Account& account) {
    const int level = account["level"].toInt();
    std::vector<Value> all;
    for (const Value& row : design(table).rows())
        if (row["id"].toInt() <= lastDaily && row["level"].toInt() <= level) all.push_back(listed(account, row, Daily));
    return all;
}

// The first of each kind whose reward he has not had.
std::vector<Value> road(Account& account) {
    std::vector<Value> all;
    std::string kind;
    for (const Value& row : design(table).rows()) {
        const int id = row["id"].toInt();
        if (id <= lastDaily || id > lastOfRoad || isAmong(account["roadTaken"], id)) continue;
        if (std::exchange(kind, row["icon"].toString()) != row["icon"].toString())
            all.push_back(listed(account, row, Road));
    }
    return all;
}

int points(Account& account) {
    int sum = 0;
    for (const Value& task : daily(account))
        if (task["status"].toInt() == Taken) sum += rowOf(task["missionDefineId"])["jifen"].toInt();
    return sum;
}

void give(Account& account, const Value& row) {
    account.give(thingsIn(row, rewardColumns));
}

Value list(Account& account) {
    std::vector<Value> all = daily(account);
    for (const Value& task : road(account)) all.push_back(task);
    for (const Value& task : activityTaskStates(account)) all.push_back(task);
    return Value::object(
        {{"missions", all},
         {"extendMissionDefines", activityTasks()},
         {"dailyMission", Value::object({{"jifen", points(account)}, {"reawrds", account.today("chestsTaken")}})}});
}

bool hasChest(Account& account, const Value& chest) {
    return points(account) >= chest["jifen"].toInt() && !isAmong(account.today("chestsTaken"), chest["id"]);
}

// At midnight, the chests that he has not opened.
void endDay(Account& account) {
    constexpr int reason = 33;
    for (Account* one : players(account)) {
        if (one->doneToday("login") == 0) continue;  // a day away is no deed
        std::vector<Value> things;
        for (const Value& chest : design("data_jifenjiangli_jifenjiangli").rows())
            if (hasChest(*one, chest))
                for (const Value& thing : thingsIn(chest, rewardColumns)) things.push_back(thing);
        if (!things.empty()) setAside(*one, reason, things);
    }
}

Value openChest(Account& account, const Value& asked) {
    const Value row = design("data_jifenjiangli_jifenjiangli").find(asked["id"]);
    if (row.isNull() || points(account) < row["jifen"].toInt()) throw Refused{notThere, "积分不足"};
    if (isAmong(account.today("chestsTaken"), asked["id"])) throw Refused{notThere, "已经领取过了"};
    account.today("chestsTaken").add(asked["id"].toInt());
    give(account, row);
    return Value::object({{"0", ""}});
}

Value takeReward(Account& account, const Value& asked) {
    if (takeActivityTask(account, asked["id"].toInt())) return Value::object({{"0", ""}});
    const std::vector<Value> before = road(account);
    const auto task = std::ranges::find_if(
        before, [&](const Value& one) { return one["missionDefineId"].toInt() == asked["id"].toInt(); });
    if (task == before.end() || (*task)["status"].toInt() != Done) throw Refused{notThere, "任务尚未完成"};
    give(account, rowOf(asked["id"]));
    account["roadTaken"].add(asked["id"].toInt());
    std::vector<Value> next;
    for (const Value& one : road(account))
        if (std::ranges::none_of(before, [&](const Value& old) {
                return old["missionDefineId"].toInt() == one["missionDefineId"].toInt();
            }))
            next.push_back(one);
    return Value::object({{"0", ""}, {"acceptMissions", next}});
}

}  // namespace

Value taskBadge(Account& account) {
    int waiting = 0;
    for (const Value& chest : design("data_jifenjiangli_jifenjiangli").rows()) waiting += hasChest(account, chest);
    for (const Value& task : road(account)) waiting += task["status"].toInt() == Done;
    return waiting;
}

long long taskProgress(Account& account, const Value& row, long long since) {
    const std::string deed = row["deed"].toString();
    const long long goal = goalOf(row);
    const bool isDaily = row["id"].toInt() <= lastDaily;
    if (deed == "login") return isDaily ? 1 : daysPlayed(account);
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
    if (deed == "arenaPlace") return account["arenaBest"].toLong(goal + 1) <= goal ? goal : 0;
    return std::min(isDaily ? account.doneToday(deed) : account.done(deed, since), goal);
}

const Keeps tasksKeeps = {"tasksFinished", "chestsTaken", "roadFinished", "roadTaken"};
const Answers tasksAnswers = {
    {"mission.list", list}, {"mission.dailyReward", openChest}, {"mission.reward", takeReward}};
const Endings tasksEndings = {{[](Account&) { return endOf(EveryDay); }, endDay}};
