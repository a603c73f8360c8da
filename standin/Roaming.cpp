#include <algorithm>

#include "standin/Chance.h"
#include "standin/Design.h"

// Heroes who travel: what happens on the way is settled when they leave, and counts once they are back.
namespace {

enum State { AtHome, Travelling, Finished };
constexpr int hard = 2, notHis = -2, tooLow = -2, oneInSo = 4;  // events bring what only this hero finds
constexpr const char *provinces = "data_chuangdang_chuangdang", *drops = "data_chuangdangdrop_chuangdangdrop",
                     *stories = "data_chuangdangtext_chuangdangtext";

Account::Kept journeyTo(Account& account, const Value& province) {
    return account.at("journey", province);
}

long long endOf(const Value& journey) {
    const Value row = design(provinces).find(journey["mapId"]);
    return journey["startTime"].toLong() + row["waitTime"][journey["duration"].toInt() - 1].toLong() * 1000;
}

int stateOf(const Value& journey) {
    if (journey["status"].toInt() == AtHome) return AtHome;
    return endOf(journey) <= moment() ? Finished : Travelling;
}

std::vector<Value> groupOf(const Value& group) {
    std::vector<Value> all;
    for (const Value& row : design(drops).rows())
        if (row["group"].toInt() == group.toInt()) all.push_back(row);
    return all;
}

Value drawn(Account& account, const std::vector<Value>& all) {
    int sum = 0;
    for (const Value& row : all) sum += row["weight"].toInt();
    int roll = chance(account, std::max(1, sum));
    for (const Value& row : all)
        if ((roll -= row["weight"].toInt()) < 0) return row;
    return all.front();
}

// One of those from the first to the last of its numbers.
Value storyOf(Account& account, const Value& between) {
    std::vector<Value> all;
    for (const Value& row : design(stories).rows())
        if (row["id"].toInt() >= between[0].toInt() && row["id"].toInt() <= between[1].toInt())
            all.push_back(row["id"]);
    return all[std::size_t(chance(account, int(all.size())))];
}

// What this hero finds there and others do not.
std::vector<Value> ownFinds(const Value& row, int level, const Value& hero) {
    const std::string which = std::to_string(level);
    const Value heroes = row["role" + which];
    for (int i = 0; i < int(heroes.size()); ++i)
        if (heroes[i].toInt() == hero["resId"].toInt() && hero["cls"].toInt() >= row["cls" + which][i].toInt())
            return groupOf(row["roleDrop" + which][i]);
    return {};
}

Value list(Account& account) {
    std::vector<Value> all;
    for (const Value& row : design(provinces).rows()) {
        const Value journey = journeyTo(account, row["id"]);
        all.push_back(journey.isObject() ? journey.with({{"status", stateOf(journey)}})
                                         : Value::object({{"mapId", row["id"]}, {"status", AtHome}}));
    }
    return all;
}

Value depart(Account& account, const Value& asked) {
    const Value row = design(provinces).find(asked["mapId"]), hero = account.find(BAG_TYPE::xiake, asked["cardId"]);
    const int length = asked["duration"].toInt(), level = asked["level"].toInt();
    if (row.isNull() || length < 1 || length > 3 || level < 1 || level > hard || isOwnFigure(hero))
        throw Refused{notHis, "there is no such journey"};
    if (account["level"].toInt() < row["lockLv"].toInt()) throw Refused{tooLow, "the province is not open yet"};
    for (const Value& one : list(account)) {
        const int state = one["status"].toInt();
        if (state != AtHome && one["mapId"].toInt() == row["id"].toInt())
            throw Refused{notHis, "somebody travels there"};
        if (state == Travelling && one["resId"].toInt() == hero["resId"].toInt())
            throw Refused{notHis, "he travels elsewhere"};
    }
    account.spend(level == hard ? Name("gold") : "physVal",
                  row[level == hard ? "yuanbao" : "tili"][length - 1].toLong());

    const std::vector<Value> usual = groupOf(row["randomDrop"][level - 1]), own = ownFinds(row, level, hero);
    const long long events = row["waitTime"][length - 1].toLong() / row["timeInterval"][level - 1].toLong();
    std::vector<Value> found, prizes;
    for (long long i = 0; i < events; ++i) {
        const Value drop = drawn(account, !own.empty() && chance(account, oneInSo) == 0 ? own : usual);
        found.push_back(Value::object({{"eventId", storyOf(account, drop["textGroup"])},
                                       {"id", drop["itemId"]},
                                       {"type", drop["type"]},
                                       {"num", drop["num"]}}));
    }
    for (const Value& drop : groupOf(row["fixedDrop"][level - 1]))
        prizes.push_back(
            Value::object({{"id", drop["itemId"]}, {"type", drop["type"]}, {"num", drop["num"].toLong() * length}}));
    account.did("roam", 1);
    return journeyTo(account, row["id"]) = Value::object({{"mapId", row["id"]},
                                                          {"status", Travelling},
                                                          {"startTime", moment()},
                                                          {"duration", length},
                                                          {"level", level},
                                                          {"resId", hero["resId"]},
                                                          {"cls", hero["cls"]},
                                                          {"reward", found},
                                                          {"finalReward", prizes}});
}

Value takeFinds(Account& account, const Value& asked) {
    Account::Kept journey = journeyTo(account, asked["mapId"]);
    if (stateOf(journey) != Finished) throw Refused{notHis, "nobody is back from there"};
    std::vector<Value> gains;
    for (const char* part : {"reward", "finalReward"})
        for (const Value& one : journey[part]) gains.push_back(prize(one["type"], one["id"], one["num"].toLong()));
    account.give(gains);
    journey = journey.with({{"status", AtHome}, {"reward", Value::array({})}, {"finalReward", Value::array({})}});
    return Value::object({{"checkBag", Value::array({})}, {"rtnAry", gains}});
}

}  // namespace

const Keeps roamingKeeps = {"journey"};
const Answers roamingAnswers = {{"chuang.info", list}, {"chuang.enter", depart}, {"chuang.reward", takeFinds}};
