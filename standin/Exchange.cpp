#include <algorithm>

#include "data/Item.h"
#include "data/Price.h"
#include "standin/Account.h"
#include "standin/Calendar.h"
#include "standin/Chance.h"
#include "standin/Design.h"
#include "standin/Opens.h"
#include "standin/Spares.h"

// Things for things: the offers of the exchange, which runs for a week, and the lots of the mysterious merchant.
namespace {

using enum ITEM_TYPE;
using enum nbActivityShowType;

constexpr int over = 1500801, tooOften = 2400003, tooFew = 300001;

struct Part {
    ITEM_TYPE kind = daoju;
    int id = 0;
    long long number = 1;
};

struct Offer {
    const char* name;
    int times;  // while it runs
    std::vector<Part> takes, gives;
};
// What is given is worth what it takes, and a little more.
const Offer usual[] = {
    {"军粮换丹药",
     5,
     {{cailiao, 201, 10}, {cailiao, 207, 10}, {daoju, 2, 20'000}},
     {{daoju, 4007, 2}, {daoju, 4008, 2}}},
    {"旧兵换新锋",
     2,
     {{zhuangbei, 1014}, {zhuangbei, 1016}, {cailiao, 202, 20}, {zhuangbei_suipian, 1102, 10}},
     {{zhuangbei, 1022}}},
    {"解甲归田",
     3,
     {{xiake, 145}, {xiake, 147}, {canhun, 118, 5}, {daoju, 5, 200}, {lipin, 4901, 5}},
     {{canhun, 111, 8}}},
    {"灵宠放归", 2, {{chongwu, 10004}, {chongwu_suipian, 10002, 10}, {cailiao, 60, 20}}, {{daoju, 16, 20}}},
    {"三气归元", 3, {{zhenqi, 3001}, {zhenqi, 3005}, {zhenqi, 3009}}, {{zhenqi, 3002}}},
    {"残卷换真解",
     5,
     {{wuxue, 2045}, {wuxue, 2049}, {neigong_suipian, 2101}, {waigong_suipian, 2103}, {xinfa_suipian, 9001, 2}},
     {{cailiao, 4078, 10}, {cailiao, 4079, 10}}},
    {"名将信物", 1, {{daoju, 4001, 5}, {canhun, 118, 15}, {cailiao, 210}}, {{xiake, 118}}}};

// The tailor has other patterns each time.
std::vector<Offer> offers() {
    constexpr long long fortnight = 14;
    const int time = int(seasonOf(xianshiDuiHuan).first / fortnight);
    std::vector<Offer> all(std::begin(usual), std::end(usual));
    all.push_back({"流苏缝衣", 4, {{cailiao, 4091, 8}}, {{zhuangbei_suipian, 1182 + time % 2, 10}}});
    all.push_back({"星纹裁衣", 4, {{cailiao, 4092, 9}}, {{zhuangbei_suipian, 1184 + time % 3, 10}}});
    all.push_back({"天绫成裳", 4, {{cailiao, 4093, 13}}, {{zhuangbei_suipian, 1187 + time % 2, 20}}});
    all.push_back({"龙章凤华", 4, {{cailiao, 4093, 26}}, {{zhuangbei_suipian, 1189 + time % 2, 20}}});
    return all;
}

bool hasLife(ITEM_TYPE kind) {
    constexpr BAG_TYPE lively[] = {BAG_TYPE::zhuangbei, BAG_TYPE::wuxue,   BAG_TYPE::zhenqi,
                                   BAG_TYPE::xiake,     BAG_TYPE::chongwu, BAG_TYPE::cheats};
    return std::ranges::find(lively, bagOf(kind)) != std::end(lively);
}

long long held(Account& account, const Part& part) {
    return hasLife(part.kind) ? (long long)sparesOf(account, part.kind, part.id).size()
                              : account.count(part.kind, part.id);
}

void take(Account& account, const Part& part) {
    if (held(account, part) < part.number) throw Refused{tooFew};
    if (!hasLife(part.kind)) return account.take(part.id, part.number);
    std::vector<Value> used = sparesOf(account, part.kind, part.id);
    used.resize(std::size_t(part.number));
    account.remove(bagOf(part.kind), used);
}

std::vector<Value> listed(Account& account, const std::vector<Part>& parts) {
    std::vector<Value> all;
    for (const Part& part : parts)
        all.push_back(
            Value::object({{"id", part.id}, {"type", part.kind}, {"num", part.number}, {"had", held(account, part)}}));
    return all;
}

// How often he may still take each offer while the exchange runs.
Account::Kept timesLeft(Account& account) {
    const std::vector<Offer> all = offers();
    Account::Kept left = account.during(seasonOf(xianshiDuiHuan).first, "exchangesLeft");
    if (left.size() != all.size()) {
        std::vector<Value> times;
        for (const Offer& offer : all) times.push_back(offer.times);
        left = times;
    }
    return left;
}

Value recipe(Account& account, const Offer& offer) {
    return Value::object({{"exchItem", listed(account, offer.takes)}, {"exchRst", listed(account, offer.gives)}});
}

Value exchanges(Account& account) {
    const Value left = timesLeft(account);
    const std::vector<Offer> now = offers();
    std::vector<Value> all;
    for (std::size_t i = 0; i < now.size(); ++i)
        all.push_back(Value::object({{"id", i + 1},
                                     {"type", now[i].takes.size() > 3 ? 2 : 1},
                                     {"tagName", now[i].name},
                                     {"totalNum", now[i].times},
                                     {"exchNum", left[std::ptrdiff_t(i)]},
                                     {"isRefresh", 0},
                                     {"refGold", 0},
                                     {"refFreeNum", 0},
                                     {"exchExp", recipe(account, now[i])}}));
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
    const Offer offer = offers()[which];
    std::vector<Value> given;
    for (const Part& part : offer.gives) given.push_back(prize(int(part.kind), part.id, part.number));
    for (const Part& part : offer.takes) take(account, part);
    account.give(given);
    left[which] = left[which].toInt() - 1;
    kept = left;
    return Value::object({{"exchExp", recipe(account, offer)}, {"exchNum", left[which]}});
}

Value preview(Account&) {
    std::vector<Value> rows;
    for (const Offer& offer : offers()) {
        std::string view;
        for (const Part& part : offer.gives)
            view += fmt::format("{}{};{}", view.empty() ? "" : ";", int(part.kind), part.id);
        rows.push_back(Value::object({{"tagName", offer.name}, {"view", view}}));
    }
    return Value::object({{"list", rows}});
}

// What the merchant may have with him, for what it is worth.
struct Ware {
    Part thing;
    Currency currency;
    long long price;
    int times;
    int weight = 10;
};
constexpr Ware wares[] = {{{daoju, 4001, 1}, Currency::SoulJade, 50, 2},
                          {{daoju, 4007, 1}, Currency::SoulJade, 20, 2},
                          {{daoju, 4008, 1}, Currency::SoulJade, 20, 2},
                          {{cailiao, 4011, 10}, Currency::Silver, 80'000, 2},
                          {{cailiao, 4088, 10}, Currency::SoulJade, 80, 2},
                          {{cailiao, 4091, 5}, Currency::Silver, 100'000, 1},
                          {{cailiao, 4078, 3}, Currency::SoulJade, 60, 2},
                          {{cailiao, 4079, 3}, Currency::Gold, 60, 2},
                          {{canhun, 118, 5}, Currency::SoulJade, 100, 2},
                          {{canhun, 111, 5}, Currency::SoulJade, 200, 1},
                          {{canhun, 107, 2}, Currency::Gold, 150, 2, 5},
                          {{chongwu_suipian, 10008, 5}, Currency::SpiritJade, 10, 2},
                          {{chongwu_suipian, 10012, 5}, Currency::SpiritJade, 20, 1},
                          {{chongwu_suipian, 10014, 4}, Currency::SpiritJade, 30, 1, 5},
                          {{cailiao, 60, 10}, Currency::Silver, 80'000, 2},
                          {{xiake, 126, 1}, Currency::SoulJade, 600, 1, 3}};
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
    std::vector<const Ware*> drawn;
    while (drawn.size() < inLot)
        if (const Ware& ware = drawnFrom(account, wares); std::ranges::find(drawn, &ware) == drawn.end()) {
            drawn.push_back(&ware);
            lot.push_back(Value::object({{"ware", &ware - wares}, {"left", ware.times}}));
        }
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
        const Ware& ware = wares[one["ware"].toInt()];
        lot.push_back(Value::object({{"id", lot.size() + 1},
                                     {"itemId", ware.thing.id},
                                     {"type", ware.thing.kind},
                                     {"num", ware.thing.number},
                                     {"money", ware.currency},
                                     {"price", ware.price},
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
    const Ware& ware = wares[one["ware"].toInt()];
    const Value thing = prize(int(ware.thing.kind), ware.thing.id, ware.thing.number);
    account.take(int(ware.currency), ware.price);
    account.give(thing);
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
