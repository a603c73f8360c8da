#include <algorithm>

#include "standin/Account.h"
#include "standin/BattleSetup.h"
#include "standin/Design.h"
#include "standin/LineUp.h"
#include "standin/Tokens.h"
#include "standin/Welfare.h"

// The campaign: progress, battles and their rewards.
namespace {

constexpr int doubleSeconds = 7200;
// This hero fights beside a new player and then joins.
constexpr int firstFriend = 159;
constexpr const char* notUsed = "今日挑战次数未曾消耗，无需重置";
constexpr int stagesRest = 60, restPrice = 10, resetToken = 4005, resetPrice = 20;

Json rowOf(const char* table, const Json& id) {
    const Json row = designTable(table).find(id);
    if (row.isNull()) throw RequestRefused{-2, fmt::format("{} has no {}", table, id.toString())};
    return row;
}
Json stageRow(const Json& id) {
    return rowOf("data_battle_battle", id);
}
Json fieldRow(const Json& id) {
    return rowOf("data_field_field", id);
}

// Reads a number that is stored for each of many things, such as the stars of each stage.
long long kept(Account& account, StoredName what, const Json& of) {
    return account[what][of.toString()].toLong();
}
void keep(Account& account, StoredName what, const Json& of, long long number) {
    account[what] = account[what].with({{of.toString(), number}});
}

// The first stage that is not won yet, as [world, chapter, stage].
Json frontier(Account& account) {
    Json last;
    for (const Json& world : designTable("data_world_world").rows())
        for (const Json& field : world["arr_field"])
            for (const Json& stage : fieldRow(field)["arr_battle"]) {
                last = Json::array({world["id"], field, stage});
                if (kept(account, "stageStars", stage) == 0) return last;
            }
    return last;
}

long long starsOf(Account& account, const Json& field) {
    long long stars = 0;
    for (const Json& stage : fieldRow(field)["arr_battle"]) stars += kept(account, "stageStars", stage);
    return stars;
}

// Tries are restored at midnight.
int triesOf(Account& account, const Json& stage) {
    if (account["triesDay"].toLong() != currentDay()) account["triesUsed"] = Json::object({});
    account["triesDay"] = currentDay();
    return int(stage["number"].toInt() - kept(account, "triesUsed", stage["id"]));
}

enum ChestState { Closed = 1, Waiting, Taken };
std::vector<Json> chestsOf(Account& account, const Json& field) {
    const Json row = fieldRow(field);
    std::vector<Json> chests;
    for (int i = 1; i <= 3; ++i) {
        const int needed = row[fmt::format("star{}", i)].toInt();
        const bool taken = kept(account, "starChests", fmt::format("{}.{}", field.toString(), i)) > 0;
        chests.push_back(taken ? Taken : needed > 0 && starsOf(account, field) >= needed ? Waiting : Closed);
    }
    return chests;
}

int waiting(Account& account, const Json& field) {
    const std::vector<Json> chests = chestsOf(account, field);
    return int(std::ranges::count_if(chests, [](const Json& chest) { return chest.toInt() == Waiting; }));
}

// Returns the number of chests that can be opened, and shows it on the badge of the map.
int countChests(Account& account) {
    int left = 0;
    for (const Json& field : designTable("data_field_field").rows()) left += waiting(account, field["id"]);
    account.setBadge(9, left);
    return left;
}

Json world(Account& account, const Json& asked) {
    const Json furthest = frontier(account);
    std::vector<Json::Entry> stars, fields, worlds;
    for (const Json& row : designTable("data_world_world").rows()) {
        const bool shown = row["id"].toInt() == (asked.has("id") ? asked["id"] : furthest[0]).toInt();
        for (const Json& field : row["arr_field"]) {
            if (shown) stars.push_back({field.toString(), starsOf(account, field)});
            if (waiting(account, field) == 0) continue;
            if (shown) fields.push_back({field.toString(), 1});
            if (worlds.empty() || worlds.back().key.toString() != row["id"].toString())
                worlds.push_back({row["id"].toString(), 1});
        }
    }
    return Json::object({{"0", ""},
                         {"1", furthest[0]},
                         {"2", furthest[1]},
                         {"3", furthest[2]},
                         {"4", Json::object(stars)},
                         {"5", 0},
                         {"6", Json::object(worlds)},
                         {"7", Json::object(fields)}});
}

std::vector<Json> chestOf(const Json& field, int number) {
    const Json ids = field[fmt::format("arr_reward{}", number)], counts = field[fmt::format("arr_num{}", number)];
    std::vector<Json> things;
    for (int i = 0; i < int(ids.size()); ++i) things.push_back(itemRecord(ids[i], counts[i].toLong()));
    return things;
}

// The items that can still be won in a chapter, from its stages and its chests.
std::vector<Json> foundIn(Account& account, const Json& field) {
    std::vector<Json> things;
    for (const Json& stage : field["arr_battle"])
        for (const Json& id : stageRow(stage)["arr_dropid"]) things.push_back(itemRecord(id, 1));
    const std::vector<Json> chests = chestsOf(account, field["id"]);
    for (int number = 1; number <= int(chests.size()); ++number)
        if (chests[std::size_t(number) - 1].toInt() == Waiting)
            for (const Json& thing : chestOf(field, number)) things.push_back(thing);
    return things;
}

Json field(Account& account, const Json& asked) {
    const int furthest = frontier(account)[2].toInt();
    std::vector<Json::Entry> stages;
    for (const Json& id : fieldRow(asked["id"])["arr_battle"]) {
        const int tries = id.toInt() <= furthest ? triesOf(account, stageRow(id)) : 0;
        stages.push_back(
            {id.toString(),
             Json::object({{"cnt", tries}, {"max", std::min(tries, 10)}, {"star", kept(account, "stageStars", id)}})});
    }
    const long long rest = account["restsUntil"].toLong() - nowSeconds();
    return Json::object({{"0", ""},
                         {"1", Json::object(stages)},
                         {"2", Json::object({{"stars", starsOf(account, asked["id"])},
                                             {"box", chestsOf(account, asked["id"])},
                                             {"secWait", std::max(rest, 0ll)},
                                             {"cdClrCnt", restPrice}})},
                         {"3", account.fullBagsForAny(foundIn(account, fieldRow(asked["id"])))}});
}

// The rewards of a battle: amounts such as silver and experience, and items.
struct Spoils {
    std::vector<Json> coins, things;
};
Spoils spoilsOf(Account& account, const Json& stage, int grade, unsigned luck, bool first) {
    const int level = fieldRow(stage["field"])["level"].toInt();
    const int times = account["doubleUntil"].toLong() > nowSeconds() ? 2 : 1;
    const long long each = stage["power"].toLong() / 5;  // Stages that cost more stamina also give more.
    const int shares =
        2 * times + (first && each > 1);  // The first victory gives half as much again, except in cheap stages.
    const long long exp = shares * stageExperience(level, stage["power"].toInt()) / 2;
    Spoils spoils;
    const Json amounts = stage[fmt::format("num{}", grade)];
    for (int i = 0; i < int(amounts.size()); ++i)
        spoils.coins.push_back(Json::object({{"id", stage["coin1"][i]}, {"n", amounts[i]}, {"t", ItemKind::Prop}}));
    spoils.coins.push_back(Json::object({{"id", 6}, {"n", exp}, {"t", ItemKind::Prop}}));
    std::vector<Json> others;
    for (const Json& id : stage["arr_dropid"]) {
        const Json item = designTable("data_item_item").find(id), kind = item["type"];
        if (kind.toInt() == int(ItemKind::Soul))  // The soul of the stage's master is always among the rewards.
            spoils.things.push_back(itemRecord(kind, id, first ? 5 : each));
        else if (first &&
                 kind.toInt() == int(ItemKind::EquipmentFragment))  // The first two grades together give a whole piece.
            spoils.things.push_back(itemRecord(kind, id, (item["para1"].toLong() + 1) / 2));
        else
            others.push_back(itemRecord(kind, id, each));
    }
    const std::size_t count = 1 + luck % 2;
    if (others.size() == 1) others[0] = itemRecord(others[0]["t"], others[0]["id"], each * (long long)(count));
    for (std::size_t i = 0; i < std::min(count, others.size()); ++i)
        spoils.things.push_back(others[(luck / 2 + i) % others.size()]);
    return spoils;
}

void pay(Account& account, const Json& stage, int grade, int times) {
    const Json id = stage["id"];
    if (id.toInt() > frontier(account)[2].toInt()) throw RequestRefused{-2, "that stage is not open"};
    if (grade > kept(account, "stageStars", id) + 1 || grade > stage["star"].toInt())
        throw RequestRefused{-2, "not yet"};
    if (triesOf(account, stage) < times) throw RequestRefused{-2, "no tries are left"};
    account.pay("physVal", stage["power"].toLong() * times);
    keep(account, "triesUsed", id, kept(account, "triesUsed", id) + times);
}

BattleOutcome fightFor(Account& account, const Json& stage, int grade) {
    std::vector<BattleFighter> own = lineUpFighters(account);
    if (stage["sbattle"].toInt() == 2 && kept(account, "stageStars", stage["id"]) == 0) {
        own.assign(6, 0);  // Friends fight beside the player.
        const Json places = stage["arr_pos"];
        for (int i = 0; i < int(stage["arr_card"].size()); ++i)
            own[std::size_t(places[i].toInt()) - 1] = stage["arr_card"][i].toInt();
        own[std::size_t(places[std::ptrdiff_t(places.size()) - 1].toInt()) - 1] = {account["resId"].toInt(2), 0};
    }
    return simulateBattle(
        {.seed = nextBattleSeed(account),
         .ownFighters = own,
         .enemies = scaledToPower(stageEnemies(stage["id"].toInt()), stage["arr_fight"][grade - 1].toDouble())});
}

// The file for the first battle shows the male figure. This puts the player's own figure in its place.
Json writtenFor(Account& account, const Json& records) {
    std::string text = records.toJson();
    const std::string woman = R"("id":2,)";
    if (const auto at = text.find(woman); at != text.npos)
        text.replace(at, woman.size(), fmt::format(R"("id":{},)", account["resId"].toInt(2)));
    return Json::parse(text);
}

Json fight(Account& account, const Json& asked, const Json& told) {
    // A file may hold the first battle for a stage.
    const bool written = told.has("2") && kept(account, "stageStars", asked["id"]) == 0;
    if (written && asked["id"].toInt() > frontier(account)[2].toInt()) return told;
    if (written && designTable("data_battle_battle").find(asked["id"]).isNull()) return told;
    const Json stage = stageRow(asked["id"]);
    const int grade = asked["type"].toInt(1);
    BattleOutcome fight{.isWon = true};
    if (!written) fight = fightFor(account, stage, grade);
    Spoils spoils;
    if (fight.isWon) {
        const bool friendJoins = stage["sbattle"].toInt() == 2 && kept(account, "stageStars", stage["id"]) == 0;
        pay(account, stage, grade, 1);
        account.recordDeed("field", 1);
        const bool first = grade > kept(account, "stageStars", stage["id"]);
        keep(account, "stageStars", stage["id"], std::max<long long>(grade, kept(account, "stageStars", stage["id"])));
        spoils = spoilsOf(account, stage, grade, unsigned(account["fights"].toInt()), first);
        if (friendJoins) spoils.things.push_back(itemRecord(ItemKind::Hero, firstFriend, 1));
        account.addRewards(spoils.coins);
        addOrSetAside(account, spoils.things);
        countChests(account);
    }
    return Json::object({{"0", ""},
                         {"1", Json::array({})},
                         {"2", written ? writtenFor(account, told["2"]) : Json::array({Json::parse(fight.record)})},
                         {"3", spoils.things},
                         {"4", spoils.coins},
                         {"5", account["level"]},
                         {"6", account["exp"]}});
}

Json fightAgain(Account& account, const Json& asked) {
    const Json stage = stageRow(asked["id"]);
    const int grade = asked["type"].toInt(1), times = std::clamp(asked["n"].toInt(1), 1, 10);
    if (account["restsUntil"].toLong() > nowSeconds()) throw RequestRefused{-2, "he still rests"};
    if (grade > kept(account, "stageStars", stage["id"])) throw RequestRefused{-2, "never won"};
    pay(account, stage, grade, times);
    std::vector<Json> gains, levels;
    for (int i = 0; i < times; ++i) {
        Spoils spoils = spoilsOf(account, stage, grade, unsigned(account["fights"].toInt() + i), false);
        account.addRewards(spoils.coins);
        addOrSetAside(account, spoils.things);
        spoils.coins.insert(spoils.coins.end(), spoils.things.begin(), spoils.things.end());
        gains.push_back(spoils.coins);
        const Json limit = designTable("data_level_level").find(account["level"])["exp"];
        levels.push_back(Json::object({{"lv", account["level"]}, {"exp", account["exp"]}, {"limit", limit}}));
    }
    account["restsUntil"] = nowSeconds() + stagesRest;
    account.recordDeed("field", times);
    return Json::object(
        {{"0", ""}, {"1", times}, {"2", gains}, {"3", levels}, {"4", account["level"]}, {"5", account["exp"]}});
}

Json skipRest(Account& account, const Json& asked) {
    const Json stage = stageRow(asked["id"]);
    const long long fights = std::min<long long>(stage["lianzhan"].toInt(), triesOf(account, stage));
    if (account["restsUntil"].toLong() <= nowSeconds() || fights <= 0)
        throw RequestRefused{-2, "there is nothing to go on with"};
    if (account["physVal"].toLong() < fights * stage["power"].toLong()) throw RequestRefused{0, "体力不足"};
    account.pay("gold", restPrice);
    account["restsUntil"] = 0;
    return Json::object({{"0", ""}, {"1", account["gold"]}});
}

Json buyTries(Account& account, const Json& asked) {
    const long long tokens = account.itemCount(resetToken);
    if (asked["act"].toInt() == 2) {
        const Json stage = stageRow(asked["id"]);
        if (triesOf(account, stage) >= stage["number"].toInt()) throw RequestRefused{0, notUsed};
        tokens > 0 ? account.takeItems(resetToken, 1) : account.pay("gold", resetPrice);
        keep(account, "triesUsed", asked["id"], 0);
    }
    return Json::object({{"0", ""},
                         {"spend", resetPrice},
                         {"gold", account["gold"]},
                         {"num", account.itemCount(resetToken)},
                         {"surplusCnt", triesOf(account, stageRow(asked["id"]))}});
}

Json takeChest(Account& account, const Json& asked) {
    const Json row = fieldRow(asked["id"]);
    const int number = std::clamp(asked["t"].toInt(), 1, 3);
    if (chestsOf(account, asked["id"])[std::size_t(number) - 1].toInt() != Waiting)
        throw RequestRefused{-2, "that chest is closed"};
    account.addRewards(chestOf(row, number));
    keep(account, "starChests", fmt::format("{}.{}", row["id"].toString(), number), 1);
    return Json::object({{"0", ""}, {"3", countChests(account)}});
}

// Which stories of the campaign the player has seen. The request that saves them can also restore all tries, for
// testers.
Json storiesTold(Account& account) {
    return Json::object({{"0", ""}, {"1", account["helpStoryStep"]}});
}
Json keepStories(Account& account, const Json& asked) {
    if (asked["type"].toString() == "actPveCnts")
        account["triesUsed"] = Json::object({});
    else
        account["helpStoryStep"] = asked["param"];
    return Json::object({{"0", ""}});
}

}  // namespace

bool hasUsedStageTries(Account& account) {
    const auto isUsed = [](const Json::Entry& one) { return one.value.toLong() > 0; };
    return account["triesDay"].toLong() == currentDay() && std::ranges::any_of(account["triesUsed"].entries(), isUsed);
}

void restoreStageTries(Account& account, long long) {
    if (!hasUsedStageTries(account)) throw RequestRefused{0, notUsed};
    account["triesUsed"] = Json::object({});
}

void startDoubleExperience(Account& account, long long count) {
    account["doubleUntil"] = std::max(account["doubleUntil"].toLong(), nowSeconds()) + count * doubleSeconds;
}

const StoredNamesRegistration campaignKeeps = {"helpStoryStep", "stageStars",  "starChests", "triesUsed",
                                               "triesDay",      "doubleUntil", "restsUntil"};
const HandlerRegistration campaignAnswers = {{"help.getUserParam", storiesTold},
                                             {"help.setUserParam", keepStories},
                                             {"battle.world", world},
                                             {"battle.field", field},
                                             {"battle.pve", fight},
                                             {"battle.pves", fightAgain},
                                             {"battle.cdClear", skipRest},
                                             {"battle.batBuy", buyTries},
                                             {"battle.award", takeChest}};
