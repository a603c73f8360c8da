#include "standin/Dungeon.h"

#include <algorithm>
#include <cmath>

#include "data/SomeRows.h"
#include "standin/Chance.h"
#include "standin/Design.h"
#include "standin/Fight.h"
#include "standin/LineUp.h"
#include "standin/Opens.h"
#include "standin/Tokens.h"
#include "standin/Welfare.h"

// The dungeons beside the campaign: elite ones one after the other, activities on several levels, and true bodies.
// Tries come back at midnight; only fights that were won take one.
namespace {

const SomeRows someDungeonRows{"data_huodongfuben_huodongfuben", {"prebattle", "guards"}};

constexpr int noTries = 800004, notOpen = -2;
constexpr int trueBodies = 7;            // their number among the activities
constexpr int leastLevelForBodies = 50;  // of a hero, as their advice says
constexpr int waves = 3, richRounds = 5;
constexpr double shareOfWave[] = {0.7, 0.78, 0.86};  // of an activity's power, so that it is enough for all three
constexpr const char *eliteTable = "data_jingyingfuben_jingyingfuben",
                     *activityTable = "data_huodongfuben_huodongfuben", *bodyTable = "data_zhenshenfuben_zhenshenfuben";

Value rowOf(const char* table, const Value& id) {
    const Value row = design(table).find(id);
    if (row.isNull()) throw Refused{notOpen, fmt::format("{} has no {}", table, id.toString())};
    return row;
}

// Tries of one kind, as the account keeps them: {"day", "used", "bought"}.
class Tries {
public:
    Tries(Account& account, Account::Kept kept, int free, const char* more)
        : account_(account), kept_(std::move(kept)), free_(free), more_(more) {
        if (kept_["day"].toLong() < today()) kept_ = Value::object({{"day", today()}, {"used", 0}, {"bought", 0}});
    }
    int bought() const { return kept_["bought"].toInt(); }
    int left() const { return free_ + bought() - kept_["used"].toInt(); }
    int limit() const { return allowed(account_, more_); }
    int price() const { return 50 * (bought() + 1); }

    void use() {
        if (left() <= 0) throw Refused{noTries};
        add("used");
    }
    void give(long long number) { add("used", -int(number)); }
    void buy() {
        if (bought() >= limit()) throw Refused{notOpen, "no more today"};
        account_.spend("gold", price());
        add("bought");
    }
    std::vector<Value::Entry> told() const {
        return {{"surplusCnt", left()}, {"buyCnt", bought()}, {"spend", price()}, {"limit", limit()}};
    }

private:
    void add(const char* what, int number = 1) { kept_ = kept_.with({{what, kept_[what].toInt() + number}}); }
    Account& account_;
    Account::Kept kept_;
    const int free_;
    const char* const more_;  // the privilege that says how many can be bought
};

Tries eliteTries(Account& account) {
    return {account, account["eliteTries"], 3, "elites"};
}
Tries activityTries(Account& account, const Value& id) {
    return {account, account.at("activityTries", id), 2, "activities"};
}
Tries bodyTries(Account& account) {
    return {account, account["bodyTries"], 2, "activities"};
}

// Each is open on the days that its row names; an account may say otherwise.
bool isOpen(Account& account, const Value& row) {
    static constexpr const char* days[] = {"日", "一", "二", "三", "四", "五", "六"};
    const std::string when = row["index"].toString();
    return account["allDungeons"].toBool() || when == "每日" || when.find(days[(today() + 4) % 7]) != when.npos;
}

// Only who has the hero, and has taught him enough, can meet his true body.
bool isOpenFor(Account& account, const Value& row) {
    for (const Value& hero : account.list(BAG_TYPE::xiake))
        if (hero["resId"].toInt() == row["cardId"].toInt() && hero["level"].toInt() >= leastLevelForBodies) return true;
    return false;
}

Fought fight(Account& account, const std::vector<Warrior>& own, const std::vector<Warrior>& enemies,
             const Value& power) {
    return fought({.seed = nextFight(account), .own = own, .enemies = withPower(enemies, power.toDouble())});
}

// Whoever falls is missing in the waves that follow, where the others are fresh again.
Fought fightWave(Account& account, int wave, std::vector<Warrior> own, const std::vector<Warrior>& enemies,
                 const Value& power) {
    std::vector<Value> fallen;
    if (wave > 1)
        for (const Value place : account.at("fallenInWave", wave - 1)) fallen.push_back(place);
    for (const Value& place : fallen)
        if (place.toInt() < int(own.size())) own[std::size_t(place.toInt())].health = 0;
    const Fought fought = fight(account, own, enemies, power);
    for (int place = 0; place < int(own.size()); ++place)
        if (own[std::size_t(place)].health > 0 && fought.health[std::size_t(place)] <= 0) fallen.push_back(place);
    account.at("fallenInWave", wave) = fallen;
    return fought;
}

Value reply(const Fought& fought, const std::vector<Value::Entry>& more) {
    return Value::object({{"0", ""},
                          {"1", Value::array({})},
                          {"2", Value::array({Value::parse(fought.record)})},
                          {"3", Value::array({})},
                          {"4", Value::array({})}})
        .with(more);
}

Value elite(Account& account) {
    return Value::object({{"0", ""},
                          {"1", account["eliteCleared"].toInt()},
                          {"2", Value::object(eliteTries(account).told())},
                          {"gold", account["gold"]}});
}

Value fightElite(Account& account, const Value& asked) {
    const Value row = rowOf(eliteTable, asked["id"]);
    const int id = row["id"].toInt(), wave = std::clamp(asked["npc"].toInt(1), 1, waves);
    if (id > account["eliteCleared"].toInt() + 1) throw Refused{notOpen, "the one before is still to be won"};
    if (eliteTries(account).left() <= 0) throw Refused{noTries};
    std::vector<Warrior> enemies = enemiesOf(row["prebattle"].toInt());
    const int boss = cardWith(row["boss"]);
    if (wave == waves && boss) enemies[1] = boss;
    const Fought fought = fightWave(account, wave, warriorsOf(account), enemies, row["arr_fight"][wave - 1]);

    std::vector<Value> things, coins;
    const bool over = wave == waves || !fought.won;
    if (wave == 1) account.did("elite", 1);
    if (over && fought.won) {
        eliteTries(account).use();
        account["eliteCleared"] = std::max(account["eliteCleared"].toInt(), id);
        const long long turn = account["fights"].toLong();  // another two of them each time
        for (const long long i : {turn % 5, (turn + 2) % 5})
            if (const Value item = row["arr_icon"][i]; !item.isNull()) things.push_back(prize(item, 1));
        const int level = std::max(design("data_field_field").find(row["prebattle"].toInt() / 100)["level"].toInt(),
                                   levelsOf(OPENCHECK_TYPE::JiYing_FuBen)[0].toInt());
        coins = {prize(7, 2, row["silver"].toLong()), prize(7, 7, row["xiahun"].toLong()),
                 prize(7, 6, taught(level, 10))};
        bring(account, things);
        account.give(coins);
    }
    return reply(fought, {{"3", things},
                          {"4", coins},
                          {"5", Value::array({0, 0, over ? 0 : wave})},
                          {"6", account["level"]},
                          {"7", account["exp"]}});
}

Value buy(Account& account, Tries tries) {
    tries.buy();
    return Value::object(tries.told()).with({{"0", ""}, {"gold", account["gold"]}});
}

Value buyElite(Account& account) {
    return buy(account, eliteTries(account));
}

Value buyActivity(Account& account, const Value& asked) {
    const bool bodies = asked["aid"].toInt() == trueBodies;
    const auto meets = [&](const Value& row) { return isOpenFor(account, row); };
    if (bodies ? std::ranges::none_of(design(bodyTable).rows(), meets)
               : !isOpen(account, rowOf(activityTable, asked["aid"])))
        throw Refused{0, bodies ? "真身副本中的武将尚无一人达到50级，暂不能挑战" : "今日未开放"};
    return buy(account, bodies ? bodyTries(account) : activityTries(account, asked["aid"]));
}

Value activities(Account& account) {
    std::vector<Value::Entry> all;
    for (const Value& row : design(activityTable).rows())
        all.push_back(
            {row["id"].toString(), Value::object(activityTries(account, row["id"]).told())
                                       .with({{"openCnt", isOpen(account, row) ? 1 : 0}, {"itemId", 0}, {"num", 0}})});
    return Value::object({{"0", ""}, {"1", Value::object(all)}, {"gold", account["gold"]}});
}

// Whoever has chosen nobody yet brings those who fight elsewhere. Supporters keep out.
std::string lineUpFor(Account& account, const Value& dungeon) {
    if (account.at("lineUp", dungeon).isNull()) {
        std::string usual = "[";
        for (const Value& hero : account.list(BAG_TYPE::xiake))
            if (const int place = hero["pos"].toInt())
                usual += fmt::format("[{},{}],", hero["_id"].toString(), hero["cell"].toInt(place));
        return usual + "]";
    }
    return account.at("lineUp", dungeon).toString();
}

Value detail(Account& account, const Value& asked) {
    const auto places = placesIn(lineUpFor(account, asked["aid"]));
    std::vector<Value> cards;
    std::vector<Warrior> team;
    for (const Value& hero : account.list(BAG_TYPE::xiake)) {
        if (asked["sysId"].toInt() == trueBodies && hero["level"].toInt() < leastLevelForBodies) continue;
        const auto place = std::ranges::find(places, hero["_id"].toString(), &std::pair<std::string, int>::first);
        const bool fights = place != places.end() && hero["supportPos"].toInt() == 0;
        if (fights) team.push_back(warriorOf(account, hero));
        cards.push_back(Value::object({{"cardId", hero["_id"]},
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
    return Value::object({{"0", ""}, {"cards", cards}, {"attrack", powerOf(team)}, {"level", account["level"]}});
}

Value saveLineUp(Account& account, const Value& asked) {
    const long long power = powerOf(warriorsIn(account, asked["fmt"].toString()));
    account.at("lineUp", asked["aid"]) = asked["fmt"];
    return Value::object({{"0", ""}, {"zhandouLi", power}});
}

std::vector<Value> dropsOf(const Value& row, int grade) {
    std::vector<Value> things;
    for (int i = 0; i < int(row["dropid"][grade - 1].size()); ++i)
        things.push_back(prize(row["droptype"][grade - 1][i], row["dropid"][grade - 1][i], 1 + grade));
    return things;
}

Value check(Account& account, const Value& asked) {
    const Value row = rowOf(activityTable, asked["aid"]);
    if (!isOpen(account, row)) throw Refused{0, row["tips"].toString()};
    std::vector<Value> drops;
    for (int grade = 1; grade <= int(row["dropid"].size()); ++grade)
        for (const Value& thing : dropsOf(row, grade)) drops.push_back(thing);
    return account.fullForAny(drops);
}

// Five rounds against a rich man who does not fall: silver for what he has lost, step by step.
Value robTheRich(Account& account) {
    constexpr int richMan = 61025;
    const long long usual = usualPower(account["level"].toInt());
    const Values rich(10'000'000, usual / 100, usual / 250, usual / 250);
    const Fought fought = ::fought({.seed = nextFight(account),
                                    .rounds = richRounds,
                                    .own = warriorsOf(account),
                                    .enemies = {0, {richMan, Warrior::usual, rich}},
                                    .large = 1.5});
    const long long damage = rich.life - Value::parse(fought.record)["f2"]["2"].toLong();
    const Value steps = design("data_jiefujipin_jiefujipin").rows();
    Value reached = steps[0].with({{"damage", 0}, {"sumsilver", 0}});
    for (const Value& step : steps)
        if (step["damage"].toLong() <= damage) reached = step;
    const double more = double(damage - reached["damage"].toLong()) * reached["per"].toDouble() / 1000;
    const long long silver = reached["sumsilver"].toLong() + (long long)std::ceil(more);
    const Value coins = Value::array({prize(7, 2, silver)});
    activityTries(account, 1).use();
    account.give(coins);
    return reply(fought, {{"4", coins}, {"5", Value::array({0})}, {"6", damage}, {"8", account["attack"]}});
}

// Each dungeon has its own people, others of them in each wave.
std::vector<Warrior> guardsOf(const Value& dungeon, int wave) {
    constexpr std::size_t places[] = {1, 3, 5, 0, 2};
    const Value guards = dungeon["guards"];
    std::vector<Warrior> all(6, 0);
    for (const std::size_t place : places)
        all[place] = guards[std::ptrdiff_t((place + std::size_t(wave)) % guards.size())].toInt();
    return all;
}

Value fightActivity(Account& account, const Value& asked) {
    const Value row = rowOf(activityTable, asked["aid"]);
    if (!isOpen(account, row)) throw Refused{0, row["tips"].toString()};
    if (activityTries(account, row["id"]).left() <= 0) throw Refused{noTries};
    const int grade = asked["npcLv"].toInt(), wave = std::clamp(asked["npc"].toInt(1), 1, waves);
    if (wave == 1) account.did("activity", 1);
    if (row["id"].toInt() == 1) return robTheRich(account);

    if (grade < 1 || account["level"].toInt() < row["arr_prebattle"][grade - 1].toInt(1000))
        throw Refused{notOpen, "that is too hard for him"};
    const std::vector<Warrior> own = warriorsIn(account, asked["fmt"].toString());
    const Fought fought = fightWave(account, wave, own, guardsOf(row, wave),
                                    shareOfWave[wave - 1] * row["arr_fight"][grade - 1].toDouble());
    const bool over = wave == waves || !fought.won;
    std::vector<Value> things;
    if (over && fought.won) {
        activityTries(account, row["id"]).use();
        things = dropsOf(row, grade);
        bring(account, things);
    }
    return reply(fought, {{"3", things}, {"5", Value::array({over ? 0 : wave})}, {"8", powerOf(own)}});
}

Value bodies(Account& account) {
    const Tries tries = bodyTries(account);
    std::vector<Value> all;
    for (const Value& row : design(bodyTable).rows())
        all.push_back(Value::object({{"fbId", row["id"]}, {"battleState", isOpenFor(account, row) ? 1 : 0}}));
    return Value::object({{"0", ""},
                          {"realBodyFBVOList", all},
                          {"lastFreeTimes", tries.left()},
                          {"todayBuyTimes", tries.bought()},
                          {"buyMoney", tries.price()},
                          {"gold", account["gold"]}});
}

Value fightBody(Account& account, const Value& asked) {
    const Value row = rowOf(bodyTable, asked["id"]);
    if (!isOpenFor(account, row)) throw Refused{notOpen, "that true body is not open"};
    if (bodyTries(account).left() <= 0) throw Refused{noTries};
    const int card = row["cardId"].toInt();
    const std::vector<Warrior> own = warriorsIn(account, asked["fmt"].toString());
    if (std::ranges::find(own, card, &Warrior::card) == own.end()) throw Refused{notOpen, "his hero is not there"};
    const Fought fought = fight(account, own, {0, {card, 8}}, row["battle_point"]);
    std::vector<Value> things;
    if (fought.won) {
        bodyTries(account).use();
        const auto drop = [&](const Value& thing, const Value& odds) {
            if (chance(account, 10'000) < odds.toInt()) things.push_back(prize(thing[0], thing[1], thing[2].toLong()));
        };
        drop(row["realId"], row["realprob"]);
        drop(row["soulId"], row["soulprob"]);
        bring(account, things);
    }
    return reply(fought, {{"3", things}, {"5", Value::array({0})}, {"8", powerOf(own)}});
}

}  // namespace

std::vector<Value::Entry> dungeonBadges(Account& account) {
    int activities = 0;
    for (const Value& row : design(activityTable).rows())
        if (isOpen(account, row) && account["level"].toInt() >= row["arr_prebattle"][0].toInt())
            activities += activityTries(account, row["id"]).left();
    return {{"1", eliteTries(account).left()}, {"2", activities}, {"15", bodyTries(account).left()}};
}

void giveEliteTries(Account& account, long long number) {
    eliteTries(account).give(number);
}

const Keeps dungeonKeeps = {"eliteCleared", "eliteTries",   "activityTries", "bodyTries",
                            "allDungeons",  "fallenInWave", "lineUp"};
const Answers dungeonAnswers = {{"actbattle.elite", elite},          {"actbattle.elitePve", fightElite},
                                {"actbattle.buyElite", buyElite},    {"actbattle.actPveState", activities},
                                {"actbattle.actDetail", detail},     {"actbattle.save", saveLineUp},
                                {"actbattle.check", check},          {"actbattle.actPve", fightActivity},
                                {"actbattle.actBuy", buyActivity},   {"actbattle.realbodypve", bodies},
                                {"actbattle.rbPveBattle", fightBody}};
