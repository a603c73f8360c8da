/*
 * Serves the escort requests, from choosing a cart to collecting its load or robbing another. The
 * client must open the cart choice each day before it can draw or start; the trip is then one
 * record under `escort`, whose `at` tells whether a trip is open and when it ends. Carts of others
 * are listed in `road`: entries of real players are replaced by the owner's current `escort` when
 * they are read, while carts of NPCs exist only in that list. Loads are computed by escortReward
 * from quality, level and robbery count, so a robbery of a player's cart just raises `robbed`.
 */
#include "standin/Escort.h"

#include <algorithm>

#include "standin/BattleSetup.h"
#include "standin/DesignTables.h"
#include "standin/Opponents.h"
#include "standin/RewardCentre.h"
#include "standin/Social.h"
#include "standin/Unlocks.h"

// Escorts: the player's own cart arrives after half an hour and pays a reward. Carts of others can be robbed on the
// road, and so can the player's.
namespace {

// The values are row numbers in the rule table, counted on from 8, so Noon is 10 and BonusPercent
// is 21. Inserting or moving a name shifts those after it to other rows. Rows 1 to 7 have no names
// here: drawCart reads the odds from them.
enum RuleRow {
    Cooldown = 8,
    OnRoad,
    Noon,
    Evening,
    Escorts,
    Robberies,
    PerCart,
    LossPercent,
    DrivingMinutes,
    SpeedUpPrice,
    DrawPrice,
    SummonPrice,
    RobberySpan,
    BonusPercent
};
// Quality is the key of the reward table and, less one, the index into the odds. The two steps
// between Green and Gold have no name but do occur.
enum Quality { Green = 1, Gold = 4 };
// Sent to the client as `selfState`. Arrived appears only in the reply of enterRoad that also pays
// the load; after that the state is None until the next start.
enum EscortState { None = 1, UnderWay, Arrived };
// What an attempt costs, and also the amount from which robOpponent computes the experience,
// whether the fight is won or lost.
constexpr int energyPerRobbery = 2;
// So many carts of others are on the road at a time.
constexpr int maxCartsOnRoad = 9;

Json ruleValue(int row) {
    return designTable("data_config_yabiao_config_yabiao").find(row)["value"];
}

// Draws a number from 0 to 9999. The sequence is the same in every run.
int drawEscortLuck(Account& account) {
    const long long turn = account["escortLuck"].toLong();
    account["escortLuck"] = turn + 1;
    return int((turn * 7919 + 4261) % 10007 % 10000);
}

// Whether it is one of the two hours of the day in which escorts pay more.
bool isBonusHour() {
    const long long minute = secondOfDay() / 60;
    for (const int row : {Noon, Evening}) {
        const Json hours = ruleValue(row);
        // The row is a list of start hour, start minute, end hour and end minute, so at(0) is the
        // start and at(2) the end, both in minutes of the day. The start belongs to the span, the
        // end does not.
        const auto at = [&](int i) { return hours[i].toLong() * 60 + hours[i + 1].toLong(); };
        if (minute >= at(0) && minute < at(2)) return true;
    }
    return false;
}

// Gives the two parts of a load as they stand after `robberies` robberies. With a fixed part of
// 1000, a ratio of 12.5 and level 30 the amount is 1375; at a loss of 10 percent two robberies
// leave a share of 0.8, which pays 1100.
std::vector<Json> escortReward(int quality, int level, bool more, int robberies) {
    const Json row = designTable("data_yabiao_jiangli_yabiao_jiangli").find(quality);
    // BonusPercent is the whole percentage and not an extra: 150 would pay one and a half times.
    // Each robbery takes its percentage from the full load, not from what the previous one left.
    const double share = (more ? ruleValue(BonusPercent).toDouble() / 100 : 1) *
                         (1 - ruleValue(LossPercent).toDouble() / 100 * robberies);
    std::vector<Json> pay;
    for (int i : {0, 1}) {
        const long long amount = row["fix"][i].toLong() + (long long)(row["ratio"][i].toDouble() * level);
        pay.push_back(Json::object(
            {{"id", row["rewardIds"][i]}, {"type", ItemKind::Prop}, {"num", (long long)(double(amount) * share)}}));
    }
    return pay;
}

// Never negative. Zero alone does not tell an arrived cart from a missing trip, so callers that
// must know the difference look at `at` for null first.
long long remainingSeconds(const Json& cart) {
    return std::max(0ll, cart["at"].toLong() - nowSeconds());
}

// Uses the owner's present level and not the `lv` noted at the start, so a level gained on the
// road raises the load.
std::vector<Json> ownReward(const Account& account) {
    const Json run = account["escort"];
    return escortReward(run["quality"].toInt(), account["level"].toInt(), run["more"].toBool(), run["robbed"].toInt());
}

// Takes a part of the owner's reward and tells the owner by letter.
void robCart(Account& owner, const Account& thief) {
    constexpr int letter = 15, silver = 2;
    // Reads the stored escort anew at each call. That is why the same lambda gives the load before
    // the robbery and, once `robbed` is raised, the smaller one. The letter names the difference
    // of the first part only.
    const auto paid = [&] { return ownReward(owner)[0]["num"].toLong(); };
    const long long before = paid();
    // The limit of robberies per cart is not checked here, so both callers have to do it first.
    owner["escort"] = owner["escort"].with({{"robbed", owner["escort"]["robbed"].toInt() + 1}});
    sendLetter(owner, LetterKind::System, letter,
               {playerLetterValue(thief), itemLetterValue(ItemKind::Prop, silver, before - paid())});
}

// Once on each way an NPC may rob the player's cart.
void simulateRobbery(Account& account) {
    const Json run = account["escort"];
    // DrivingMinutes * 30 is half the trip in seconds: with 30 minutes, nothing happens while more
    // than 900 seconds remain. An arrived cart that has not been collected still qualifies.
    if (run["at"].isNull() || run["met"].toBool() || remainingSeconds(run) > ruleValue(DrivingMinutes).toLong() * 30)
        return;
    // Marked before the draw, so that a trip gets one chance of a robbery however often the player
    // looks at the road. A new trip starts without `met`.
    account["escort"] = run.with({{"met", 1}});
    // Numbers below 3000 of 10000 lead to a robbery, which is about 30 percent. The draw comes
    // first in the condition and so uses up a turn even if the cart has already reached its limit.
    if (drawEscortLuck(account) >= 3000 || run["robbed"].toInt() >= ruleValue(PerCart).toInt()) return;
    const std::vector<std::string> all = possibleThieves(account);
    // The arrival time picks the thief, so no second number is drawn.
    robCart(account, account.accounts().account(all[std::size_t(run["at"].toLong()) % all.size()]));
}

// Leaves out the player and those real players who have no cart under way. NPCs stay in, because
// cartOf can make a cart for them at any time.
std::vector<std::string> possibleDrivers(Account& account) {
    std::vector<std::string> all = accountsByPower(account);
    std::erase_if(all, [&](const std::string& name) {
        const Account& one = account.accounts().account(name);
        return &one == &account || (!isNpc(one) && remainingSeconds(one["escort"]) == 0);
    });
    return all;
}

const Account& ownerOf(const Account& account, const Json& cart) {
    const std::string key = cart["dartkey"].toString();
    // Keys have the form name-number. Cutting at the last hyphen keeps names that contain hyphens
    // whole: `a-b-17` belongs to `a-b`.
    return account.accounts().account(key.substr(0, key.rfind('-')));
}

// Drops carts that have arrived, without changing the stored list.
std::vector<Json> cartsOnRoad(const Account& account) {
    std::vector<Json> all;
    for (const Json& cart : account["road"]) {
        const Account& owner = ownerOf(account, cart);
        // The stored entry of a real player is only a copy from the moment it was listed. Reading
        // the owner's record instead shows robberies by others. The comparison of keys below drops
        // the entry if the owner has since started another trip.
        const Json now = !isNpc(owner) ? Json(owner["escort"]) : cart;
        if (remainingSeconds(now) > 0 && now["dartkey"].toString() == cart["dartkey"].toString()) all.push_back(now);
    }
    return all;
}

// The cart of an NPC is computed from `seed`.
Json cartOf(const Account& account, const std::string& name, long long seed) {
    const Account& one = account.accounts().account(name);
    if (!isNpc(one)) return one["escort"];
    // The remaining time is at least 60 seconds and stays below the full trip. With 30 minutes and
    // seed 1 it is 60 + 7919 % 1710 = 1139 seconds.
    const long long minutes = ruleValue(DrivingMinutes).toLong(), away = 60 + seed * 7919 % (minutes * 60 - 90);
    // The last digit of seed * 31 + 7 decides: 0 to 2 give quality 1, 3 to 5 give 2, 6 to 8 give
    // 3, and 9 gives 4. Seed 1 ends in 8 and gives 3; seed 2 ends in 9 and gives 4.
    return Json::object({{"quality", 1 + (seed * 31 + 7) % 10 / 3},
                         {"name", one["name"]},
                         {"lv", one["level"]},
                         {"roleId", one["id"]},
                         {"at", nowSeconds() + away},
                         {"dartkey", fmt::format("{}-{}", name, seed)}});
}

// The client gets the time that is left, while `at` is a moment on the server's clock.
Json cartRecord(const Json& cart) {
    return cart.with({{"arriveTime", remainingSeconds(cart)}});
}

// Fills the road up to its maximum, with at most one cart per owner. With `anew` the present carts
// are dropped first; otherwise those still under way stay.
void fillRoad(Account& account, bool anew) {
    std::vector<Json> road;
    if (!anew) road = cartsOnRoad(account);
    const std::vector<std::string> all = possibleDrivers(account);
    const auto people = (long long)all.size();
    // The turn is kept between calls, so a later fill goes on with the next candidates. It also
    // serves as the seed of NPC carts, which gives each new one a key of its own.
    const long long first = account["roadTurn"].toLong();
    // Ends at the latest when all were tried.
    for (long long turn = first; road.size() < maxCartsOnRoad && turn < first + 5 * people; ++turn) {
        account["roadTurn"] = turn + 1;
        // Steps of 5 mix the order of power. If the number of people is a multiple of 5, one round
        // reaches only a fifth of them: of 10 people, turns 0 to 9 reach just 0 and 5. Adding turn
        // / people moves the next round on by one, to 1 and 6, so five rounds reach everyone. With
        // no people the loop body is not entered, so nothing is divided by zero.
        const std::string& name = all[std::size_t((turn * 5 + turn / people) % people)];
        const auto same = [&](const Json& cart) {
            return cart["roleId"].toString() == account.accounts().account(name)["id"].toString();
        };
        if (std::ranges::none_of(road, same)) road.push_back(cartOf(account, name, turn));
    }
    account["road"] = road;
}

std::vector<Json> roadReply(const Account& account) {
    std::vector<Json> all;
    for (const Json& cart : cartsOnRoad(account)) all.push_back(cartRecord(cart));
    return all;
}

// Ends the escort and gives the reward, once.
std::vector<Json> finishEscort(Account& account) {
    // The load must be computed before the record is replaced. The new record has no `at`, which
    // makes a second collection impossible, and keeps `paid` for enterRoad to repeat.
    const std::vector<Json> pay = ownReward(account);
    addOrSetAside(account, pay);
    account["escort"] = Json::object({{"paid", pay}});
    return pay;
}

Json enterRoad(Account& account) {
    // Comes before the escort is read, so that the state and the load in this reply already
    // include a robbery.
    simulateRobbery(account);
    fillRoad(account, false);
    const Json run = account["escort"];
    std::vector<Json::Entry> reply = {
        {"err", ""},
        {"otherDartCar", roadReply(account)},
        {"lastTime", ruleValue(DrivingMinutes)},
        {"selfState", int(None)},
        {"refreshTime", std::max(0ll, account["roadCalledAt"].toLong() + ruleValue(Cooldown).toLong() - nowSeconds())}};
    if (run["at"].isNull()) {  // The reply with the reward may have been lost, so it is repeated.
        if (run.has("paid")) reply.push_back({"getCoin", run["paid"]});
        return Json::object(reply);
    }
    // Added before finishEscort, which replaces the record that ownReward reads.
    reply.push_back({"getCoin", ownReward(account)});
    if (remainingSeconds(run) > 0) {
        reply.push_back({"selfDartCar", cartRecord(run)});
        return Json::object(reply).with({{"selfState", int(UnderWay)}});
    }
    finishEscort(account);  // The cart arrived while the player was elsewhere.
    return Json::object(reply).with({{"selfState", int(Arrived)}});
}

// Some replies number their entries from 1 instead of listing them.
Json numberedReply(const std::vector<Json>& values) {
    std::vector<Json::Entry> all = {{"err", ""}};
    // The list already holds `err`, so its size is 1 for the first value and the keys run on from
    // there.
    for (const Json& one : values) all.push_back({std::to_string(all.size()), one});
    return Json::object(all);
}

Json refreshRoad(Account& account) {
    if (account["roadCalledAt"].toLong() + ruleValue(Cooldown).toLong() > nowSeconds())
        throw RequestRefused{"刷新冷却中"};
    account["roadCalledAt"] = nowSeconds();
    // Replaces the whole road, including carts that were still under way. The cooldown is stored
    // per account and is also reported by enterRoad as `refreshTime`.
    fillRoad(account, true);
    return numberedReply(roadReply(account));
}

Json replaceCart(Account& account, const Json& parameters) {
    // Taken before the removal, so that the reply can be limited to carts the client does not know
    // yet. If the removed player is drawn again with the same trip, the key is unchanged and the
    // cart is not sent.
    const std::vector<Json> before = roadReply(account);
    std::vector<Json> kept;
    for (const Json& cart : account["road"])
        if (cart["roleId"].toString() != parameters["repairIds"].toString()) kept.push_back(cart);
    account["road"] = kept;
    fillRoad(account, false);
    std::vector<Json> fresh;
    // There can be more than one new cart, since fillRoad also replaces those that have arrived
    // meanwhile.
    for (const Json& cart : account["road"]) {
        const auto same = [&](const Json& one) { return one["dartkey"].toString() == cart["dartkey"].toString(); };
        if (std::ranges::none_of(before, same)) fresh.push_back(cartRecord(cart));
    }
    return numberedReply(fresh);
}

Json speedUp(Account& account) {
    // Checked before the payment, so that without a trip no gold is taken.
    if (account["escort"]["at"].isNull()) throw RequestRefused{"没有进行中的押镖"};
    account.pay("gold", ruleValue(SpeedUpPrice).toLong());
    return numberedReply(finishEscort(account));
}

Json takeReward(Account& account) {
    const Json run = account["escort"];
    // A finished escort keeps only `paid`, so a repeated request is refused here.
    if (run["at"].isNull() || remainingSeconds(run) > 2)
        // The client's clock may be slightly ahead.
        throw RequestRefused{"镖车尚未到达"};
    return numberedReply(finishEscort(account));
}

long long remainingEscorts(const Account& account) {
    return ruleValue(Escorts).toLong() - account.todaysValue("escorts").toLong();
}

// The cart that was drawn stays until the player sends it off.
Json showCartChoice(Account& account) {
    // Without this mark for the current day, drawCart and startEscort do nothing but tell the
    // client that its view is outdated.
    account["cartsShownOn"] = currentDay();
    return Json::object({{"err", ""},
                         {"detainTimes", remainingEscorts(account)},
                         {"robTimes", ruleValue(Robberies).toLong() - account.todaysValue("robberies").toLong()},
                         {"refreshTimes", account.todaysValue("cartDraws").toLong()},
                         {"refreshCost", ruleValue(DrawPrice)},
                         {"lastQuality", account["cart"].toInt()},
                         {"isInActivetime", isBonusHour() ? 0 : 1}});  // 0 means yes.
}

// Whether the client still shows the carts of yesterday. In spite of the key's name, `isOtherDay` is then 0.
bool isCartChoiceOutdated(const Account& account) {
    return account["cartsShownOn"].toLong() != currentDay();
}

Json drawCart(Account& account, const Json& parameters) {
    enum { Draw = 1, Summon };
    if (isCartChoiceOutdated(account)) return Json::object({{"err", ""}, {"isOtherDay", 0}});
    const long long draws = account.todaysValue("cartDraws").toLong();
    // All refusals of this method come before the payment, and so does the check for the best
    // cart, as no draw could improve on it.
    if (account["cart"].toInt() == Gold) throw RequestRefused{ErrorCode::HasBestCart};
    if (remainingEscorts(account) <= 0) throw RequestRefused{ErrorCode::NoEscortsLeftToday};
    int quality = Gold;
    if (parameters["tag"].toInt() == Summon) {
        account.pay("gold", ruleValue(SummonPrice).toLong());
    } else {
        // The first draw of the day is free. Summoning does not count as a draw, so it neither
        // uses up the free one nor moves on to other odds.
        if (draws > 0) account.pay("gold", ruleValue(DrawPrice).toLong());
        // The odds depend on how many draws were made today: the first uses row 1, the second row
        // 2, and from the seventh on it is row 7.
        const Json odds = ruleValue(int(std::min(draws, 6ll)) + 1);
        int chance = drawEscortLuck(account);
        // Goes up through the qualities and subtracts the odds of each one passed; what exceeds
        // them all is Gold. With odds of 5000, 3000 and 1500, a chance of 6200 passes the first,
        // leaves 1200, and stops at quality 2. The result replaces the earlier cart even if that
        // was better.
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

Json startEscort(Account& account) {
    if (isCartChoiceOutdated(account)) return Json::object({{"err", ""}, {"isOtherDay", 0}});
    if (!account["escort"]["at"].isNull()) throw RequestRefused{"镖车已在路上"};
    if (remainingEscorts(account) <= 0) throw RequestRefused{ErrorCode::NoEscortsLeftToday};
    account.todaysValue("escorts") += 1;
    // `cart` is 0 if nothing was drawn since the last start; the trip then goes with a Green cart.
    const int quality = std::max(int(Green), account["cart"].toInt());
    account["cart"] = 0;
    // ownerOf takes the name from this key, so the number has to follow the last hyphen.
    const std::string key = fmt::format("{}-{}", account.name, nowSeconds());
    // Replaces the whole record, so `paid` and `met` of the previous trip disappear. Whether the
    // bonus applies is settled now, by the time of the start and not of the arrival.
    account["escort"] = Json::object({{"quality", quality},
                                      {"name", account["name"]},
                                      {"lv", account["level"]},
                                      {"roleId", account["id"]},
                                      {"at", nowSeconds() + ruleValue(DrivingMinutes).toLong() * 60},
                                      {"more", isBonusHour()},
                                      {"robbed", 0},
                                      {"dartkey", key}});
    account.recordDeed("escort", 1);
    return Json::object({{"err", ""}, {"isOtherDay", 1}, {"result", 1}, {"dartKey", key}});
}

// Finds the player's own cart or one on the player's road. A cart that has arrived or left the
// list gives null, which callers answer with `dartState` 1.
Json cartByKey(const Account& account, const Json& key) {
    if (account["escort"]["dartkey"].toString() == key.toString()) return account["escort"];
    for (const Json& cart : cartsOnRoad(account))
        if (cart["dartkey"].toString() == key.toString()) return cart;
    return {};
}

Json cartInfo(Account& account, const Json& parameters) {
    const Json cart = cartByKey(account, parameters["dartkey"]);
    if (cart.isNull()) return Json::object({{"err", ""}, {"dartState", 1}});
    const bool own = cart["roleId"].toString() == account["id"].toString();
    const Account& owner = own ? account : opponentByRoleId(account, cart["roleId"]);
    // Shows what the owner would receive after the robberies so far, not what a thief would gain.
    std::vector<Json> load;
    for (const Json& one :
         escortReward(cart["quality"].toInt(), owner["level"].toInt(), cart["more"].toBool(), cart["robbed"].toInt()))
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

Json robOpponent(Account& account, const Json& parameters) {
    const Json cart = cartByKey(account, parameters["dartkey"]);
    // The refusals that depend on the cart come before energy and attempt are spent, as the cart
    // may have arrived while the client still showed it.
    if (cart.isNull() || cart["roleId"].toString() == account["id"].toString())
        return Json::object({{"0", 0}, {"dartState", 1}});
    if (cart["robbed"].toInt() >= ruleValue(PerCart).toInt()) return Json::object({{"0", 1}});
    if (account.todaysValue("robberies").toLong() >= ruleValue(Robberies).toLong())
        throw RequestRefused{"今日劫镖次数已用完"};
    account.pay("resisVal", energyPerRobbery);
    // Counted before the fight, so a lost fight uses up an attempt too.
    account.todaysValue("robberies") += 1;
    account.recordDeed("rob", 1);
    Account& owner = opponentByRoleId(account, cart["roleId"]);
    const BattleOutcome fight = simulateDuel(account, owner);
    const Json lesson = contestExperience(account, energyPerRobbery);
    std::vector<Json> gains = {Json::object({{"id", lesson["id"]}, {"type", lesson["t"]}, {"num", lesson["n"]}})};
    if (fight.isWon) {
        // The thief gets a percentage of what the cart is worth before this robbery, rounded down:
        // at 10 percent, a part of 1375 gives 137.
        for (const Json& one : escortReward(cart["quality"].toInt(), owner["level"].toInt(), cart["more"].toBool(),
                                            cart["robbed"].toInt()))
            gains.push_back(one.with({{"num", one["num"].toLong() * ruleValue(LossPercent).toLong() / 100}}));
        // For an NPC this entry on the road is the only place where the robbery is recorded. For a
        // real player the owner's record counts, which robCart changes below.
        const Json robbed = cart.with({{"robbed", cart["robbed"].toInt() + 1}});
        std::vector<Json> all = cartsOnRoad(account);
        for (Json& one : all)
            if (one["dartkey"].toString() == cart["dartkey"].toString()) one = robbed;
        account["road"] = all;
        if (!isNpc(owner)) robCart(owner, account);
    }
    addOrSetAside(account, gains);
    return Json::object({{"0", ""},
                         {"1", Json::array({fight.isWon ? 1 : 2})},
                         {"2", Json::array({Json::parse(fight.record)})},
                         {"3", gains},
                         {"7", account["level"]},
                         {"8", account["exp"]}});
}

}  // namespace

bool isEscortWaiting(const Account& account) {
    const Json cart = account["escort"];
    // While a cart is on the road nothing waits, even if more escorts are left today.
    if (!cart["at"].isNull()) return remainingSeconds(cart) <= 0;
    return isFeatureOpen(account, Feature::Escort) && remainingEscorts(account) > 0;
}

// Names the account values that this file writes, the daily counts among them.
const StoredNamesRegistration escortStoredNames = {"escort",       "escorts",      "escortLuck", "cart",
                                                   "cartDraws",    "cartsShownOn", "road",       "roadTurn",
                                                   "roadCalledAt", "robberies"};
const HandlerRegistration escortHandlers = {
    {"detainDart.enterFace", enterRoad},      {"detainDart.refreshOthers", refreshRoad},
    {"detainDart.repairOthers", replaceCart}, {"detainDart.choiceDart", showCartChoice},
    {"detainDart.refreshDart", drawCart},     {"detainDart.start", startEscort},
    {"detainDart.speedUp", speedUp},          {"detainDart.acceptAward", takeReward},
    {"detainDart.dartData", cartInfo},        {"detainDart.robDart", robOpponent}};
