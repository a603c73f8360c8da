#include "standin/Meridians.h"

#include "standin/Design.h"
#include "standin/LineUp.h"

// Meridians are opened point by point with stars of the campaign.
namespace {

constexpr int paths = 3, points = 8, pill = 57, priceOfStartingAnew = 50;
constexpr int noStars = 2200005, refused = -2;

struct State {
    int path = 0, next = 1, level = 1;
};

State stateOf(Account& account) {
    const Json kept = account["meridian"];
    return {kept["path"].toInt(0), kept["next"].toInt(1), kept["level"].toInt(1)};
}

void keep(Account& account, const State& state) {
    account["meridian"] = Json::object({{"path", state.path}, {"next", state.next}, {"level", state.level}});
}

Json pointOf(int path, int point) {
    return designTable("data_jingmai_jingmai").firstWhere([=](const Json& row) {
        return row["type"].toInt() == path && row["order"].toInt() == point;
    });
}

long long starsOf(Account& account) {
    long long stars = account["starsGiven"].toLong() - account["starsSpent"].toLong();
    for (const auto& [stage, won] : account["stageStars"].entries()) stars += won.toLong();
    return stars;
}

Json show(Account& account) {
    const State now = stateOf(account);
    return Json::object({{"0", ""},
                         {"1", starsOf(account)},
                         {"2", now.next},
                         {"3", account["gold"]},
                         {"4", account["silver"]},
                         {"5", now.level},
                         {"6", now.path},
                         {"7", account.itemCount(pill)}});
}

// The request names a path only with the first step.
Json raise(Account& account, const Json& asked) {
    State now = stateOf(account);
    if (asked.has("t") != (now.path == 0)) throw RequestRefused{refused, "the path is chosen once"};
    if (now.path == 0) now.path = asked["t"].toInt();
    if (now.path < 1 || now.path > paths || now.next == 0) throw RequestRefused{refused, "there is no such point"};
    const Json point = pointOf(now.path, now.next);
    const long long stars = point["arr_star"][now.level - 1].toLong();
    if (starsOf(account) < stars) throw RequestRefused{noStars};
    account.pay("silver", point["arr_coin"][now.level - 1].toLong());
    account["starsSpent"] = account["starsSpent"].toLong() + stars;
    if (++now.next > points) now = {now.path, 1, now.level + 1};
    if (now.level > int(pointOf(now.path, now.next)["arr_value"].size())) now.next = now.level = 0;
    changeLineUp(account, [&] { keep(account, now); });
    return Json::object(
        {{"0", ""}, {"1", starsOf(account)}, {"2", account["silver"]}, {"3", now.level}, {"4", now.next}});
}

Json startAnew(Account& account) {
    account.pay("gold", priceOfStartingAnew);
    resetMeridians(account);
    return Json::object({{"0", ""}, {"1", starsOf(account)}, {"2", account["gold"]}, {"3", account.itemCount(pill)}});
}

// For testers.
Json addStars(Account& account, const Json& asked) {
    addMeridianStars(account, asked["num"].toLong());
    return Json::object({{"0", ""}, {"err", ""}});
}

}  // namespace

bool hasOpenMeridians(Account& account) {
    return stateOf(account).path > 0;
}

void resetMeridians(Account& account) {
    if (!hasOpenMeridians(account)) throw RequestRefused{0, "尚未打通经脉，无需重置"};
    account["starsSpent"] = 0;
    changeLineUp(account, [&] { keep(account, {}); });
}

void addMeridianStars(Account& account, long long count) {
    account["starsGiven"] = account["starsGiven"].toLong() + count;
}

std::vector<std::pair<int, double>> meridianBonuses(Account& account) {
    const State now = stateOf(account);
    std::vector<std::pair<int, double>> all;
    for (int number = 1; now.path > 0 && number <= points; ++number) {
        const Json point = pointOf(now.path, number), values = point["arr_value"];
        const int level = now.next == 0 ? int(values.size()) : now.level - (number < now.next ? 0 : 1);
        double sum = 0;
        for (int i = 0; i < level; ++i) sum += values[i].toDouble();
        all.push_back({point["nature"].toInt(), sum});
    }
    return all;
}

const StoredNamesRegistration meridiansKeeps = {"meridian", "starsGiven", "starsSpent"};
const HandlerRegistration meridiansAnswers = {
    {"channel.main", show}, {"channel.lvUp", raise}, {"channel.reset", startAnew}, {"channel.addStar", addStars}};
