#include "standin/BossFight.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "standin/Design.h"
#include "standin/Fight.h"
#include "standin/LineUp.h"
#include "standin/Welfare.h"

namespace {

constexpr long long beat = 3, fallen = 40, rest = 60;  // seconds: between two blows of the crowd, and after one's own
constexpr int risingCost = 10, rounds = 5;

}  // namespace

long long damageIn(const Fought& fight) {
    const Value record = Value::parse(fight.record);
    long long damage = 0;
    for (const Value& enemy : record["d"][0]["f2"])
        damage += enemy["initLife"].toLong() - record["f2"][enemy["pos"].toString()].toLong();
    return std::max(1ll, damage);
}

Warrior bossWith(int card, long long life) {
    const Value base = design("data_card_card").find(card)["base"];
    return {card, Warrior::usual, {life, base[1].toLong(), base[2].toLong(), base[3].toLong()}};
}

double forceAgainst(int boss, double power) {
    const std::vector<Warrior> team = withPower(Fight{}.own, power);
    return double(damageIn(fought({.seed = 7, .rounds = rounds, .own = team, .enemies = {0, boss}}))) / power;
}

BossFight::BossFight(Account& account, Form form) : account_(account), form_(std::move(form)) {
    for (const std::string& who : form_.crowd)
        if (account.all.of(who)["lives"].toBool()) others_.push_back(who);
    pass();
}

Account::Kept BossFight::kept(Name key) {
    return account_.all.shared().at("boss", fmt::format("{}.{}", form_.name, key.text()));
}

// What he has done in this fight; one before it does not count.
Value BossFight::own() {
    const Value all = account_.at("boss", form_.name);
    return all["until"].toLong() == kept("until").toLong() ? all : Value::object({{"until", kept("until")}});
}

void BossFight::keepOwn(const std::vector<Value::Entry>& entries) {
    account_.at("boss", form_.name) = own().with(entries);
}

std::string BossFight::name() {
    return design("data_card_card").find(form_.card)["name"].toString();
}

// The crowd brings it down shortly before its time is over. Players whom nobody helps have as much before them, and do
// not.
void BossFight::wake(int level, long long at) {
    settle();  // the one before
    const std::vector<std::string>& crowd = others_.empty() ? form_.crowd : others_;
    double power = 1;
    for (const std::string& who : crowd) power += account_.all.of(who)["attack"].toDouble();
    kept("force") = forceAgainst(form_.card, power / double(crowd.size()));
    kept("began") = at;
    kept("until") = at + form_.minutes * 60;
    kept("day") = dayOf(at * 1000);
    kept("level") = level;
    kept("beats") = 0;
    kept("killer") = "";
    kept("hurt") = Value::object({});
    long long life = 0;
    const long long beats = form_.minutes * 60 * 9 / 10 / beat;
    for (long long number = 0; number < beats; ++number)
        life += blowOf(crowd[std::size_t(number) % crowd.size()], number);
    kept("life") = kept("full") = life;
    pass();
}

long long BossFight::settled() {
    constexpr long long looking = 300;
    return (kept("until").toLong() + looking) * 1000;
}

bool BossFight::awake() {
    return kept("life").toLong() > 0 && seconds() < kept("until").toLong();
}

long long BossFight::blowOf(const std::string& who, long long number) {
    const double luck = 0.7 + double((number * 7919 + (long long)who.size() * 31) % 61) / 100;
    return std::max(1ll, std::llround(account_.all.of(who)["attack"].toDouble() * kept("force").toDouble() * luck));
}

void BossFight::hit(const std::string& who, long long damage) {
    const long long life = kept("life").toLong(), done = std::min(life, damage);
    if (done <= 0) return;
    kept("life") = life - done;
    kept("hurt") = kept("hurt").with({{who, kept("hurt")[who].toLong() + done}});
    if (life == done) kept("killer") = who;
}

// What the others have done since anybody looked.
void BossFight::pass() {
    if (!known() || others_.empty()) return;
    const long long now = std::min(seconds(), kept("until").toLong()), last = (now - kept("began").toLong()) / beat;
    long long number = kept("beats").toLong(), life = kept("life").toLong();
    std::map<std::string, long long> done;
    for (; number < last && life > 0; ++number) {
        const std::string& who = others_[std::size_t(number) % others_.size()];
        const long long damage = std::min(life, blowOf(who, number));
        done[who] += damage;
        life -= damage;
        if (life == 0) kept("killer") = who;
    }
    kept("beats") = number;
    kept("life") = life;
    std::vector<Value::Entry> hurt;
    for (const auto& [who, damage] : done) hurt.push_back({who, kept("hurt")[who].toLong() + damage});
    kept("hurt") = kept("hurt").with(hurt);
}

Value BossFight::boss() {
    const long long left = awake() ? kept("until").toLong() - seconds() : 0;
    return Value::object({{"endTime", left},
                          {"name", name()},
                          {"level", kept("level")},
                          {"life", kept("life").toLong()},
                          {"lifeTotal", kept("full").toLong()}});
}

Value BossFight::standing() {
    const Value mine = own();
    const long long hurt = kept("hurt")[account_.name].toLong(), full = std::max(1ll, kept("full").toLong());
    return Value::object({{"num", mine["blows"].toLong()},
                          {"hurt", hurt},
                          {"hurtR", fmt::format("{:.2f}", double(hurt) * 100 / double(full))},
                          {"hurtAdd", mine["bonus"].toLong()},
                          {"rank", rankOf(account_.name)},
                          {"nxtLiveGold", risingCost * (mine["risings"].toLong() + 1)},
                          {"silverWait", std::max(0ll, mine["silverAt"].toLong() - seconds())},
                          {"battleWait", std::max(0ll, mine["upAt"].toLong() - seconds())}});
}

Value BossFight::blows() {
    constexpr long long most = 4;
    const long long now = kept("beats").toLong();
    std::vector<Value> told;
    for (long long number = std::max(own()["heard"].toLong(), now - most); number < now; ++number) {
        const std::string& who = others_[std::size_t(number) % others_.size()];
        told.push_back(Value::object({{"name", account_.all.of(who)["name"]}, {"hurt", blowOf(who, number)}}));
    }
    keepOwn({{"heard", now}});
    return told;
}

Value BossFight::strike(const Value& gains) {
    const auto reply = [this](const std::vector<Value::Entry>& more) {
        return Value::object({{"0", ""}, {"4", standing()}, {"5", 0}, {"6", awake() ? 1 : 2}}).with(more);
    };
    const long long wait = own()["upAt"].toLong() - seconds();
    if (!awake()) return reply({});
    if (wait > 0) return reply({{"5", wait}});
    std::vector<Warrior> team = warriorsOf(account_);
    for (Warrior& one : team) one.values.attack += one.values.attack * own()["bonus"].toLong() / 100;
    const Fought fight = fought({.seed = nextFight(account_),
                                 .rounds = rounds,
                                 .own = team,
                                 .enemies = {0, bossWith(form_.card, kept("life").toLong())},
                                 .large = 1.5});
    const long long damage = damageIn(fight);
    hit(account_.name, damage);
    keepOwn({{"blows", own()["blows"].toLong() + 1}, {"upAt", seconds() + fallen}});
    bring(account_, gains);
    return reply({{"1", Value::array({})},
                  {"2", Value::array({Value::parse(fight.record)})},
                  {"3", gains},
                  {"4", standing().with({{"curHurt", damage}})},
                  {"6", 1}});  // the last blow is seen, too
}

bool BossFight::pay(int use) {
    enum { Silver = 1, Gold, Rising };
    constexpr int silverRests = 1404, enough = 1403, isUp = 1405;
    const Value price = design("data_bossguwu_bossguwu").rows()[0], mine = own();
    if (!awake()) return false;  // and costs nothing: the answer tells that it is over
    if (use == Rising) {
        if (mine["upAt"].toLong() <= seconds()) throw Refused{isUp};
        account_.spend("gold", risingCost * (mine["risings"].toLong() + 1));
        keepOwn({{"upAt", 0}, {"risings", mine["risings"].toLong() + 1}});
        return true;
    }
    if (mine["bonus"].toLong() >= price["limit"].toLong()) throw Refused{enough};
    if (use == Silver && mine["silverAt"].toLong() > seconds()) throw Refused{silverRests};
    account_.spend(use == Silver ? Name("silver") : "gold", price[use == Silver ? "silver" : "coin"].toLong());
    const bool helps = use == Gold || (moment() / 100) % 10 < 7;
    keepOwn({{"bonus", mine["bonus"].toLong() + (helps ? price["add"].toLong() : 0)},
             {"silverAt", use == Silver ? Value(seconds() + rest) : mine["silverAt"]}});
    return helps;
}

Value BossFight::end() {
    const std::string killer = kept("killer").toString();
    return Value::object({{"endTime", boss()["endTime"]},
                          {"bossLife", kept("life").toLong()},
                          {"lifeTotal", kept("full").toLong()},
                          {"kill", killer.empty() ? Value("") : account_.all.of(killer)["name"]},
                          {"hurt", kept("hurt")[account_.name].toLong()},
                          {"rank", rankOf(account_.name)}});
}

std::vector<std::string> BossFight::ranked() {
    std::vector<std::string> all;
    for (const auto& [who, damage] : kept("hurt").entries()) all.push_back(who.toString());
    const Value hurt = kept("hurt");
    std::ranges::stable_sort(all, std::greater(), [&](const std::string& who) { return hurt[who].toLong(); });
    return all;
}

int BossFight::rankOf(const std::string& who) {
    const std::vector<std::string> all = ranked();
    const auto found = std::ranges::find(all, who);
    return found == all.end() ? 0 : int(found - all.begin()) + 1;
}

Value BossFight::ranks(bool withKiller) {
    constexpr std::size_t most = 50;
    std::vector<Value> rows;
    const auto told = [&](const std::string& who, std::size_t rank) {
        Account& one = account_.all.of(who);
        return Value::object({{"rank", rank},
                              {"name", one["name"]},
                              {"lv", one["level"]},
                              {"hurt", kept("hurt")[who].toLong()},
                              {"faction", one["guildName"].toString()},
                              {"acc", who}});
    };
    const std::string killer = kept("killer").toString();
    if (withKiller) rows.push_back(killer.empty() ? Value::object({{"rank", 0}, {"acc", "##"}}) : told(killer, 0));
    const std::vector<std::string> all = ranked();
    for (std::size_t i = 0; i < std::min(all.size(), most); ++i) rows.push_back(told(all[i], i + 1));
    return rows;
}

// The first row is for the last blow, the next three those of the first ranks. If it still stands, they pay for the
// share of its life that it has lost.
std::vector<Value> BossFight::earned(bool byLastBlow) {
    constexpr int silver = 2, lasts[] = {1, 2, 3, 10, 20, 50, 100};
    const Value rows = design(form_.prizes).rows();
    const int rank = rankOf(account_.name);
    if (rank == 0 || (byLastBlow && killer() != account_.name)) return {};
    const bool grows = rows[0]["num"][0].toInt() == 0;  // a guild's: by ranks and the boss's level
    const double lost = 1 - kept("life").toDouble() / std::max(1.0, kept("full").toDouble());
    const long long level = grows ? kept("level").toLong() : account_["level"].toLong();
    std::vector<Value> all;
    for (std::ptrdiff_t row = 0; row < std::ptrdiff_t(rows.size()); ++row) {
        const Value band = rows[row];
        const auto place = std::size_t(row) - 1;
        const bool his =
            row == 0 || byLastBlow ? row == 0 && byLastBlow
            : grows                ? rank >= band["min"].toInt() && rank <= band["max"].toInt()
                    : place < std::size(lasts) && rank <= lasts[place] && (place == 0 || rank > lasts[place - 1]);
        for (std::ptrdiff_t i = 0; his && i < band["reward_num"].toInt(); ++i) {
            const int item = band["itemid"][i].toInt();
            const long long number = grows ? band["fix"][i].toLong() + band["ratio"][i].toLong() * level
                                           : band["num"][i].toLong() * (item == silver ? level : 1);
            if (const long long paid = std::llround(double(number) * lost); paid > 0)
                all.push_back(prize(band["type"][i], item, paid));
        }
    }
    return all;
}

Value BossFight::prizes() {
    if (awake() || own()["aside"].toBool()) return Value::array({});
    std::vector<Value> all = earned(false);
    for (const Value& more : earned(true)) {
        const auto same =
            std::ranges::find_if(all, [&](const Value& one) { return one["id"].toInt() == more["id"].toInt(); });
        if (same == all.end())
            all.push_back(more);
        else
            *same = same->with({{"n", (*same)["n"].toLong() + more["n"].toLong()}});
    }
    if (!own()["paid"].toBool()) bring(account_, all);
    keepOwn({{"paid", true}});
    return all;
}

void BossFight::settle() {
    for (const std::string& who : ranked())
        if (Account& one = account_.all.of(who); !one["lives"].toBool()) BossFight(one, form_).setPrizesAside();
}

void BossFight::setPrizesAside() {
    if (own()["paid"].toBool()) return;
    keepOwn({{"paid", true}, {"aside", true}});
    for (const bool byLastBlow : {false, true}) {
        const std::vector<Value> things = asThings(earned(byLastBlow));
        if (!things.empty()) setAside(account_, form_.reason + byLastBlow, things, {rankOf(account_.name)});
    }
}

Value BossFight::lastTime() {
    const std::vector<std::string> all = ranked();
    std::vector<Value> three;
    for (std::size_t i = 0; i < std::min(all.size(), std::size_t(3)); ++i)
        three.push_back(account_.all.of(all[i])["name"]);
    const std::string killer = kept("killer").toString();
    return Value::object({{"level", kept("level")},
                          {"name", name()},
                          {"top3Name", three},
                          {"killName", killer.empty() ? Value("") : account_.all.of(killer)["name"]}});
}

const Keeps bossFightKeeps = {"boss", "began", "until", "beats", "killer", "hurt", "life", "force", "full"};
