#include "standin/Dungeon.h"

#include <algorithm>
#include <cmath>

#include "data/OptionalColumns.h"
#include "standin/BattleSetup.h"
#include "standin/Chance.h"
#include "standin/Design.h"
#include "standin/LineUp.h"
#include "standin/Opens.h"
#include "standin/Tokens.h"
#include "standin/Welfare.h"

// The dungeons beside the campaign: elite dungeons one after the other, activity dungeons on several levels, and
// dungeons for true bodies. Only victories use up tries, which are restored at midnight.
namespace {

const OptionalColumns someDungeonRows{"data_huodongfuben_huodongfuben", {"prebattle", "guards"}};

constexpr int noTries = 800004, notOpen = -2;
// The id of the dungeon for true bodies among the activity dungeons.
constexpr int trueBodies = 7;
// The level of heroes that the client advises for true bodies.
constexpr int leastLevelForBodies = 50;
constexpr int waves = 3, richRounds = 5;
// Shares of the activity's power, small enough that one team can defeat all three waves.
constexpr double shareOfWave[] = {0.7, 0.78, 0.86};
constexpr const char *eliteTable = "data_jingyingfuben_jingyingfuben",
                     *activityTable = "data_huodongfuben_huodongfuben", *bodyTable = "data_zhenshenfuben_zhenshenfuben";

Json rowOf(const char* table, const Json& id) {
    const Json row = designTable(table).find(id);
    if (row.isNull()) throw RequestRefused{notOpen, fmt::format("{} has no {}", table, id.toString())};
    return row;
}

// The tries for one kind of dungeon on one day, stored as {"day", "used", "bought"}.
class Tries {
public:
    Tries(Account& account, Account::StoredValue kept, int free, const char* more)
        : account_(account), kept_(std::move(kept)), free_(free), more_(more) {
        if (kept_["day"].toLong() < currentDay())
            kept_ = Json::object({{"day", currentDay()}, {"used", 0}, {"bought", 0}});
    }
    int bought() const { return kept_["bought"].toInt(); }
    int left() const { return free_ + bought() - kept_["used"].toInt(); }
    int limit() const { return vipLimit(account_, more_); }
    int price() const { return 50 * (bought() + 1); }

    void use() {
        if (left() <= 0) throw RequestRefused{noTries};
        add("used");
    }
    void give(long long number) { add("used", -int(number)); }
    void buy() {
        if (bought() >= limit()) throw RequestRefused{notOpen, "no more today"};
        account_.pay("gold", price());
        add("bought");
    }
    std::vector<Json::Entry> told() const {
        return {{"surplusCnt", left()}, {"buyCnt", bought()}, {"spend", price()}, {"limit", limit()}};
    }

private:
    void add(const char* what, int number = 1) { kept_ = kept_.with({{what, kept_[what].toInt() + number}}); }
    Account& account_;
    Account::StoredValue kept_;
    const int free_;
    // The column of VIP privileges that limits how many can be bought.
    const char* const more_;
};

Tries eliteTries(Account& account) {
    return {account, account["eliteTries"], 3, "elites"};
}
Tries activityTries(Account& account, const Json& id) {
    return {account, account.storedValueFor("activityTries", id), 2, "activities"};
}
Tries bodyTries(Account& account) {
    return {account, account["bodyTries"], 2, "activities"};
}

// Dungeons are open on the days that their row names. The stored value `allDungeons` opens all of them.
bool isOpen(Account& account, const Json& row) {
    static constexpr const char* days[] = {"日", "一", "二", "三", "四", "五", "六"};
    const std::string when = row["index"].toString();
    return account["allDungeons"].toBool() || when == "每日" || when.find(days[(currentDay() + 4) % 7]) != when.npos;
}

// Requires the hero of the dungeon at a certain level.
bool isOpenFor(Account& account, const Json& row) {
    for (const Json& hero : account.itemsIn(BagKind::Hero))
        if (hero["resId"].toInt() == row["cardId"].toInt() && hero["level"].toInt() >= leastLevelForBodies) return true;
    return false;
}

BattleOutcome fight(Account& account, const std::vector<BattleFighter>& own, const std::vector<BattleFighter>& enemies,
                    const Json& power) {
    return simulateBattle(
        {.seed = nextBattleSeed(account), .ownFighters = own, .enemies = scaledToPower(enemies, power.toDouble())});
}

// Fighters who fall are missing in the following waves. The others start again with full health.
BattleOutcome fightWave(Account& account, int wave, std::vector<BattleFighter> own,
                        const std::vector<BattleFighter>& enemies, const Json& power) {
    std::vector<Json> fallen;
    if (wave > 1)
        for (const Json place : account.storedValueFor("fallenInWave", wave - 1)) fallen.push_back(place);
    for (const Json& place : fallen)
        if (place.toInt() < int(own.size())) own[std::size_t(place.toInt())].healthShare = 0;
    const BattleOutcome fought = fight(account, own, enemies, power);
    for (int place = 0; place < int(own.size()); ++place)
        if (own[std::size_t(place)].healthShare > 0 && fought.healthByCell[std::size_t(place)] <= 0)
            fallen.push_back(place);
    account.storedValueFor("fallenInWave", wave) = fallen;
    return fought;
}

Json reply(const BattleOutcome& fought, const std::vector<Json::Entry>& more) {
    return Json::object({{"0", ""},
                         {"1", Json::array({})},
                         {"2", Json::array({Json::parse(fought.record)})},
                         {"3", Json::array({})},
                         {"4", Json::array({})}})
        .with(more);
}

Json elite(Account& account) {
    return Json::object({{"0", ""},
                         {"1", account["eliteCleared"].toInt()},
                         {"2", Json::object(eliteTries(account).told())},
                         {"gold", account["gold"]}});
}

Json fightElite(Account& account, const Json& asked) {
    const Json row = rowOf(eliteTable, asked["id"]);
    const int id = row["id"].toInt(), wave = std::clamp(asked["npc"].toInt(1), 1, waves);
    if (id > account["eliteCleared"].toInt() + 1) throw RequestRefused{notOpen, "the one before is still to be won"};
    if (eliteTries(account).left() <= 0) throw RequestRefused{noTries};
    std::vector<BattleFighter> enemies = stageEnemies(row["prebattle"].toInt());
    const int boss = heroWithIcon(row["boss"]);
    if (wave == waves && boss) enemies[1] = boss;
    const BattleOutcome fought = fightWave(account, wave, lineUpFighters(account), enemies, row["arr_fight"][wave - 1]);

    std::vector<Json> things, coins;
    const bool over = wave == waves || !fought.isWon;
    if (wave == 1) account.recordDeed("elite", 1);
    if (over && fought.isWon) {
        eliteTries(account).use();
        account["eliteCleared"] = std::max(account["eliteCleared"].toInt(), id);
        const long long turn = account["fights"].toLong();  // Each victory gives two other items.
        for (const long long i : {turn % 5, (turn + 2) % 5})
            if (const Json item = row["arr_icon"][i]; !item.isNull()) things.push_back(itemRecord(item, 1));
        const int level =
            std::max(designTable("data_field_field").find(row["prebattle"].toInt() / 100)["level"].toInt(),
                     openingLevels(Feature::EliteDungeons)[0].toInt());
        coins = {itemRecord(7, 2, row["silver"].toLong()), itemRecord(7, 7, row["xiahun"].toLong()),
                 itemRecord(7, 6, stageExperience(level, 10))};
        addOrSetAside(account, things);
        account.addRewards(coins);
    }
    return reply(fought, {{"3", things},
                          {"4", coins},
                          {"5", Json::array({0, 0, over ? 0 : wave})},
                          {"6", account["level"]},
                          {"7", account["exp"]}});
}

Json buy(Account& account, Tries tries) {
    tries.buy();
    return Json::object(tries.told()).with({{"0", ""}, {"gold", account["gold"]}});
}

Json buyElite(Account& account) {
    return buy(account, eliteTries(account));
}

Json buyActivity(Account& account, const Json& asked) {
    const bool bodies = asked["aid"].toInt() == trueBodies;
    const auto meets = [&](const Json& row) { return isOpenFor(account, row); };
    if (bodies ? std::ranges::none_of(designTable(bodyTable).rows(), meets)
               : !isOpen(account, rowOf(activityTable, asked["aid"])))
        throw RequestRefused{0, bodies ? "真身副本中的武将尚无一人达到50级，暂不能挑战" : "今日未开放"};
    return buy(account, bodies ? bodyTries(account) : activityTries(account, asked["aid"]));
}

Json activities(Account& account) {
    std::vector<Json::Entry> all;
    for (const Json& row : designTable(activityTable).rows())
        all.push_back(
            {row["id"].toString(), Json::object(activityTries(account, row["id"]).told())
                                       .with({{"openCnt", isOpen(account, row) ? 1 : 0}, {"itemId", 0}, {"num", 0}})});
    return Json::object({{"0", ""}, {"1", Json::object(all)}, {"gold", account["gold"]}});
}

// The saved line-up as request text. By default the heroes of the usual line-up fight, without supporters.
std::string lineUpFor(Account& account, const Json& dungeon) {
    if (account.storedValueFor("lineUp", dungeon).isNull()) {
        std::string usual = "[";
        for (const Json& hero : account.itemsIn(BagKind::Hero))
            if (const int place = hero["pos"].toInt())
                usual += fmt::format("[{},{}],", hero["_id"].toString(), hero["cell"].toInt(place));
        return usual + "]";
    }
    return account.storedValueFor("lineUp", dungeon).toString();
}

Json detail(Account& account, const Json& asked) {
    const auto places = squadCells(lineUpFor(account, asked["aid"]));
    std::vector<Json> cards;
    std::vector<BattleFighter> team;
    for (const Json& hero : account.itemsIn(BagKind::Hero)) {
        if (asked["sysId"].toInt() == trueBodies && hero["level"].toInt() < leastLevelForBodies) continue;
        const auto place = std::ranges::find(places, hero["_id"].toString(), &std::pair<std::string, int>::first);
        const bool fights = place != places.end() && hero["supportPos"].toInt() == 0;
        if (fights) team.push_back(battleFighterOf(account, hero));
        cards.push_back(Json::object({{"cardId", hero["_id"]},
                                      {"resId", hero["resId"]},
                                      {"star", hero["star"]},
                                      {"cls", hero["cls"]},
                                      {"level", hero["level"]},
                                      {"initLife", hero["base"][0]},
                                      {"life", hero["base"][0]},
                                      {"anger", 2},
                                      {"pos", fights ? place->second : 0},
                                      {"order", fights ? int(place - places.begin()) + 1 : 0}}));
    }
    return Json::object({{"0", ""}, {"cards", cards}, {"attrack", totalPower(team)}, {"level", account["level"]}});
}

Json saveLineUp(Account& account, const Json& asked) {
    const long long power = totalPower(squadFighters(account, asked["fmt"].toString()));
    account.storedValueFor("lineUp", asked["aid"]) = asked["fmt"];
    return Json::object({{"0", ""}, {"zhandouLi", power}});
}

std::vector<Json> dropsOf(const Json& row, int grade) {
    std::vector<Json> things;
    for (int i = 0; i < int(row["dropid"][grade - 1].size()); ++i)
        things.push_back(itemRecord(row["droptype"][grade - 1][i], row["dropid"][grade - 1][i], 1 + grade));
    return things;
}

Json check(Account& account, const Json& asked) {
    const Json row = rowOf(activityTable, asked["aid"]);
    if (!isOpen(account, row)) throw RequestRefused{0, row["tips"].toString()};
    std::vector<Json> drops;
    for (int grade = 1; grade <= int(row["dropid"].size()); ++grade)
        for (const Json& thing : dropsOf(row, grade)) drops.push_back(thing);
    return account.fullBagsForAny(drops);
}

// Five rounds against an enemy who cannot be defeated. The reward is silver, in steps that follow from the damage.
Json robTheRich(Account& account) {
    constexpr int richMan = 61025;
    const long long usual = expectedPower(account["level"].toInt());
    const FighterValues rich(10'000'000, usual / 100, usual / 250, usual / 250);
    const BattleOutcome fought = ::simulateBattle({.seed = nextBattleSeed(account),
                                                   .maxRounds = richRounds,
                                                   .ownFighters = lineUpFighters(account),
                                                   .enemies = {0, {richMan, BattleFighter::defaultRank, rich}},
                                                   .enemyScale = 1.5});
    const long long damage = rich.health - Json::parse(fought.record)["f2"]["2"].toLong();
    const Json steps = designTable("data_jiefujipin_jiefujipin").rows();
    Json reached = steps[0].with({{"damage", 0}, {"sumsilver", 0}});
    for (const Json& step : steps)
        if (step["damage"].toLong() <= damage) reached = step;
    const double more = double(damage - reached["damage"].toLong()) * reached["per"].toDouble() / 1000;
    const long long silver = reached["sumsilver"].toLong() + (long long)std::ceil(more);
    const Json coins = Json::array({itemRecord(7, 2, silver)});
    activityTries(account, 1).use();
    account.addRewards(coins);
    return reply(fought, {{"4", coins}, {"5", Json::array({0})}, {"6", damage}, {"8", account["attack"]}});
}

// Each dungeon has its own guards, who take other cells in each wave.
std::vector<BattleFighter> guardsOf(const Json& dungeon, int wave) {
    constexpr std::size_t places[] = {1, 3, 5, 0, 2};
    const Json guards = dungeon["guards"];
    std::vector<BattleFighter> all(6, 0);
    for (const std::size_t place : places)
        all[place] = guards[std::ptrdiff_t((place + std::size_t(wave)) % guards.size())].toInt();
    return all;
}

Json fightActivity(Account& account, const Json& asked) {
    const Json row = rowOf(activityTable, asked["aid"]);
    if (!isOpen(account, row)) throw RequestRefused{0, row["tips"].toString()};
    if (activityTries(account, row["id"]).left() <= 0) throw RequestRefused{noTries};
    const int grade = asked["npcLv"].toInt(), wave = std::clamp(asked["npc"].toInt(1), 1, waves);
    if (wave == 1) account.recordDeed("activity", 1);
    if (row["id"].toInt() == 1) return robTheRich(account);

    if (grade < 1 || account["level"].toInt() < row["arr_prebattle"][grade - 1].toInt(1000))
        throw RequestRefused{notOpen, "that is too hard for him"};
    const std::vector<BattleFighter> own = squadFighters(account, asked["fmt"].toString());
    const BattleOutcome fought = fightWave(account, wave, own, guardsOf(row, wave),
                                           shareOfWave[wave - 1] * row["arr_fight"][grade - 1].toDouble());
    const bool over = wave == waves || !fought.isWon;
    std::vector<Json> things;
    if (over && fought.isWon) {
        activityTries(account, row["id"]).use();
        things = dropsOf(row, grade);
        addOrSetAside(account, things);
    }
    return reply(fought, {{"3", things}, {"5", Json::array({over ? 0 : wave})}, {"8", totalPower(own)}});
}

Json bodies(Account& account) {
    const Tries tries = bodyTries(account);
    std::vector<Json> all;
    for (const Json& row : designTable(bodyTable).rows())
        all.push_back(Json::object({{"fbId", row["id"]}, {"battleState", isOpenFor(account, row) ? 1 : 0}}));
    return Json::object({{"0", ""},
                         {"realBodyFBVOList", all},
                         {"lastFreeTimes", tries.left()},
                         {"todayBuyTimes", tries.bought()},
                         {"buyMoney", tries.price()},
                         {"gold", account["gold"]}});
}

Json fightBody(Account& account, const Json& asked) {
    const Json row = rowOf(bodyTable, asked["id"]);
    if (!isOpenFor(account, row)) throw RequestRefused{notOpen, "that true body is not open"};
    if (bodyTries(account).left() <= 0) throw RequestRefused{noTries};
    const int card = row["cardId"].toInt();
    const std::vector<BattleFighter> own = squadFighters(account, asked["fmt"].toString());
    if (std::ranges::find(own, card, &BattleFighter::heroId) == own.end())
        throw RequestRefused{notOpen, "his hero is not there"};
    const BattleOutcome fought = fight(account, own, {0, {card, 8}}, row["battle_point"]);
    std::vector<Json> things;
    if (fought.isWon) {
        bodyTries(account).use();
        const auto drop = [&](const Json& thing, const Json& odds) {
            if (randomBelow(account, 10'000) < odds.toInt())
                things.push_back(itemRecord(thing[0], thing[1], thing[2].toLong()));
        };
        drop(row["realId"], row["realprob"]);
        drop(row["soulId"], row["soulprob"]);
        addOrSetAside(account, things);
    }
    return reply(fought, {{"3", things}, {"5", Json::array({0})}, {"8", totalPower(own)}});
}

}  // namespace

std::vector<Json::Entry> dungeonBadges(Account& account) {
    int activities = 0;
    for (const Json& row : designTable(activityTable).rows())
        if (isOpen(account, row) && account["level"].toInt() >= row["arr_prebattle"][0].toInt())
            activities += activityTries(account, row["id"]).left();
    return {{"1", eliteTries(account).left()}, {"2", activities}, {"15", bodyTries(account).left()}};
}

void addEliteTries(Account& account, long long count) {
    eliteTries(account).give(count);
}

const StoredNamesRegistration dungeonKeeps = {"eliteCleared", "eliteTries",   "activityTries", "bodyTries",
                                              "allDungeons",  "fallenInWave", "lineUp"};
const HandlerRegistration dungeonAnswers = {{"actbattle.elite", elite},          {"actbattle.elitePve", fightElite},
                                            {"actbattle.buyElite", buyElite},    {"actbattle.actPveState", activities},
                                            {"actbattle.actDetail", detail},     {"actbattle.save", saveLineUp},
                                            {"actbattle.check", check},          {"actbattle.actPve", fightActivity},
                                            {"actbattle.actBuy", buyActivity},   {"actbattle.realbodypve", bodies},
                                            {"actbattle.rbPveBattle", fightBody}};
