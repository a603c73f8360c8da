/*
 * Lets a player collect volumes, by winning them from wanderers or other players, and join a full
 * set into a book. Opening the list first settles what happened while the player was away. Then
 * targets draws opponents and stores them in snatchTargets, and snatch and snatchTen accept only
 * somebody from that stored list, with the chance stored there. A truce protects the volumes until
 * it runs out or its owner attacks another player. Everything left to chance here goes through
 * luck, whose counter is kept in the account.
 */
#include <algorithm>

#include "standin/Design.h"
#include "standin/Fight.h"
#include "standin/LineUp.h"
#include "standin/Rivals.h"
#include "standin/Social.h"
#include "standin/Welfare.h"

// Books of martial arts are made of volumes that one takes from others, who take them back unless there is a truce.
namespace {

constexpr int token = 191, truceSeconds = 7200, truceGold = 20, energyOfSnatch = 2;
constexpr int notHis = 0, noEnergy = 100006;
constexpr long long patience = 6 * 3600;            // after so many seconds without a truce somebody takes a volume
// The index is the easyType of a target, which chanceOf keeps from 1 to 5. The 0 in front only
// fills the unused index.
constexpr int chances[] = {0, 10, 25, 45, 65, 85};  // in a hundred, as the list tells them from 1 to 5
constexpr int wanderers = 2;
enum Kind { Player = 1, Wanderer };

// Goes from a volume to its book through para3, then checks that the book lists the volume in
// para1. The check refuses ids that are no volumes, so some callers use this for the refusal alone
// and ignore the book.
Value bookOf(const Value& volume) {
    const Value row = design("data_item_item").find(volume);
    const Value book = design("data_item_item").find(std::atoi(row["para3"].toString().c_str()));
    if (!isAmong(book["para1"], volume)) throw Refused{notHis, "没有这本残卷"};
    return book;
}

ITEM_TYPE kindOf(const Value& volume) {
    return ITEM_TYPE(design("data_item_item").find(volume)["type"].toInt());
}

long long held(const Account& account, const Value& volume) {
    return account.count(kindOf(volume), volume.toInt());
}

// Another number for each time that something is left to chance.
int luck(Account& account) {
    const long long turn = account["snatchLuck"].toLong();
    account["snatchLuck"] = turn + 1;
    return int((turn * 7919 + 12345) % 10007 % 100);
}

// In seconds, while moment() counts milliseconds. A truce that has run out or never was gives 0.
long long truceLeft(Account& account) {
    return std::max(0ll, account["truceUntil"].toLong() - moment() / 1000);
}

// The easiest book of the inner arts lacks one volume only, so that a newcomer can finish it.
void begin(Account& account) {
    if (account["snatchedUntil"].toLong() > 0) return;
    account["snatchedUntil"] = moment() / 1000;
    for (const int volume : {2160, 2360})
        if (held(account, volume) == 0) account.give(prize(int(kindOf(volume)), volume, 1));
}

// Takes the volume from the loser and writes him who has it. The thief gets nothing here, so a
// caller that wants him to have the volume must give it to him.
void lose(Account& account, const Value& volume, Account& thief) {
    constexpr int letter = 5;
    account.take(volume.toInt(), 1);
    write(account, LetterKind::Battle, letter,
          {personInLetter(thief), thingInLetter(kindOf(volume), volume.toInt(), 1)});
}

// While he was away, somebody may have come for a volume that he has more than once.
void beRobbed(Account& account) {
    const long long now = moment() / 1000,
                    since = std::max(account["snatchedUntil"].toLong(), account["truceUntil"].toLong());
    if (now - since < patience) return;
    // Set even if no volume turns out to be there more than once, so the next six hours start now
    // in either case.
    account["snatchedUntil"] = now;
    for (const BAG_TYPE bag : {BAG_TYPE::neigong_suipian, BAG_TYPE::waigong_suipian})
        for (const Value& volume : account.list(bag)) {
            const Value id = volume["itemId"];
            // The last copy is never taken here, so an absence cannot undo a set that is nearly
            // whole.
            if (held(account, id) < 2) continue;
            const std::vector<std::string> all = thieves(account);
            Account& thief = account.all.of(all[std::size_t(luck(account)) % all.size()]);
            // Leaves both loops, so that a visit costs one volume at most, however long the player
            // was away.
            return lose(account, id, thief);
        }
}

Value list(Account& account) {
    // begin has to run first. Without its time stamp a newcomer would seem to have been away since
    // time zero and could be robbed at once.
    begin(account);
    beRobbed(account);
    std::vector<Value> inner, outer;
    for (const Value& book : design("data_item_item").rows()) {
        // Books without volumes cannot be put together here and are left out. The kind of the
        // first volume decides between the inner and outer lists.
        if (book["type"].toInt() != int(ITEM_TYPE::wuxue) || book["para1"].size() == 0) continue;
        std::vector<Value::Entry> volumes;
        for (const Value& volume : book["para1"]) volumes.push_back({volume.toString(), held(account, volume)});
        (kindOf(book["para1"][0]) == ITEM_TYPE::neigong_suipian ? inner : outer)
            .push_back(Value::object({{"id", book["id"]}, {"items", Value::object(volumes)}}));
    }
    return Value::object({{"0", ""},
                          {"1", Value::object({{"gold", account["gold"]},
                                               {"warFreeCnt", account.count(token)},
                                               {"warFreeTime", truceLeft(account)},
                                               {"resis", account["resisVal"]},
                                               {"resisCnt", mostEnergy(account)}})},
                          {"2", inner},
                          {"3", outer}});
}

// Makes one book, or with t = 2 as many as the scarcest volume allows, up to 99. Holding 5, 3 and
// 4 of three volumes gives 3 books and leaves 2, 0 and 1. If one volume is missing the result is 0
// and the request is refused before anything is taken.
Value combine(Account& account, const Value& asked) {
    const Value book = design("data_item_item").find(asked["id"]);
    if (book["para1"].size() == 0) throw Refused{notHis, "没有这本武学"};
    long long copies = asked["t"].toInt() == 2 ? 99 : 1;
    for (const Value& volume : book["para1"]) copies = std::min(copies, held(account, volume));
    if (copies < 1) throw Refused{notHis, "残卷不足"};
    const Value whole = prize(int(ITEM_TYPE::wuxue), book["id"], copies);
    for (const Value& volume : book["para1"]) account.take(volume.toInt(), copies);
    account.give(whole);
    account.did("compose", copies);
    return Value::object({{"0", ""}, {"1", book["id"]}, {"2", copies}});
}
Value fullForWhole(const Value& bags) {
    return Value::object({{"0", ""}, {"3", true}, {"4", bags}});
}

// The usual chance of a volume: those of rare books are seldom found, players guard them less well than wanderers.
int chanceOf(const Value& volume, Kind kind, int more) {
    const int quality = bookOf(volume)["quality"].toInt();
    return std::clamp(6 - quality + (kind == Player ? 1 : 0) + more, 1, 5);
}

// Whoever plays here himself has no more than he has, and may keep a truce.
bool mayBeRobbed(Account& one, const Value& volume) {
    // An account with lives set can be robbed of any volume, whatever it holds, and its truce is
    // not looked at.
    return one["lives"].toBool() || (truceLeft(one) == 0 && held(one, volume) > 0);
}

// Finds the highest field id open at this level and makes a stage from it: field 1103 gives
// 110301. If no field fits, the first stage stays.
int stageFor(int level) {
    int stage = 110101;
    for (const Value& field : design("data_field_field").rows())
        if (field["level"].toInt() <= level) stage = std::max(stage, field["id"].toInt() * 100 + 1);
    return stage;
}

// Makes up an opponent from the turn and the number, so the same two always give the same names.
// The second wanderer is one level lower than the first, yet one step harder to win the volume
// from.
Value wanderer(Account& account, const Value& volume, int number) {
    const long long turn = account["snatchTurn"].toLong() + number;
    // The different steps keep the two halves of a name from moving together. In lists of 100
    // names, turn 3 picks rows 36 and 42.
    const auto pick = [&](const char* names, int step) {
        const auto& rows = design(names).rows();
        return rows[std::ptrdiff_t(std::size_t(turn * step + 3) % rows.size())]["name"].toString();
    };
    std::vector<Value> cards;
    for (const Warrior& one : enemiesOf(stageFor(account["level"].toInt())))
        if (one.card && cards.size() < 3) cards.push_back(Value::object({{"resId", one.card}}));
    return Value::object({{"type", int(Wanderer)},
                          {"acc", fmt::format("wanderer{}", number)},
                          {"lv", std::max(1, account["level"].toInt() - 1 - number)},
                          {"name", pick("data_playername_first_name", 11) + pick("data_playername_male", 13)},
                          {"easyType", chanceOf(volume, Wanderer, number == 1 ? 0 : -1)},
                          {"card", cards}});
}

std::vector<Value> cardsOfSnatch() {
    return giftCalled("cardsOfSnatch");
}

Value targets(Account& account, const Value& asked) {
    const Value volume = asked["id"].toInt();
    bookOf(volume);
    // Moves on by the number of wanderers, so that the next list does not repeat turns: a count of
    // 2 uses turns 3 and 4, and the next list uses 5 and 6.
    account["snatchTurn"] = account["snatchTurn"].toLong() + wanderers;
    std::vector<Value> all;
    for (int number = 1; number <= wanderers; ++number) all.push_back(wanderer(account, volume, number));
    std::vector<std::string> players = everybody(account);
    const long long own = std::ranges::find(players, account.name) - players.begin();
    // Looks at up to three neighbours in the order of everybody. From place 10 with a count of 2
    // these are 13, 9 and 16. The first offset is at most 4, so it never meets the one at 6, and
    // places outside the list are skipped.
    for (const long long place : {own + 1 + account["snatchTurn"].toLong() % 4, own - 1, own + 6}) {
        if (place < 0 || place >= (long long)players.size() || place == own) continue;
        Account& one = account.all.of(players[std::size_t(place)]);
        if (!mayBeRobbed(one, volume)) continue;
        const Value told = toldOf(one);
        all.push_back(Value::object({{"type", int(Player)},
                                     {"acc", one.name},
                                     {"lv", one["level"]},
                                     {"name", one["name"]},
                                     {"easyType", chanceOf(volume, Player, place < own ? 1 : 0)},
                                     {"card", told["cards"]}}));
    }
    // Replaces the earlier list, so opponents from an older answer can no longer be chosen unless
    // they were drawn again.
    account["snatchTargets"] = all;
    const std::vector<Value> full = account.fullForAny(cardsOfSnatch());
    return Value::object({{"0", ""},
                          {"1", all},
                          {"2", Value::array({-energyOfSnatch, account["resisVal"], mostEnergy(account)})},
                          {"3", !full.empty()},
                          {"4", full}});
}

// Takes just the name from the request and the rest from the stored list, so the kind and the
// chance are those that were offered. No match gives a null value, which the callers must test.
Value targetOf(Account& account, const Value& asked) {
    for (const Value& one : account["snatchTargets"])
        if (one["acc"].toString() == asked["data"]["acc"].toString()) return one;
    return {};
}

double powerOfWanderer(Account& account) {  // who never wins
    return account["attack"].toDouble() / 2;
}

Fought fightFor(Account& account, const Value& target) {
    if (target["type"].toInt() == Player) return foughtBy(account, account.all.of(target["acc"].toString()));
    return fought({.seed = nextFight(account),
                   .own = warriorsOf(account),
                   .enemies = withPower(enemiesOf(stageFor(account["level"].toInt())), powerOfWanderer(account))});
}

// Silver-like gains grow with the level: at level 20 a victory brings 800 of item 2 and a defeat
// 200. The second gain depends on the energy spent, not on the result.
std::vector<Value> spoils(Account& account, bool won) {
    const long long level = account["level"].toLong();
    return {prize(7, 2, (won ? 40 : 10) * level), learnt(account, energyOfSnatch)};
}

// Field 8 of the answer tells how it went: 1 for a fight, 2 for an opponent who is not in the
// stored list and 3 for one who cannot be robbed now.
Value snatch(Account& account, const Value& asked) {
    const Value volume = asked["id"].toInt(), target = targetOf(account, asked);
    bookOf(volume);
    if (target.isNull()) return Value::object({{"0", ""}, {"8", 2}});
    Account* const owner = target["type"].toInt() == Player ? &account.all.of(target["acc"].toString()) : nullptr;
    // Asked again because the owner may have started a truce or lost the volume since the list was
    // drawn. Both early answers come before the energy is spent, so they cost nothing.
    if (owner && !mayBeRobbed(*owner, volume)) return Value::object({{"0", ""}, {"8", 3}});
    account.spend("resisVal", energyOfSnatch);
    // Attacking a player ends one's own truce; attacking a wanderer leaves it running.
    if (owner) account["truceUntil"] = 0;
    // Must be read before the count rises. The first snatch of all finds the volume for certain if
    // it is won, but a defeat uses that up too.
    const bool first = account["snatches"].toLong() == 0;
    account["snatches"] = account["snatches"].toLong() + 1;
    account.did("snatch", 1);
    const Fought fight = fightFor(account, target);
    const std::vector<Value> gains = spoils(account, fight.won);
    account.give(gains);
    std::vector<Value> cards;
    bool found = false;
    if (fight.won) {
        cards = deal(account, cardsOfSnatch(), account["snatches"].toLong());
        // With easyType 3 the volume is found when luck is below 45, so 38 finds it and 50 does
        // not. A first snatch does not call luck, which leaves the counter as it was.
        found = first || luck(account) < chances[target["easyType"].toInt()];
        if (found) account.give(prize(int(kindOf(volume)), volume, 1));
        // Owners with lives set lose nothing, since they need not hold the volume at all.
        if (found && owner && !(*owner)["lives"].toBool()) lose(*owner, volume, account);
    }
    return Value::object({{"0", ""},
                          {"1", Value::array({fight.won ? 1 : 2})},
                          {"2", Value::array({Value::parse(fight.record)})},
                          {"3", cards},
                          {"4", gains},
                          {"5", found ? volume : Value(0)},
                          {"6", energyOfSnatch},
                          {"7", owner ? (*owner)["attack"].toLong() : (long long)powerOfWanderer(account)},
                          {"8", 1},
                          {"9", account["level"]},
                          {"10", account["exp"]}});
}

// Against wanderers, who never win: until the volume is there, or ten times.
Value snatchTen(Account& account, const Value& asked) {
    const Value volume = asked["id"].toInt(), target = targetOf(account, asked);
    bookOf(volume);
    if (target["type"].toInt() != Wanderer) throw Refused{notHis, "对手已离开"};
    if (account["resisVal"].toLong() < energyOfSnatch) throw Refused{noEnergy};
    const std::vector<Value> others = giftCalled("insteadOfVolume");
    std::vector<Value> tries;
    bool found = false;
    // Energy is tested before each try, so the row can stop early. With 7 energy there are three
    // tries and 1 is left, unless a gain adds some.
    while (!found && tries.size() < 10 && account["resisVal"].toLong() >= energyOfSnatch) {
        account.spend("resisVal", energyOfSnatch);
        account["snatches"] = account["snatches"].toLong() + 1;
        account.did("snatch", 1);
        found = luck(account) < chances[target["easyType"].toInt()];
        std::vector<Value> coins = spoils(account, true);
        account.give(coins);
        // Added after the gains were given, so this entry is just shown in the answer.
        coins.push_back(prize(7, 4, energyOfSnatch));
        const Value thing =
            found ? prize(int(kindOf(volume)), volume, 1) : others[std::size_t(luck(account)) % others.size()];
        bring(account, thing);
        tries.push_back(Value::object({{"coinAry", coins}, {"probItem", thing}}));
    }
    return Value::object({{"0", ""},
                          {"naili", account["resisVal"]},
                          {"isGetItem", found ? 1 : 0},
                          {"getIndex", tries.size()},
                          {"rtnAry", tries},
                          {"level", account["level"]},
                          {"exp", account["exp"]}});
}

// A running truce is neither paid for again nor made longer, and field 4 is then 1. Otherwise one
// token or 20 gold buys two hours from now.
Value truce(Account& account, const Value& asked) {
    const bool runs = truceLeft(account) > 0;
    if (!runs) {
        asked["t"].toInt() == 1 ? account.take(token, 1) : account.spend("gold", truceGold);
        account["truceUntil"] = moment() / 1000 + truceSeconds;
    }
    return Value::object({{"0", ""}, {"2", truceLeft(account)}, {"3", account["gold"]}, {"4", runs ? 1 : 0}});
}

}  // namespace

// The state that outlives a request. snatchTargets has to be among it, because the list is drawn
// in one request and used in a later one.
const Keeps treasureKeeps = {"truceUntil", "snatches", "snatchTargets", "snatchTurn", "snatchLuck", "snatchedUntil"};
const Answers treasureAnswers = {{"snatch.list", list},           {"snatch.synth", {combine, fullForWhole}},
                                 {"snatch.sList", targets},       {"snatch.snatch", snatch},
                                 {"snatch.snatchTen", snatchTen}, {"snatch.use", truce}};
