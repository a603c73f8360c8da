#include <algorithm>

#include "standin/Design.h"
#include "standin/Fight.h"
#include "standin/Opens.h"
#include "standin/Rivals.h"
#include "standin/Social.h"
#include "standin/Welfare.h"

// Carts on the road. The player's own drives for half an hour and pays when it arrives; those of others can be robbed,
// and somebody may rob his.
namespace {

enum Rule {
    Cooldown = 8,
    OnRoad,
    Noon,
    Evening,
    Escorts,
    Robberies,
    PerCart,
    Loss,
    Minutes,
    EndPrice,
    DrawPrice,
    SummonPrice,
    Span,
    Bonus
};
enum Quality { Green = 1, Gold = 4 };
enum State { None = 1, UnderWay, Arrived };
constexpr int notHis = 0, noEscorts = 3400006, isBest = 3400010, energyOfRobbery = 2;
constexpr int driving = 9;  // carts of others at a time

Value rule(int row) {
    return design("data_config_yabiao_config_yabiao").find(row)["value"];
}

// Another number from 0 to 9999 for each time that something is left to chance.
int luck(Account& account) {
    const long long turn = account["escortLuck"].toLong();
    account["escortLuck"] = turn + 1;
    return int((turn * 7919 + 4261) % 10007 % 10000);
}

// An hour at noon and one in the evening pay better.
bool paysMore() {
    const long long minute = secondOfDay() / 60;
    for (const int row : {Noon, Evening}) {
        const Value hours = rule(row);
        const auto at = [&](int i) { return hours[i].toLong() * 60 + hours[i + 1].toLong(); };
        if (minute >= at(0) && minute < at(2)) return true;
    }
    return false;
}

std::vector<Value> payFor(int quality, int level, bool more, int robberies) {
    const Value row = design("data_yabiao_jiangli_yabiao_jiangli").find(quality);
    const double share = (more ? rule(Bonus).toDouble() / 100 : 1) * (1 - rule(Loss).toDouble() / 100 * robberies);
    std::vector<Value> pay;
    for (int i : {0, 1}) {
        const long long amount = row["fix"][i].toLong() + (long long)(row["ratio"][i].toDouble() * level);
        pay.push_back(
            Value::object({{"id", row["rewardIds"][i]}, {"type", 7}, {"num", (long long)(double(amount) * share)}}));
    }
    return pay;
}

std::vector<Value> earned(const std::vector<Value>& pay) {  // as an account is given it
    std::vector<Value> all;
    for (const Value& one : pay) all.push_back(prize(one["type"], one["id"], one["num"].toLong()));
    return all;
}

long long left(const Value& cart) {
    return std::max(0ll, cart["at"].toLong() - seconds());
}

std::vector<Value> payOf(Account& account) {
    const Value run = account["escort"];
    return payFor(run["quality"].toInt(), account["level"].toInt(), run["more"].toBool(), run["robbed"].toInt());
}

// Whoever loses a part of his pay reads who has it.
void robbedBy(Account& owner, Account& thief) {
    constexpr int letter = 15, silver = 2;
    const auto paid = [&] { return payOf(owner)[0]["num"].toLong(); };
    const long long before = paid();
    owner["escort"] = owner["escort"].with({{"robbed", owner["escort"]["robbed"].toInt() + 1}});
    write(owner, LetterKind::System, letter,
          {personInLetter(thief), thingInLetter(ITEM_TYPE::daoju, silver, before - paid())});
}

// Once on the way somebody may rob it.
void beRobbed(Account& account) {
    const Value run = account["escort"];
    if (run["at"].isNull() || run["met"].toBool() || left(run) > rule(Minutes).toLong() * 30) return;
    account["escort"] = run.with({{"met", 1}});
    if (luck(account) >= 3000 || run["robbed"].toInt() >= rule(PerCart).toInt()) return;
    const std::vector<std::string> all = thieves(account);
    robbedBy(account, account.all.of(all[std::size_t(run["at"].toLong()) % all.size()]));
}

// Others' carts: who drives now, how far he is and how often he was robbed follow from the hour. But whoever plays here
// himself has the cart that he has sent off.
bool plays(Account& one) {
    return !one["lives"].toBool();
}

std::vector<std::string> drivers(Account& account) {
    std::vector<std::string> all = everybody(account);
    std::erase_if(all, [&](const std::string& name) {
        Account& one = account.all.of(name);
        return &one == &account || (plays(one) && left(one["escort"]) == 0);
    });
    return all;
}

Account& ownerOf(Account& account, const Value& cart) {
    const std::string key = cart["dartkey"].toString();
    return account.all.of(key.substr(0, key.rfind('-')));
}

std::vector<Value> onTheWay(Account& account) {
    std::vector<Value> all;
    for (const Value& cart : account["road"]) {
        Account& owner = ownerOf(account, cart);
        const Value now = plays(owner) ? Value(owner["escort"]) : cart;
        if (left(now) > 0 && now["dartkey"].toString() == cart["dartkey"].toString()) all.push_back(now);
    }
    return all;
}

Value cartOf(Account& account, const std::string& name, long long seed) {
    Account& one = account.all.of(name);
    if (plays(one)) return one["escort"];
    const long long minutes = rule(Minutes).toLong(), away = 60 + seed * 7919 % (minutes * 60 - 90);
    return Value::object({{"quality", 1 + (seed * 31 + 7) % 10 / 3},
                          {"name", one["name"]},
                          {"lv", one["level"]},
                          {"roleId", one["id"]},
                          {"at", seconds() + away},
                          {"dartkey", fmt::format("{}-{}", name, seed)}});
}

Value listed(const Value& cart) {
    return cart.with({{"arriveTime", left(cart)}});
}

void fillRoad(Account& account, bool anew) {
    std::vector<Value> road;
    if (!anew) road = onTheWay(account);
    const std::vector<std::string> all = drivers(account);
    const auto people = (long long)all.size();
    const long long first = account["roadTurn"].toLong();
    for (long long turn = first; road.size() < driving && turn < first + 5 * people; ++turn) {  // until all were asked
        account["roadTurn"] = turn + 1;
        const std::string& name = all[std::size_t((turn * 5 + turn / people) % people)];
        const auto same = [&](const Value& cart) {
            return cart["roleId"].toString() == account.all.of(name)["id"].toString();
        };
        if (std::ranges::none_of(road, same)) road.push_back(cartOf(account, name, turn));
    }
    account["road"] = road;
}

std::vector<Value> road(Account& account) {
    std::vector<Value> all;
    for (const Value& cart : onTheWay(account)) all.push_back(listed(cart));
    return all;
}

// He is paid once, whether the cart has arrived or gold has brought it there.
std::vector<Value> pay(Account& account) {
    const std::vector<Value> pay = payOf(account);
    bring(account, earned(pay));
    account["escort"] = Value::object({{"paid", pay}});
    return pay;
}

Value enter(Account& account) {
    beRobbed(account);
    fillRoad(account, false);
    const Value run = account["escort"];
    std::vector<Value::Entry> reply = {
        {"err", ""},
        {"otherDartCar", road(account)},
        {"lastTime", rule(Minutes)},
        {"selfState", int(None)},
        {"refreshTime", std::max(0ll, account["roadCalledAt"].toLong() + rule(Cooldown).toLong() - seconds())}};
    if (run["at"].isNull()) {  // the answer that paid may have got lost
        if (run.has("paid")) reply.push_back({"getCoin", run["paid"]});
        return Value::object(reply);
    }
    reply.push_back({"getCoin", payOf(account)});
    if (left(run) > 0) {
        reply.push_back({"selfDartCar", listed(run)});
        return Value::object(reply).with({{"selfState", int(UnderWay)}});
    }
    pay(account);  // it arrived while he was elsewhere
    return Value::object(reply).with({{"selfState", int(Arrived)}});
}

Value listed(const std::vector<Value>& values) {
    std::vector<Value::Entry> all = {{"err", ""}};
    for (const Value& one : values) all.push_back({std::to_string(all.size()), one});
    return Value::object(all);
}

Value callOthers(Account& account) {
    if (account["roadCalledAt"].toLong() + rule(Cooldown).toLong() > seconds()) throw Refused{notHis, "刷新冷却中"};
    account["roadCalledAt"] = seconds();
    fillRoad(account, true);
    return listed(road(account));
}

Value replace(Account& account, const Value& asked) {
    std::vector<Value> before = road(account);
    std::vector<Value> kept;
    for (const Value& cart : account["road"])
        if (cart["roleId"].toString() != asked["repairIds"].toString()) kept.push_back(cart);
    account["road"] = kept;
    fillRoad(account, false);
    std::vector<Value> fresh;
    for (const Value& cart : account["road"]) {
        const auto same = [&](const Value& one) { return one["dartkey"].toString() == cart["dartkey"].toString(); };
        if (std::ranges::none_of(before, same)) fresh.push_back(listed(cart));
    }
    return listed(fresh);
}

Value speedUp(Account& account) {
    if (account["escort"]["at"].isNull()) throw Refused{notHis, "没有进行中的押镖"};
    account.spend("gold", rule(EndPrice).toLong());
    return listed(pay(account));
}

Value takePay(Account& account) {
    const Value run = account["escort"];
    if (run["at"].isNull() || left(run) > 2) throw Refused{notHis, "镖车尚未到达"};  // clocks are never quite the same
    return listed(pay(account));
}

long long escortsLeft(Account& account) {
    return rule(Escorts).toLong() - account.today("escorts").toLong();
}

// The cart that he has drawn or called waits until he drives off with it.
Value choice(Account& account) {
    account["cartsShownOn"] = today();
    return Value::object({{"err", ""},
                          {"detainTimes", escortsLeft(account)},
                          {"robTimes", rule(Robberies).toLong() - account.today("robberies").toLong()},
                          {"refreshTimes", account.today("cartDraws").toLong()},
                          {"refreshCost", rule(DrawPrice)},
                          {"lastQuality", account["cart"].toInt()},
                          {"isInActivetime", paysMore() ? 0 : 1}});
}

// What he was shown before midnight holds no longer.
bool sawYesterdays(Account& account) {
    return account["cartsShownOn"].toLong() != today();
}

Value call(Account& account, const Value& asked) {
    enum { Draw = 1, Summon };
    if (sawYesterdays(account)) return Value::object({{"err", ""}, {"isOtherDay", 0}});
    const long long draws = account.today("cartDraws").toLong();
    if (account["cart"].toInt() == Gold) throw Refused{isBest};
    if (escortsLeft(account) <= 0) throw Refused{noEscorts};
    int quality = Gold;
    if (asked["tag"].toInt() == Summon) {
        account.spend("gold", rule(SummonPrice).toLong());
    } else {
        if (draws > 0) account.spend("gold", rule(DrawPrice).toLong());
        const Value odds = rule(int(std::min(draws, 6ll)) + 1);
        int chance = luck(account);
        quality = Green;
        while (quality < Gold && chance >= odds[quality - 1].toInt()) chance -= odds[quality++ - 1].toInt();
        account.today("cartDraws") = draws + 1;
    }
    account["cart"] = quality;
    return Value::object({{"err", ""},
                          {"isOtherDay", 1},
                          {"quality", quality},
                          {"refreshTimes", account.today("cartDraws")},
                          {"gold", account["gold"]}});
}

Value start(Account& account) {
    if (sawYesterdays(account)) return Value::object({{"err", ""}, {"isOtherDay", 0}});
    if (!account["escort"]["at"].isNull()) throw Refused{notHis, "镖车已在路上"};
    if (escortsLeft(account) <= 0) throw Refused{noEscorts};
    account.today("escorts") = account.today("escorts").toLong() + 1;
    const int quality = std::max(int(Green), account["cart"].toInt());
    account["cart"] = 0;
    const std::string key = fmt::format("{}-{}", account.name, seconds());
    account["escort"] = Value::object({{"quality", quality},
                                       {"name", account["name"]},
                                       {"lv", account["level"]},
                                       {"roleId", account["id"]},
                                       {"at", seconds() + rule(Minutes).toLong() * 60},
                                       {"more", paysMore()},
                                       {"robbed", 0},
                                       {"dartkey", key}});
    account.did("escort", 1);
    return Value::object({{"err", ""}, {"isOtherDay", 1}, {"result", 1}, {"dartKey", key}});
}

Value cartWith(Account& account, const Value& key) {
    if (account["escort"]["dartkey"].toString() == key.toString()) return account["escort"];
    for (const Value& cart : onTheWay(account))
        if (cart["dartkey"].toString() == key.toString()) return cart;
    return {};
}

Value info(Account& account, const Value& asked) {
    const Value cart = cartWith(account, asked["dartkey"]);
    if (cart.isNull()) return Value::object({{"err", ""}, {"dartState", 1}});
    const bool own = cart["roleId"].toString() == account["id"].toString();
    Account& owner = own ? account : rivalOf(account, cart["roleId"]);
    std::vector<Value> load;
    for (const Value& one :
         payFor(cart["quality"].toInt(), owner["level"].toInt(), cart["more"].toBool(), cart["robbed"].toInt()))
        load.push_back(Value::object({{"id", one["id"]}, {"n", one["num"]}}));
    return Value::object({{"err", ""},
                          {"dartState", 0},
                          {"unionName", owner["guildName"].toString()},
                          {"dartData", Value::object({{"name", owner["name"]},
                                                      {"lv", owner["level"]},
                                                      {"attack", owner["attack"]},
                                                      {"quality", cart["quality"]},
                                                      {"cardData", teamOf(owner)},
                                                      {"getCoin", load},
                                                      {"beRobTimes", cart["robbed"].toInt()}})}});
}

Value rob(Account& account, const Value& asked) {
    const Value cart = cartWith(account, asked["dartkey"]);
    if (cart.isNull() || cart["roleId"].toString() == account["id"].toString())
        return Value::object({{"0", 0}, {"dartState", 1}});
    if (cart["robbed"].toInt() >= rule(PerCart).toInt()) return Value::object({{"0", 1}});
    if (account.today("robberies").toLong() >= rule(Robberies).toLong()) throw Refused{notHis, "今日劫镖次数已用完"};
    account.spend("resisVal", energyOfRobbery);
    account.today("robberies") = account.today("robberies").toLong() + 1;
    account.did("rob", 1);
    Account& owner = rivalOf(account, cart["roleId"]);
    const Fought fight = foughtBy(account, owner);
    const Value lesson = learnt(account, energyOfRobbery);
    std::vector<Value> gains = {Value::object({{"id", lesson["id"]}, {"type", lesson["t"]}, {"num", lesson["n"]}})};
    if (fight.won) {
        for (const Value& one :
             payFor(cart["quality"].toInt(), owner["level"].toInt(), cart["more"].toBool(), cart["robbed"].toInt()))
            gains.push_back(one.with({{"num", one["num"].toLong() * rule(Loss).toLong() / 100}}));
        const Value robbed = cart.with({{"robbed", cart["robbed"].toInt() + 1}});
        std::vector<Value> all = onTheWay(account);
        for (Value& one : all)
            if (one["dartkey"].toString() == cart["dartkey"].toString()) one = robbed;
        account["road"] = all;
        if (plays(owner)) robbedBy(owner, account);
    }
    bring(account, earned(gains));
    return Value::object({{"0", ""},
                          {"1", Value::array({fight.won ? 1 : 2})},
                          {"2", Value::array({Value::parse(fight.record)})},
                          {"3", gains},
                          {"7", account["level"]},
                          {"8", account["exp"]}});
}

}  // namespace

bool escortWaits(Account& account) {
    const Value cart = account["escort"];
    if (!cart["at"].isNull()) return left(cart) <= 0;
    return isOpen(account, OPENCHECK_TYPE::YABIAO) && escortsLeft(account) > 0;
}

const Keeps escortKeeps = {"escort",       "escorts", "escortLuck", "cart",         "cartDraws",
                           "cartsShownOn", "road",    "roadTurn",   "roadCalledAt", "robberies"};
const Answers escortAnswers = {{"detainDart.enterFace", enter},      {"detainDart.refreshOthers", callOthers},
                               {"detainDart.repairOthers", replace}, {"detainDart.choiceDart", choice},
                               {"detainDart.refreshDart", call},     {"detainDart.start", start},
                               {"detainDart.speedUp", speedUp},      {"detainDart.acceptAward", takePay},
                               {"detainDart.dartData", info},        {"detainDart.robDart", rob}};
