#include "standin/Meridians.h"

#include "standin/Design.h"
#include "standin/LineUp.h"

// The paths through the body. They are opened with the stars of the campaign, as many as are not spent yet.
namespace {

constexpr int paths = 3, points = 8, pill = 57, priceOfStartingAnew = 50;
constexpr int noStars = 2200005, refused = -2;

struct State {
    int path = 0, next = 1, level = 1;
};

State stateOf(Account& account) {
    const Value kept = account["meridian"];
    return {kept["path"].toInt(0), kept["next"].toInt(1), kept["level"].toInt(1)};
}

void keep(Account& account, const State& state) {
    account["meridian"] = Value::object({{"path", state.path}, {"next", state.next}, {"level", state.level}});
}

Value pointOf(int path, int point) {
    return design("data_jingmai_jingmai").first([=](const Value& row) {
        return row["type"].toInt() == path && row["order"].toInt() == point;
    });
}

long long starsOf(Account& account) {
    long long stars = account["starsGiven"].toLong() - account["starsSpent"].toLong();
    for (const auto& [stage, won] : account["stageStars"].entries()) stars += won.toLong();
    return stars;
}

Value show(Account& account) {
    const State now = stateOf(account);
    return Value::object({{"0", ""},
                          {"1", starsOf(account)},
                          {"2", now.next},
                          {"3", account["gold"]},
                          {"4", account["silver"]},
                          {"5", now.level},
                          {"6", now.path},
                          {"7", account.count(pill)}});
}

// The path is told with the first step only.
Value raise(Account& account, const Value& asked) {
    State now = stateOf(account);
    if (asked.has("t") != (now.path == 0)) throw Refused{refused, "the path is chosen once"};
    if (now.path == 0) now.path = asked["t"].toInt();
    if (now.path < 1 || now.path > paths || now.next == 0) throw Refused{refused, "there is no such point"};
    const Value point = pointOf(now.path, now.next);
    const long long stars = point["arr_star"][now.level - 1].toLong();
    if (starsOf(account) < stars) throw Refused{noStars};
    account.spend("silver", point["arr_coin"][now.level - 1].toLong());
    account["starsSpent"] = account["starsSpent"].toLong() + stars;
    if (++now.next > points) now = {now.path, 1, now.level + 1};
    if (now.level > int(pointOf(now.path, now.next)["arr_value"].size())) now.next = now.level = 0;
    changeLineUp(account, [&] { keep(account, now); });
    return Value::object(
        {{"0", ""}, {"1", starsOf(account)}, {"2", account["silver"]}, {"3", now.level}, {"4", now.next}});
}

Value startAnew(Account& account) {
    account.spend("gold", priceOfStartingAnew);
    closeMeridians(account);
    return Value::object({{"0", ""}, {"1", starsOf(account)}, {"2", account["gold"]}, {"3", account.count(pill)}});
}

// Testers get as many as they ask for.
Value addStars(Account& account, const Value& asked) {
    giveStars(account, asked["num"].toLong());
    return Value::object({{"0", ""}, {"err", ""}});
}

}  // namespace

bool hasMeridians(Account& account) {
    return stateOf(account).path > 0;
}

void closeMeridians(Account& account) {
    if (!hasMeridians(account)) throw Refused{0, "尚未打通经脉，无需重置"};
    account["starsSpent"] = 0;
    changeLineUp(account, [&] { keep(account, {}); });
}

void giveStars(Account& account, long long number) {
    account["starsGiven"] = account["starsGiven"].toLong() + number;
}

std::vector<std::pair<int, double>> meridiansGive(Account& account) {
    const State now = stateOf(account);
    std::vector<std::pair<int, double>> all;
    for (int number = 1; now.path > 0 && number <= points; ++number) {
        const Value point = pointOf(now.path, number), values = point["arr_value"];
        const int level = now.next == 0 ? int(values.size()) : now.level - (number < now.next ? 0 : 1);
        double sum = 0;
        for (int i = 0; i < level; ++i) sum += values[i].toDouble();
        all.push_back({point["nature"].toInt(), sum});
    }
    return all;
}

const Keeps meridiansKeeps = {"meridian", "starsGiven", "starsSpent"};
const Answers meridiansAnswers = {
    {"channel.main", show}, {"channel.lvUp", raise}, {"channel.reset", startAnew}, {"channel.addStar", addStars}};
