#include <algorithm>

#include "standin/Account.h"
#include "standin/Calendar.h"
#include "standin/Chance.h"
#include "standin/Design.h"
#include "standin/Recruit.h"
#include "standin/Rivals.h"

// Draws that run for some days: the wheel at the palace, the treasures below the ground, pets, and great heroes. On
// average they give what they take.
namespace {

using enum nbActivityShowType;

struct Slot {
    int item;
    long long number;
    int weight;
};
// Worth 50 on average, which is what a turn costs. Each brings so many, or half as many, or twice.
constexpr Slot slots[10] = {{2, 40'000, 16}, {4007, 2, 16}, {4011, 5, 16}, {4001, 1, 14}, {202, 20, 14},
                            {4088, 5, 12},   {1, 88, 5},    {4008, 2, 4},  {4002, 1, 2},  {1, 388, 1}};
constexpr int turnCosts = 50, freeTurns = 1, turnsADay = 200, creditOfTurn = 10;

Value wheelState(Account& account) {
    const int used = account.today("wheelFree").toInt();
    return Value::object({{"credit", account["credits"].toLong()},
                          {"surTimes", turnsADay - account.today("wheelTurns").toInt()},
                          {"freeTimes", std::max(0, freeTurns - used)},
                          {"countDown", leftOf(huanggongTanBao)},
                          {"startT", seasonOf(huanggongTanBao).from},
                          {"endT", seasonOf(huanggongTanBao).to}});
}

Value wheel(Account& account, const Value&, const Value&) {
    std::vector<Value> all;
    for (int i = 0; i < 10; ++i) all.push_back(Value::object({{"id", i + 1}, {"itemDisplay", slots[i].item}}));
    const Value activity = Value::object({{"type", 3},
                                          {"price", turnCosts},
                                          {"sepcialPos", Value::array({10})},
                                          {"sepcialPosGoods", Value::array({0, 0, 0, 0, 0, 0, 0, 0, 0, 1})}});
    return Value::object({{"activeData", activity}, {"roleDataState", wheelState(account)}, {"rouletteState", all}});
}

Value slotPreview(Account&, const Value& asked, const Value&) {
    const Slot& slot = slots[std::clamp(asked["id"].toInt(), 1, 10) - 1];
    const Value kind = design("data_item_item").find(slot.item)["type"];
    return Value::object({{"itemType", Value::array({kind, kind})},
                          {"itemId", Value::array({slot.item, slot.item})},
                          {"itemCnt", Value::array({slot.number, slot.number * 2})}});
}

Value turnWheel(Account& account, const Value& asked, const Value&) {
    needs(huanggongTanBao);
    const int turns = asked["num"].toInt();
    if (turns != 1 && turns != 10) throw Refused{};
    if (const std::vector<Value> full = account.fullBags(); !full.empty()) return Value::object({{"checkBag", full}});
    Value& used = account.today("wheelFree");
    if (turns == 1 && used.toInt() < freeTurns)
        used = used.toInt() + 1;
    else
        account.spend("gold", turnCosts * turns);
    Value& count = account.today("wheelTurns");
    if (count.toInt() + turns > turnsADay) throw Refused{};
    count = count.toInt() + turns;
    account["credits"] = account["credits"].toLong() + creditOfTurn * turns;

    std::vector<Value> prizes;
    long position = 1;
    for (int i = 0; i < turns; ++i) {
        const Slot& slot = drawnFrom(account, slots);
        position = &slot - slots + 1;
        const long long number = slot.number * (chance(account, 10) == 0 ? 2 : 1);
        prizes.push_back(Value::object(
            {{"id", slot.item}, {"type", design("data_item_item").find(slot.item)["type"]}, {"num", number}}));
        account.give(prize(int(ITEM_TYPE::daoju), slot.item, number));
    }
    return wheelState(account).with({{"checkBag", Value::array({})}, {"position", position}, {"itemAry", prizes}});
}

struct Treasure {
    int item;
    long long number;
    int weight;
};
// Worth 20 to 60, and a few far more.
constexpr Treasure treasures[] = {{2, 20'000, 12}, {2, 50'000, 6}, {4007, 1, 12}, {4008, 1, 10},
                                  {4011, 3, 12},   {4088, 3, 12},  {202, 10, 12}, {4001, 1, 8},
                                  {187, 1, 4},     {60, 4, 10},    {1, 20, 10},   {1, 288, 1}};
constexpr int digCosts = 30, refillCosts = 20, digsADay = 24, freeDigs = 1, slotCount = 8;
constexpr int mazePool = 99;

// What lies below the ground, by slot; it is another set each day.
Value hidden(Account& account) {
    if (!account.today("mazeHidden").toBool()) {
        std::vector<Value::Entry> all;
        for (int slot = 1; slot <= slotCount; ++slot) {
            const Treasure& one = drawnFrom(account, treasures);
            all.emplace_back(std::to_string(slot),
                             prize(design("data_item_item").find(one.item)["type"], one.item, one.number));
        }
        account["maze"] = Value::object(all);
        account["mazeDug"] = Value::array({});
        account.today("mazeHidden") = 1;
    }
    return account["maze"];
}

std::vector<Value::Entry> mazeState(Account& account) {
    const int left = slotCount - int(account["mazeDug"].size());
    return {{"surGoldTimes", digsADay - account.today("mazeDigs").toInt()},
            {"freeTimes", std::max(0, freeDigs - account.today("mazeFree").toInt())},
            {"digOneGold", digCosts},
            {"digAllGold", digCosts * left * 9 / 10},
            {"remainFreeDigTime", 0}};
}

Value maze(Account& account, const Value&, const Value&) {
    const Value all = hidden(account);
    const Season season = seasonOf(migongWaBao);
    return Value::object({{"nowTime", leftOf(migongWaBao)},
                          {"refreshCost", refillCosts},
                          {"treasuryMap", all},
                          {"hasGetAry", account["mazeDug"]},
                          {"remainReFreshTime", 0},
                          {"startT", season.from},
                          {"endT", season.to},
                          {"libId", mazePool}})
        .with(mazeState(account));
}

Value refillMaze(Account& account, const Value&, const Value&) {
    needs(migongWaBao);
    if (!account.today("mazeHidden").toBool()) return Value::object({{"isOtherDay", 1}});
    account.spend("gold", refillCosts);
    account.today("mazeHidden") = 0;
    const Value all = hidden(account);
    return Value::object({{"isOtherDay", 0}, {"treasuryMap", all}, {"remainReFreshTime", 0}}).with(mazeState(account));
}

Value digMaze(Account& account, const Value& asked, const Value&) {
    needs(migongWaBao);
    if (!account.today("mazeHidden").toBool()) return Value::object({{"isOtherDay", 1}});
    if (const std::vector<Value> full = account.fullBags(); !full.empty())
        return Value::object({{"isOtherDay", 0}, {"checkBag", full}});
    const bool all = asked["type"].toInt() == 2;
    std::vector<int> closed;
    for (int slot = 1; slot <= slotCount; ++slot)
        if (!isAmong(account["mazeDug"], slot)) closed.push_back(slot);
    if (closed.empty() || (all && account["vip"].toInt() == 0)) throw Refused{};

    if (!all && account.today("mazeFree").toInt() < freeDigs) {
        account.today("mazeFree") = account.today("mazeFree").toInt() + 1;
    } else {
        const int digs = all ? int(closed.size()) : 1;
        if (account.today("mazeDigs").toInt() + digs > digsADay) throw Refused{};
        account.spend("gold", all ? digCosts * digs * 9 / 10 : digCosts);
        account.today("mazeDigs") = account.today("mazeDigs").toInt() + digs;
    }
    if (!all) closed = {closed[std::size_t(chance(account, int(closed.size())))]};
    std::vector<Value::Entry> found;
    for (const int slot : closed) {
        const Value treasure = account["maze"][std::to_string(slot)];
        found.emplace_back(std::to_string(slot), treasure);
        account.give(treasure);
        append(account["mazeDug"], slot);
    }
    return Value::object({{"isOtherDay", 0}, {"checkBag", Value::array({})}, {"treasuryMap", Value::object(found)}})
        .with(mazeState(account));
}

constexpr int petCosts = 1000, tenPetsCost = 8888, freePets = 1;

Value petState(Account& account, const Value&, const Value&) {
    return Value::object({{"lastTimes", std::max(0, freePets - account.today("petsFree").toInt())},
                          {"goldCost1", petCosts},
                          {"goldCost10", tenPetsCost},
                          {"startTime", seasonOf(chongwuchouka).from},
                          {"endTime", seasonOf(chongwuchouka).to}});
}

// What the preview shows: a third are pets, the others what pets need.
Value drawPets(Account& account, const Value& asked, const Value&) {
    needs(chongwuchouka);
    const int draws = asked["n"].toInt();
    if (draws != 1 && draws != 10) throw Refused{};
    Value& used = account.today("petsFree");
    if (draws == 1 && used.toInt() < freePets)
        used = used.toInt() + 1;
    else
        account.spend("gold", draws == 1 ? petCosts : tenPetsCost);
    const Value row = design("data_daojuku_daojuku").find(100);
    std::vector<int> pets, others;
    for (int i = 0; i < int(row["arr_item"].size()); ++i)
        (row["arr_type"][i].toInt() == int(ITEM_TYPE::chongwu) ? pets : others).push_back(i);
    std::vector<Value> won;
    for (int i = 0; i < draws; ++i) {
        const bool pet = chance(account, 3) == 0 || (draws == 10 && i == 9);
        const std::vector<int>& from = pet ? pets : others;
        const int at = from[std::size_t(chance(account, int(from.size())))];
        won.push_back(prize(row["arr_type"][at], row["arr_item"][at], row["arr_num"][at].toLong(1)));
    }
    account.give(won);
    return Value::object({{"lastMoney", account["gold"]},
                          {"lastFreeTimes", std::max(0, freePets - account.today("petsFree").toInt())},
                          {"list", won},
                          {"addLuckValue", 0}});
}

constexpr int heroCosts = 500, heroVip = 0, luckOfDraw = 4, fullLuck = 100, pointsOfDraw = 10;
constexpr int dayOfSeconds = 86400;
constexpr int chestPoints[] = {50, 100, 200, 350, 500};

// Luck and points are those of this time.
void beginSeason(Account& account) {
    const long long season = seasonOf(LimitHero).from;
    if (account["limitSeason"].toLong() == season) return;
    account["limitSeason"] = season;
    account["limitLuck"] = account["limitScore"] = 0;
    account["limitChests"] = Value::array({0, 0, 0, 0, 0});
}

// Three of the best, others each time.
std::vector<int> greatHeroes() {
    std::vector<int> all;
    for (const Value& row : design("data_jiuguan_jiuguan").rows())
        if (design("data_card_card").find(row["cardid"])["star"][0].toInt() >= 5) all.push_back(row["cardid"].toInt());
    const std::size_t first = std::size_t(seasonOf(LimitHero).from / 86'400'000 / 14);
    return {all[first % 5], all[5 + first * 2 % (all.size() - 5)], all[5 + (first * 2 + 1) % (all.size() - 5)]};
}

Value chestOf(int chest) {
    return Value::array(
        {prize(7, 2, 20'000 * (chest + 1)), prize(12, 4088, 5 * (chest + 1)), prize(7, 4001, 1 + chest / 2)});
}

// The others have their points once for all of this time.
Value otherPlayers(Account& account) {
    Account& shared = account.all.shared();
    if (shared["limitOthersOf"].toLong() != seasonOf(LimitHero).from) {
        std::vector<Value> all;
        for (const std::string& name : everybody(account))
            if (name != account.name)
                all.push_back(
                    Value::object({{"username", account.all.of(name)["name"]},
                                   {"score", (long long)(std::hash<std::string>()(name) % 30) * pointsOfDraw}}));
        shared["limitOthers"] = all;
        shared["limitOthersOf"] = seasonOf(LimitHero).from;
    }
    return shared["limitOthers"];
}

Value heroState(Account& account) {
    beginSeason(account);
    const int luck = account["limitLuck"].toInt(), score = account["limitScore"].toInt();
    const Value others = otherPlayers(account);
    std::vector<Value> all(others.begin(), others.end());
    std::ranges::stable_sort(all, std::greater(), [](const Value& one) { return one["score"].toInt(); });
    const auto behind = std::ranges::find_if(all, [=](const Value& one) { return one["score"].toInt() < score; });
    const int rank = score > 0 ? int(behind - all.begin()) + 1 : 1000;
    if (score > 0) all.insert(behind, Value::object({{"username", account["name"]}, {"score", score}}));
    std::vector<Value> first;
    for (std::size_t i = 0; i < std::min<std::size_t>(all.size(), 20); ++i)
        first.push_back(all[i].with({{"runkid", int(i)}}));
    return Value::object({{"act_rest_time", leftOf(LimitHero) / 1000},
                          {"actEndTime_inMS", seasonOf(LimitHero).to},
                          {"free_rest_time", std::max(0ll, account["limitFreeAt"].toLong() - moment() / 1000)},
                          {"gold_cost", heroCosts},
                          {"luck_num", luck},
                          {"max_luck_num", fullLuck},
                          {"rest_luck_num", (fullLuck - luck + luckOfDraw - 1) / luckOfDraw},
                          {"player_score", score},
                          {"player_rank", rank},
                          {"rlblist", first},
                          {"packgeState", account["limitChests"]}});
}

Value limitHero(Account& account, const Value&, const Value&) {
    const std::vector<int> heroes = greatHeroes();
    std::vector<Value> needed, things;
    for (int i = 0; i < 5; ++i) {
        needed.push_back(chestPoints[i]);
        things.push_back(chestOf(i));
    }
    const Value settings = Value::object({{"card1", heroes[0]},
                                          {"card2", heroes[1]},
                                          {"card3", heroes[2]},
                                          {"reward1", Value::array({heroes[0], heroes[1]})},
                                          {"reward2", Value::array({heroes[1], heroes[2]})},
                                          {"reward3", Value::array({heroes[2]})},
                                          {"reward4", Value::array({1})},
                                          {"scoreLimit", needed},
                                          {"probItems", things},
                                          {"vip", heroVip}});
    return heroState(account).with({{"act_start_time", dateOf(seasonOf(LimitHero).from)},
                                    {"act_end_time", dateOf(seasonOf(LimitHero).to)},
                                    {"lcb", settings}});
}

Value drawHero(Account& account, const Value& asked, const Value&) {
    needs(LimitHero);
    needRoom(account, 1);
    beginSeason(account);
    const long long now = moment() / 1000;
    if (asked["isFree"].toInt() == 1) {
        if (account["limitFreeAt"].toLong() > now) throw Refused{};
        account["limitFreeAt"] = now + dayOfSeconds;
    } else {
        if (account["vip"].toInt() < heroVip) throw Refused{};
        account.spend("gold", heroCosts);
    }
    struct Odds {
        int quality, weight;
    };
    constexpr Odds odds[] = {{3, 75}, {4, 22}, {5, 3}};
    const bool sure = account["limitLuck"].toInt() >= fullLuck;
    const int card =
        sure ? greatHeroes()[std::size_t(chance(account, 3))] : anyHero(account, drawnFrom(account, odds).quality);
    account["limitLuck"] = sure ? 0 : account["limitLuck"].toInt() + luckOfDraw;
    account["limitScore"] = account["limitScore"].toInt() + pointsOfDraw;
    return heroState(account).with({{"get_score", pointsOfDraw}, {"probItem", join(account, card)}});
}

Value openChest(Account& account, const Value& asked, const Value&) {
    beginSeason(account);
    const int chest = asked["index"].toInt(-1);
    const Value taken = account["limitChests"];
    if (chest < 0 || chest >= 5 || taken[chest].toInt() == 1 || account["limitScore"].toInt() < chestPoints[chest])
        throw Refused{};
    std::vector<Value> all(taken.begin(), taken.end());
    all[std::size_t(chest)] = 1;
    account["limitChests"] = all;
    account.give(chestOf(chest));
    return Value::object({{"0", ""}});
}

struct Catch {
    int item;
    long long number;
    int weight, pool, stock;  // of the best there are only so many for all players
};
constexpr Catch catches[] = {{2, 40'000, 24, 1, 0}, {4007, 2, 20, 1, 0}, {4011, 5, 18, 1, 0}, {4088, 6, 16, 1, 0},
                             {202, 25, 12, 1, 0},   {4001, 1, 10, 1, 0}, {1, 188, 3, 2, 50},  {4002, 1, 3, 2, 60},
                             {4003, 1, 3, 2, 60},   {1, 888, 1, 3, 5},   {2027, 1, 1, 3, 3}};
constexpr int castCosts = 50;

Value kindOf(int item) {
    return design("data_item_item").find(item)["type"];
}

// What is left of the best, for everybody.
Value bestCatches(Account& account) {
    Account& shared = account.all.shared();
    if (shared["fishSeason"].toLong() != seasonOf(diaoyu).from) {
        shared["fishSeason"] = seasonOf(diaoyu).from;
        shared["fished"] = Value::object({});
    }
    std::vector<Value> all;
    for (const Catch& one : catches)
        if (one.stock > 0)
            all.push_back(Value::object(
                {{"id", one.item},
                 {"type", kindOf(one.item)},
                 {"num", one.stock},
                 {"residueNum", one.stock - shared["fished"][fmt::format("{}x{}", one.item, one.number)].toInt()},
                 {"poolId", one.pool}}));
    return all;
}

Value lake(Account& account, const Value&, const Value&) {
    return Value::object({{"0", ""},
                          {"rtnObj", Value::object({{"drawConsumeGoldNum", Value::object({{"1", castCosts}})},
                                                    {"activityEndTime", seasonOf(diaoyu).to / 1000},
                                                    {"bestItem", bestCatches(account)}})}});
}

Value fish(Account& account, const Value& asked, const Value&) {
    needs(diaoyu);
    const int casts = asked["t"].toInt();
    if (casts != 1 && casts != 10) throw Refused{};
    account.spend("gold", castCosts * casts);
    bestCatches(account);
    Account& shared = account.all.shared();
    std::vector<Value> caught, pools;
    for (int i = 0; i < casts; ++i) {
        const Catch* one = &drawnFrom(account, catches);
        const std::string key = fmt::format("{}x{}", one->item, one->number);
        const int taken = shared["fished"][key].toInt();
        if (one->stock > 0 && taken >= one->stock) one = &catches[0];
        if (one->stock > 0) shared["fished"] = shared["fished"].with({{key, taken + 1}});
        caught.push_back(prize(kindOf(one->item), one->item, one->number));
        pools.push_back(one->pool);
    }
    account.give(caught);
    return Value::object({{"0", ""},
                          {"rtnObj", Value::object({{"gold", account["gold"]},
                                                    {"items", bestCatches(account)},
                                                    {"rewardItem", caught},
                                                    {"poolId", pools}})}});
}

// In the order of their ring, worth what a draw costs.
constexpr Slot commonPool[10] = {{2, 20'000, 18}, {4007, 1, 16}, {202, 8, 14}, {4011, 2, 14}, {4008, 1, 12},
                                 {4088, 3, 10},   {60, 3, 8},    {4001, 1, 4}, {1, 88, 3},    {4003, 1, 1}};
constexpr Slot greatPool[10] = {{2, 150'000, 18}, {4007, 8, 16}, {4001, 3, 16}, {4011, 18, 12}, {4088, 20, 12},
                                {202, 80, 10},    {1, 188, 8},   {60, 25, 4},   {4002, 3, 3},   {1, 1888, 1}};
constexpr int poolCosts[] = {20, 150};

Value poolState(Account& account, const Value&, const Value&) {
    std::vector<Value> prizes;
    for (const auto* pool : {&commonPool, &greatPool})
        for (const Slot& one : *pool)
            prizes.push_back(Value::object({{"id", one.item}, {"type", kindOf(one.item)}, {"num", one.number}}));
    const Season season = seasonOf(luckyPool);
    return Value::object({{"0", ""},
                          {"rtnObj", Value::object({{"activityType", 2},
                                                    {"startTime", dateOf(season.from)},
                                                    {"endTime", dateOf(season.to)},
                                                    {"endTimeMS", season.to},
                                                    {"bonus", prizes},
                                                    {"point", account["poolPoints"].toLong()},
                                                    {"cost", Value::array({poolCosts[0], poolCosts[1]})},
                                                    {"costType", 2}})}});
}

Value drawFromPool(Account& account, const Value& asked, const Value&) {
    needs(luckyPool);
    const int pool = asked["actType"].toInt();
    if (pool != 1 && pool != 2) throw Refused{};
    account.spend("gold", poolCosts[pool - 1]);
    account["poolPoints"] = account["poolPoints"].toLong() + poolCosts[pool - 1];
    const auto& slots_ = pool == 1 ? commonPool : greatPool;
    const Slot& one = drawnFrom(account, slots_);
    account.give(prize(kindOf(one.item), one.item, one.number));
    const Value got = Value::object({{"id", one.item}, {"type", kindOf(one.item)}, {"num", one.number}});
    return Value::object({{"0", ""},
                          {"rtnObj", Value::object({{"index", (long long)(&one - slots_) + 1},
                                                    {"getItem", Value::array({got})},
                                                    {"point", account["poolPoints"]}})}});
}

Value poolRanks(Account& account, const Value&, const Value&) {
    const auto points = [](Account& one) {
        return one["poolPoints"].toLong((long long)(std::hash<std::string>()(one.name) % 40) * poolCosts[0]);
    };
    const std::vector<std::string> ranked = rankedBy(account, points);
    std::vector<Value> first;
    for (std::size_t i = 0; i < std::min<std::size_t>(ranked.size(), 50); ++i) {
        Account& one = account.all.of(ranked[i]);
        first.push_back(Value::object({{"name", one["name"]}, {"point", points(one)}}));
    }
    const auto own = std::ranges::find(ranked, account.name);
    return Value::object({{"0", ""},
                          {"rtnObj", Value::object({{"ranks", first},
                                                    {"rank", (long long)(own - ranked.begin()) + 1},
                                                    {"point", points(account)}})}});
}

constexpr int guessesADay = 3, wineCosts = 20, tooFewGuesses = -2;
constexpr Slot cardPrizes[3] = {{2, 30'000, 5}, {4007, 1, 3}, {4001, 1, 2}};

Value prizesOfToday() {
    std::vector<Value> all;
    for (const Slot& one : cardPrizes) all.push_back(prize(kindOf(one.item), one.item, one.number));
    return all;
}

int guessesLeft(Account& account) {
    return guessesADay + account.today("wine").toInt() - account.today("guesses").toInt();
}
int flipsLeft(Account& account) {
    return account.today("guessesWon").toInt() - int(account.today("cards").entries().size());
}

// Each offer of wine costs as much more.
int wineCost(Account& account) {
    return wineCosts * (1 + account.today("wine").toInt());
}

Value guessingState(Account& account, const Value&, const Value&) {
    const Value cards = account.today("cards");
    return Value::object({{"guessCount", guessesLeft(account)},
                          {"chooseCount", flipsLeft(account)},
                          {"buyGold", wineCost(account)},
                          {"itemList", prizesOfToday()},
                          {"choosePosList", cards.isObject() ? cards : Value::object({})},
                          {"endTime", beginOf(today() + 1) - moment()}});
}

Value guess(Account& account, const Value&, const Value&) {
    if (guessesLeft(account) <= 0) throw Refused{tooFewGuesses};
    account.today("guesses") = account.today("guesses").toInt() + 1;
    const int won = chance(account, 5) < 3;
    account.today("guessesWon") = account.today("guessesWon").toInt() + won;
    return Value::object({{"win", won}, {"guessCount", guessesLeft(account)}, {"chooseCount", flipsLeft(account)}});
}

Value turnCard(Account& account, const Value& asked, const Value&) {
    const Value before = account.today("cards").isObject() ? account.today("cards") : Value::object({});
    const std::string place = std::to_string(asked["pos"].toInt(-1));
    if (flipsLeft(account) <= 0 || before.has(place) || asked["pos"].toInt(-1) < 0 || asked["pos"].toInt() > 2)
        throw Refused{};
    std::vector<int> hidden = {0, 1, 2};
    for (const auto& [card, which] : before.entries()) std::erase(hidden, which.toInt());
    const int which = hidden[std::size_t(chance(account, int(hidden.size())))];
    account.today("cards") = before.with({{place, which}});
    const Value item = prizesOfToday()[which];
    account.give(item);
    return Value::object({{"chooseCnt", flipsLeft(account)}, {"item", item}, {"index", which}});
}

Value offerWine(Account& account, const Value&, const Value&) {
    if (guessesLeft(account) > 0) throw Refused{};
    account.spend("gold", wineCost(account));
    account.today("wine") = account.today("wine").toInt() + 1;
    return Value::object({{"gold", account["gold"]}, {"spend", wineCost(account)}});
}

}  // namespace

const Answers modules::Luck = {{"activity.rouletteEnter", wheel},      {"activity.roulettePreview", slotPreview},
                               {"activity.rouletteOp", turnWheel},     {"activity.mazeEnter", maze},
                               {"activity.mazeRefresh", refillMaze},   {"activity.mazeDig", digMaze},
                               {"activity.petchoukatimes", petState},  {"activity.petchouka", drawPets},
                               {"activity.limitCard", limitHero},      {"activity.LimitDraw", drawHero},
                               {"activity.LimitChests", openChest},    {"activity.fishing", lake},
                               {"activity.dofishing", fish},           {"activity.luckInfo", poolState},
                               {"activity.luckGetItem", drawFromPool}, {"activity.luckRank", poolRanks},
                               {"activity.guessinfo", guessingState},  {"activity.guessing", guess},
                               {"activity.guesschoose", turnCard},     {"activity.guessbuy", offerWine}};
