/*
 * Runs the battles of three kinds of dungeon and keeps their daily tries. A fight request names
 * its dungeon and, where there are several waves, the wave; the code checks access and tries,
 * simulates one battle and answers with its record. Between the waves only the list of fallen
 * fighters is stored, so each request continues from the one before it. A try is taken and rewards
 * are given after the last wave is won, except for the rich man, whose single fight always counts.
 * Requests, badges and gifts of tries share one class that counts tries in values stored on the
 * account.
 */
#include "standin/Dungeon.h"

#include <algorithm>
#include <cmath>

#include "data/OptionalColumnsRegistrar.h"
#include "data/Price.h"
#include "standin/BattleSetup.h"
#include "standin/DesignTables.h"
#include "standin/LineUp.h"
#include "standin/RandomDraw.h"
#include "standin/RewardCentre.h"
#include "standin/Tokens.h"
#include "standin/Unlocks.h"

// The dungeons beside the campaign: elite dungeons one after the other, activity dungeons on several levels, and
// dungeons for true bodies. Only victories use up tries, which are restored at midnight.
namespace {

const OptionalColumnsRegistrar optionalDungeonColumns{"data_huodongfuben_huodongfuben", {"prebattle", "guards"}};

// The id of the dungeon for true bodies among the activity dungeons.
constexpr int trueBodyDungeon = 7;
// The level of heroes that the client advises for true bodies.
constexpr int minTrueBodyLevel = 50;
constexpr int waveCount = 3, maxRewardRounds = 5;
// Shares of the activity's power, small enough that one team can defeat all three waves.
constexpr double wavePowerShares[] = {0.7, 0.78, 0.86};
constexpr const char *eliteTable = "data_jingyingfuben_jingyingfuben",
                     *activityTable = "data_huodongfuben_huodongfuben",
                     *trueBodyTable = "data_zhenshenfuben_zhenshenfuben";

// The tries for one kind of dungeon on one day, stored as {"day", "used", "bought"}.
class DungeonTries {
public:
    DungeonTries(Account& account, Account::StoredValue kept, int free, const char* more)
        : account_(account), storedTries_(std::move(kept)), freeCount_(free), limitColumn_(more) {
        // Tries from an earlier day, bought ones included, are dropped as soon as anything asks
        // for them. This is why even a question about the remaining tries can change the account.
        if (storedTries_["day"].toLong() < currentDay())
            storedTries_ = Json::object({{"day", currentDay()}, {"used", 0}, {"bought", 0}});
    }
    int boughtCount() const { return storedTries_["bought"].toInt(); }
    // With 3 free tries, 1 bought and 2 used, 2 remain.
    int remainingCount() const { return freeCount_ + boughtCount() - storedTries_["used"].toInt(); }
    int purchaseLimit() const { return vipLimit(account_, limitColumn_); }
    // The price depends on the purchases of the day: 50 gold for the first try, then 100, then
    // 150.
    int nextPrice() const { return 50 * (boughtCount() + 1); }

    void useOne() {
        if (remainingCount() <= 0) throw RequestRefused{ErrorCode::NoChallengesLeft};
        changeStored("used");
    }
    // Given tries lower the used count, which may fall below zero: with 3 free and none used, a
    // gift of 2 stores -2 and leaves 5. They cost nothing, do not count as bought and so do not
    // raise the price. They end with the day.
    void addTries(long long number) { changeStored("used", -int(number)); }
    void buyOne() {
        if (boughtCount() >= purchaseLimit())
            throw RequestRefused{ErrorCode::InvalidParameters, "no more tries can be bought today"};
        // The payment must come before the count, because counting the purchase raises the price.
        account_.pay("gold", nextPrice());
        changeStored("bought");
    }
    std::vector<Json::Entry> replyFields() const {
        return {{"surplusCnt", remainingCount()},
                {"buyCnt", boughtCount()},
                {"spend", nextPrice()},
                {"limit", purchaseLimit()}};
    }

private:
    void changeStored(const char* what, int number = 1) {
        // The changed object is written back as a whole. This stores it in the account, so even a
        // short-lived DungeonTries leaves its change behind.
        storedTries_ = storedTries_.with({{what, storedTries_[what].toInt() + number}});
    }
    Account& account_;
    Account::StoredValue storedTries_;
    const int freeCount_;
    // The column of VIP privileges that limits how many can be bought.
    const char* const limitColumn_;
};

DungeonTries eliteTries(Account& account) {
    // Three free tries are shared by all elite dungeons.
    return {account, account["eliteTries"], 3, "elites"};
}
DungeonTries activityTries(Account& account, const Json& id) {
    // Each activity dungeon has two free tries and a counter of its own, stored under its id.
    return {account, account.storedValueFor("activityTries", id), 2, "activities"};
}
DungeonTries trueBodyTries(Account& account) {
    // All dungeons for true bodies share one counter. The limit for buying comes from the same VIP
    // column as for activity dungeons, but purchases are counted apart.
    return {account, account["bodyTries"], 2, "activities"};
}

// Dungeons are open on the days that their row names. The stored value `allDungeons` opens all of them.
bool isOpenToday(const Account& account, const Json& row) {
    static constexpr const char* days[] = {"日", "一", "二", "三", "四", "五", "六"};
    // The text can name several days, and finding the sign of today in it is enough. Day 0 gives
    // index 4, 四, as 1 January 1970 was a Thursday; day 3 gives index 0, 日, a Sunday.
    const std::string when = row["index"].toString();
    return account["allDungeons"].toBool() || when == "每日" || when.find(days[(currentDay() + 4) % 7]) != when.npos;
}

// Requires the hero of the dungeon at a certain level.
bool hasRequiredHero(const Account& account, const Json& row) {
    // One hero must meet both conditions. A different hero of level 50 does not help.
    for (const Json& hero : account.itemsIn(BagKind::Hero))
        if (hero["resId"].toInt() == row["cardId"].toInt() && hero["level"].toInt() >= minTrueBodyLevel) return true;
    return false;
}

BattleOutcome simulateDungeonBattle(Account& account, const std::vector<BattleFighter>& own,
                                    const std::vector<BattleFighter>& enemies, const Json& power) {
    // The strength of the enemies comes from the given power and not from their own values, so the
    // tables decide how hard a dungeon is.
    return simulateBattle(
        {.seed = takeBattleSeed(account), .ownFighters = own, .enemies = scaledToPower(enemies, power.toDouble())});
}

// Fighters who fall are missing in the following waves. The others start again with full health.
BattleOutcome simulateWave(Account& account, int wave, std::vector<BattleFighter> own,
                           const std::vector<BattleFighter>& enemies, const Json& power) {
    // The list grows from wave to wave. If cell 2 falls in the first wave and cell 4 in the
    // second, the lists are [2] and [2, 4], so the third wave needs only the second list. The
    // first wave starts with an empty one.
    std::vector<Json> fallen;
    if (wave > 1)
        for (const Json place : account.storedValueFor("fallenInWave", wave - 1)) fallen.push_back(place);
    for (const Json& place : fallen)
        if (place.toInt() < int(own.size())) own[std::size_t(place.toInt())].healthShare = 0;
    const BattleOutcome fought = simulateDungeonBattle(account, own, enemies, power);
    // Fighters who were already missing have no health share and are not added again. A place has
    // the same index in the line-up and in the health after the battle.
    for (int place = 0; place < int(own.size()); ++place)
        if (own[std::size_t(place)].healthShare > 0 && fought.healthByCell[std::size_t(place)] <= 0)
            fallen.push_back(place);
    account.storedValueFor("fallenInWave", wave) = fallen;
    return fought;
}

Json battleReplyWith(const BattleOutcome& fought, const std::vector<Json::Entry>& more) {
    // These are the default parts of the answer. Entries in `more` with the same key replace them,
    // so each dungeon names only what it fills.
    return Json::object({{"0", ""},
                         {"1", Json::array({})},
                         {"2", Json::array({Json::parse(fought.record)})},
                         {"3", Json::array({})},
                         {"4", Json::array({})}})
        .with(more);
}

Json eliteReply(Account& account) {
    return Json::object({{"0", ""},
                         {"1", account["eliteCleared"].toInt()},
                         {"2", Json::object(eliteTries(account).replyFields())},
                         {"gold", account["gold"]}});
}

Json fightElite(Account& account, const Json& parameters) {
    const Json row = requiredDesignRow(eliteTable, parameters["id"]);
    const int id = row["id"].toInt(), wave = std::clamp(parameters["npc"].toInt(1), 1, waveCount);
    // Dungeons already won can be fought again, and only the next one is new: after dungeon 4, the
    // ids up to 5 are allowed.
    if (id > account["eliteCleared"].toInt() + 1)
        throw RequestRefused{ErrorCode::InvalidParameters, "the previous dungeon is not won yet"};
    // Checked in every wave, but the try is used up only by the victory in the last one. A lost
    // run costs nothing.
    if (eliteTries(account).remainingCount() <= 0) throw RequestRefused{ErrorCode::NoChallengesLeft};
    std::vector<BattleFighter> enemies = stageEnemies(row["prebattle"].toInt());
    const int boss = heroWithIcon(row["boss"]);
    // The boss takes the second cell in the last wave. If no hero has the icon, the usual enemy
    // stays there.
    if (wave == waveCount && boss) enemies[1] = boss;
    const BattleOutcome fought =
        simulateWave(account, wave, lineUpFighters(account), enemies, row["arr_fight"][wave - 1]);

    std::vector<Json> items, coins;
    const bool over = wave == waveCount || !fought.isWon;
    // The attempt counts as a deed once for each run, at its first wave, whether or not it is won.
    if (wave == 1) account.recordDeed("elite", 1);
    if (over && fought.isWon) {
        eliteTries(account).useOne();
        // Repeating an earlier dungeon must not lower the progress, so the larger id is kept.
        account["eliteCleared"] = std::max(account["eliteCleared"].toInt(), id);
        const long long turn = account["fights"].toLong();  // Each victory gives two other items.
        // The two indexes are always different, since they are 2 apart in a circle of 5: turn 4
        // gives 4 and 1. An index without an item is left out.
        for (const long long i : {turn % 5, (turn + 2) % 5})
            if (const Json item = row["arr_icon"][i]; !item.isNull()) items.push_back(itemRecord(item, 1));
        // The experience follows the level of the campaign field that the enemies come from. A
        // stage number such as 1203 belongs to field 12. The level is never lower than the one
        // that opens elite dungeons.
        const int level =
            std::max(designTable("data_field_field").find(row["prebattle"].toInt() / 100)["level"].toInt(),
                     openingLevels(Feature::EliteDungeons)[0].toInt());
        coins = {itemRecord(Currency::Silver, row["silver"].toLong()),
                 itemRecord(Currency::HeroEssence, row["xiahun"].toLong()),
                 itemRecord(Currency::Experience, stageExperience(level, 10))};
        addOrSetAside(account, items);
        account.addRewards(coins);
    }
    // The last number of "5" is the wave just won while the run goes on. It is 0 when the run is
    // over, by a defeat or after the third wave.
    return battleReplyWith(fought, {{"3", items},
                                    {"4", coins},
                                    {"5", Json::array({0, 0, over ? 0 : wave})},
                                    {"6", account["level"]},
                                    {"7", account["exp"]}});
}

Json buyTry(const Account& account, DungeonTries tries) {
    // `tries` is a copy, but it writes to the values stored in the account. The reply is built
    // afterwards and so shows the new count, the price of the next try and the gold that is left.
    tries.buyOne();
    return Json::object(tries.replyFields()).with({{"0", ""}, {"gold", account["gold"]}});
}

Json buyEliteTry(Account& account) {
    return buyTry(account, eliteTries(account));
}

Json buyActivityTry(Account& account, const Json& parameters) {
    const bool bodies = parameters["aid"].toInt() == trueBodyDungeon;
    const auto meets = [&](const Json& row) { return hasRequiredHero(account, row); };
    // For true bodies it is enough that the player has the hero of any one dungeon. Other dungeons
    // must be open today, so nobody pays for a try that cannot be used before it ends at midnight.
    if (bodies ? std::ranges::none_of(designTable(trueBodyTable).rows(), meets)
               : !isOpenToday(account, requiredDesignRow(activityTable, parameters["aid"])))
        throw RequestRefused{bodies ? "真身副本中的武将尚无一人达到50级，暂不能挑战" : "今日未开放"};
    return buyTry(account, bodies ? trueBodyTries(account) : activityTries(account, parameters["aid"]));
}

Json listActivities(Account& account) {
    std::vector<Json::Entry> all;
    // Closed dungeons are listed as well, with openCnt 0.
    for (const Json& row : designTable(activityTable).rows())
        all.push_back({row["id"].toString(),
                       Json::object(activityTries(account, row["id"]).replyFields())
                           .with({{"openCnt", isOpenToday(account, row) ? 1 : 0}, {"itemId", 0}, {"num", 0}})});
    return Json::object({{"0", ""}, {"1", Json::object(all)}, {"gold", account["gold"]}});
}

// The saved line-up as request text. By default the heroes of the usual line-up fight, without supporters.
std::string savedLineUp(const Account& account, const Json& dungeon) {
    if (account.storedValueFor("lineUp", dungeon).isNull()) {
        // Heroes in cells 2 and 5 give a text like "[[12,2],[15,5],]". The comma after the last
        // pair stays, so squadCells has to accept it. A hero without a cell of its own takes the
        // number of its place.
        std::string usual = "[";
        for (const Json& hero : account.itemsIn(BagKind::Hero))
            if (const int place = hero["pos"].toInt())
                usual += fmt::format("[{},{}],", hero["_id"].toString(), hero["cell"].toInt(place));
        return usual + "]";
    }
    return account.storedValueFor("lineUp", dungeon).toString();
}

Json lineUpReplyFor(const Account& account, const Json& parameters) {
    const auto places = squadCells(savedLineUp(account, parameters["aid"]));
    std::vector<Json> cards;
    std::vector<BattleFighter> team;
    for (const Json& hero : account.itemsIn(BagKind::Hero)) {
        // Heroes below level 50 do not appear at all on the page for true bodies.
        if (parameters["sysId"].toInt() == trueBodyDungeon && hero["level"].toInt() < minTrueBodyLevel) continue;
        const auto place = std::ranges::find(places, hero["_id"].toString(), &std::pair<std::string, int>::first);
        // A hero who now supports another one is not shown as fighting, even if the saved line-up
        // still names it.
        const bool fights = place != places.end() && hero["supportPos"].toInt() == 0;
        if (fights) team.push_back(battleFighterOf(account, hero));
        // Position and order are 0 for heroes who only stand on the bench. The order is the place
        // in the saved text, counted from 1.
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

Json saveLineUp(Account& account, const Json& parameters) {
    // The power is worked out before the line-up is stored, so a text that squadFighters refuses
    // by throwing replaces nothing.
    const long long power = totalPower(squadFighters(account, parameters["fmt"].toString()));
    account.storedValueFor("lineUp", parameters["aid"]) = parameters["fmt"];
    return Json::object({{"0", ""}, {"zhandouLi", power}});
}

std::vector<Json> itemDrops(const Json& row, int grade) {
    std::vector<Json> items;
    // Grades count from 1 and the columns from 0. Harder grades give more of each item: 2 in grade
    // 1, 4 in grade 3.
    for (int i = 0; i < int(row["dropid"][grade - 1].listSize()); ++i)
        items.push_back(itemRecord(row["droptype"][grade - 1][i], row["dropid"][grade - 1][i], 1 + grade));
    return items;
}

Json checkBags(const Account& account, const Json& parameters) {
    const Json row = requiredDesignRow(activityTable, parameters["aid"]);
    if (!isOpenToday(account, row)) throw RequestRefused{row["tips"].toString()};
    // The request does not say which grade will be fought, so the drops of all grades are checked.
    std::vector<Json> drops;
    for (int grade = 1; grade <= int(row["dropid"].listSize()); ++grade)
        for (const Json& item : itemDrops(row, grade)) drops.push_back(item);
    return account.fullBagsForAny(drops);
}

// Five rounds against an enemy who cannot be defeated. The reward is silver, in steps that follow from the damage.
Json fightRichMan(Account& account) {
    constexpr int richMan = 61025;
    // The enemy grows with the player's level, but its attack is small beside the power expected
    // of the player. The battle ends after five rounds at the latest.
    const long long usual = expectedPower(account["level"].toInt());
    const FighterValues rich(10'000'000, usual / 100, usual / 250, usual / 250);
    const BattleOutcome fought = ::simulateBattle({.seed = takeBattleSeed(account),
                                                   .maxRounds = maxRewardRounds,
                                                   .ownFighters = lineUpFighters(account),
                                                   .enemies = {0, {richMan, BattleFighter::defaultRank, rich}},
                                                   .enemyScale = 1.5});
    // The damage is the starting health less the health that the record reports at the end.
    const long long damage = rich.health - Json::parse(fought.record)["f2"]["2"].toLong();
    const Json steps = designTable("data_jiefujipin_jiefujipin").rows();
    // This stands for the stretch below the first step: it starts at no damage and no silver, but
    // already pays by the rate of the first step. The table needs at least one row.
    Json reached = steps[0].with({{"damage", 0}, {"sumsilver", 0}});
    // The last step that the damage reaches wins, so the steps must be sorted by rising damage.
    for (const Json& step : steps)
        if (step["damage"].toLong() <= damage) reached = step;
    // Damage beyond the step is paid by its rate for each thousand and rounded up. With a step at
    // 4000 damage worth 800 silver and a rate of 50, a damage of 5000 gives 800 + 50 = 850.
    const double more = double(damage - reached["damage"].toLong()) * reached["per"].toDouble() / 1000;
    const long long silver = reached["sumsilver"].toLong() + (long long)std::ceil(more);
    const Json coins = Json::array({itemRecord(Currency::Silver, silver)});
    // The try is used whatever the outcome. The caller has already checked that one is left.
    activityTries(account, 1).useOne();
    account.addRewards(coins);
    return battleReplyWith(fought, {{"4", coins}, {"5", Json::array({0})}, {"6", damage}, {"8", account["attack"]}});
}

// Each dungeon has its own guards, who take other cells in each wave.
std::vector<BattleFighter> guardsInWave(const Json& dungeon, int wave) {
    constexpr std::size_t places[] = {1, 3, 5, 0, 2};
    const Json guards = dungeon["guards"];
    // Of the six cells, cell 4 stays empty, which 0 stands for.
    std::vector<BattleFighter> all(6, 0);
    for (const std::size_t place : places)
        all[place] = guards[std::ptrdiff_t((place + std::size_t(wave)) % guards.listSize())].toInt();
    return all;
}

Json fightActivity(Account& account, const Json& parameters) {
    const Json row = requiredDesignRow(activityTable, parameters["aid"]);
    if (!isOpenToday(account, row)) throw RequestRefused{row["tips"].toString()};
    if (activityTries(account, row["id"]).remainingCount() <= 0) throw RequestRefused{ErrorCode::NoChallengesLeft};
    const int grade = parameters["npcLv"].toInt(), wave = std::clamp(parameters["npc"].toInt(1), 1, waveCount);
    if (wave == 1) account.recordDeed("activity", 1);
    // The rich man has neither grades nor waves, so he is split off before the grade is checked.
    if (row["id"].toInt() == 1) return fightRichMan(account);

    // A grade for which the row names no level counts as level 1000, which refuses it to players
    // below that.
    if (grade < 1 || account["level"].toInt() < row["arr_prebattle"][grade - 1].toInt(1000))
        throw RequestRefused{ErrorCode::InvalidParameters, "the player's level is too low"};
    const std::vector<BattleFighter> own = squadFighters(account, parameters["fmt"].toString());
    // The table gives the power of a grade and each wave has a share of it: 10,000 becomes 7,000,
    // 7,800 and 8,600.
    const BattleOutcome fought = simulateWave(account, wave, own, guardsInWave(row, wave),
                                              wavePowerShares[wave - 1] * row["arr_fight"][grade - 1].toDouble());
    const bool over = wave == waveCount || !fought.isWon;
    std::vector<Json> items;
    if (over && fought.isWon) {
        activityTries(account, row["id"]).useOne();
        items = itemDrops(row, grade);
        addOrSetAside(account, items);
    }
    return battleReplyWith(fought, {{"3", items}, {"5", Json::array({over ? 0 : wave})}, {"8", totalPower(own)}});
}

Json listTrueBodies(Account& account) {
    const DungeonTries tries = trueBodyTries(account);
    std::vector<Json> all;
    // Each dungeon is listed; battleState tells whether the player has its hero at the required
    // level.
    for (const Json& row : designTable(trueBodyTable).rows())
        all.push_back(Json::object({{"fbId", row["id"]}, {"battleState", hasRequiredHero(account, row) ? 1 : 0}}));
    return Json::object({{"0", ""},
                         {"realBodyFBVOList", all},
                         {"lastFreeTimes", tries.remainingCount()},
                         {"todayBuyTimes", tries.boughtCount()},
                         {"buyMoney", tries.nextPrice()},
                         {"gold", account["gold"]}});
}

Json fightTrueBody(Account& account, const Json& parameters) {
    const Json row = requiredDesignRow(trueBodyTable, parameters["id"]);
    if (!hasRequiredHero(account, row))
        throw RequestRefused{ErrorCode::InvalidParameters, "the required hero is missing"};
    if (trueBodyTries(account).remainingCount() <= 0) throw RequestRefused{ErrorCode::NoChallengesLeft};
    const int card = row["cardId"].toInt();
    const std::vector<BattleFighter> own = squadFighters(account, parameters["fmt"].toString());
    // Owning the hero is not enough, it must also stand in the line-up of this request.
    if (std::ranges::find(own, card, &BattleFighter::heroId) == own.end())
        throw RequestRefused{ErrorCode::InvalidParameters, "the required hero does not fight"};
    // There is only one wave, so no fallen fighters are carried over. The single enemy, in the
    // second cell, is the same hero that the dungeon requires.
    const BattleOutcome fought = simulateDungeonBattle(account, own, {0, {card, 8}}, row["battle_point"]);
    std::vector<Json> items;
    if (fought.isWon) {
        trueBodyTries(account).useOne();
        const auto drop = [&](const Json& item, const Json& odds) {
            // The odds are in ten-thousandths: 2,500 is a chance of 25 percent, 10,000 is certain
            // and 0 never drops.
            if (drawRandomBelow(account, 10'000) < odds.toInt())
                items.push_back(itemRecord(item[0], item[1], item[2].toLong()));
        };
        // The two drops are drawn independently, so a victory can give both, one or none.
        drop(row["realId"], row["realprob"]);
        drop(row["soulId"], row["soulprob"]);
        addOrSetAside(account, items);
    }
    return battleReplyWith(fought, {{"3", items}, {"5", Json::array({0})}, {"8", totalPower(own)}});
}

}  // namespace

std::vector<Json::Entry> dungeonBadges(Account& account) {
    int activities = 0;
    // Only dungeons that the player could enter now are counted: open today, with the level for
    // their first grade reached.
    for (const Json& row : designTable(activityTable).rows())
        if (isOpenToday(account, row) && account["level"].toInt() >= row["arr_prebattle"][0].toInt())
            activities += activityTries(account, row["id"]).remainingCount();
    return {{"1", eliteTries(account).remainingCount()},
            {"2", activities},
            {"15", trueBodyTries(account).remainingCount()}};
}

void addEliteTries(Account& account, long long count) {
    // The gift goes to today's tries and is lost at midnight if it is not used.
    eliteTries(account).addTries(count);
}

// Names of the values that the dungeons keep in the account: progress, tries, fallen fighters and
// line-ups.
const StoredNamesRegistration dungeonStoredNames = {"eliteCleared", "eliteTries",   "activityTries", "bodyTries",
                                                    "allDungeons",  "fallenInWave", "lineUp"};
const HandlerRegistration dungeonHandlers = {
    {"actbattle.elite", eliteReply},         {"actbattle.elitePve", fightElite},
    {"actbattle.buyElite", buyEliteTry},     {"actbattle.actPveState", listActivities},
    {"actbattle.actDetail", lineUpReplyFor}, {"actbattle.save", saveLineUp},
    {"actbattle.check", checkBags},          {"actbattle.actPve", fightActivity},
    {"actbattle.actBuy", buyActivityTry},    {"actbattle.realbodypve", listTrueBodies},
    {"actbattle.rbPveBattle", fightTrueBody}};
