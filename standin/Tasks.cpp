#include <algorithm>
#include <ctime>

#include "standin/Design.h"
#include "standin/Welfare.h"

// What he is asked to do: tasks that begin anew every day, with chests for their points, and marks on the road of his
// growth, each of which follows another one.
namespace {

enum Category { Daily = 1, Road };
enum State { Open = 1, Done, Taken };
constexpr int lastDaily = 100, lastOfRoad = 200;  // among the tasks
constexpr int notThere = -2;
constexpr const char* table = "data_missiondefine_missiondefine";

// What counts for the tasks of a day. Some requests only ask or go on, unless this key has, or has not, this value.
struct Deed {
    const char* request;
    int task;
    const char* times = "";  // the key that says how often
    const char* key = "";
    int is = 0, isNot = 0;
    const char* won = "";  // the key of a list in the reply: as often as there is something in it
};
constexpr Deed deeds[] = {
    {"battle.pve", 2},
    {"battle.pves", 2, "n"},
    {"actbattle.elitePve", 3, "", "npc", 1},
    {"snatch.snatch", 4},
    {"arena.dare", 5},
    {"road.use", 6},
    {"equip.lvUp", 7},
    {"card.lvUp", 8, "", "op", 0, 1},
    {"card.soulUp", 8, "", "op", 0, 1},
    {.request = "yuan.collect", .task = 9, .won = "1"},
    {"swordfight.fight", 10},
    {"shop.wine", 11},
    {"actbattle.actPve", 12, "", "npc", 1},
    {"detainDart.start", 13},
    {"union.unionDonate", 14},
    {"bossbattle.pve", 15},
    {"friend.sendNaili", 16},
};

Value rowOf(const Value& task) {
    return design(table).find(task);
}

long long goalOf(const Value& row) {
    const std::string numbers = row["prams"].toString();
    const std::size_t from = numbers.find_last_of("[,");
    return Value(numbers.substr(from + 1, numbers.find(']') - from - 1)).toLong();
}

void keep(Value& all, const Value& key, const Value& what) {
    all = (all.isObject() ? all : Value::object({})).with({{key.toString(), what}});
}

// Whoever asks is here today.
void begin(Account& account) {
    if (account["tasksDay"].toLong() == today()) return;
    account["tasksDay"] = today();
    account["tasksDone"] = Value::object({{"1", 1}});
    account["tasksFinished"] = Value::object({});
    account["chestsTaken"] = Value::array({});
}

long long progress(Account& account, const Value& row) {
    const std::string what = row["icon"].toString();
    if (what == "chengzhang_dengji") return account["level"].toLong();
    if (what == "chengzhang_zhanli") return account["attack"].toLong();
    if (what == "chengzhang_xing") {
        long long stars = 0;
        for (const auto& [stage, won] : account["stageStars"].entries()) stars += won.toLong();
        return stars;
    }
    return std::min(account["tasksDone"][row["id"].toString()].toLong(), goalOf(row));
}

Value told(Account& account, const Value& row, Category category) {
    const long long done = progress(account, row);
    const bool reached = done >= goalOf(row);
    return Value::object({{"missionDefineId", row["id"]},
                          {"missionCategory", category},
                          {"status", !reached            ? Open
                                     : category == Daily ? Taken
                                                         : Done},
                          {"missionDetail", done},
                          {"finishTime", account["tasksFinished"][row["id"].toString()].toLong()}});
}

std::vector<Value> daily(Account& account) {
    std::vector<Value> all;
    for (const Value& row : design(table).rows())
        if (row["id"].toInt() <= lastDaily) all.push_back(told(account, row, Daily));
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
            all.push_back(told(account, row, Road));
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
    for (int i = 0; i < int(row["rewardIds"].size()); ++i)
        account.give(
            Value::object({{"id", row["rewardIds"][i]}, {"t", row["rewardTypes"][i]}, {"n", row["rewardNums"][i]}}));
}

Value list(Account& account, const Value&, const Value&) {
    begin(account);
    std::vector<Value> all = daily(account);
    for (const Value& task : road(account)) all.push_back(task);
    return Value::object(
        {{"missions", all},
         {"dailyMission", Value::object({{"jifen", points(account)}, {"reawrds", account["chestsTaken"]}})}});
}

Value openChest(Account& account, const Value& asked, const Value&) {
    begin(account);
    const Value row = design("data_jifenjiangli_jifenjiangli").find(asked["id"]);
    if (row.isNull() || points(account) < row["jifen"].toInt()) throw Refused{notThere, "积分不足"};
    if (isAmong(account["chestsTaken"], asked["id"])) throw Refused{notThere, "已经领取过了"};
    append(account["chestsTaken"], asked["id"].toInt());
    give(account, row);
    return Value::object({{"0", ""}});
}

Value takeReward(Account& account, const Value& asked, const Value&) {
    const std::vector<Value> before = road(account);
    const auto task = std::ranges::find_if(
        before, [&](const Value& one) { return one["missionDefineId"].toInt() == asked["id"].toInt(); });
    if (task == before.end() || (*task)["status"].toInt() != Done) throw Refused{notThere, "任务尚未完成"};
    give(account, rowOf(asked["id"]));
    append(account["roadTaken"], asked["id"].toInt());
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
    begin(account);
    int waiting = 0;
    for (const Value& chest : design("data_jifenjiangli_jifenjiangli").rows())
        waiting += chest["jifen"].toInt() <= points(account) && !isAmong(account["chestsTaken"], chest["id"]);
    for (const Value& task : road(account)) waiting += task["status"].toInt() == Done;
    return waiting;
}

void countForTasks(Account& account, const std::string& request, const Value& asked, const Value& reply) {
    if (!reply["0"].toString().empty()) return;
    for (const Deed& deed : deeds) {
        if (request != deed.request) continue;
        const int value = asked[deed.key].toInt();
        if ((deed.is && value != deed.is) || (deed.isNot && value == deed.isNot)) continue;
        begin(account);
        const std::string task = std::to_string(deed.task);
        const long long before = account["tasksDone"][task].toLong(), goal = goalOf(rowOf(deed.task));
        const long long now = before + (*deed.won ? (long long)reply[deed.won].size() : asked[deed.times].toLong(1));
        keep(account["tasksDone"], task, now);
        if (before < goal && now >= goal) keep(account["tasksFinished"], task, std::time(nullptr) * 1000);
    }
}

const Answers modules::Tasks = {
    {"mission.list", list}, {"mission.dailyReward", openChest}, {"mission.reward", takeReward}};
