/*
 * Runs the daily fight for the city and answers the requests about it. Nearly all state lies under
 * `siege` in the shared accounts, so the players see one war; patrols, rest times and daily
 * exploits lie in the account. The handlers below, apart from the deadline's, first create a
 * `Siege`, whose constructor replays NPC attacks up to the current siege time and settles each war
 * that has ended. What they read afterwards is therefore current, and reading stored values before
 * that would give an old holder or old health. A settled war pays rewards, may hand over the city,
 * pays taxes and prepares the next war, in that order.
 */
#include <algorithm>

#include "data/FighterDefinition.h"
#include "data/Price.h"
#include "standin/BattleSetup.h"
#include "standin/BossFight.h"
#include "standin/DeadlineRegistration.h"
#include "standin/DesignTables.h"
#include "standin/Guild.h"
#include "standin/LineUp.h"
#include "standin/Opponents.h"
#include "standin/RewardCentre.h"
#include "standin/Rewards.h"

// The battle of guilds for a city, every evening. One guild holds the city: its members defend four gates, and a beast
// guards the middle. The guild whose member kills the beast takes over the city. NPCs take part, which is made up for
// whenever a `Siege` is created. The stored value `siege` of an account starts a phase at once: 1 peace, 2 preparation,
// 3 war.
namespace {

// Times of the day in seconds.
constexpr long long preparationStart = 19 * 3600 + 1800, warStart = 20 * 3600, warEnd = 20 * 3600 + 1800;
// In seconds: between two attacks of NPCs, and until fallen heroes can fight again.
constexpr long long secondsBetweenAttacks = 40, heroRestSeconds = 120;
// Gates are numbered from 1 to `gateCount`, and 0 means that a member has no post. `fightAtCity`
// also uses `gateCount` as the number of the last gate, whose bonus works differently against the
// beast, so a change here needs a look there and at `applyGateBonus`.
constexpr int beastId = guildBossHeroId, gateCount = 4, maxDefendersPerGate = 10;
// Battles bring so many exploits a day, and silver with them.
constexpr long long maxExploitsPerDay = 200;
// The numbers matter: they are stored as the wish to skip, sent as `fight_status`, and used less
// one as an index in `skipToPhase`.
enum Phase { Peace = 1, Preparation, War };

// The player's time in seconds, plus the time that was skipped to start a phase at once.
long long siegeTimeOf(const Account& account) {
    // The offset `ahead` is shared, so a skip moves the war for all accounts together. It is added
    // before the day is split off, so a skip past midnight also moves on to the next war day.
    return currentDay() * secondsPerDay + secondOfDay() +
           account.accounts().shared().storedValueFor("siege", "ahead").toLong();
}

// Creating one changes stored data, even where the object is const: `storedValue` hands out
// writable values of the shared account. The object itself keeps nothing but the account and the
// guild's id, so two of them see each other's changes.
class Siege {
public:
    // Refuses the request of a player without a guild. The deadline at the end uses the other
    // constructor, which takes the id as it is.
    explicit Siege(Account& account) : Siege(account, ownGuildOf(account).id) {}
    Siege(Account& account, int guild) : account_(account), own_(guild) {
        // The skip must come before the war is simulated, so that the loop below already sees the
        // new time. The wish is then set to 0, or each later request would skip again.
        if (const int phase = account["siege"].toInt(); phase > 0) skipToPhase(Phase(phase));
        account["siege"] = 0;
        // Also chooses anew if the holder has lost all its members, since settling a war needs a
        // leader and defenders to work with.
        if (storedValue("war").isNull() || holderGuild().memberAccounts().empty()) chooseFirstHolder();
        constexpr long long remembered = 30;  // Older wars are not made up for.
        // If the stored war is that of day 100 and the next one is on day 150, it becomes 120. The
        // loop then settles thirty wars and stops at the one that has not ended.
        storedValue("war") = std::max(storedValue("war").toLong(), nextWarDay() - remembered);
        while (simulateWar()) continue;
    }

    Phase phase() const { return phaseAt(siegeTime()); }
    // After the war the next phase starts tomorrow, hence the extra day. At 21:00 this gives 70200
    // - 75600 + 86400 = 81000 seconds, which is 19:30 on the next day.
    long long secondsUntilNextPhase() const {
        const long long now = siegeTime() % secondsPerDay;
        return (phase() == Peace         ? preparationStart
                : phase() == Preparation ? warStart
                                         : warEnd) -
               now + (phase() == Peace && now >= warEnd ? secondsPerDay : 0);
    }
    // Reads the holder anew on each call, so calls after a handover in `simulateWar` already give
    // the new guild.
    GuildAccount holderGuild() const { return {account_.accounts(), storedValue("holder").toInt()}; }
    bool isOwnGuildHolder() const { return storedValue("holder").toInt() == own_; }
    long long beastHealth() const { return storedValue("life").toLong(); }
    long long maxBeastHealth() const { return storedValue("full").toLong(); }

    // A member without an entry reads as 0, the same as one whom `placeDefender` has removed from
    // a gate.
    int gateOf(const Account& one) const { return storedValue("posts")[one.name].toInt(); }
    bool isFallen(const Account& one) const { return storedValue("fallen")[one.name].toBool(); }
    void setGate(const Account& one, int gate) { storeFor("posts", one.name, gate); }
    void markFallen(const Account& one) { storeFor("fallen", one.name, 1); }
    // Searches the current members of the holder, whether or not they have a gate; callers check
    // the gate themselves. The request is refused if the member has left or the city has changed
    // hands since the client loaded its list.
    Account& defenderByRoleId(const Json& role) const {
        for (Account* one : holderGuild().memberAccounts())
            if ((*one)["id"].toString() == role.toString()) return *one;
        throw RequestRefused{"他已不在该帮派中"};
    }
    // Counts from the guild's member list and not from `posts`, so the entry of somebody who has
    // left the guild no longer holds a gate.
    int countDefenders(int gate) const {
        int count = 0;
        for (const Account* one : holderGuild().memberAccounts()) count += gateOf(*one) == gate && !isFallen(*one);
        return count;
    }

    void hurtBeast(const Account& one, long long damage) {
        // Damage beyond the remaining health is cut off: with 40 health left, a blow of 100 is
        // recorded as 40. A blow against a dead beast ends at the next line and brings neither
        // medals nor a new killer.
        const long long done = std::min(beastHealth(), damage);
        if (done <= 0) return;
        storedValue("life") = beastHealth() - done;
        storeFor("hurt", one.name, storedValue("hurt")[one.name].toLong() + done);
        // Both names are needed because they are cleared at different times: `killer` decides the
        // handover and is emptied when the next war is prepared, while `slayer` stays for the
        // ranking until that war opens.
        if (beastHealth() == 0) storedValue("killer") = storedValue("slayer") = one.name;
        addMedals(one, beastHealth() == 0 ? 300 : 5);
    }
    // The medals go to the guild in which the member is now, as stored in the account.
    void addMedals(const Account& one, long long count) {
        GuildAccount guild(account_.accounts(), one["guild"].toInt());
        guild["medals"] = medalsOf(guild) + count;
    }
    // Until medals are stored, a guild counts 800 for each level of its main hall. At level 3 it
    // starts with 2400, and a first hit on the beast stores 2405; from then on the level has no
    // influence.
    static long long medalsOf(const GuildAccount& guild) {
        return guild["medals"].toLong(guild.level(GuildBuilding::MainHall) * 800);
    }

    // The accounts that have hurt the beast, the highest damage first.
    std::vector<std::string> rankedByDamage() const {
        // Includes NPCs, so they take up ranks. Accounts with equal damage keep the order of their
        // entries, because the sort is stable.
        const Json hurt = storedValue("hurt");
        std::vector<std::string> all;
        for (const auto& [who, damage] : hurt.entries()) all.push_back(who.toString());
        std::ranges::stable_sort(all, std::greater(), [&](const std::string& who) { return hurt[who].toLong(); });
        return all;
    }
    Account::StoredValue storedValue(StoredName key) const {
        return account_.accounts().shared().storedValueFor("siege", key.text());
    }

private:
    long long siegeTime() const { return siegeTimeOf(account_); }
    // A phase includes its first second and excludes its last: 20:00:00 is war, 20:30:00 is peace
    // again.
    static Phase phaseAt(long long clock) {
        const long long now = clock % secondsPerDay;
        return now < preparationStart || now >= warEnd ? Peace : now < warStart ? Preparation : War;
    }
    void skipToPhase(Phase wanted) {
        if (phaseAt(siegeTime()) == wanted) return;
        constexpr long long starts[] = {warEnd, preparationStart, warStart};
        // A start that has passed today means the one tomorrow. At 21:00 the wish for war gives
        // 72000 - 75600 = -3600, which becomes 82800 seconds. The offset thus only grows, and
        // siege time is not turned back by a skip.
        const long long wait = starts[wanted - 1] - siegeTime() % secondsPerDay;
        storedValue("ahead") = storedValue("ahead").toLong() + (wait < 0 ? wait + secondsPerDay : wait);
    }
    // The day of the war that is still to end: today until 20:30, then tomorrow. During a war it
    // is the current one.
    long long nextWarDay() const { return siegeTime() / secondsPerDay + (siegeTime() % secondsPerDay >= warEnd); }

    // Replaces the whole stored object by a copy with one entry changed, so the entries of other
    // accounts stay.
    void storeFor(StoredName key, const std::string& who, const Json& what) {
        storedValue(key) = storedValue(key).with({{who, what}});
    }

    // The first holder is a guild that a player leads. During a war it is another one, so that the player can attack.
    void chooseFirstHolder() {
        std::vector<GuildAccount> all = allGuilds(account_);
        // `allGuilds` is sorted by strength, so this finds the strongest guild that fits. If none
        // fits, the strongest of all holds the city.
        const auto first = std::ranges::find_if(
            all, [this](GuildAccount& guild) { return isNpc(guild.leader()) == (phase() == War); });
        storedValue("holder") = (first == all.end() ? all.front() : *first).id;
        storedValue("war") = nextWarDay();
        prepareWar();
    }

    // Places the holder's members at the gates, the strongest first. If players are among the members, some places stay
    // free for them.
    void prepareWar() {
        // `hurt` and `slayer` are left alone here, so that the damage ranking can still be seen
        // until the next war opens.
        storedValue("posts") = storedValue("fallen") = Json::object({});
        storedValue("blows") = 0;
        storedValue("killer") = "";
        std::vector<Account*> all = holderGuild().memberAccounts();
        std::ranges::stable_sort(all, std::greater(), [](Account* one) { return (*one)["attack"].toLong(); });
        std::erase_if(all, [](Account* one) { return !isNpc(*one); });
        // The list has lost its players by now, so a shorter list than the guild's means that
        // there are some. A third of the NPCs then stays without a post: of 12, the 8 strongest
        // are placed, two at each gate. Without players all 12 are, three at each.
        const bool isLed = all.size() < holderGuild().memberAccounts().size();
        const std::size_t left = isLed ? all.size() / 3 : 0;
        for (std::size_t i = 0; i + left < all.size(); ++i) setGate(*all[i], int(i) % gateCount + 1);

        // The beast's health is worth sixteen blows of an average NPC attacker. In a full war 45
        // attacks fit, of which at least 15 go to the beast, weakened while gates stand, so the
        // NPCs' success depends on how many gates fall.
        constexpr double blows = 16;
        const std::vector<Account*> others = npcAttackers();
        // Starts at 1, so that the power stays positive if there are no NPC attackers.
        double power = 1;
        for (Account* one : others) power += (*one)["attack"].toDouble() / double(others.size());
        // Kept for the whole war, so that `simulateNpcAttack` turns attack into damage by the same
        // factor from which the health was derived.
        storedValue("force") = damageFactorAgainst(beastId, power);
        storedValue("life") = storedValue("full") =
            std::max(1000ll, (long long)(power * storedValue("force").toDouble() * blows));
    }

    std::vector<Account*> npcAttackers() const {
        std::vector<Account*> all;
        for (GuildAccount& guild : allGuilds(account_))
            for (Account* one : guild.memberAccounts())
                if (guild.id != storedValue("holder").toInt() && isNpc(*one)) all.push_back(one);
        return all;
    }

    // Makes up for the events of a war until now. Returns whether it is over, in which case the next one is prepared.
    bool simulateWar() {
        const long long war = storedValue("war").toLong(), from = war * secondsPerDay + warStart,
                        until = war * secondsPerDay + warEnd;
        // `opened` holds the day of the last war that was opened, so the old results are cleared
        // once per war. Without it each new `Siege` would wipe the damage done so far.
        if (siegeTime() >= from && storedValue("opened").toLong() != war) {
            storedValue("opened") = war;
            storedValue("hurt") = Json::object({});
            storedValue("slayer") = "";
        }
        // Before the war the list stays empty, which also keeps the loop below from running with a
        // negative time.
        const std::vector<Account*> others = siegeTime() >= from ? npcAttackers() : std::vector<Account*>();
        long long number = storedValue("blows").toLong();
        // `blows` counts the attacks already made, so only those due since the last call follow.
        // At 20:10 there are 600 / 40 = 15 due; if 12 were stored, numbers 12 to 14 are made now.
        // After the war's end the time is capped, and the attacks stop once the beast is dead.
        for (; !others.empty() && beastHealth() > 0 &&
               number < (std::min(siegeTime(), until) - from) / secondsBetweenAttacks;
             ++number)
            simulateNpcAttack(*others[std::size_t(number * 7) % others.size()], number);
        storedValue("blows") = number;
        if (siegeTime() < until) return false;
        // From here on the order matters. Damage rewards and the handover need `killer`, which
        // `prepareWar` clears.
        rewardDamage();
        const std::string killer = storedValue("killer").toString();
        // Uses the killer's guild at the time of settling. If the killer has no guild by then, or
        // belongs to the holder, the city stays where it is.
        const int victor = killer.empty() ? 0 : account_.accounts().account(killer)["guild"].toInt();
        if (victor > 0 && victor != holderGuild().id) {
            const Account& one = account_.accounts().account(killer);
            // Must be logged before `holder` changes, because `holderGuild` would otherwise give
            // the winner.
            holderGuild().addLogEntry(holderGuild().leader(), GuildAccount::LogEvent::LostCity, {});
            storedValue("holder") = victor;
            holderGuild().addLogEntry(one, GuildAccount::LogEvent::WonCity, {one["name"]});
        }
        // Comes after the handover, so a new holder gets the taxes of the evening on which it won.
        payTaxes();
        storedValue("war") = war + 1;
        prepareWar();
        return true;
    }

    // Two of three NPCs attack the weakest defender of a gate. The others attack the beast, and so do all if no
    // defender is left.
    void simulateNpcAttack(const Account& one, long long number) {
        // Derived from the attack's number instead of chance, this gives 0.75 to 1.24 of the
        // attack. Number 1 gives 7919 % 50 = 19, so a factor of 0.94.
        const double force = one["attack"].toDouble() * (0.75 + double(number * 7919 % 50) / 100);
        const int gate = int(number % gateCount) + 1;
        Account* weakest = nullptr;
        for (Account* other : holderGuild().memberAccounts())
            if (gateOf(*other) == gate && !isFallen(*other) &&
                (!weakest || (*other)["attack"].toLong() < (*weakest)["attack"].toLong()))
                weakest = other;
        // Numbers 2, 5, 8 and so on go to the beast. Each gate that still has a defender takes
        // away five percent of the damage: with all four standing about 0.81 of it gets through.
        if (number % 3 == 2 || !weakest) {
            double through = 1;
            for (int i = 1; i <= gateCount; ++i) through *= countDefenders(i) > 0 ? 0.95 : 1;
            return hurtBeast(one, (long long)(force * storedValue("force").toDouble() * through));
        }
        // A failed attack changes nothing but still uses up its number. With 1000 attack and a
        // factor of 0.94, a defender with 900 falls and one with 950 stays.
        if (force < (*weakest)["attack"].toDouble()) return;
        markFallen(*weakest);
        addMedals(one, 10);
    }

    // NPCs need no rewards.
    void rewardDamage() {
        constexpr int reason = 18;
        const std::vector<std::string> all = rankedByDamage();
        for (std::size_t i = 0; i < all.size(); ++i) {
            Account& one = account_.accounts().account(all[i]);
            if (isNpc(one)) continue;
            long long exploits = 0;
            // The row whose `max` is 0 is for the killer and comes on top of the one for the rank.
            // Because the loop ends at the rank's row, the killer's row counts only if it stands
            // before it in the table.
            for (const Json& row : designTable("data_gvg_battlejiangli_gvg_battlejiangli").rows()) {
                const bool killed = row["max"].toInt() == 0 && storedValue("killer").toString() == one.name;
                const bool isReached = int(i) + 1 >= row["min"].toInt() && int(i) + 1 <= row["max"].toInt();
                if (killed || isReached) exploits += row["num"][0].toLong();
                if (isReached) break;
            }
            addToRewardCentre(one, reason, rewardCentreItems(itemRecord(Currency::Exploits, exploits)), {Json(i + 1)});
        }
    }

    // The city's taxes go to all members of the guild that holds it.
    void payTaxes() {
        constexpr int reason = 19;
        constexpr long long taxes = 30000;
        for (Account* one : holderGuild().memberAccounts())
            if (!isNpc(*one)) addToRewardCentre(*one, reason, rewardCentreItems(itemRecord(Currency::Silver, taxes)));
    }

    Account& account_;
    const int own_;
};

// `time` is the moment at which the next phase starts, in milliseconds, and not the time left.
Json cityReply(Account& account) {
    const Siege siege(account);
    const GuildAccount holder = siege.holderGuild();
    return guildReply(Json::object({{"union_name", holder["name"]},
                                    {"union_level", holder.level(GuildBuilding::MainHall)},
                                    {"union_attack", holder.power()},
                                    {"fight_status", int(siege.phase())},
                                    {"boss_died", int(siege.beastHealth() <= 0)},
                                    {"time", nowMs() + siege.secondsUntilNextPhase() * 1000}}));
}

Json wallReply(Account& account) {
    const Siege siege(account);
    GuildAccount holder = siege.holderGuild();
    // Must run before the members are listed, since NPCs may join or leave here.
    simulateNpcs(holder);
    // A member who is not on the ladder gets the rank after its last place, because the search
    // then ends at the end of the list.
    const std::vector<std::string> ladder = arenaLadder(account);
    std::vector<Json> members;
    for (const Account* one : holder.memberAccounts())
        members.push_back(Json::object({{"role_id", (*one)["id"]},
                                        {"role_acc", one->name},
                                        {"role_name", (*one)["name"]},
                                        {"level", (*one)["level"]},
                                        {"attack", (*one)["attack"]},
                                        {"rank", std::ranges::find(ladder, one->name) - ladder.begin() + 1},
                                        {"contribute", (*one)["guildGiven"].toLong()},
                                        {"jop_type", (*one)["guildJob"].toInt()},
                                        {"pos", siege.gateOf(*one)},
                                        {"died", int(siege.isFallen(*one))},
                                        {"cards", lineUpReply(*one)}}));
    return guildReply(Json::object({{"union_name", holder["name"]},
                                    {"union_id", holder.id},
                                    {"union_member", siege.isOwnGuildHolder() ? account["guildJob"].toInt() : 4},
                                    {"role_card", members}}));
}

// Adds a member to a gate or puts one in another's place. Members may post themselves; posting
// somebody else, or replacing anybody, needs a deputy. The limit is checked just for adding, as a
// replacement frees a place first.
Json placeDefender(Account& account, const Json& parameters) {
    enum { Add = 1, Replace = 3 };
    Siege siege(account);
    if (!siege.isOwnGuildHolder()) throw RequestRefused{"贵帮已失去城池"};
    if (siege.phase() != Peace) throw RequestRefused{"当前阶段无法调整守将"};
    const int gate = parameters["pos"].toInt(), how = parameters["type"].toInt();
    if (gate < 1 || gate > gateCount || (how != Add && how != Replace)) throw RequestRefused{};
    const Account& one = siege.defenderByRoleId(parameters["bid"]);
    if (how == Replace || one.name != account.name) requirePost(account, GuildPost::Deputy);
    Account* other = how == Replace ? &siege.defenderByRoleId(parameters["ubid"]) : nullptr;
    if (other && siege.gateOf(*other) != gate) throw RequestRefused{"他已不在此门"};
    if (!other && siege.countDefenders(gate) >= maxDefendersPerGate) throw RequestRefused{"该城门守将已满"};
    std::vector<Json> moves;
    const auto move = [&](const Account& who, int to) {
        siege.setGate(who, to);
        moves.push_back(Json::object({{"role_id", who["id"]}, {"pos", to}}));
    };
    // The old defender goes first. If both ids name the same member, the second move then leaves
    // him at the gate instead of without one.
    if (other) move(*other, 0);
    move(one, gate);
    return guildReply(moves);
}

// Heroes must rest after they have fallen, and after a fight against the beast.
constexpr StoredName fallenHeroes = "siegeRests", tiredHeroes = "siegeTired";

// The stored moment is when the rest ends, in real time and not siege time, so skipping a phase
// does not shorten it.
bool isResting(const Account& account, StoredName why, const Json& hero) {
    return account[why][hero.toString()].toLong() > nowSeconds();
}

void startRest(Account& account, StoredName why, const Json& hero) {
    account[why] = account[why].with({{hero.toString(), nowSeconds() + heroRestSeconds}});
}

Json listHeroes(Account& account) {
    const Siege siege(account);  // This makes up for what NPCs have done.
    std::vector<Json> all;
    // `life` is 1 unless the hero is resting from a fall, and `isUse` is 1 while it is resting
    // from a fight against the beast.
    for (const Json& hero : account.itemsIn(BagKind::Hero)) {
        all.push_back(Json::object({{"id", hero["_id"]},
                                    {"resId", hero["resId"]},
                                    {"cls", hero["cls"]},
                                    {"level", hero["level"]},
                                    {"star", hero["star"]},
                                    {"pos", battleCellOf(hero)},
                                    {"life", int(!isResting(account, fallenHeroes, hero["_id"]))},
                                    {"isUse", int(isResting(account, tiredHeroes, hero["_id"]))}}));
    }
    return guildReply(all);
}

Json defenderReply(Account& account, const Json& parameters) {
    const Siege siege(account);
    const Account& one = siege.defenderByRoleId(parameters["aid"]);
    return guildReply(Json::object({{"name", one["name"]}, {"attack", one["attack"]}, {"cards", lineUpReply(one)}}));
}

// Applies the bonus of a gate to its defenders, or half of it to the beast.
void applyGateBonus(FighterValues& values, int gate, double share) {
    const auto more = [share](long long& value) { value = (long long)(double(value) * (1 + share)); };
    if (gate == 1 || gate == 2) more(values.attack);
    if (gate == 3) values.bonuses.add({{63, share * 10000}});  // critical hits
    if (gate == 4)
        for (long long* value : {&values.health, &values.physicalDefence, &values.magicDefence}) more(*value);
}

Json fightAtCity(Account& account, const Json& parameters) {
    enum { Defender = 1, Beast };
    Siege siege(account);
    if (siege.phase() != War) throw RequestRefused{"交战已经结束"};
    if (siege.isOwnGuildHolder()) throw RequestRefused{"贵帮正守着这座城"};
    const std::string squad = parameters["fmt"].toString();
    const std::vector<BattleFighter> own = squadFighters(account, squad);
    // A hero with either kind of rest blocks the whole squad. This comes before the battle seed is
    // taken, so a refused request does not use one up.
    for (const auto& [hero, cell] : squadCells(squad))
        if (isResting(account, fallenHeroes, hero) || isResting(account, tiredHeroes, hero))
            throw RequestRefused{"武将尚在休整"};

    BattleSetup battle{.seed = takeBattleSeed(account), .ownFighters = own};
    const bool atBeast = parameters["type"].toInt() == Beast;
    Account* other = nullptr;
    if (atBeast) {
        if (siege.beastHealth() <= 0) throw RequestRefused{"守城神兽已被击杀"};
        // Starts with the health that is left, so the damage of all attackers adds up over the
        // war.
        BattleFighter boss = bossFighter(beastId, siege.beastHealth());
        // Leaves out the last gate, whose bonus would raise the beast's health above the stored
        // value. It lowers the damage after the battle instead.
        for (int gate = 1; gate < gateCount; ++gate)
            if (siege.countDefenders(gate) > 0) applyGateBonus(boss.values, gate, 0.05);
        battle.maxRounds = 5;
        battle.enemies = {0, boss};
        battle.enemyScale = 1.4;
    } else {
        other = &siege.defenderByRoleId(parameters["aid"]);
        const int gate = siege.gateOf(*other);
        if (gate == 0 || siege.isFallen(*other)) throw RequestRefused{"该守将已被击败"};
        battle.enemies = lineUpFighters(*other);
        for (BattleFighter& one : battle.enemies)
            if (one.heroId) applyGateBonus(one.values, gate, 0.1);
    }
    const BattleOutcome done = simulateBattle(battle);
    long long damage = atBeast ? totalDamage(done) : 0;
    // This is the last gate's share: 1000 damage counts as 950. A blow that kills is not reduced,
    // or the beast would survive a battle in which it died. For a fight against a defender the
    // damage is 0 and stays so.
    if (damage < siege.beastHealth() && siege.countDefenders(gateCount) > 0) damage = damage * 95 / 100;
    if (atBeast) siege.hurtBeast(account, damage);
    if (!atBeast && done.isWon) {
        siege.markFallen(*other);
        siege.addMedals(account, 10);
    }
    // The beast tires the whole squad, while a fight against a defender sends just the fallen
    // heroes to rest. Cells count from 1, `healthByCell` from 0.
    for (const auto& [hero, cell] : squadCells(squad))
        if (atBeast || done.healthByCell[std::size_t(cell) - 1] <= 0)
            startRest(account, atBeast ? tiredHeroes : fallenHeroes, hero);

    const long long earned = account.todaysValue("siegeExploits").toLong();
    // A win or any fight against the beast brings 20 exploits, a defeat 5, up to the day's limit.
    // With 195 earned, a win brings 5; at 200 nothing is left, and the silver, which is a multiple
    // of the exploits, ends too.
    const long long exploits = std::min(maxExploitsPerDay - earned, atBeast || done.isWon ? 20ll : 5ll);
    account.todaysValue("siegeExploits") = earned + exploits;
    std::vector<Json> gains;
    if (exploits > 0)
        gains = {itemRecord(Currency::Silver, account["level"].toLong() * exploits * 5),
                 itemRecord(Currency::Exploits, exploits)};
    account.addRewards(gains);
    const bool won = atBeast ? siege.beastHealth() <= 0 : done.isWon;
    return Json::object({{"err", ""},
                         {"1", Json::array({won ? 1 : 2})},
                         {"2", Json::array({Json::parse(done.record)})},
                         {"3", gains},
                         {"4", totalPower(own)},
                         {"5", damage}});
}

Json guardsReply(Account& account) {
    const Siege siege(account);
    std::vector<Json> active;
    for (int gate = 1; gate <= gateCount; ++gate) active.emplace_back(int(siege.countDefenders(gate) > 0));
    return guildReply(
        Json::object({{"curLife", siege.beastHealth()}, {"maxLife", siege.maxBeastHealth()}, {"guards", active}}));
}

Json damageRankingReply(Account& account) {
    const Siege siege(account);
    std::vector<Json> rows;
    // The rank is the number of rows so far, so the first row gets 0 and the ranking starts at 1.
    // The killer is shown twice, on top and at the rank of the damage done. The row with "##"
    // keeps the ranks right when nobody killed the beast.
    const auto add = [&](const std::string& who) {
        const Account& one = account.accounts().account(who);
        rows.push_back(Json::object({{"rank", rows.size()},
                                     {"acc", who},
                                     {"name", one["name"]},
                                     {"lv", one["level"]},
                                     {"hurt", siege.storedValue("hurt")[who]},
                                     {"faction", one["guildName"].toString()}}));
    };
    // The member who killed the beast comes first, also after the war.
    if (const std::string killer = siege.storedValue("slayer").toString(); !killer.empty())
        add(killer);
    else
        rows.push_back(Json::object({{"rank", 0}, {"acc", "##"}}));
    for (const std::string& who : siege.rankedByDamage()) add(who);
    return guildReply(rows);
}

Json medalRankingReply(Account& account) {
    const Siege siege(account);  // This makes up for what NPCs have done.
    const std::vector<GuildAccount> all = allGuilds(account);
    std::vector<std::pair<long long, std::string>> order;
    // Negative medals make the ascending sort put the highest count first, with equal guilds
    // ordered by name. The reply turns the sign back.
    for (const GuildAccount& guild : all) order.emplace_back(-Siege::medalsOf(guild), guild["name"].toString());
    std::ranges::sort(order);
    std::vector<Json> rows;
    for (const auto& [medals, name] : order)
        rows.push_back(Json::object({{"rank", rows.size() + 1}, {"unionName", name}, {"medal", -medals}}));
    return guildReply(rows);
}

constexpr int notHolder = 4;

// Patrols end normally even if the guild loses the city meanwhile.
Json patrolFields(const Account& account, bool holds) {
    // A running patrol shows its own kind. Without one, 0 tells that the player may start one and
    // 4 that the guild does not hold the city.
    const Json mine = account["patrol"];
    const int kind = mine["kind"].toInt();
    return Json::object({{"type", kind ? kind : holds ? 0 : notHolder}, {"time", mine["until"].toLong() * 1000}});
}

Json updatePatrol(Account& account) {
    const Siege siege(account);
    std::vector<Json> items;
    // A finished patrol is paid here, when the client asks for the status. Until then
    // `startPatrol` refuses a new one, because the old kind is still stored.
    if (const Json mine = account["patrol"]; mine["kind"].toInt() > 0 && mine["until"].toLong() <= nowSeconds()) {
        const Json row = designTable("data_xunluo_xunluo").find(mine["kind"]);
        const std::vector<Json> rewards = rewardsFromRow(row, rewardColumns);
        addOrSetAside(account, rewards);
        items = rewardCentreItems(rewards);
        // Clearing it keeps the same patrol from being paid twice, and lets the reply below show
        // that none is running.
        account["patrol"] = Json();
    }
    return guildReply(patrolFields(account, siege.isOwnGuildHolder()).with({{"rtnAry", items}}));
}

Json startPatrol(Account& account, const Json& parameters) {
    const Siege siege(account);
    const Json row = designTable("data_xunluo_xunluo").find(parameters["type"]);
    if (row.isNull()) throw RequestRefused{};
    if (!siege.isOwnGuildHolder()) throw RequestRefused{"只有占领城池的帮派才能巡逻"};
    if (siege.phase() == War) throw RequestRefused{"交战期间无法巡逻"};
    if (account["patrol"]["kind"].toInt() > 0) throw RequestRefused{"您正在巡逻"};
    // Taken after the checks above, so that a request refused by them costs nothing.
    account.takeItems(row["expendItem"].toInt(), row["expendNums"].toLong());
    account["patrol"] = Json::object({{"kind", row["id"]}, {"until", nowSeconds() + row["time"].toLong() * 3600}});
    return guildReply(patrolFields(account, true));
}

// Wars begin once a player has opened the city for the first time.
long long warEndMs(const Account& account) {
    // The siege time already contains the skipped time, so the difference is in real seconds. At
    // 20:10 siege time on the day of the war it is 1200, which gives a moment twenty minutes from
    // now.
    const Json war = account.accounts().shared().storedValueFor("siege", "war");
    return war.isNull() ? never : nowMs() + (war.toLong() * secondsPerDay + warEnd - siegeTimeOf(account)) * 1000;
}

}  // namespace

// Holds names of both kinds: those stored in each account, such as `patrol`, and those used as
// keys under the shared `siege`, such as `holder`.
const StoredNamesRegistration guildBattleStoredNames = {"patrol", "siege",  "siegeExploits", "siegeRests", "siegeTired",
                                                        "medals", "slayer", "ahead",         "war",        "opened",
                                                        "holder", "posts",  "fallen"};
const HandlerRegistration guildBattleHandlers = {
    {"union.cityWallList", cityReply},      {"union.cityWallInfo", wallReply},
    {"union.lineup", placeDefender},        {"union.selfLineup", listHeroes},
    {"union.roleInfo", defenderReply},      {"union.cityWallFight", fightAtCity},
    {"union.guardInfo", guardsReply},       {"union.damageRank", damageRankingReply},
    {"union.medalRank", medalRankingReply}, {"union.patrolStatus", updatePatrol},
    {"union.patrol", startPatrol}};
// Creating the `Siege` is the whole action: it settles the war that has ended and moves `war` on,
// which gives the next deadline. The guild's id is passed directly because `ownGuildOf` would
// refuse an account without a guild.
const DeadlineRegistration guildBattleDeadlines = {
    {warEndMs, [](Account& account) { Siege(account, account["guild"].toInt()); }}};
