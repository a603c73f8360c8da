/*
 * Runs a timed fight in which the members of a group wear down the shared health of one boss. The
 * state of the fight is in shared storage under the name of the fight, and each player's waits,
 * bonus and payment marks are in that player's account. NPCs have no running process: their hits
 * are numbered by elapsed time, and each new object first makes up for those that are due. Attacks
 * of players go through a simulated battle, whose damage is then taken from the shared health.
 * Rewards follow from the final ranking and are claimed afterwards, or set aside when the next
 * fight starts.
 */
#include "standin/BossFight.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "standin/BattleSetup.h"
#include "standin/DesignTables.h"
#include "standin/LineUp.h"
#include "standin/RewardCentre.h"
#include "standin/Rewards.h"

namespace {

// In seconds: between two hits of NPCs, after an attack of the player, and after a purchase with silver.
constexpr long long secondsBetweenHits = 3, waitAfterAttackSeconds = 40, waitAfterSilverSeconds = 60;
// The round limit applies to the trial battle that sizes the boss as well as to real attacks, so a
// change affects both.
constexpr int waitSkipGold = 10, maxRounds = 5;

}  // namespace

// Compares the initial life of each enemy with the value under its position in the outer f2. The
// result is at least 1, so an attack on a living boss always counts.
long long totalDamage(const BattleOutcome& result) {
    const Json record = Json::parse(result.record);
    long long damage = 0;
    for (const Json& enemy : record["d"][0]["f2"])
        damage += enemy["initLife"].toLong() - record["f2"][enemy["pos"].toString()].toLong();
    return std::max(1ll, damage);
}

// The given health replaces the first base value, so that a battle can begin with what is left of
// the shared health.
BattleFighter bossFighter(int card, long long health) {
    const Json base = designTable("data_card_card").find(card)["base"];
    return {card, BattleFighter::defaultRank, {health, base[1].toLong(), base[2].toLong(), base[3].toLong()}};
}

// Damage per point of power, from one trial battle. With 3000 damage at a power of 1500 the factor
// is 2. The fixed seed keeps chance from changing the result between calls.
double damageFactorAgainst(int bossId, double power) {
    const std::vector<BattleFighter> team = scaledToPower(BattleSetup{}.ownFighters, power);
    return double(totalDamage(
               simulateBattle({.seed = 7, .maxRounds = maxRounds, .ownFighters = team, .enemies = {0, bossId}}))) /
           power;
}

BossFight::BossFight(Account& account, Settings settings) : account_(account), settings_(std::move(settings)) {
    // The order of this list decides which NPC makes which hit, so it must stay the same during a
    // fight. It has to be filled before advanceTime uses it.
    for (const std::string& who : settings_.members)
        if (isNpc(account.accounts().account(who))) npcMembers_.push_back(who);
    advanceTime();
}

Account::StoredValue BossFight::storedValue(StoredName key) const {
    return account_.accounts().shared().storedValueFor("boss", fmt::format("{}.{}", settings_.name, key.text()));
}

// What this player did in the present fight. Records of an earlier fight do not count.
Json BossFight::ownRecord() const {
    const Json all = account_.storedValueFor("boss", settings_.name);
    // The end time identifies the fight. A record with until 5000 is dropped once the shared value
    // is 9000, and with it go the waits, the bonus and the payment marks.
    return all["until"].toLong() == storedValue("until").toLong() ? all
                                                                  : Json::object({{"until", storedValue("until")}});
}

// Builds on ownRecord, so the first write in a new fight also replaces what was left from the old
// one.
void BossFight::updateOwnRecord(const std::vector<Json::Entry>& entries) {
    account_.storedValueFor("boss", settings_.name) = ownRecord().with(entries);
}

std::string BossFight::name() const {
    return designTable("data_card_card").find(settings_.bossId)["name"].toString();
}

// The boss gets as much health as the members remove in nine tenths of the time. Players without NPCs face the same
// health.
void BossFight::start(int level, long long startSeconds) {
    // This must come first: the rewards depend on the damage, health, killer and end time that are
    // overwritten below.
    setRewardsAside();  // of the previous fight
    const std::vector<std::string>& crowd = npcMembers_.empty() ? settings_.members : npcMembers_;
    // Starting at 1 keeps the average above zero when no one has any attack, because
    // damageFactorAgainst divides by it.
    double power = 1;
    for (const std::string& who : crowd) power += account_.accounts().account(who)["attack"].toDouble();
    // Stored before the loop below, because hitDamage reads it.
    storedValue("force") = damageFactorAgainst(settings_.bossId, power / double(crowd.size()));
    storedValue("began") = startSeconds;
    storedValue("until") = startSeconds + settings_.maxMinutes * 60;
    storedValue("day") = dayOfMs(startSeconds * 1000);
    storedValue("level") = level;
    storedValue("beats") = 0;
    storedValue("killer") = "";
    storedValue("hurt") = Json::object({});
    long long life = 0;
    // For 30 minutes this is 1800 * 9 / 10 / 3 = 540 hits, out of the 600 that fit into the whole
    // time.
    const long long beats = settings_.maxMinutes * 60 * 9 / 10 / secondsBetweenHits;
    // Uses the same order and numbers as advanceTime. NPCs with unchanged attack therefore bring
    // the boss down with exactly the last of these hits, and attacks of players bring that
    // forward.
    for (long long number = 0; number < beats; ++number)
        life += hitDamage(crowd[std::size_t(number) % crowd.size()], number);
    storedValue("life") = storedValue("full") = life;
    advanceTime();
}

// Counts from the planned end even if the boss falls earlier. An end at second 1000 gives 1300000
// ms.
long long BossFight::settlesAtMs() const {
    constexpr long long secondsForResults = 300;
    return (storedValue("until").toLong() + secondsForResults) * 1000;
}

bool BossFight::isRunning() const {
    return storedValue("life").toLong() > 0 && nowSeconds() < storedValue("until").toLong();
}

// The same name and number always give the same luck, from 0.70 to 1.30, so hits need not be
// stored to be shown later. For number 2 and a name of 5 characters, (15838 + 155) % 61 is 11 and
// the luck is 0.81.
long long BossFight::hitDamage(const std::string& accountName, long long number) const {
    const double luck = 0.7 + double((number * 7919 + (long long)accountName.size() * 31) % 61) / 100;
    return std::max(1ll, std::llround(account_.accounts().account(accountName)["attack"].toDouble() *
                                      storedValue("force").toDouble() * luck));
}

void BossFight::dealDamage(const std::string& accountName, long long damage) {
    // Only health that is still there counts: 500 damage against 120 health adds 120. The damage
    // of all accounts thus sums to the health lost, and a fallen boss keeps its first killer.
    const long long life = storedValue("life").toLong(), done = std::min(life, damage);
    if (done <= 0) return;
    storedValue("life") = life - done;
    storedValue("hurt") = storedValue("hurt").with({{accountName, storedValue("hurt")[accountName].toLong() + done}});
    if (life == done) storedValue("killer") = accountName;
}

// Makes up for the hits of NPCs since the last call.
void BossFight::advanceTime() {
    if (!wasEverStarted() || npcMembers_.empty()) return;
    // Time stops at the end of the fight, however late the call comes. Ten seconds after the
    // start, 10 / 3 gives 3 due hits, numbers 0 to 2. A start in the future gives none.
    const long long now = std::min(nowSeconds(), storedValue("until").toLong()),
                    last = (now - storedValue("began").toLong()) / secondsBetweenHits;
    long long number = storedValue("beats").toLong(), life = storedValue("life").toLong();
    std::map<std::string, long long> done;
    // Continues from the stored number of hits, so a second call within the same three seconds
    // changes nothing. The loop stops at the hit that brings the health to zero.
    for (; number < last && life > 0; ++number) {
        const std::string& who = npcMembers_[std::size_t(number) % npcMembers_.size()];
        const long long damage = std::min(life, hitDamage(who, number));
        done[who] += damage;
        life -= damage;
        if (life == 0) storedValue("killer") = who;
    }
    storedValue("beats") = number;
    storedValue("life") = life;
    std::vector<Json::Entry> hurt;
    // Adds to the stored damage, because a player or an earlier call may have changed the table
    // since the start.
    for (const auto& [who, damage] : done) hurt.push_back({who, storedValue("hurt")[who].toLong() + damage});
    storedValue("hurt") = storedValue("hurt").with(hurt);
}

Json BossFight::bossReply() const {
    // The reply has the seconds left and not a moment in time. It is 0 as soon as the boss falls,
    // even before the planned end.
    const long long left = isRunning() ? storedValue("until").toLong() - nowSeconds() : 0;
    return Json::object({{"endTime", left},
                         {"name", name()},
                         {"level", storedValue("level")},
                         {"life", storedValue("life").toLong()},
                         {"lifeTotal", storedValue("full").toLong()}});
}

Json BossFight::playerReply() const {
    const Json mine = ownRecord();
    // The lower bound for the full health avoids a division by zero before the first fight. With
    // 250 damage out of 10000, hurtR is "2.50".
    const long long hurt = storedValue("hurt")[account_.name].toLong(),
                    full = std::max(1ll, storedValue("full").toLong());
    return Json::object({{"num", mine["blows"].toLong()},
                         {"hurt", hurt},
                         {"hurtR", fmt::format("{:.2f}", double(hurt) * 100 / double(full))},
                         {"hurtAdd", mine["bonus"].toLong()},
                         {"rank", positionOf(account_.name)},
                         {"nxtLiveGold", waitSkipGold * (mine["risings"].toLong() + 1)},
                         {"silverWait", std::max(0ll, mine["silverAt"].toLong() - nowSeconds())},
                         {"battleWait", std::max(0ll, mine["upAt"].toLong() - nowSeconds())}});
}

Json BossFight::takeRecentHits() {
    constexpr long long most = 4;
    const long long now = storedValue("beats").toLong();
    std::vector<Json> hits;
    // Starts after the last hit this player was told of, but goes back at most four. With 10 hits
    // so far and 3 heard, it shows numbers 6 to 9. Without NPCs the count stays 0, so the
    // remainder by an empty list is never taken.
    for (long long number = std::max(ownRecord()["heard"].toLong(), now - most); number < now; ++number) {
        const std::string& who = npcMembers_[std::size_t(number) % npcMembers_.size()];
        hits.push_back(
            Json::object({{"name", account_.accounts().account(who)["name"]}, {"hurt", hitDamage(who, number)}}));
    }
    updateOwnRecord({{"heard", now}});
    return hits;
}

Json BossFight::attack(const Json& gains) {
    // Entry 5 is the wait in seconds and entry 6 is 1 while the fight runs, otherwise 2. Entries
    // passed in replace these.
    const auto reply = [this](const std::vector<Json::Entry>& more) {
        return Json::object({{"0", ""}, {"4", playerReply()}, {"5", 0}, {"6", isRunning() ? 1 : 2}}).with(more);
    };
    const long long wait = ownRecord()["upAt"].toLong() - nowSeconds();
    if (!isRunning()) return reply({});
    if (wait > 0) return reply({{"5", wait}});
    std::vector<BattleFighter> team = lineUpFighters(account_);
    // The bonus is a percentage: an attack of 2000 with a bonus of 30 becomes 2600.
    for (BattleFighter& one : team) one.values.attack += one.values.attack * ownRecord()["bonus"].toLong() / 100;
    const BattleOutcome fight =
        simulateBattle({.seed = takeBattleSeed(account_),
                        .maxRounds = maxRounds,
                        .ownFighters = team,
                        .enemies = {0, bossFighter(settings_.bossId, storedValue("life").toLong())},
                        .enemyScale = 1.5});
    const long long damage = totalDamage(fight);
    // Comes before the reply is built, so that the player's damage and position there include this
    // attack.
    dealDamage(account_.name, damage);
    updateOwnRecord({{"blows", ownRecord()["blows"].toLong() + 1}, {"upAt", nowSeconds() + waitAfterAttackSeconds}});
    addOrSetAside(account_, gains);
    return reply({{"1", Json::array({})},
                  {"2", Json::array({Json::parse(fight.record)})},
                  {"3", gains},
                  {"4", playerReply().with({{"curHurt", damage}})},
                  {"6", 1}});  // The player also sees the last hit.
}

// Returns whether the purchase had an effect. A silver boost can fail although it was paid for; a
// revival or a gold boost that is paid for works.
bool BossFight::buyHelp(int purchase) {
    const Json price = designTable("data_bossguwu_bossguwu").rows()[0], mine = ownRecord();
    if (!isRunning()) return false;  // This costs nothing, and the reply says that the fight is over.
    if (purchase == Revival) {
        if (mine["upAt"].toLong() <= nowSeconds()) throw RequestRefused{ErrorCode::AlreadyRevived};
        // The price grows with each revival in the same fight: 10, 20, 30 and so on. Setting upAt
        // to 0 ends the wait.
        account_.pay("gold", waitSkipGold * (mine["risings"].toLong() + 1));
        updateOwnRecord({{"upAt", 0}, {"risings", mine["risings"].toLong() + 1}});
        return true;
    }
    if (mine["bonus"].toLong() >= price["limit"].toLong()) throw RequestRefused{ErrorCode::EncouragementAtLimit};
    if (purchase == SilverBoost && mine["silverAt"].toLong() > nowSeconds())
        throw RequestRefused{ErrorCode::EncouragementCoolingDown};
    account_.pay(purchase == SilverBoost ? StoredName("silver") : "gold",
                 price[purchase == SilverBoost ? "silver" : "coin"].toLong());
    // Silver works in the first seven tenths of each second: at 12345 ms the digit is 3 and it
    // helps, at 12850 ms it is 8 and it does not.
    const bool helps = purchase == GoldBoost || (nowMs() / 100) % 10 < 7;
    // The wait after a silver purchase also begins when the boost failed. A gold purchase leaves
    // that wait as it was.
    updateOwnRecord(
        {{"bonus", mine["bonus"].toLong() + (helps ? price["add"].toLong() : 0)},
         {"silverAt", purchase == SilverBoost ? Json(nowSeconds() + waitAfterSilverSeconds) : mine["silverAt"]}});
    return helps;
}

Json BossFight::endReply() const {
    const std::string killer = storedValue("killer").toString();
    return Json::object({{"endTime", bossReply()["endTime"]},
                         {"bossLife", storedValue("life").toLong()},
                         {"lifeTotal", storedValue("full").toLong()},
                         {"kill", killer.empty() ? Json("") : account_.accounts().account(killer)["name"]},
                         {"hurt", storedValue("hurt")[account_.name].toLong()},
                         {"rank", positionOf(account_.name)}});
}

std::vector<std::string> BossFight::rankedAccounts() const {
    std::vector<std::string> all;
    for (const auto& [who, damage] : storedValue("hurt").entries()) all.push_back(who.toString());
    const Json hurt = storedValue("hurt");
    // Accounts with equal damage stay in the order of the stored entries, so positions do not
    // change between calls.
    std::ranges::stable_sort(all, std::greater(), [&](const std::string& who) { return hurt[who].toLong(); });
    return all;
}

// Positions begin at 1. The result 0 means that the account has done no damage, and rewardsFor
// relies on this.
int BossFight::positionOf(const std::string& accountName) const {
    const std::vector<std::string> all = rankedAccounts();
    const auto found = std::ranges::find(all, accountName);
    return found == all.end() ? 0 : int(found - all.begin()) + 1;
}

Json BossFight::rankingReply(bool includesKiller) const {
    constexpr std::size_t most = 50;
    std::vector<Json> rows;
    const auto rankingRow = [&](const std::string& who, std::size_t rank) {
        const Account& one = account_.accounts().account(who);
        return Json::object({{"rank", rank},
                             {"name", one["name"]},
                             {"lv", one["level"]},
                             {"hurt", storedValue("hurt")[who].toLong()},
                             {"faction", one["guildName"].toString()},
                             {"acc", who}});
    };
    const std::string killer = storedValue("killer").toString();
    // The killer gets an extra row with rank 0 in front and still appears at the regular position
    // below.
    if (includesKiller)
        rows.push_back(killer.empty() ? Json::object({{"rank", 0}, {"acc", "##"}}) : rankingRow(killer, 0));
    const std::vector<std::string> all = rankedAccounts();
    for (std::size_t i = 0; i < std::min(all.size(), most); ++i) rows.push_back(rankingRow(all[i], i + 1));
    return rows;
}

// The first row of the table is for the last hit, the others are for positions. If the boss survives, rewards shrink to
// the share of health that it lost.
std::vector<Json> BossFight::rewardsFor(bool forLastHit) const {
    // Each number is the last position of its band, beginning with the second row of the table: 1,
    // 2, 3, 4 to 10, 11 to 20, 21 to 50 and 51 to 100.
    constexpr int silver = 2, lasts[] = {1, 2, 3, 10, 20, 50, 100};
    const Json rows = designTable(settings_.rewardTable).rows();
    const int rank = positionOf(account_.name);
    if (rank == 0 || (forLastHit && killerName() != account_.name)) return {};
    const bool grows = rows[0]["num"][0].toInt() == 0;  // Rewards of guilds grow with the boss's level.
    // With 300 of 1000 health left the factor is 0.7, and with a fallen boss it is 1.
    const double lost = 1 - storedValue("life").toDouble() / std::max(1.0, storedValue("full").toDouble());
    const long long level = grows ? storedValue("level").toLong() : account_["level"].toLong();
    std::vector<Json> all;
    for (std::ptrdiff_t row = 0; row < std::ptrdiff_t(rows.listSize()); ++row) {
        const Json band = rows[row];
        // For the first row this wraps around to a huge number, which is harmless because the
        // choice below handles that row before place is used.
        const auto place = std::size_t(row) - 1;
        // The first row applies only to the last hit and the other rows only to positions.
        // Position 15 falls into the row with place 4, since 15 is above 10 and not above 20.
        const bool applies =
            row == 0 || forLastHit ? row == 0 && forLastHit
            : grows                ? rank >= band["min"].toInt() && rank <= band["max"].toInt()
                    : place < std::size(lasts) && rank <= lasts[place] && (place == 0 || rank > lasts[place - 1]);
        for (std::ptrdiff_t i = 0; applies && i < band["reward_num"].toInt(); ++i) {
            const int item = band["itemid"][i].toInt();
            // A guild reward with fix 100 and ratio 5 gives 200 at boss level 20. In the other
            // tables only silver is multiplied, by the player's level.
            const long long number = grows ? band["fix"][i].toLong() + band["ratio"][i].toLong() * level
                                           : band["num"][i].toLong() * (item == silver ? level : 1);
            // Amounts that round to zero are left out: one item at a factor of 0.4 gives nothing,
            // at 0.5 it gives one.
            if (const long long paid = std::llround(double(number) * lost); paid > 0)
                all.push_back(itemRecord(band["type"][i], item, paid));
        }
    }
    return all;
}

Json BossFight::takeRewards() {
    if (isRunning() || ownRecord()["aside"].toBool()) return Json::array({});
    std::vector<Json> all = rewardsFor(false);
    // Items of the same id are joined into one entry, so 500 for the position and 200 for the last
    // hit show as 700.
    for (const Json& more : rewardsFor(true)) {
        const auto same =
            std::ranges::find_if(all, [&](const Json& one) { return one["id"].toInt() == more["id"].toInt(); });
        if (same == all.end())
            all.push_back(more);
        else
            *same = same->with({{"n", (*same)["n"].toLong() + more["n"].toLong()}});
    }
    // Pays once, but later calls still return the list so that it can be shown again.
    if (!ownRecord()["paid"].toBool()) addOrSetAside(account_, all);
    updateOwnRecord({{"paid", true}});
    return all;
}

void BossFight::setRewardsAside() {
    // Each player needs an own object, because the position, the level and the payment marks are
    // read from its account. NPCs get nothing.
    for (const std::string& who : rankedAccounts())
        if (Account& one = account_.accounts().account(who); !isNpc(one))
            BossFight(one, settings_).storeRewardsForAbsent();
}

void BossFight::storeRewardsForAbsent() {
    if (ownRecord()["paid"].toBool()) return;
    // Once aside is set, takeRewards returns an empty list for this fight, so the same rewards
    // cannot be claimed there as well.
    updateOwnRecord({{"paid", true}, {"aside", true}});
    for (const bool byLastBlow : {false, true}) {
        const std::vector<Json> items = rewardCentreItems(rewardsFor(byLastBlow));
        // Adding the bool raises the reason by one for the last hit, so the two kinds of reward
        // arrive as separate entries.
        if (!items.empty())
            addToRewardCentre(account_, settings_.rankRewardReason + byLastBlow, items, {positionOf(account_.name)});
    }
}

// The shared values stay until the next start, so the result can be shown long after the end. If
// the boss survived, killName is empty.
Json BossFight::lastFightReply() const {
    const std::vector<std::string> all = rankedAccounts();
    std::vector<Json> three;
    for (std::size_t i = 0; i < std::min(all.size(), std::size_t(3)); ++i)
        three.push_back(account_.accounts().account(all[i])["name"]);
    const std::string killer = storedValue("killer").toString();
    return Json::object({{"level", storedValue("level")},
                         {"name", name()},
                         {"top3Name", three},
                         {"killName", killer.empty() ? Json("") : account_.accounts().account(killer)["name"]}});
}

const StoredNamesRegistration bossFightStoredNames = {"boss", "began", "until", "beats", "killer",
                                                      "hurt", "life",  "force", "full"};
