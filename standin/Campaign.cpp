/*
 * Keeps the player's progress through worlds, chapters and stages, and runs the battles, sweeps,
 * star chests and resets of tries that depend on it. Nearly everything derives from the stars
 * stored for each stage: they decide which stage is open, which grade may be tried and which
 * chests can be opened. A battle or sweep first passes the checks in useStageTries(), which also
 * takes the stamina and counts the tries, and then gets its spoils from stageRewards(). Handlers
 * refuse a request by throwing, so the checks stand before the changes.
 */
#include <algorithm>

#include "data/Price.h"
#include "standin/Account.h"
#include "standin/BattleSetup.h"
#include "standin/DesignTables.h"
#include "standin/LineUp.h"
#include "standin/RewardCentre.h"
#include "standin/Tokens.h"

// The campaign: progress, battles and their rewards.
namespace {

// Two hours for each unit that startDoubleExperience() is given.
constexpr int doubleExperienceSeconds = 7200;
// This hero fights beside a new player and then joins.
constexpr int firstFriendHeroId = 159;
constexpr const char* noTriesUsedText = "今日挑战次数未曾消耗，无需重置";
constexpr int restSeconds = 60, skipRestGold = 10, resetTokenId = 4005, resetGold = 20;

Json stageRow(const Json& id) {
    return requiredDesignRow("data_battle_battle", id);
}
Json chapterRow(const Json& id) {
    return requiredDesignRow("data_field_field", id);
}

// Reads a number that is stored for each of many things, such as the stars of each stage.
long long storedNumber(const Account& account, StoredName what, const Json& of) {
    // Callers count on a missing entry reading as 0, which means not won, not used or not taken.
    return account[what][of.toString()].toLong();
}
void storeNumber(Account& account, StoredName what, const Json& of, long long number) {
    account[what] = account[what].with({{of.toString(), number}});
}

// The first stage that is not won yet, as [world, chapter, stage].
Json firstUnwonStage(const Account& account) {
    // Follows the order of the tables, not that of the ids. When every stage is won, the last one
    // is returned, so callers that compare ids with it still find all stages open.
    Json last;
    for (const Json& world : designTable("data_world_world").rows())
        for (const Json& field : world["arr_field"])
            for (const Json& stage : chapterRow(field)["arr_battle"]) {
                last = Json::array({world["id"], field, stage});
                if (storedNumber(account, "stageStars", stage) == 0) return last;
            }
    return last;
}

long long chapterStars(const Account& account, const Json& field) {
    long long stars = 0;
    for (const Json& stage : chapterRow(field)["arr_battle"]) stars += storedNumber(account, "stageStars", stage);
    return stars;
}

// Tries are restored at midnight.
int remainingTries(const Account& account, const Json& stage) {
    // Nothing is cleared at midnight itself. Counts from another day are ignored here, and
    // useStageTries() discards them at the next battle.
    const bool isToday = account["triesDay"].toLong() == currentDay();
    return int(stage["number"].toInt() - (isToday ? storedNumber(account, "triesUsed", stage["id"]) : 0));
}

// The numbers go to the client in the chapter reply, so their values must stay as they are.
enum ChestState { Closed = 1, Waiting, Taken };
std::vector<Json> chestStates(const Account& account, const Json& field) {
    const Json row = chapterRow(field);
    std::vector<Json> chests;
    for (int i = 1; i <= 3; ++i) {
        const int needed = row[fmt::format("star{}", i)].toInt();
        const bool taken = storedNumber(account, "starChests", fmt::format("{}.{}", field.toString(), i)) > 0;
        // A chest that needs 0 stars does not exist for this chapter and stays closed. Taken
        // chests are stored under chapter and number, such as "3.2" for the second chest of
        // chapter 3.
        chests.push_back(taken ? Taken : needed > 0 && chapterStars(account, field) >= needed ? Waiting : Closed);
    }
    return chests;
}

int openableChestCount(const Account& account, const Json& field) {
    const std::vector<Json> chests = chestStates(account, field);
    return int(std::ranges::count_if(chests, [](const Json& chest) { return chest.toInt() == Waiting; }));
}

// Returns the number of chests that can be opened, and shows it on the badge of the map.
int updateChestBadge(Account& account) {
    int left = 0;
    // Counts over all chapters, not just the one that changed, because the badge shows a total.
    for (const Json& field : designTable("data_field_field").rows()) left += openableChestCount(account, field["id"]);
    account.setBadge(9, left);
    return left;
}

Json worldReply(const Account& account, const Json& parameters) {
    const Json furthest = firstUnwonStage(account);
    std::vector<Json::Entry> stars, fields, worlds;
    for (const Json& row : designTable("data_world_world").rows()) {
        // Without a requested id, the world of the first unwon stage is shown. Stars and chest
        // marks of chapters are sent for that world alone, while marks for worlds are collected
        // from all of them.
        const bool shown = row["id"].toInt() == (parameters.has("id") ? parameters["id"] : furthest[0]).toInt();
        for (const Json& field : row["arr_field"]) {
            if (shown) stars.push_back({field.toString(), chapterStars(account, field)});
            if (openableChestCount(account, field) == 0) continue;
            if (shown) fields.push_back({field.toString(), 1});
            // Chapters of one world come one after another, so comparing with the last entry is
            // enough to list each world once.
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

std::vector<Json> chestItems(const Json& field, int number) {
    // The two lists run in parallel: the count at a position belongs to the id at the same
    // position.
    const Json ids = field[fmt::format("arr_reward{}", number)], counts = field[fmt::format("arr_num{}", number)];
    std::vector<Json> items;
    for (int i = 0; i < int(ids.listSize()); ++i) items.push_back(itemRecord(ids[i], counts[i].toLong()));
    return items;
}

// The items that can still be won in a chapter, from its stages and its chests.
std::vector<Json> possibleRewardsIn(const Account& account, const Json& field) {
    std::vector<Json> items;
    for (const Json& stage : field["arr_battle"])
        for (const Json& id : stageRow(stage)["arr_dropid"]) items.push_back(itemRecord(id, 1));
    // Chests that are closed or taken add nothing. The list is used to find out which bags are too
    // full for what the player could receive here.
    const std::vector<Json> chests = chestStates(account, field["id"]);
    for (int number = 1; number <= int(chests.size()); ++number)
        if (chests[std::size_t(number) - 1].toInt() == Waiting)
            for (const Json& item : chestItems(field, number)) items.push_back(item);
    return items;
}

Json chapterReply(const Account& account, const Json& parameters) {
    const int furthest = firstUnwonStage(account)[2].toInt();
    std::vector<Json::Entry> stages;
    for (const Json& id : chapterRow(parameters["id"])["arr_battle"]) {
        // Relies on ids that rise in the order of play: a stage with a higher id than the first
        // unwon one is still locked and shows 0 tries. The maximum of 10 matches the limit in
        // sweepStage().
        const int tries = id.toInt() <= furthest ? remainingTries(account, stageRow(id)) : 0;
        stages.push_back({id.toString(), Json::object({{"cnt", tries},
                                                       {"max", std::min(tries, 10)},
                                                       {"star", storedNumber(account, "stageStars", id)}})});
    }
    const long long rest = account["restsUntil"].toLong() - nowSeconds();
    return Json::object({{"0", ""},
                         {"1", Json::object(stages)},
                         {"2", Json::object({{"stars", chapterStars(account, parameters["id"])},
                                             {"box", chestStates(account, parameters["id"])},
                                             {"secWait", std::max(rest, 0ll)},
                                             {"cdClrCnt", skipRestGold}})},
                         {"3", account.fullBagsForAny(possibleRewardsIn(account, chapterRow(parameters["id"])))}});
}

// The rewards of a battle: amounts such as silver and experience, and items.
struct StageRewards {
    std::vector<Json> amounts, items;
};
// `first` means that this grade is won for the first time, which raises experience, souls and
// equipment fragments. `luck` replaces a random generator: the same number gives the same items,
// so callers must vary it.
StageRewards stageRewards(const Account& account, const Json& stage, int grade, unsigned luck, bool first) {
    const int level = chapterRow(stage["field"])["level"].toInt();
    const int times = account["doubleUntil"].toLong() > nowSeconds() ? 2 : 1;
    // With a cost of 10 this is 2, so a repeated victory gives two of a soul instead of the one
    // for a cost of 5.
    const long long each = stage["power"].toLong() / 5;  // Stages that cost more stamina also give more.
    // The first victory gives half as much again, except in cheap stages.
    const int shares = 2 * times + (first && each > 1);
    // Shares are halves, so that the bonus stays a whole number until the division. A normal
    // victory has 2 shares, a first one 3, and with double time they have 4 and 5: the bonus
    // itself is not doubled.
    const long long experience = shares * stageExperience(level, stage["power"].toInt()) / 2;
    StageRewards spoils;
    const Json amounts = stage[fmt::format("num{}", grade)];
    for (int i = 0; i < int(amounts.listSize()); ++i)
        spoils.amounts.push_back(Json::object({{"id", stage["coin1"][i]}, {"n", amounts[i]}, {"t", ItemKind::Prop}}));
    spoils.amounts.push_back(Json::object({{"id", Currency::Experience}, {"n", experience}, {"t", ItemKind::Prop}}));
    std::vector<Json> others;
    for (const Json& id : stage["arr_dropid"]) {
        const Json item = designTable("data_item_item").find(id), kind = item["type"];
        if (kind.toInt() == int(ItemKind::Soul))  // The soul of the stage's boss is always among the rewards.
            spoils.items.push_back(itemRecord(kind, id, first ? 5 : each));
        // The first two grades together give a whole piece.
        else if (first && kind.toInt() == int(ItemKind::EquipmentFragment))
            spoils.items.push_back(itemRecord(kind, id, (item["para1"].toLong() + 1) / 2));
        else
            others.push_back(itemRecord(kind, id, each));
    }
    // The lowest bit of the number decides between one and two kinds of item, and the other bits
    // where to begin in the list. With luck 5 and three candidates, the count is 2 and the items
    // are those at 2 and 0.
    const std::size_t count = 1 + luck % 2;
    // With a single candidate, a second kind is impossible, so its amount is doubled instead when
    // the count is 2.
    if (others.size() == 1) others[0] = itemRecord(others[0]["t"], others[0]["id"], each * (long long)(count));
    // The limit to the size of the list keeps an item from being listed twice, and skips the
    // modulo by zero when there are no candidates.
    for (std::size_t i = 0; i < std::min(count, others.size()); ++i)
        spoils.items.push_back(others[(luck / 2 + i) % others.size()]);
    return spoils;
}

// All conditions are checked before anything is paid, so a refused request costs nothing. It must
// run before the new stars are stored, because it compares the grade with the old ones.
void useStageTries(Account& account, const Json& stage, int grade, int times) {
    const Json id = stage["id"];
    if (id.toInt() > firstUnwonStage(account)[2].toInt())
        throw RequestRefused{ErrorCode::InvalidParameters, "the stage is not open yet"};
    // One grade above the stars reached is allowed. With 1 star, grades 1 and 2 pass and grade 3
    // is refused, as is a grade that the stage does not have.
    if (grade > storedNumber(account, "stageStars", id) + 1 || grade > stage["star"].toInt())
        throw RequestRefused{ErrorCode::InvalidParameters, "the lower grades are not won yet"};
    if (remainingTries(account, stage) < times)
        throw RequestRefused{ErrorCode::InvalidParameters, "no tries are left for this stage"};
    account.pay("physVal", stage["power"].toLong() * times);
    // Old counts must go before the day is set to today, or the tries used on an earlier day would
    // count again. The number stored below is read after this, so it starts from 0 on a new day.
    if (account["triesDay"].toLong() != currentDay()) account["triesUsed"] = Json::object({});
    account["triesDay"] = currentDay();
    storeNumber(account, "triesUsed", id, storedNumber(account, "triesUsed", id) + times);
}

BattleOutcome simulateStageBattle(Account& account, const Json& stage, int grade) {
    std::vector<BattleFighter> own = lineUpFighters(account);
    if (stage["sbattle"].toInt() == 2 && storedNumber(account, "stageStars", stage["id"]) == 0) {
        // The player's line-up is replaced by six empty places, which are then filled with the
        // cards of the stage. Places in the table count from 1.
        own.assign(6, 0);  // Friends fight beside the player.
        const Json places = stage["arr_pos"];
        for (int i = 0; i < int(stage["arr_card"].listSize()); ++i)
            own[std::size_t(places[i].toInt()) - 1] = stage["arr_card"][i].toInt();
        // The last place in the list is for the player's own figure, and it is set after the loop
        // so that it replaces a card put there.
        own[std::size_t(places[std::ptrdiff_t(places.listSize()) - 1].toInt()) - 1] = {account["resId"].toInt(2), 0};
    }
    return simulateBattle(
        {.seed = takeBattleSeed(account),
         .ownFighters = own,
         .enemies = scaledToPower(stageEnemies(stage["id"].toInt()), stage["arr_fight"][grade - 1].toDouble())});
}

// The file for the first battle shows the male figure. This puts the player's own figure in its place.
Json withOwnFigure(const Account& account, const Json& records) {
    // The figure is found by its text in the compact JSON, so the pattern has to match the output
    // of toJson() exactly, with the comma that keeps 2 from matching 21. Just the first match is
    // replaced, and without one the record stays as it is.
    std::string text = records.toJson();
    const std::string woman = R"("id":2,)";
    if (const auto at = text.find(woman); at != text.npos)
        text.replace(at, woman.size(), fmt::format(R"("id":{},)", account["resId"].toInt(2)));
    return Json::parse(text);
}

Json fightStage(Account& account, const Json& parameters, const Json& fileReply) {
    // A file may hold the first battle for a stage.
    const bool isFromFile = fileReply.has("2") && storedNumber(account, "stageStars", parameters["id"]) == 0;
    // For a stage that is still locked, or that the table lacks, the file's reply goes out
    // unchanged: nothing is paid, stored or rewarded.
    if (isFromFile && parameters["id"].toInt() > firstUnwonStage(account)[2].toInt()) return fileReply;
    if (isFromFile && designTable("data_battle_battle").find(parameters["id"]).isNull()) return fileReply;
    const Json stage = stageRow(parameters["id"]);
    const int grade = parameters["type"].toInt(1);
    // A battle from the file is not simulated and counts as won, so it goes through the same
    // payment and rewards below.
    BattleOutcome fight{.isWon = true};
    if (!isFromFile) fight = simulateStageBattle(account, stage, grade);
    StageRewards spoils;
    // Stamina and tries are taken inside this branch, so a defeat costs neither. The reply then
    // has empty rewards.
    if (fight.isWon) {
        // Must be known before the stars are stored below, because afterwards the stage no longer
        // counts as unwon and the hero would not join.
        const bool friendJoins = stage["sbattle"].toInt() == 2 && storedNumber(account, "stageStars", stage["id"]) == 0;
        useStageTries(account, stage, grade, 1);
        account.recordDeed("field", 1);
        // Compares with the old stars, so it also has to come before they are stored. Winning
        // grade 2 with 1 star is a first victory, while grade 1 with 2 stars is not, and the
        // maximum below then keeps the 2.
        const bool first = grade > storedNumber(account, "stageStars", stage["id"]);
        storeNumber(account, "stageStars", stage["id"],
                    std::max<long long>(grade, storedNumber(account, "stageStars", stage["id"])));
        spoils = stageRewards(account, stage, grade, unsigned(account["fights"].toInt()), first);
        if (friendJoins) spoils.items.push_back(itemRecord(ItemKind::Hero, firstFriendHeroId, 1));
        account.addRewards(spoils.amounts);
        addOrSetAside(account, spoils.items);
        // New stars can make a chest ready, so the badge is counted again after they are stored.
        updateChestBadge(account);
    }
    return Json::object(
        {{"0", ""},
         {"1", Json::array({})},
         {"2", isFromFile ? withOwnFigure(account, fileReply["2"]) : Json::array({Json::parse(fight.record)})},
         {"3", spoils.items},
         {"4", spoils.amounts},
         {"5", account["level"]},
         {"6", account["exp"]}});
}

// Gives the rewards of several victories without a battle, for a grade that was won before. All
// tries and the stamina for them are taken at once, then each round is rewarded separately so that
// the reply can show the level after it.
Json sweepStage(Account& account, const Json& parameters) {
    const Json stage = stageRow(parameters["id"]);
    const int grade = parameters["type"].toInt(1), times = std::clamp(parameters["n"].toInt(1), 1, 10);
    if (account["restsUntil"].toLong() > nowSeconds())
        throw RequestRefused{ErrorCode::InvalidParameters, "the wait after the last sweep is not over"};
    if (grade > storedNumber(account, "stageStars", stage["id"]))
        throw RequestRefused{ErrorCode::InvalidParameters, "the stage was not won at this grade"};
    useStageTries(account, stage, grade, times);
    std::vector<Json> gains, levels;
    for (int i = 0; i < times; ++i) {
        // The stored number is the same for the whole loop, so adding the round varies the items.
        // None of these victories is a first one, because the grade has been won already.
        StageRewards spoils = stageRewards(account, stage, grade, unsigned(account["fights"].toInt() + i), false);
        account.addRewards(spoils.amounts);
        addOrSetAside(account, spoils.items);
        // The items were handed out above. They are joined to the amounts here just for the reply,
        // which has one list for each round.
        spoils.amounts.insert(spoils.amounts.end(), spoils.items.begin(), spoils.items.end());
        gains.push_back(spoils.amounts);
        // Read after the rewards, because a round can raise the level and with it the experience
        // needed for the next.
        const Json limit = designTable("data_level_level").find(account["level"])["exp"];
        levels.push_back(Json::object({{"lv", account["level"]}, {"exp", account["exp"]}, {"limit", limit}}));
    }
    account["restsUntil"] = nowSeconds() + restSeconds;
    account.recordDeed("field", times);
    return Json::object(
        {{"0", ""}, {"1", times}, {"2", gains}, {"3", levels}, {"4", account["level"]}, {"5", account["exp"]}});
}

// Ends the wait after a sweep for gold. It first works out how many fights could follow, limited
// by the stage and its remaining tries, and refuses if there are none.
Json skipRest(Account& account, const Json& parameters) {
    const Json stage = stageRow(parameters["id"]);
    const long long fights = std::min<long long>(stage["lianzhan"].toInt(), remainingTries(account, stage));
    if (account["restsUntil"].toLong() <= nowSeconds() || fights <= 0)
        throw RequestRefused{ErrorCode::InvalidParameters, "there is no wait or no try left"};
    // The stamina must cover all those fights. Checking before the payment keeps the player from
    // spending gold on a sweep that could not follow.
    if (account["physVal"].toLong() < fights * stage["power"].toLong()) throw RequestRefused{"体力不足"};
    account.pay("gold", skipRestGold);
    account["restsUntil"] = 0;
    return Json::object({{"0", ""}, {"1", account["gold"]}});
}

// An `act` of 2 resets the tries of one stage. With another value nothing changes, and the reply
// tells the price, the tokens and the tries left.
Json buyTries(Account& account, const Json& parameters) {
    const long long tokens = account.itemCount(resetTokenId);
    if (parameters["act"].toInt() == 2) {
        const Json stage = stageRow(parameters["id"]);
        // Fewer tries than the full number mean that some were used today, so the stored counts
        // belong to today and the entry can simply be set to 0.
        if (remainingTries(account, stage) >= stage["number"].toInt()) throw RequestRefused{noTriesUsedText};
        // A token is used if the player has one, and gold is paid otherwise.
        tokens > 0 ? account.takeItems(resetTokenId, 1) : account.pay("gold", resetGold);
        storeNumber(account, "triesUsed", parameters["id"], 0);
    }
    return Json::object({{"0", ""},
                         {"spend", resetGold},
                         {"gold", account["gold"]},
                         {"num", account.itemCount(resetTokenId)},
                         {"surplusCnt", remainingTries(account, stageRow(parameters["id"]))}});
}

Json takeChest(Account& account, const Json& parameters) {
    const Json row = chapterRow(parameters["id"]);
    const int number = std::clamp(parameters["t"].toInt(), 1, 3);
    // Waiting covers both conditions: there are enough stars and the chest was not taken yet. The
    // clamp above keeps the index within the three chests.
    if (chestStates(account, parameters["id"])[std::size_t(number) - 1].toInt() != Waiting)
        throw RequestRefused{ErrorCode::InvalidParameters, "the chest cannot be opened"};
    account.addRewards(chestItems(row, number));
    storeNumber(account, "starChests", fmt::format("{}.{}", row["id"].toString(), number), 1);
    // The badge is counted after the chest is marked as taken, so the number returned no longer
    // includes it.
    return Json::object({{"0", ""}, {"3", updateChestBadge(account)}});
}

// Which stories of the campaign the player has seen. The request that saves them can also restore all tries, for
// testers.
Json storyProgressReply(const Account& account) {
    return Json::object({{"0", ""}, {"1", account["helpStoryStep"]}});
}
Json saveStoryProgress(Account& account, const Json& parameters) {
    // This type clears the used tries and leaves the story progress alone. Other types store the
    // parameter as progress.
    if (parameters["type"].toString() == "actPveCnts")
        account["triesUsed"] = Json::object({});
    else
        account["helpStoryStep"] = parameters["param"];
    return Json::object({{"0", ""}});
}

}  // namespace

bool hasUsedStageTries(const Account& account) {
    const auto isUsed = [](const Json::Entry& one) { return one.value.toLong() > 0; };
    // Counts of 0 remain after a reset, so the values have to be looked at, not just whether there
    // are entries.
    return account["triesDay"].toLong() == currentDay() && std::ranges::any_of(account["triesUsed"].entries(), isUsed);
}

void restoreStageTries(Account& account, long long) {
    if (!hasUsedStageTries(account)) throw RequestRefused{noTriesUsedText};
    // Clears the counts of all stages at once, unlike buyTries(), so the amount passed makes no
    // difference.
    account["triesUsed"] = Json::object({});
}

void startDoubleExperience(Account& account, long long count) {
    // Time that is still running is extended, not replaced. With 600 seconds left, one unit makes
    // it 7800 seconds from now, and with none left it makes 7200.
    account["doubleUntil"] = std::max(account["doubleUntil"].toLong(), nowSeconds()) + count * doubleExperienceSeconds;
}

const StoredNamesRegistration campaignStoredNames = {"helpStoryStep", "stageStars",  "starChests", "triesUsed",
                                                     "triesDay",      "doubleUntil", "restsUntil"};
const HandlerRegistration campaignHandlers = {{"help.getUserParam", storyProgressReply},
                                              {"help.setUserParam", saveStoryProgress},
                                              {"battle.world", worldReply},
                                              {"battle.field", chapterReply},
                                              {"battle.pve", fightStage},
                                              {"battle.pves", sweepStage},
                                              {"battle.cdClear", skipRest},
                                              {"battle.batBuy", buyTries},
                                              {"battle.award", takeChest}};
