#include <algorithm>

#include "data/Item.h"
#include "data/Price.h"
#include "standin/Account.h"
#include "standin/Calendar.h"
#include "standin/Chance.h"
#include "standin/Design.h"
#include "standin/Opens.h"
#include "standin/Spares.h"
#include "standin/Welfare.h"

// Things for things: the offers of the exchange, which runs for a week, and the lots of the mysterious merchant.
namespace {

using enum ITEM_TYPE;
using enum nbActivityShowType;

constexpr int over = 1500801, tooOften = 2400003, tooFew = 300001;

// What is given is worth what it takes, and a little more.
const Table& offers() {
    return design("data_exchanges");
}

List<Reward> takenFor(const Value& offer) {
    return rewardsOf(offer, {"takeTypes", "takeIds", "takeNums"});
}

// The tailor has other patterns each time.
List<Reward> givenFor(const Value& offer) {
    constexpr long long fortnight = 14;
    const int time = int(seasonOf(xianshiDuiHuan).first / fortnight);
    List<Reward> all = rewardsOf(offer, rewardColumns);
    for (Reward& one : all) one.id += time % offer["patterns"].toInt(1);
    return all;
}

bool hasLife(ITEM_TYPE kind) {
    constexpr BAG_TYPE lively[] = {BAG_TYPE::zhuangbei, BAG_TYPE::wuxue,   BAG_TYPE::zhenqi,
                                   BAG_TYPE::xiake,     BAG_TYPE::chongwu, BAG_TYPE::cheats};
    return std::ranges::find(lively, bagOf(kind)) != std::end(lively);
}

long long held(Account& account, const Reward& part) {
    return hasLife(part.kind) ? (long long)sparesOf(account, part.kind, part.id).size()
                              : account.count(part.kind, part.id);
}

void take(Account& account, const Reward& part) {
    if (held(account, part) < part.count) throw Refused{tooFew};
    if (!hasLife(part.kind)) return account.take(part.id, part.count);
    std::vector<Value> used = sparesOf(account, part.kind, part.id);
    used.resize(std::size_t(part.count));
    account.remove(bagOf(part.kind), used);
}

std::vector<Value> listed(Account& account, const List<Reward>& parts) {
    std::vector<Value> all;
    for (const Reward& part : parts)
        all.push_back(
            Value::object({{"id", part.id}, {"type", part.kind}, {"num", part.count}, {"had", held(account, part)}}));
    return all;
}

// How often he may still take each offer while the exchange runs.
Account::Kept timesLeft(Account& account) {
    Account::Kept left = account.during(seasonOf(xianshiDuiHuan).first, "exchangesLeft");
    if (int(left.size()) != offers().size()) {
        std::vector<Value> times;
        for (const Value& offer : offers().rows()) times.push_back(offer["times"]);
        left = times;
    }
    return left;
}

Value recipe(Account& account, const Value& offer) {
    return Value::object(
        {{"exchItem", listed(account, takenFor(offer))}, {"exchRst", listed(account, givenFor(offer))}});
}

Value exchanges(Account& account) {
    const Value left = timesLeft(account);
    std::vector<Value> all;
    for (const Value& offer : offers().rows())
        all.push_back(Value::object({{"id", offer["id"]},
                                     {"type", offer["takeIds"].size() > 3 ? 2 : 1},
                                     {"tagName", offer["name"]},
                                     {"totalNum", offer["times"]},
                                     {"exchNum", left[std::ptrdiff_t(all.size())]},
                                     {"isRefresh", 0},
                                     {"refGold", 0},
                                     {"refFreeNum", 0},
                                     {"exchExp", recipe(account, offer)}}));
    return Value::object({{"list", all},
                          {"start", seasonOf(xianshiDuiHuan).from},
                          {"end", lastMoment(xianshiDuiHuan)},
                          {"now", moment()}});
}

Value exchange(Account& account, const Value& asked) {
    if (!runs(xianshiDuiHuan)) throw Refused{over};
    const std::size_t which = std::size_t(asked["exchId"].toInt() - 1);
    Account::Kept kept = timesLeft(account);
    std::vector<Value> left(kept.begin(), kept.end());
    if (which >= left.size() || left[which].toInt() <= 0) throw Refused{tooOften};
    const Value offer = offers().rows()[std::ptrdiff_t(which)];
    std::vector<Value> given;
    for (const Reward& part : givenFor(offer)) given.push_back(prize(int(part.kind), part.id, part.count));
    for (const Reward& part : takenFor(offer)) take(account, part);
    account.give(given);
    left[which] = left[which].toInt() - 1;
    kept = left;
    return Value::object({{"exchExp", recipe(account, offer)}, {"exchNum", left[which]}});
}

Value preview(Account&) {
    std::vector<Value> rows;
    for (const Value& offer : offers().rows()) {
        std::string view;
        for (const Reward& part : givenFor(offer))
            view += fmt::format("{}{};{}", view.empty() ? "" : ";", int(part.kind), part.id);
        rows.push_back(Value::object({{"tagName", offer["name"]}, {"view", view}}));
    }
    return Value::object({{"list", rows}});
}

// What the merchant may have with him, for what it is worth.
const Table& wares() {
    return design("data_merchant");
}
constexpr std::size_t inLot = 8;
constexpr int hoursToFree = 4, changeCosts = 20;
constexpr int soldOut = 2400003, noGoldChanges = 2400005;
enum Pays { Free = 1, Gold = 3 };

// So many hours after one free change there is another, until he has as many as he may keep.
long long secondsToFree(Account& account) {
    constexpr long long wait = hoursToFree * 3600;
    const int mostFree = allowed(account, "freeWares");
    Account::Kept since = account["mysterySince"], free = account["mysteryFree"];
    if (since.isNull()) {
        since = seconds();
        free = 1;
    }
    for (; free.toInt() < mostFree && seconds() - since.toLong() >= wait; free = free.toInt() + 1)
        since = since.toLong() + wait;
    if (free.toInt() >= mostFree) since = seconds();
    return free.toInt() >= mostFree ? 0 : since.toLong() + wait - seconds();
}

int goldChangesLeft(Account& account) {
    return std::max(0, allowed(account, "paidWares") - account.today("mysteryChanges").toInt());
}

// Each of the wares once: its place among them, and how often he may still have it.
void draw(Account& account) {
    std::vector<Value> lot;
    const auto has = [&](const Value& id) {
        return std::ranges::any_of(lot, [&](const Value& one) { return one["ware"].toInt() == id.toInt(); });
    };
    const std::vector<Value> all(wares().rows().begin(), wares().rows().end());
    while (lot.size() < inLot)
        if (const Value ware = drawnFrom(account, all); !has(ware["id"]))
            lot.push_back(Value::object({{"ware", ware["id"]}, {"left", ware["times"]}}));
    account["mysteryLot"] = lot;
}

Value merchant(Account& account, const Value& asked) {
    secondsToFree(account);
    if (asked["refresh"].toInt() == 1) {
        if (Account::Kept free = account["mysteryFree"]; free.toInt() > 0) {
            free = free.toInt() - 1;
        } else {
            if (goldChangesLeft(account) == 0) throw Refused{noGoldChanges};
            account.spend("gold", changeCosts);
            account.today("mysteryChanges") = account.today("mysteryChanges").toInt() + 1;
        }
        draw(account);
    }
    if (account["mysteryLot"].isNull()) draw(account);

    std::vector<Value> lot;
    for (const Value& one : account["mysteryLot"]) {
        const Value ware = wares().find(one["ware"]);
        lot.push_back(Value::object({{"id", lot.size() + 1},
                                     {"itemId", ware["item"]},
                                     {"type", ware["type"]},
                                     {"num", ware["num"]},
                                     {"money", ware["money"]},
                                     {"price", ware["price"]},
                                     {"upLimit", one["left"]}}));
    }
    const int free = account["mysteryFree"].toInt();
    return Value::object({{"0", ""},
                          {"1", lot},
                          {"2", secondsToFree(account)},
                          {"3", account["hunYuVal"]},
                          {"4", free > 0 ? Value(free) : account["gold"]},
                          {"5", free > 0 ? Free : Gold},
                          {"6", changeCosts},
                          {"7", allowed(account, "freeWares")},
                          {"8", goldChangesLeft(account)},
                          {"9", account["petSoul"]}});
}

Value freeChanges(Account& account) {
    const long long left = secondsToFree(account);
    return Value::object({{"0", ""}, {"1", left}, {"2", account["mysteryFree"]}});
}

Value buy(Account& account, const Value& asked) {
    const int place = asked["id"].toInt() - 1;
    std::vector<Value> lot(account["mysteryLot"].begin(), account["mysteryLot"].end());
    if (place < 0 || place >= int(lot.size()) || lot[std::size_t(place)]["left"].toInt() <= 0) throw Refused{soldOut};
    Value& one = lot[std::size_t(place)];
    const Value ware = wares().find(one["ware"]);
    account.take(ware["money"].toInt(), ware["price"].toLong());
    account.give(prizeIn(ware));
    one = one.with({{"left", one["left"].toInt() - 1}});
    account["mysteryLot"] = lot;
    account.did("mysteryShop", 1);
    return Value::object({{"0", ""},
                          {"1", Value::array({})},
                          {"2", account["hunYuVal"]},
                          {"3", one["left"]},
                          {"4", account["petSoul"]}});
}
Value fullForWare(const Value& bags) {
    return Value::object({{"0", ""}, {"1", bags}});
}

}  // namespace

const Keeps exchangeKeeps = {"exchangesLeft", "mysteryLot", "mysterySince", "mysteryFree", "mysteryChanges"};
const Answers exchangeAnswers = {{"exch.list", exchanges},       {"exch.exch", exchange},
                                 {"exch.award", preview},        {"shenmi.list", merchant},
                                 {"shenmi.verify", freeChanges}, {"shenmi.exchange", {buy, fullForWare}}};
