#include "data/Item.h"
#include "standin/Account.h"
#include "standin/Chance.h"
#include "standin/Design.h"
#include "standin/Equipment.h"
#include "standin/LineUp.h"
#include "standin/Luck.h"
#include "standin/Meridians.h"
#include "standin/Rivals.h"
#include "standin/Tokens.h"
#include "standin/Welfare.h"

// What he carries: listing, using, selling, and more room.
namespace {

constexpr const char* items = "data_item_item";
constexpr int renames = 8, choice = 9, preciousChoice = 10;  // what using a thing does
constexpr int tooFew = 300001;
constexpr int starsOfPill = 10;

// Those that become nothing, but change something.
struct Token {
    int item;
    void (*use)(Account& account, long long number);
    bool single = false;                           // a second one at the same time would do nothing,
    bool (*isNeeded)(Account& account) = nullptr;  // nor would the first one, at times
};
constexpr Token tokens[] = {{57, [](Account& account, long long number) { giveStars(account, starsOfPill * number); }},
                            {58, [](Account& account, long long) { closeMeridians(account); }, true, hasMeridians},
                            {184, giveEliteTries},
                            {186, giveAscents},
                            {192, doubleExperience},
                            {4016, restoreStages, false, hasTriedStages}};

bool isIdle(Account& account, const Value& thing) {
    const auto token = std::ranges::find(tokens, thing["itemId"].toInt(), &Token::item);
    return token != std::end(tokens) && token->isNeeded && !token->isNeeded(account);
}

// What a thing gives follows from its table and its growth.
Value asTold(Account& account, BAG_TYPE bag, const Value& thing) {
    if (bag == BAG_TYPE::xiake)
        return thing.with({{"base", worthOf(account, thing)}, {"relation", fatesOf(account, thing)}});
    if (bag == BAG_TYPE::daoju && isIdle(account, thing)) return thing.with({{"idle", 1}});
    return bag == BAG_TYPE::zhuangbei ? thing.with({{"base", baseOf(thing)}}) : thing;
}

std::vector<Value> listed(Account& account, BAG_TYPE bag) {
    std::vector<Value> things;
    for (const Value& thing : account.list(bag)) things.push_back(asTold(account, bag, thing));
    if (bag == BAG_TYPE::daoju)  // what can be used comes before what is only needed elsewhere
        std::ranges::stable_partition(things, [](const Value& thing) {
            return design(items).find(thing["itemId"])["type"].toInt() == int(ITEM_TYPE::daoju);
        });
    return things;
}

Value list(Account& account, const Value& asked) {
    const auto bag = BAG_TYPE(asked["t"].toInt());
    const Value room = account.room(bag);
    const std::vector<Value> things = listed(account, bag);
    return Value::object({{"0", ""},
                          {"1", things},
                          {"2", things.size()},
                          {"3", room["places"]},
                          {"4", room["cost"]},
                          {"5", room["more"]},
                          {"7", bag == BAG_TYPE::zhenqi ? account["spareSpirits"].toLong() : 0}});
}

Value extend(Account& account, const Value& asked) {
    const auto bag = BAG_TYPE(asked["type"].toInt());
    account.spend("gold", account.room(bag)["cost"].toLong());
    account.enlarge(bag, account.room(bag)["more"].toInt(), 10);
    const Value next = account.room(bag);
    return Value::object(
        {{"0", ""}, {"1", next["places"]}, {"3", account["gold"]}, {"4", next["cost"]}, {"5", next["more"]}});
}

std::vector<Value> times(const Value& rewards, long long number) {
    std::vector<Value> all;
    for (const Value& reward : rewards) all.push_back(reward.with({{"n", reward["n"].toLong(1) * number}}));
    return all;
}

// The same things together. On average they are worth what the shop takes.
Value drawnFor(Account& account, const std::vector<Value>& lots, long long draws) {
    std::vector<long long> often(lots.size());
    for (long long i = 0; i < draws; ++i) ++often[std::size_t(&drawnFrom(account, lots) - lots.data())];
    std::vector<Value> all;
    for (std::size_t i = 0; i < lots.size(); ++i)
        if (often[i] > 0) all.push_back(prizeIn(lots[i], often[i]));
    return all;
}

// Of what a box has to offer, the thing that he has named.
Value chosenFrom(const Value& box, const Value& name) {
    for (int i = 0; i < int(box["para2"].size()); ++i)
        if (box["para2"][i].toInt() == name.toInt())
            return Value::array({prize(box["para1"][i], box["para2"][i], box["para3"][i].toLong())});
    throw Refused{-2, "that is not in the box"};
}

// What comes of one of it, where no file says so. Other tokens and keys are taken where they are needed.
Value contents(const Value& item, const Value& name) {
    if (const int effect = item["effecttype"].toInt(); effect == choice || effect == preciousChoice)
        return chosenFrom(item, name);
    if (std::ranges::find(tokens, item["id"].toInt(), &Token::item) != std::end(tokens)) return Value::array({});
    std::vector<Value> gains = prizesIn(design("data_uses").find(item["id"]), rewardColumns);
    for (int i = 0; ITEM_TYPE(item["type"].toInt()) == ITEM_TYPE::lipin && i < int(item["para2"].size()); ++i)
        gains.push_back(prize(item["para1"][i], item["para2"][i], item["para3"][i].toLong()));
    if (gains.empty()) throw Refused{0, "此物到用时自会取出，不必在此使用"};
    return gains;
}

bool isPart(const Value& item) {
    using enum ITEM_TYPE;
    constexpr ITEM_TYPE parts[] = {canhun, zhuangbei_suipian, chongwu_suipian, xinfa_suipian, juexue_suipian};
    return std::ranges::find(parts, ITEM_TYPE(item["type"].toInt())) != std::end(parts);
}

// So many fragments become a whole, if there is room for it: there may be more of it for pets. A costume is one for the
// player.
Value putTogether(Account& account, const Value& part, long long number) {
    const auto kind = ITEM_TYPE(part["para2"].toInt());
    const int forWhom = kind == ITEM_TYPE::shizhuang ? account["resId"].toInt(1) : 0;
    const Value whole = prize(int(kind), part["para3"].toInt() + forWhom, 1);
    if (const std::vector<Value> full = account.fullFor(whole); !full.empty())
        return Value::object({{"0", ""}, {"3", true}, {"4", full}, {"5", false}});
    if (number < part["para1"].toLong()) throw Refused{tooFew};
    account.take(part["id"].toInt(), number);
    account.give(whole);
    return Value::object({{"0", ""}, {"3", false}, {"4", Value::array({})}, {"5", false}});
}

Value fullForContents(const Value& bags) {
    return Value::object({{"0", ""}, {"5", true}, {"6", bags}});
}
Value use(Account& account, const Value& asked, const Value& told) {
    if (told["5"].toBool() || !told["0"].toString().empty()) return told;  // full bags, or a refusal
    const int id = asked["id"].toInt();
    const long long number = std::max(asked["num"].toLong(1), 1ll);
    const Value item = design(items).find(id);
    if (isPart(item)) return putTogether(account, item, number);
    if (account.count(id) < number) throw Refused{tooFew};
    const auto token = std::ranges::find(tokens, id, &Token::item);
    const bool isCalledAnew = item["effecttype"].toInt() == renames;
    if (isCalledAnew) refuseTaken(account, asked["name"].toString());
    if (token != std::end(tokens) && token->single && number > 1) throw Refused{0, "此物一次只需使用一个"};
    const std::vector<Value> lots = lotsOf(std::to_string(id));
    const Value gains = told.has("0")  ? times(told["2"], number)
                        : lots.empty() ? times(contents(item, asked["name"]), number)
                                       : drawnFor(account, lots, number);
    account.take(id, number);
    for (const Value& key : item["expend"]) account.take(key.toInt(), number);
    account.give(gains);
    if (token != std::end(tokens)) token->use(account, number);
    if (isCalledAnew) account["name"] = asked["name"];
    return Value::object({{"0", ""},
                          {"1", Value::array({listed(account, BAG_TYPE::daoju), listed(account, BAG_TYPE::wuxue),
                                              listed(account, BAG_TYPE::lipin)})},
                          {"2", gains},
                          {"3", account["gold"]},
                          {"4", account["silver"]}});
}

Value sold(Account& account, long long silver) {
    account["silver"] = account["silver"].toLong() + silver;
    return Value::object({{"0", ""}, {"1", silver}, {"2", account["silver"]}});
}

Value sellItems(Account& account, const Value& asked) {
    long long silver = 0;
    for (const Value& id : split(asked["ids"])) {
        const Value item = account.find(BAG_TYPE::daoju, id);
        silver += design(items).find(id)["price"].toLong() * item["itemCnt"].toLong();
        account.remove(BAG_TYPE::daoju, id);
    }
    return sold(account, silver);
}

// What was put into a book counts the more, the better it is.
Value sellBooks(Account& account, const Value& asked) {
    long long silver = 0;
    for (const Value& id : split(asked["cids"])) {
        const Value book = account.find(BAG_TYPE::wuxue, id);
        const int star = std::max(book["star"].toInt(), 1);
        const Value level = design("data_kongfu_kongfu").first([&](const Value& row) {
            return row["strengthenlevel"].toInt() == book["level"].toInt();
        });
        silver += (level["sumexp"][star - 1].toLong() + book["curExp"].toLong()) * 5 * (star - 1) +
                  design(items).find(book["resId"])["price"].toLong();
        account.remove(BAG_TYPE::wuxue, id);
    }
    return sold(account, silver);
}

}  // namespace

const Answers bagAnswers = {{"packet.list", list},
                            {"packet.extend", extend},
                            {"packet.use", {use, fullForContents}},
                            {"packet.sell", sellItems},
                            {"gong.sell", sellBooks}};
