#include <algorithm>

#include "standin/BattleSetup.h"
#include "standin/Design.h"
#include "standin/Opens.h"
#include "standin/Rivals.h"
#include "standin/Social.h"
#include "standin/Welfare.h"

// Escorts: the player's own cart arrives after half an hour and pays a reward. Carts of others can be robbed on the
// road, and so can the player's.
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
// So many carts of others are on the road at a time.
constexpr int driving = 9;

Json rule(int row) {
    return designTable("data_config_yabiao_config_yabiao").find(row)["value"];
}

// Draws a number from 0 to 9999. The sequence is the same in every run.
int luck(Account& account) {
    const long long turn = account["escortLuck"].toLong();
    account["escortLuck"] = turn + 1;
    return int((turn * 7919 + 4261) % 10007 % 10000);
}

// Whether it is one of the two hours of the day in which escorts pay more.
bool paysMore() {
    const long long minute = secondOfDay() / 60;
    for (const int row : {Noon, Evening}) {
        const Json hours = rule(row);
        const auto at = [&](int i) { return hours[i].toLong() * 60 + hours[i + 1].toLong(); };
        if (minute >= at(0) && minute < at(2)) return true;
    }
    return false;
}

std::vector<Json> payFor(int quality, int level, bool more, int robberies) {
    const Json row = designTable("data_yabiao_jiangli_yabiao_jiangli").find(quality);
    const double share = (more ? rule(Bonus).toDouble() / 100 : 1) * (1 - rule(Loss).toDouble() / 100 * robberies);
    std::vector<Json> pay;
    for (int i : {0, 1}) {
        const long long amount = row["fix"][i].toLong() + (long long)(row["ratio"][i].toDouble() * level);
        pay.push_back(
            Json::object({{"id", row["rewardIds"][i]}, {"type", 7}, {"num", (long long)(double(amount) * share)}}));
    }
    return pay;
}

std::vector<Json> earned(const std::vector<Json>& pay) {
    std::vector<Json> all;
    for (const Json& one : pay) all.push_back(itemRecord(one["type"], one["id"], one["num"].toLong()));
    return all;
}

long long left(const Json& cart) {
    return std::max(0ll, cart["at"].toLong() - nowSeconds());
}

std::vector<Json> payOf(Account& account) {
    const Json run = account["escort"];
    return payFor(run["quality"].toInt(), account["level"].toInt(), run["more"].toBool(), run["robbed"].toInt());
}

// Takes a part of the owner's reward and tells the owner by letter.
void robbedBy(Account& owner, Account& thief) {
    constexpr int letter = 15, silver = 2;
    const auto paid = [&] { return payOf(owner)[0]["num"].toLong(); };
    const long long before = paid();
    owner["escort"] = owner["escort"].with({{"robbed", owner["escort"]["robbed"].toInt() + 1}});
    sendLetter(owner, LetterKind::System, letter,
               {playerLetterValue(thief), itemLetterValue(ItemKind::Prop, silver, before - paid())});
}

// Once on each way an NPC may rob the player's cart.
void beRobbed(Account& account) {
    const Json run = account["escort"];
    if (run["at"].isNull() || run["met"].toBool() || left(run) > rule(Minutes).toLong() * 30) return;
    account["escort"] = run.with({{"met", 1}});
    if (luck(account) >= 3000 || run["robbed"].toInt() >= rule(PerCart).toInt()) return;
    const std::vector<std::string> all = possibleThieves(account);
    robbedBy(account, account.accounts.account(all[std::size_t(run["at"].toLong()) % all.size()]));
}

// Players have the carts that they have sent off themselves.
bool plays(Account& one) {
    return !one["lives"].toBool();
}

std::vector<std::string> drivers(Account& account) {
    std::vector<std::string> all = allByPower(account);
    std::erase_if(all, [&](const std::string& name) {
        Account& one = account.accounts.account(name);
        return &one == &account || (plays(one) && left(one["escort"]) == 0);
    });
    return all;
}

Account& ownerOf(Account& account, const Json& cart) {
    const std::string key = cart["dartkey"].toString();
    return account.accounts.account(key.substr(0, key.rfind('-')));
}

std::vector<Json> onTheWay(Account& account) {
    std::vector<Json> all;
    for (const Json& cart : account["road"]) {
        Account& owner = ownerOf(account, cart);
        const Json now = plays(owner) ? Json(owner["escort"]) : cart;
        if (left(now) > 0 && now["dartkey"].toString() == cart["dartkey"].toString()) all.push_back(now);
    }
    return all;
}

// The cart of an NPC is computed from `seed`.
Json cartOf(Account& account, const std::string& name, long long seed) {
    Account& one = account.accounts.account(name);
    if (plays(one)) return one["escort"];
    const long long minutes = rule(Minutes).toLong(), away = 60 + seed * 7919 % (minutes * 60 - 90);
    return Json::object({{"quality", 1 + (seed * 31 + 7) % 10 / 3},
                         {"name", one["name"]},
                         {"lv", one["level"]},
                         {"roleId", one["id"]},
                         {"at", nowSeconds() + away},
                         {"dartkey", fmt::format("{}-{}", name, seed)}});
}

Json listed(const Json& cart) {
    return cart.with({{"arriveTime", left(cart)}});
}

void fillRoad(Account& account, bool anew) {
    std::vector<Json> road;
    if (!anew) road = onTheWay(account);
    const std::vector<std::string> all = drivers(account);
    const auto people = (long long)all.size();
    const long long first = account["roadTurn"].toLong();
    for (long long turn = first; road.size() < driving && turn < first + 5 * people; ++turn) {  // until all were tried
        account["roadTurn"] = turn + 1;
        const std::string& name = all[std::size_t((turn * 5 + turn / people) % people)];
        const auto same = [&](const Json& cart) {
            return cart["roleId"].toString() == account.accounts.account(name)["id"].toString();
        };
        if (std::ranges::none_of(road, same)) road.push_back(cartOf(account, name, turn));
    }
    account["road"] = road;
}

std::vector<Json> road(Account& account) {
    std::vector<Json> all;
    for (const Json& cart : onTheWay(account)) all.push_back(listed(cart));
    return all;
}

// Ends the escort and gives the reward, once.
std::vector<Json> pay(Account& account) {
    const std::vector<Json> pay = payOf(account);
    addOrSetAside(account, earned(pay));
    account["escort"] = Json::object({{"paid", pay}});
    return pay;
}

Json enter(Account& account) {
    beRobbed(account);
    fillRoad(account, false);
    const Json run = account["escort"];
    std::vector<Json::Entry> reply = {
        {"err", ""},
        {"otherDartCar", road(account)},
        {"lastTime", rule(Minutes)},
        {"selfState", int(None)},
        {"refreshTime", std::max(0ll, account["roadCalledAt"].toLong() + rule(Cooldown).toLong() - nowSeconds())}};
    if (run["at"].isNull()) {  // The reply with the reward may have been lost, so it is repeated.
        if (run.has("paid")) reply.push_back({"getCoin", run["paid"]});
        return Json::object(reply);
    }
    reply.push_back({"getCoin", payOf(account)});
    if (left(run) > 0) {
        reply.push_back({"selfDartCar", listed(run)});
        return Json::object(reply).with({{"selfState", int(UnderWay)}});
    }
    pay(account);  // The cart arrived while the player was elsewhere.
    return Json::object(reply).with({{"selfState", int(Arrived)}});
}

Json listed(const std::vector<Json>& values) {
    std::vector<Json::Entry> all = {{"err", ""}};
    for (const Json& one : values) all.push_back({std::to_string(all.size()), one});
    return Json::object(all);
}

Json callOthers(Account& account) {
    if (account["roadCalledAt"].toLong() + rule(Cooldown).toLong() > nowSeconds())
        throw RequestRefused{notHis, "刷新冷却中"};
    account["roadCalledAt"] = nowSeconds();
    fillRoad(account, true);
    return listed(road(account));
}

Json replace(Account& account, const Json& asked) {
    std::vector<Json> before = road(account);
    std::vector<Json> kept;
    for (const Json& cart : account["road"])
        if (cart["roleId"].toString() != asked["repairIds"].toString()) kept.push_back(cart);
    account["road"] = kept;
    fillRoad(account, false);
    std::vector<Json> fresh;
    for (const Json& cart : account["road"]) {
        const auto same = [&](const Json& one) { return one["dartkey"].toString() == cart["dartkey"].toString(); };
        if (std::ranges::none_of(before, same)) fresh.push_back(listed(cart));
    }
    return listed(fresh);
}

Json speedUp(Account& account) {
    if (account["escort"]["at"].isNull()) throw RequestRefused{notHis, "没有进行中的押镖"};
    account.pay("gold", rule(EndPrice).toLong());
    return listed(pay(account));
}

Json takePay(Account& account) {
    const Json run = account["escort"];
    if (run["at"].isNull() || left(run) > 2)
        // The client's clock may be slightly ahead.
        throw RequestRefused{notHis, "镖车尚未到达"};
    return listed(pay(account));
}

long long escortsLeft(Account& account) {
    return rule(Escorts).toLong() - account.todaysValue("escorts").toLong();
}

// The cart that was drawn stays until the player sends it off.
Json choice(Account& account) {
    account["cartsShownOn"] = currentDay();
    return Json::object({{"err", ""},
                         {"detainTimes", escortsLeft(account)},
                         {"robTimes", rule(Robberies).toLong() - account.todaysValue("robberies").toLong()},
                         {"refreshTimes", account.todaysValue("cartDraws").toLong()},
                         {"refreshCost", rule(DrawPrice)},
                         {"lastQuality", account["cart"].toInt()},
                         {"isInActivetime", paysMore() ? 0 : 1}});
}

// Whether the client still shows the carts of yesterday.
bool sawYesterdays(Account& account) {
    return account["cartsShownOn"].toLong() != currentDay();
}

Json call(Account& account, const Json& asked) {
    enum { Draw = 1, Summon };
    if (sawYesterdays(account)) return Json::object({{"err", ""}, {"isOtherDay", 0}});
    const long long draws = account.todaysValue("cartDraws").toLong();
    if (account["cart"].toInt() == Gold) throw RequestRefused{isBest};
    if (escortsLeft(account) <= 0) throw RequestRefused{noEscorts};
    int quality = Gold;
    if (asked["tag"].toInt() == Summon) {
        account.pay("gold", rule(SummonPrice).toLong());
    } else {
        if (draws > 0) account.pay("gold", rule(DrawPrice).toLong());
        const Json odds = rule(int(std::min(draws, 6ll)) + 1);
        int chance = luck(account);
        quality = Green;
        while (quality < Gold && chance >= odds[quality - 1].toInt()) chance -= odds[quality++ - 1].toInt();
        account.todaysValue("cartDraws") = draws + 1;
    }
    account["cart"] = quality;
    return Json::object({{"err", ""},
                         {"isOtherDay", 1},
                         {"quality", quality},
                         {"refreshTimes", account.todaysValue("cartDraws")},
                         {"gold", account["gold"]}});
}

Json start(Account& account) {
    if (sawYesterdays(account)) return Json::object({{"err", ""}, {"isOtherDay", 0}});
    if (!account["escort"]["at"].isNull()) throw RequestRefused{notHis, "镖车已在路上"};
    if (escortsLeft(account) <= 0) throw RequestRefused{noEscorts};
    account.todaysValue("escorts") = account.todaysValue("escorts").toLong() + 1;
    const int quality = std::max(int(Green), account["cart"].toInt());
    account["cart"] = 0;
    const std::string key = fmt::format("{}-{}", account.name, nowSeconds());
    account["escort"] = Json::object({{"quality", quality},
                                      {"name", account["name"]},
                                      {"lv", account["level"]},
                                      {"roleId", account["id"]},
                                      {"at", nowSeconds() + rule(Minutes).toLong() * 60},
                                      {"more", paysMore()},
                                      {"robbed", 0},
                                      {"dartkey", key}});
    account.recordDeed("escort", 1);
    return Json::object({{"err", ""}, {"isOtherDay", 1}, {"result", 1}, {"dartKey", key}});
}

Json cartWith(Account& account, const Json& key) {
    if (account["escort"]["dartkey"].toString() == key.toString()) return account["escort"];
    for (const Json& cart : onTheWay(account))
        if (cart["dartkey"].toString() == key.toString()) return cart;
    return {};
}

Json info(Account& account, const Json& asked) {
    const Json cart = cartWith(account, asked["dartkey"]);
    if (cart.isNull()) return Json::object({{"err", ""}, {"dartState", 1}});
    const bool own = cart["roleId"].toString() == account["id"].toString();
    Account& owner = own ? account : opponentByRoleId(account, cart["roleId"]);
    std::vector<Json> load;
    for (const Json& one :
         payFor(cart["quality"].toInt(), owner["level"].toInt(), cart["more"].toBool(), cart["robbed"].toInt()))
        load.push_back(Json::object({{"id", one["id"]}, {"n", one["num"]}}));
    return Json::object({{"err", ""},
                         {"dartState", 0},
                         {"unionName", owner["guildName"].toString()},
                         {"dartData", Json::object({{"name", owner["name"]},
                                                    {"lv", owner["level"]},
                                                    {"attack", owner["attack"]},
                                                    {"quality", cart["quality"]},
                                                    {"cardData", lineUpReply(owner)},
                                                    {"getCoin", load},
                                                    {"beRobTimes", cart["robbed"].toInt()}})}});
}

Json rob(Account& account, const Json& asked) {
    const Json cart = cartWith(account, asked["dartkey"]);
    if (cart.isNull() || cart["roleId"].toString() == account["id"].toString())
        return Json::object({{"0", 0}, {"dartState", 1}});
    if (cart["robbed"].toInt() >= rule(PerCart).toInt()) return Json::object({{"0", 1}});
    if (account.todaysValue("robberies").toLong() >= rule(Robberies).toLong())
        throw RequestRefused{notHis, "今日劫镖次数已用完"};
    account.pay("resisVal", energyOfRobbery);
    account.todaysValue("robberies") = account.todaysValue("robberies").toLong() + 1;
    account.recordDeed("rob", 1);
    Account& owner = opponentByRoleId(account, cart["roleId"]);
    const BattleOutcome fight = simulateDuel(account, owner);
    const Json lesson = contestExperience(account, energyOfRobbery);
    std::vector<Json> gains = {Json::object({{"id", lesson["id"]}, {"type", lesson["t"]}, {"num", lesson["n"]}})};
    if (fight.isWon) {
        for (const Json& one :
             payFor(cart["quality"].toInt(), owner["level"].toInt(), cart["more"].toBool(), cart["robbed"].toInt()))
            gains.push_back(one.with({{"num", one["num"].toLong() * rule(Loss).toLong() / 100}}));
        const Json robbed = cart.with({{"robbed", cart["robbed"].toInt() + 1}});
        std::vector<Json> all = onTheWay(account);
        for (Json& one : all)
            if (one["dartkey"].toString() == cart["dartkey"].toString()) one = robbed;
        account["road"] = all;
        if (plays(owner)) robbedBy(owner, account);
    }
    addOrSetAside(account, earned(gains));
    return Json::object({{"0", ""},
                         {"1", Json::array({fight.isWon ? 1 : 2})},
                         {"2", Json::array({Json::parse(fight.record)})},
                         {"3", gains},
                         {"7", account["level"]},
                         {"8", account["exp"]}});
}

}  // namespace

bool isEscortWaiting(Account& account) {
    const Json cart = account["escort"];
    if (!cart["at"].isNull()) return left(cart) <= 0;
    return isFeatureOpen(account, Feature::Escort) && escortsLeft(account) > 0;
}

const StoredNamesRegistration escortKeeps = {"escort",       "escorts", "escortLuck", "cart",         "cartDraws",
                                             "cartsShownOn", "road",    "roadTurn",   "roadCalledAt", "robberies"};
const HandlerRegistration escortAnswers = {
    {"detainDart.enterFace", enter},   {"detainDart.refreshOthers", callOthers}, {"detainDart.repairOthers", replace},
    {"detainDart.choiceDart", choice}, {"detainDart.refreshDart", call},         {"detainDart.start", start},
    {"detainDart.speedUp", speedUp},   {"detainDart.acceptAward", takePay},      {"detainDart.dartData", info},
    {"detainDart.robDart", rob}};
