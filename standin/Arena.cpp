#include <fmt/chrono.h>

#include <algorithm>

#include "standin/Design.h"
#include "standin/Endings.h"
#include "standin/Opens.h"
#include "standin/Rivals.h"
#include "standin/Social.h"
#include "standin/Welfare.h"

// The arena: everybody has a place on its ladder, and whoever beats somebody above him takes that one's. So do the
// others, every night. Each evening the places are rewarded, and nobody fights meanwhile. Its shop, and those of tower,
// cross-server contest and guild battle, give things for what such fights bring.
namespace {

constexpr int energyOfFight = 2, reach = 10, shownAbove = 7, shownBelow = 3, ranked = 50;
constexpr int payHour = 22, paySeconds = 300;
constexpr int notHis = 0;
constexpr long long goldOfPlace = 2;
constexpr const char* shopTable = "data_shop_jingjichang_shop_jingjichang";
constexpr Name currencies[] = {"gold", "prestige", "trialStones", "fame", "exploits"};  // by the number of the shop
enum Status { Fights = 1, RanksChanged, Paying };

// Seconds until the places are rewarded; less than 0 while that happens.
long long untilPay() {
    const long long left = payHour * 3600 - secondOfDay();
    return left > 0 ? left : left > -paySeconds ? left - 1 : left + aDay;
}

// Whoever plays here reads who has come for his place.
void tell(Account& defender, Account& challenger, bool won, std::size_t place) {
    enum { Repelled = 1, FellTo, Lost };
    if (defender["lives"].toBool() || !isOpen(defender, OPENCHECK_TYPE::JingJiChang)) return;
    std::vector<Value> values = {personInLetter(challenger)};
    if (won && place > 0) values.emplace_back(std::to_string(place));
    write(defender, LetterKind::Battle, !won ? Repelled : place > 0 ? FellTo : Lost, values);
}

// Those who live here try somebody a little further up, with some luck.
void passNight(Account& account, std::vector<std::string>& all, long long night) {
    const Then morning(beginOf(night + 1));
    const auto power = [&](std::size_t place) { return account.all.of(all[place])["attack"].toLong(); };
    for (std::size_t i = all.size() - 1; i > 0; --i) {
        const std::size_t above = i - std::min(i, 1 + (i + std::size_t(night)) % 3);
        const long long luck = 80 + (long long)(i * 7919 + std::size_t(night) * 104729) % 41;
        if (!account.all.of(all[i])["lives"].toBool() || power(i) * luck / 100 <= power(above)) continue;
        tell(account.all.of(all[above]), account.all.of(all[i]), true, i + 1);
        std::swap(all[i], all[above]);
    }
}

std::vector<std::string> ladder(Account& account) {
    std::vector<std::string> all;
    for (const Value& name : account.all.shared()["ladder"]) all.push_back(name.toString());
    const std::size_t before = all.size();
    for (const bool isNew : {false, true})  // who is new begins below everybody else
        for (const std::string& name : everybody(account))
            if (account.all.of(name)["new"].toBool() == isNew && std::ranges::find(all, name) == all.end())
                all.push_back(name);
    constexpr long long mostNights = 7;
    Account::Kept seen = account.all.shared()["ladderDay"];
    const bool isNewDay = seen.toLong(today()) < today();
    for (long long day = std::max(seen.toLong(today()), today() - mostNights); day < today(); ++day)
        passNight(account, all, day);
    seen = today();
    if (all.size() > before || isNewDay) account.all.shared()["ladder"] = all;
    return all;
}

int placeOf(const std::vector<std::string>& all, const Account& account) {
    return int(std::ranges::find(all, account.name) - all.begin()) + 1;
}

int bestOf(Account& account, int place) {
    return std::min(place, account["arenaBest"].toInt(place));
}

long long silverFor(int place) {
    return std::max(2000, 30000 - place * 500);
}
long long prestigeFor(int place) {
    return std::max(20, 320 - place * 6);
}

Value listed(Account& one, int place) {
    const Value player = toldOf(one);
    return player.with({{"rank", place},
                        {"attrack", player["attack"]},
                        {"card", player["cards"]},
                        {"getSilver", silverFor(place)},
                        {"getPopual", prestigeFor(place)},
                        {"vip", one["vip"].toInt()}});
}

// Those above him further and further away, himself, and a few below.
Value list(Account& account) {
    const std::vector<std::string> all = ladder(account);
    const int own = placeOf(all, account), step = std::max(1, own / reach);
    std::vector<Value> shown;
    for (int i = -shownAbove; i <= shownBelow; ++i)
        if (const int place = own + (i < 0 ? i * step : i); place >= 1 && place <= int(all.size()))
            shown.push_back(listed(account.all.of(all[std::size_t(place) - 1]), place));
    const long long left = untilPay();
    account["arenaBest"] = bestOf(account, own);
    return Value::object({{"0", ""},
                          {"1", shown},
                          {"2", own},
                          {"3", account["prestige"].toLong()},
                          {"4", left > 0 ? left : left + paySeconds},
                          {"5", left > 0 ? 1 : 2},
                          {"6", bestOf(account, own)}});
}

Value ranks(Account& account) {
    std::vector<Value> shown;
    for (const std::string& name : ladder(account))
        if (int(shown.size()) < ranked) shown.push_back(listed(account.all.of(name), int(shown.size()) + 1));
    return Value::object({{"0", ""}, {"1", shown}});
}

// Whom he finds at that place; nobody, if it is none that he may fight for.
Account* rivalAt(Account& account, const std::vector<std::string>& all, int place) {
    const int own = placeOf(all, account), step = std::max(1, own / reach);
    const bool near = place >= own - shownAbove * step && place <= own + shownBelow;
    return near && place != own && place >= 1 && place <= int(all.size()) ? &account.all.of(all[std::size_t(place) - 1])
                                                                          : nullptr;
}

long long silverOfFight(Account& account) {
    return 20 * account["level"].toLong();
}
std::vector<Value> cardsOfFight(Account& account) {
    return {prize(7, 2, 5 * silverOfFight(account)), prize(12, 4088, 3), prize(12, 4011, 2)};
}

Value check(Account& account, const Value& asked) {
    const Account* rival = rivalAt(account, ladder(account), asked["rank"].toInt());
    return verdict(account, rival && rival->name == bare(asked["acc2"]), cardsOfFight(account));
}

Value fight(Account& account, const Value& asked) {
    if (untilPay() < 0) return Value::object({{"0", ""}, {"6", Paying}});
    std::vector<std::string> all = ladder(account);
    const int place = asked["rank"].toInt(), own = placeOf(all, account), best = bestOf(account, own);
    Account* rival = rivalAt(account, all, place);
    if (!rival) return Value::object({{"0", ""}, {"6", RanksChanged}});
    account.spend("resisVal", energyOfFight);
    account.did("arena", 1);

    const Fought fight = foughtBy(account, *rival);
    const bool rises = fight.won && place < own;
    if (rises) {
        std::swap(all[std::size_t(own) - 1], all[std::size_t(place) - 1]);
        account.all.shared()["ladder"] = all;
    }
    tell(*rival, account, fight.won, rises ? std::size_t(own) : 0);
    const int now = rises ? place : own;
    const long long gold = std::max(0, best - now) * goldOfPlace;
    account["arenaBest"] = std::min(best, now);
    account["gold"] = account["gold"].toLong() + gold;

    const long long silver = silverOfFight(account);
    std::vector<Value> cards;
    if (fight.won) cards = deal(account, cardsOfFight(account), account["fights"].toLong());
    const std::vector<Value> gains = {prize(7, 2, fight.won ? silver : silver / 3), prize(7, 5, fight.won ? 20 : 10),
                                      learnt(account, energyOfFight)};
    account.give(gains);
    const Value reply = toldOf(fight, account, *rival, cards, gains);
    const Value places = reply["5"].with({{"newRank", now}, {"upperRank", own - now}, {"gold", gold}});
    return reply.with({{"5", places}, {"6", Fights}});
}

// What was taken counts for the day, for the week or for good.
std::string spanOf(const Value& row) {
    const int period = row["type1"].toInt();
    return period == 2 ? std::to_string(today()) : period == 3 ? fmt::format("w{}", thisWeek()) : "";
}

long long left(Account& account, const Value& row) {
    const Value taken = account["exchanged"][row["id"].toString()];
    return row["num1"].toLong() - (taken["span"].toString() == spanOf(row) ? taken["count"].toLong() : 0);
}

Value offered(Account& account, const Value& row) {
    return Value::object({{"id", row["id"]},
                          {"num1", left(account, row)},
                          {"had", account.count(ITEM_TYPE(row["type"].toInt()), row["item"].toInt())}});
}

int shopOf(const Value& asked) {
    if (!asked.has("shopType")) return 1;  // that of the arena
    const int shop = asked["shopType"].toInt();
    return shop > 1 && shop < int(std::size(currencies)) ? shop : throw Refused{notHis, "没有这家商店"};
}

Value wares(Account& account, const Value& asked) {
    const int shop = shopOf(asked);
    std::vector<Value> all;
    for (const Value& row : design(shopTable).rows())
        if (row["shoptype"].toInt() == shop && (left(account, row) > 0 || row["type1"].toInt() != 1))
            all.push_back(offered(account, row));
    return Value::object({{"0", ""}, {"1", all}, {"2", account[currencies[shop]].toLong()}});
}

Value exchange(Account& account, const Value& asked) {
    const int shop = shopOf(asked);
    const Value row = design(shopTable).find(asked["id"]);
    const long long number = asked["num"].toLong();
    if (row["shoptype"].toInt() != shop || number < 1 || number > left(account, row))
        throw Refused{notHis, "兑换次数不足"};
    if (account["level"].toInt() < row["level"].toInt()) throw Refused{notHis, "等级不足"};
    const Value things = prize(row["type"].toInt(), row["item"].toInt(), number * row["num"].toLong(1));
    account.spend(currencies[shop], number * row["price"].toLong());
    account.give(things);
    const Value now =
        Value::object({{"span", spanOf(row)}, {"count", row["num1"].toLong() - left(account, row) + number}});
    account["exchanged"] = account["exchanged"].with({{row["id"].toString(), now}});
    return Value::object(
        {{"0", ""}, {"1", offered(account, row)}, {"2", Value::array({})}, {"3", account[currencies[shop]].toLong()}});
}
Value fullForWares(const Value& bags) {
    return Value::object({{"0", ""}, {"2", bags}});
}

void payPlaces(Account& account) {
    constexpr int reason = 1;
    std::vector<Account*> paid = players(account);
    std::erase_if(paid, [](Account* one) { return !isOpen(*one, OPENCHECK_TYPE::JingJiChang); });
    if (paid.empty()) return;
    const std::vector<std::string> all = ladder(account);
    const std::tm date = fmt::localtime(std::time_t(seconds()));
    const auto item = [](int id, long long number) {
        return Value::object({{"id", id}, {"type", ITEM_TYPE::daoju}, {"num", number}});
    };
    for (Account* one : paid) {
        const int place = placeOf(all, *one);
        setAside(*one, reason, {item(2, silverFor(place)), item(5, prestigeFor(place))},
                 {place, fmt::format("{}月{}日", date.tm_mon + 1, date.tm_mday)});
    }
}

}  // namespace

std::vector<std::string> arenaLadder(Account& account) {
    return ladder(account);
}

const Keeps arenaKeeps = {"exchanged", "ladder", "ladderDay", "arenaBest"};
const Answers arenaAnswers = {{"arena.list", list},     {"arena.rlist", ranks},
                              {"arena.check", check},   {"arena.dare", fight},
                              {"arena.excList", wares}, {"arena.exchange", {exchange, fullForWares}}};
const Endings arenaEndings = {{[](Account&) { return next(EveryDay, payHour); }, payPlaces}};
