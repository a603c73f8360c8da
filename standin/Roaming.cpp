/*
 * Sends heroes into provinces for a time and hands out what they found there. Each province has
 * one stored record under "journey", which startJourney overwrites and takeJourneyRewards sets
 * back to AtHome. That a hero is back is not stored but worked out from start time and duration
 * when it is needed. As the rewards are already in the record, taking them needs no further draws.
 */
#include <algorithm>

#include "standin/DesignTables.h"
#include "standin/RandomDraw.h"

// Heroes on journeys. All events are drawn at the departure and are given when the hero is back.
namespace {

// These numbers are stored in accounts and sent to the client, so they must stay as they are.
// Finished is not stored here: stateOf derives it from a record that says Travelling.
enum JourneyState { AtHome, Travelling, Finished };
constexpr int hardLevel = 2;
// One event in so many brings something that only this hero finds.
constexpr int ownFindOdds = 4;
constexpr const char *provinces = "data_chuangdang_chuangdang", *drops = "data_chuangdangdrop_chuangdangdrop",
                     *stories = "data_chuangdangtext_chuangdangtext";

// The value can be changed if the account can.
decltype(auto) journeyTo(auto& account, const Json& province) {
    return account.storedValueFor("journey", province);
}

// The duration counts from 1 and picks an entry of waitTime, in seconds, while startTime is in
// milliseconds. With a duration of 2 and waitTime[1] at 3600, the hero is back 3,600,000 ms after
// the start.
long long journeyEndMs(const Json& journey) {
    const Json row = designTable(provinces).find(journey["mapId"]);
    return journey["startTime"].toLong() + row["waitTime"][journey["duration"].toInt() - 1].toLong() * 1000;
}

int stateOf(const Json& journey) {
    // This must be asked first, because a record set back to AtHome keeps its old startTime and
    // would otherwise count as Finished.
    if (journey["status"].toInt() == AtHome) return AtHome;
    return journeyEndMs(journey) <= nowMs() ? Finished : Travelling;
}

std::vector<Json> dropsInGroup(const Json& group) {
    std::vector<Json> all;
    for (const Json& row : designTable(drops).rows())
        if (row["group"].toInt() == group.toInt()) all.push_back(row);
    return all;
}

// A story with an id between the two given ones.
Json drawStory(Account& account, const Json& between) {
    std::vector<Json> all;
    for (const Json& row : designTable(stories).rows())
        if (row["id"].toInt() >= between[0].toInt() && row["id"].toInt() <= between[1].toInt())
            all.push_back(row["id"]);
    return all[std::size_t(drawRandomBelow(account, int(all.size())))];
}

// The rewards that only this hero can find.
std::vector<Json> dropsOnlyFor(const Json& row, int level, const Json& hero) {
    // The level picks the columns: level 2 reads role2, cls2 and roleDrop2, whose entries belong
    // together by index. A hero of too low a class does not end the search, so a later entry for
    // the same hero can still match.
    const std::string which = std::to_string(level);
    const Json heroes = row["role" + which];
    for (int i = 0; i < int(heroes.listSize()); ++i)
        if (heroes[i].toInt() == hero["resId"].toInt() && hero["cls"].toInt() >= row["cls" + which][i].toInt())
            return dropsInGroup(row["roleDrop" + which][i]);
    return {};
}

Json listJourneys(const Account& account) {
    std::vector<Json> all;
    for (const Json& row : designTable(provinces).rows()) {
        // The stored status stays Travelling after the hero is back, so the answer replaces it
        // with the state of this moment.
        const Json journey = journeyTo(account, row["id"]);
        all.push_back(journey.isObject() ? journey.with({{"status", stateOf(journey)}})
                                         : Json::object({{"mapId", row["id"]}, {"status", AtHome}}));
    }
    return all;
}

Json startJourney(Account& account, const Json& parameters) {
    const Json row = designTable(provinces).find(parameters["mapId"]),
               hero = account.findItem(BagKind::Hero, parameters["cardId"]);
    const int length = parameters["duration"].toInt(), level = parameters["level"].toInt();
    if (row.isNull() || length < 1 || length > 3 || level < 1 || level > hardLevel || isOwnFigure(hero))
        throw RequestRefused{ErrorCode::InvalidParameters, "the journey does not exist"};
    if (account["level"].toInt() < row["lockLv"].toInt())
        throw RequestRefused{ErrorCode::InvalidParameters, "the province is not open yet"};
    for (const Json& one : listJourneys(account)) {
        const int state = one["status"].toInt();
        // A finished journey also blocks its province, since a new record would overwrite rewards
        // not yet taken. The hero himself is blocked only while he travels.
        if (state != AtHome && one["mapId"].toInt() == row["id"].toInt())
            throw RequestRefused{ErrorCode::InvalidParameters, "another hero is in this province"};
        if (state == Travelling && one["resId"].toInt() == hero["resId"].toInt())
            throw RequestRefused{ErrorCode::InvalidParameters, "the hero is on another journey"};
    }
    // Payment follows the checks above, so a refusal by them costs nothing. Level 1 takes stamina
    // by the column tili, level 2 gold by yuanbao.
    account.pay(level == hardLevel ? StoredName("gold") : "physVal",
                row[level == hardLevel ? "yuanbao" : "tili"][length - 1].toLong());

    const std::vector<Json> usual = dropsInGroup(row["randomDrop"][level - 1]), own = dropsOnlyFor(row, level, hero);
    // Only whole intervals count: 4000 seconds with an event every 900 give 4 events, and the
    // remaining 400 bring none.
    const long long events = row["waitTime"][length - 1].toLong() / row["timeInterval"][level - 1].toLong();
    std::vector<Json> found, rewards;
    for (long long i = 0; i < events; ++i) {
        // If the hero has finds of his own, each event uses them with a chance of 1 in 4.
        // Otherwise no number is drawn for that choice.
        const Json drop =
            drawWeighted(account, !own.empty() && drawRandomBelow(account, ownFindOdds) == 0 ? own : usual);
        found.push_back(Json::object({{"eventId", drawStory(account, drop["textGroup"])},
                                      {"id", drop["itemId"]},
                                      {"type", drop["type"]},
                                      {"num", drop["num"]}}));
    }
    // Fixed rewards grow with the duration, not with the number of events: 100 pieces become 300
    // for a duration of 3.
    for (const Json& drop : dropsInGroup(row["fixedDrop"][level - 1]))
        rewards.push_back(
            Json::object({{"id", drop["itemId"]}, {"type", drop["type"]}, {"num", drop["num"].toLong() * length}}));
    account.recordDeed("roam", 1);
    return journeyTo(account, row["id"]) = Json::object({{"mapId", row["id"]},
                                                         {"status", Travelling},
                                                         {"startTime", nowMs()},
                                                         {"duration", length},
                                                         {"level", level},
                                                         {"resId", hero["resId"]},
                                                         {"cls", hero["cls"]},
                                                         {"reward", found},
                                                         {"finalReward", rewards}});
}

Json takeJourneyRewards(Account& account, const Json& parameters) {
    Account::StoredValue journey = journeyTo(account, parameters["mapId"]);
    if (stateOf(journey) != Finished)
        throw RequestRefused{ErrorCode::InvalidParameters, "no hero is back from this province"};
    std::vector<Json> gains;
    for (const char* part : {"reward", "finalReward"})
        for (const Json& one : journey[part]) gains.push_back(itemRecord(one["type"], one["id"], one["num"].toLong()));
    account.addRewards(gains);
    // The record has to leave Finished together with the payout: a second request then finds
    // AtHome and is refused.
    journey = journey.with({{"status", AtHome}, {"reward", Json::array({})}, {"finalReward", Json::array({})}});
    return Json::object({{"checkBag", Json::array({})}, {"rtnAry", gains}});
}

}  // namespace

const StoredNamesRegistration roamingStoredNames = {"journey"};
const HandlerRegistration roamingHandlers = {
    {"chuang.info", listJourneys}, {"chuang.enter", startJourney}, {"chuang.reward", takeJourneyRewards}};
