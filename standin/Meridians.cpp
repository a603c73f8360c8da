/*
 * Opens the points of one chosen path in order, for stars and silver, and adds up the bonuses of
 * the open ones. After the last point of a level the next level begins at point 1, until the table
 * has no more values. Stars are not kept as a balance but computed from those won, given and
 * spent, so a reset only has to clear the spent ones. The state is always saved inside
 * changeLineUp, because the bonuses follow from it.
 */
#include "standin/Meridians.h"

#include "standin/DesignTables.h"
#include "standin/LineUp.h"

// Meridians are opened point by point with stars of the campaign.
namespace {

constexpr int pathCount = 3, pointsPerPath = 8, starPillId = 57, resetGold = 50;

// The order of the fields matters: states are built by position as path, next point, level.
struct MeridianState {
    // The path is 0 until the player has chosen one, and the next point is 0 once all points are open on all levels.
    int path = 0, nextPoint = 1, level = 1;
};

// An account without a saved state reads as path 0, point 1, level 1, the same as a default
// MeridianState.
MeridianState meridianState(const Account& account) {
    const Json kept = account["meridian"];
    return {kept["path"].toInt(0), kept["next"].toInt(1), kept["level"].toInt(1)};
}

void saveState(Account& account, const MeridianState& state) {
    account["meridian"] = Json::object({{"path", state.path}, {"next", state.nextPoint}, {"level", state.level}});
}

// One row serves all levels of a point: its lists of stars, silver and values are indexed by level
// - 1.
Json pointRow(int path, int point) {
    return designTable("data_jingmai_jingmai").firstWhere([=](const Json& row) {
        return row["type"].toInt() == path && row["order"].toInt() == point;
    });
}

// With 20 stars won, 5 given and 12 spent, 13 are available.
long long availableStars(const Account& account) {
    long long stars = account["starsGiven"].toLong() - account["starsSpent"].toLong();
    for (const auto& [stage, won] : account["stageStars"].entries()) stars += won.toLong();
    return stars;
}

Json meridiansReply(const Account& account) {
    const MeridianState now = meridianState(account);
    return Json::object({{"0", ""},
                         {"1", availableStars(account)},
                         {"2", now.nextPoint},
                         {"3", account["gold"]},
                         {"4", account["silver"]},
                         {"5", now.level},
                         {"6", now.path},
                         {"7", account.itemCount(starPillId)}});
}

// The request names a path only with the first step.
Json openNextPoint(Account& account, const Json& parameters) {
    MeridianState now = meridianState(account);
    // Refuses both a first step without a path and a later one that names a path, so the choice
    // holds until a reset.
    if (parameters.has("t") != (now.path == 0))
        throw RequestRefused{ErrorCode::InvalidParameters, "the path can be chosen only with the first step"};
    if (now.path == 0) now.path = parameters["t"].toInt();
    if (now.path < 1 || now.path > pathCount || now.nextPoint == 0)
        throw RequestRefused{ErrorCode::InvalidParameters, "the meridian has no such point"};
    const Json point = pointRow(now.path, now.nextPoint);
    const long long stars = point["arr_star"][now.level - 1].toLong();
    // Stars have no balance that pay could check, so they are compared here, before silver is
    // taken. Until then only the local copy of the state has changed.
    if (availableStars(account) < stars) throw RequestRefused{ErrorCode::NotEnoughStars};
    account.pay("silver", point["arr_coin"][now.level - 1].toLong());
    account["starsSpent"] += stars;
    // After point 8 of level 1 the state is point 1 of level 2.
    if (++now.nextPoint > pointsPerPath) now = {now.path, 1, now.level + 1};
    // With three values per point, finishing level 3 leads to level 4, which does not exist. Point
    // and level then become 0, which refuses further steps and tells meridianBonuses that all is
    // open.
    if (now.level > int(pointRow(now.path, now.nextPoint)["arr_value"].listSize())) now.nextPoint = now.level = 0;
    changeLineUp(account, [&] { saveState(account, now); });
    return Json::object(
        {{"0", ""}, {"1", availableStars(account)}, {"2", account["silver"]}, {"3", now.level}, {"4", now.nextPoint}});
}

Json resetForGold(Account& account) {
    account.pay("gold", resetGold);
    resetMeridians(account);
    return Json::object(
        {{"0", ""}, {"1", availableStars(account)}, {"2", account["gold"]}, {"3", account.itemCount(starPillId)}});
}

// For testers.
Json addStarsForTest(Account& account, const Json& parameters) {
    addMeridianStars(account, parameters["num"].toLong());
    return Json::object({{"0", ""}, {"err", ""}});
}

}  // namespace

// The path is saved together with its first opened point, so a path above 0 means that at least
// one point is open.
bool hasOpenMeridians(const Account& account) {
    return meridianState(account).path > 0;
}

void resetMeridians(Account& account) {
    if (!hasOpenMeridians(account)) throw RequestRefused{"尚未打通经脉，无需重置"};
    account["starsSpent"] = 0;
    // The default state has path 0, so the next step must choose a path again.
    changeLineUp(account, [&] { saveState(account, {}); });
}

void addMeridianStars(Account& account, long long count) {
    account["starsGiven"] += count;
}

// Gives one entry per point of the path, even with a sum of 0, and none before a path is chosen. A
// property may occur more than once if points share it.
std::vector<std::pair<int, double>> meridianBonuses(const Account& account) {
    const MeridianState now = meridianState(account);
    std::vector<std::pair<int, double>> all;
    for (int number = 1; now.path > 0 && number <= pointsPerPath; ++number) {
        const Json point = pointRow(now.path, number), values = point["arr_value"];
        // Points before the next one are open on the current level, the others only on the level
        // below. At level 3 with next point 5, points 1 to 4 count three levels and points 5 to 8
        // two.
        const int level = now.nextPoint == 0 ? int(values.listSize()) : now.level - (number < now.nextPoint ? 0 : 1);
        double sum = 0;
        // The values are gains per level: 10, 15 and 20 make 25 at level 2.
        for (int i = 0; i < level; ++i) sum += values[i].toDouble();
        all.push_back({point["nature"].toInt(), sum});
    }
    return all;
}

const StoredNamesRegistration meridiansStoredNames = {"meridian", "starsGiven", "starsSpent"};
const HandlerRegistration meridiansHandlers = {{"channel.main", meridiansReply},
                                               {"channel.lvUp", openNextPoint},
                                               {"channel.reset", resetForGold},
                                               {"channel.addStar", addStarsForTest}};
