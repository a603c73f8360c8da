#include <algorithm>

#include "standin/BattleSetup.h"
#include "standin/BossFight.h"
#include "standin/DeadlineRegistration.h"
#include "standin/Design.h"
#include "standin/Guild.h"
#include "standin/LineUp.h"
#include "standin/Rivals.h"
#include "standin/Welfare.h"

// The battle of guilds for a city, every evening. One guild holds the city: its members defend four gates, and a beast
// guards the middle. The guild whose member kills the beast takes over the city. NPCs take part, which is made up for
// whenever a `Siege` is created. The stored value `siege` of an account starts a phase at once: 1 peace, 2 preparation,
// 3 war.
namespace {

// Times of the day in seconds.
constexpr long long musters = 19 * 3600 + 1800, opens = 20 * 3600, closes = 20 * 3600 + 1800;
// In seconds: between two attacks of NPCs, and until fallen heroes can fight again.
constexpr long long beat = 40, rest = 120;
constexpr int beast = 4902, gates = 4, mostAtGate = 10;
// Battles bring so many exploits a day, and silver with them.
constexpr long long exploitsADay = 200;
constexpr int refused = 0;
enum Phase { Peace = 1, Preparation, War };

Json reply(const Json& payload) {
    return Json::object({{"err", ""}, {"rtnObj", payload}});
}

// The player's time in seconds, plus the time that was skipped to start a phase at once.
long long clockOf(Account& account) {
    return currentDay() * secondsPerDay + secondOfDay() +
           account.accounts.shared().storedValueFor("siege", "ahead").toLong();
}

class Siege {
public:
    explicit Siege(Account& account) : Siege(account, ownGuildOf(account).id) {}
    Siege(Account& account, int guild) : account_(account), own_(guild) {
        if (const int phase = account["siege"].toInt(); phase > 0) bring(Phase(phase));
        account["siege"] = 0;
        if (kept("war").isNull() || holder().memberAccounts().empty()) begin();
        constexpr long long remembered = 30;  // Older wars are not made up for.
        kept("war") = std::max(kept("war").toLong(), nextWar() - remembered);
        while (passWar()) continue;
    }

    Phase phase() { return phaseAt(clock()); }
    long long untilNext() {
        const long long now = clock() % secondsPerDay;
        return (phase() == Peace         ? musters
                : phase() == Preparation ? opens
                                         : closes) -
               now + (phase() == Peace && now >= closes ? secondsPerDay : 0);
    }
    GuildAccount holder() { return {account_.accounts, kept("holder").toInt()}; }
    bool holds() { return kept("holder").toInt() == own_; }
    long long life() { return kept("life").toLong(); }
    long long fullLife() { return kept("full").toLong(); }

    int gateOf(const Account& one) { return kept("posts")[one.name].toInt(); }
    bool fallen(const Account& one) { return kept("fallen")[one.name].toBool(); }
    void post(const Account& one, int gate) { set("posts", one.name, gate); }
    void fell(const Account& one) { set("fallen", one.name, 1); }
    Account& defender(const Json& role) {
        for (Account* one : holder().memberAccounts())
            if ((*one)["id"].toString() == role.toString()) return *one;
        throw RequestRefused{refused, "他已不在该帮派中"};
    }
    int standing(int gate) {
        int count = 0;
        for (Account* one : holder().memberAccounts()) count += gateOf(*one) == gate && !fallen(*one);
        return count;
    }

    void hit(Account& one, long long damage) {
        const long long done = std::min(life(), damage);
        if (done <= 0) return;
        kept("life") = life() - done;
        set("hurt", one.name, kept("hurt")[one.name].toLong() + done);
        if (life() == 0) kept("killer") = kept("slayer") = one.name;
        praise(one, life() == 0 ? 300 : 5);
    }
    void praise(Account& one, long long exploits) {
        GuildAccount guild(account_.accounts, one["guild"].toInt());
        guild["medals"] = medalsOf(guild) + exploits;
    }
    static long long medalsOf(GuildAccount& guild) {
        return guild["medals"].toLong(guild.level(GuildBuilding::MainHall) * 800);
    }

    // The accounts that have hurt the beast, the highest damage first.
    std::vector<std::string> ranked() {
        const Json hurt = kept("hurt");
        std::vector<std::string> all;
        for (const auto& [who, damage] : hurt.entries()) all.push_back(who.toString());
        std::ranges::stable_sort(all, std::greater(), [&](const std::string& who) { return hurt[who].toLong(); });
        return all;
    }
    Account::StoredValue kept(StoredName key) { return account_.accounts.shared().storedValueFor("siege", key.text()); }

private:
    long long clock() { return clockOf(account_); }
    static Phase phaseAt(long long clock) {
        const long long now = clock % secondsPerDay;
        return now < musters || now >= closes ? Peace : now < opens ? Preparation : War;
    }
    void bring(Phase wanted) {
        if (phaseAt(clock()) == wanted) return;
        constexpr long long starts[] = {closes, musters, opens};
        const long long wait = starts[wanted - 1] - clock() % secondsPerDay;
        kept("ahead") = kept("ahead").toLong() + (wait < 0 ? wait + secondsPerDay : wait);
    }
    long long nextWar() { return clock() / secondsPerDay + (clock() % secondsPerDay >= closes); }

    void set(StoredName key, const std::string& who, const Json& what) { kept(key) = kept(key).with({{who, what}}); }

    // The first holder is a guild that a player leads. During a war it is another one, so that the player can attack.
    void begin() {
        std::vector<GuildAccount> all = allGuilds(account_);
        const auto first = std::ranges::find_if(
            all, [this](GuildAccount& guild) { return guild.leader()["lives"].toBool() == (phase() == War); });
        kept("holder") = (first == all.end() ? all.front() : *first).id;
        kept("war") = nextWar();
        muster();
    }

    // Places the holder's members at the gates, the strongest first. If players are among the members, some places stay
    // free for them.
    void muster() {
        kept("posts") = kept("fallen") = Json::object({});
        kept("blows") = 0;
        kept("killer") = "";
        std::vector<Account*> all = holder().memberAccounts();
        std::ranges::stable_sort(all, std::greater(), [](Account* one) { return (*one)["attack"].toLong(); });
        std::erase_if(all, [](Account* one) { return !(*one)["lives"].toBool(); });
        const bool isLed = all.size() < holder().memberAccounts().size();
        const std::size_t left = isLed ? all.size() / 3 : 0;
        for (std::size_t i = 0; i + left < all.size(); ++i) post(*all[i], int(i) % gates + 1);

        constexpr double blows = 16;
        const std::vector<Account*> others = crowd();
        double power = 1;
        for (Account* one : others) power += (*one)["attack"].toDouble() / double(others.size());
        kept("force") = damageFactorAgainst(beast, power);
        kept("life") = kept("full") = std::max(1000ll, (long long)(power * kept("force").toDouble() * blows));
    }

    std::vector<Account*> crowd() {
        std::vector<Account*> all;
        for (GuildAccount& guild : allGuilds(account_))
            for (Account* one : guild.memberAccounts())
                if (guild.id != kept("holder").toInt() && (*one)["lives"].toBool()) all.push_back(one);
        return all;
    }

    // Makes up for the events of a war until now. Returns whether it is over, in which case the next one is prepared.
    bool passWar() {
        const long long war = kept("war").toLong(), from = war * secondsPerDay + opens,
                        until = war * secondsPerDay + closes;
        if (clock() >= from && kept("opened").toLong() != war) {
            kept("opened") = war;
            kept("hurt") = Json::object({});
            kept("slayer") = "";
        }
        const std::vector<Account*> others = clock() >= from ? crowd() : std::vector<Account*>();
        long long number = kept("blows").toLong();
        for (; !others.empty() && life() > 0 && number < (std::min(clock(), until) - from) / beat; ++number)
            attack(*others[std::size_t(number * 7) % others.size()], number);
        kept("blows") = number;
        if (clock() < until) return false;
        reward();
        const std::string killer = kept("killer").toString();
        const int victor = killer.empty() ? 0 : account_.accounts.account(killer)["guild"].toInt();
        if (victor > 0 && victor != holder().id) {
            Account& one = account_.accounts.account(killer);
            holder().addLogEntry(holder().leader(), GuildAccount::LogEvent::LostCity, {});
            kept("holder") = victor;
            holder().addLogEntry(one, GuildAccount::LogEvent::WonCity, {one["name"]});
        }
        payTaxes();
        kept("war") = war + 1;
        muster();
        return true;
    }

    // Two of three NPCs attack the weakest defender of a gate. The others attack the beast, and so do all if no
    // defender is left.
    void attack(Account& one, long long number) {
        const double force = one["attack"].toDouble() * (0.75 + double(number * 7919 % 50) / 100);
        const int gate = int(number % gates) + 1;
        Account* weakest = nullptr;
        for (Account* other : holder().memberAccounts())
            if (gateOf(*other) == gate && !fallen(*other) &&
                (!weakest || (*other)["attack"].toLong() < (*weakest)["attack"].toLong()))
                weakest = other;
        if (number % 3 == 2 || !weakest) {
            double through = 1;
            for (int i = 1; i <= gates; ++i) through *= standing(i) > 0 ? 0.95 : 1;
            return hit(one, (long long)(force * kept("force").toDouble() * through));
        }
        if (force < (*weakest)["attack"].toDouble()) return;
        fell(*weakest);
        praise(one, 10);
    }

    // NPCs need no rewards.
    void reward() {
        constexpr int ranks = 18;
        const std::vector<std::string> all = ranked();
        for (std::size_t i = 0; i < all.size(); ++i) {
            Account& one = account_.accounts.account(all[i]);
            if (one["lives"].toBool()) continue;
            long long exploits = 0;
            for (const Json& row : designTable("data_gvg_battlejiangli_gvg_battlejiangli").rows()) {
                const bool killed = row["max"].toInt() == 0 && kept("killer").toString() == one.name;
                const bool his = int(i) + 1 >= row["min"].toInt() && int(i) + 1 <= row["max"].toInt();
                if (killed || his) exploits += row["num"][0].toLong();
                if (his) break;
            }
            addToRewardCentre(one, ranks, {Json::object({{"id", 18}, {"type", ItemKind::Prop}, {"num", exploits}})},
                              {Json(i + 1)});
        }
    }

    // The city's taxes go to all members of the guild that holds it.
    void payTaxes() {
        constexpr int conquered = 19;
        constexpr long long taxes = 30000;
        for (Account* one : holder().memberAccounts())
            if (!(*one)["lives"].toBool())
                addToRewardCentre(*one, conquered,
                                  {Json::object({{"id", 2}, {"type", ItemKind::Prop}, {"num", taxes}})});
    }

    Account& account_;
    const int own_;
};

Json city(Account& account) {
    Siege siege(account);
    GuildAccount holder = siege.holder();
    return reply(Json::object({{"union_name", holder["name"]},
                               {"union_level", holder.level(GuildBuilding::MainHall)},
                               {"union_attack", holder.power()},
                               {"fight_status", int(siege.phase())},
                               {"boss_died", int(siege.life() <= 0)},
                               {"time", nowMs() + siege.untilNext() * 1000}}));
}

Json wall(Account& account) {
    Siege siege(account);
    GuildAccount holder = siege.holder();
    simulateNpcs(holder);
    const std::vector<std::string> ladder = arenaLadder(account);
    std::vector<Json> members;
    for (Account* one : holder.memberAccounts())
        members.push_back(Json::object({{"role_id", (*one)["id"]},
                                        {"role_acc", one->name},
                                        {"role_name", (*one)["name"]},
                                        {"level", (*one)["level"]},
                                        {"attack", (*one)["attack"]},
                                        {"rank", std::ranges::find(ladder, one->name) - ladder.begin() + 1},
                                        {"contribute", (*one)["guildGiven"].toLong()},
                                        {"jop_type", (*one)["guildJob"].toInt()},
                                        {"pos", siege.gateOf(*one)},
                                        {"died", int(siege.fallen(*one))},
                                        {"cards", lineUpReply(*one)}}));
    return reply(Json::object({{"union_name", holder["name"]},
                               {"union_id", holder.id},
                               {"union_member", siege.holds() ? account["guildJob"].toInt() : 4},
                               {"role_card", members}}));
}

Json place(Account& account, const Json& asked) {
    enum { Add = 1, Replace = 3 };
    Siege siege(account);
    if (!siege.holds()) throw RequestRefused{refused, "贵帮已失去城池"};
    if (siege.phase() != Peace) throw RequestRefused{refused, "当前阶段无法调整守将"};
    const int gate = asked["pos"].toInt(), how = asked["type"].toInt();
    if (gate < 1 || gate > gates || (how != Add && how != Replace)) throw RequestRefused{};
    Account& one = siege.defender(asked["bid"]);
    if (how == Replace || one.name != account.name) requirePost(account, GuildPost::Deputy);
    Account* other = how == Replace ? &siege.defender(asked["ubid"]) : nullptr;
    if (other && siege.gateOf(*other) != gate) throw RequestRefused{refused, "他已不在此门"};
    if (!other && siege.standing(gate) >= mostAtGate) throw RequestRefused{refused, "该城门守将已满"};
    std::vector<Json> moves;
    const auto move = [&](Account& who, int to) {
        siege.post(who, to);
        moves.push_back(Json::object({{"role_id", who["id"]}, {"pos", to}}));
    };
    if (other) move(*other, 0);
    move(one, gate);
    return reply(moves);
}

// Heroes must rest after they have fallen, and after a fight against the beast.
constexpr StoredName fallen = "siegeRests", tired = "siegeTired";

bool rests(Account& account, StoredName why, const Json& hero) {
    return account[why][hero.toString()].toLong() > nowSeconds();
}

void letRest(Account& account, StoredName why, const Json& hero) {
    account[why] = account[why].with({{hero.toString(), nowSeconds() + rest}});
}

Json heroes(Account& account) {
    Siege siege(account);
    std::vector<Json> all;
    for (const Json& hero : account.itemsIn(BagKind::Hero)) {
        all.push_back(Json::object({{"id", hero["_id"]},
                                    {"resId", hero["resId"]},
                                    {"cls", hero["cls"]},
                                    {"level", hero["level"]},
                                    {"star", hero["star"]},
                                    {"pos", battleCellOf(hero)},
                                    {"life", int(!rests(account, fallen, hero["_id"]))},
                                    {"isUse", int(rests(account, tired, hero["_id"]))}}));
    }
    return reply(all);
}

Json look(Account& account, const Json& asked) {
    Siege siege(account);
    Account& one = siege.defender(asked["aid"]);
    return reply(Json::object({{"name", one["name"]}, {"attack", one["attack"]}, {"cards", lineUpReply(one)}}));
}

// Applies the bonus of a gate to its defenders, or half of it to the beast.
void protect(FighterValues& values, int gate, double share) {
    const auto more = [share](long long& value) { value = (long long)(double(value) * (1 + share)); };
    if (gate == 1 || gate == 2) more(values.attack);
    if (gate == 3) values.bonuses.add({{63, share * 10000}});  // critical hits
    if (gate == 4)
        for (long long* value : {&values.health, &values.physicalDefence, &values.magicDefence}) more(*value);
}

Json fight(Account& account, const Json& asked) {
    enum { Defender = 1, Beast };
    Siege siege(account);
    if (siege.phase() != War) throw RequestRefused{refused, "交战已经结束"};
    if (siege.holds()) throw RequestRefused{refused, "贵帮正守着这座城"};
    const std::string squad = asked["fmt"].toString();
    const std::vector<BattleFighter> own = squadFighters(account, squad);
    for (const auto& [hero, cell] : squadCells(squad))
        if (rests(account, fallen, hero) || rests(account, tired, hero)) throw RequestRefused{refused, "武将尚在休整"};

    BattleSetup battle{.seed = nextBattleSeed(account), .ownFighters = own};
    const bool atBeast = asked["type"].toInt() == Beast;
    Account* other = nullptr;
    if (atBeast) {
        if (siege.life() <= 0) throw RequestRefused{refused, "守城神兽已被击杀"};
        BattleFighter boss = bossFighter(beast, siege.life());
        for (int gate = 1; gate < gates; ++gate)
            if (siege.standing(gate) > 0) protect(boss.values, gate, 0.05);
        battle.maxRounds = 5;
        battle.enemies = {0, boss};
        battle.enemyScale = 1.4;
    } else {
        other = &siege.defender(asked["aid"]);
        const int gate = siege.gateOf(*other);
        if (gate == 0 || siege.fallen(*other)) throw RequestRefused{refused, "该守将已被击败"};
        battle.enemies = lineUpFighters(*other);
        for (BattleFighter& one : battle.enemies)
            if (one.heroId) protect(one.values, gate, 0.1);
    }
    const BattleOutcome done = simulateBattle(battle);
    long long damage = atBeast ? totalDamage(done) : 0;
    if (damage < siege.life() && siege.standing(gates) > 0) damage = damage * 95 / 100;
    if (atBeast) siege.hit(account, damage);
    if (!atBeast && done.isWon) {
        siege.fell(*other);
        siege.praise(account, 10);
    }
    for (const auto& [hero, cell] : squadCells(squad))
        if (atBeast || done.healthByCell[std::size_t(cell) - 1] <= 0) letRest(account, atBeast ? tired : fallen, hero);

    const long long earned = account.todaysValue("siegeExploits").toLong();
    const long long exploits = std::min(exploitsADay - earned, atBeast || done.isWon ? 20ll : 5ll);
    account.todaysValue("siegeExploits") = earned + exploits;
    std::vector<Json> gains;
    if (exploits > 0) gains = {itemRecord(7, 2, account["level"].toLong() * exploits * 5), itemRecord(7, 18, exploits)};
    account.addRewards(gains);
    const bool won = atBeast ? siege.life() <= 0 : done.isWon;
    return Json::object({{"err", ""},
                         {"1", Json::array({won ? 1 : 2})},
                         {"2", Json::array({Json::parse(done.record)})},
                         {"3", gains},
                         {"4", totalPower(own)},
                         {"5", damage}});
}

Json guards(Account& account) {
    Siege siege(account);
    std::vector<Json> active;
    for (int gate = 1; gate <= gates; ++gate) active.emplace_back(int(siege.standing(gate) > 0));
    return reply(Json::object({{"curLife", siege.life()}, {"maxLife", siege.fullLife()}, {"guards", active}}));
}

Json damageRanks(Account& account) {
    Siege siege(account);
    std::vector<Json> rows;
    const auto add = [&](const std::string& who) {
        Account& one = account.accounts.account(who);
        rows.push_back(Json::object({{"rank", rows.size()},
                                     {"acc", who},
                                     {"name", one["name"]},
                                     {"lv", one["level"]},
                                     {"hurt", siege.kept("hurt")[who]},
                                     {"faction", one["guildName"].toString()}}));
    };
    // The member who killed the beast comes first, also after the war.
    if (const std::string killer = siege.kept("slayer").toString(); !killer.empty())
        add(killer);
    else
        rows.push_back(Json::object({{"rank", 0}, {"acc", "##"}}));
    for (const std::string& who : siege.ranked()) add(who);
    return reply(rows);
}

Json medalRanks(Account& account) {
    Siege siege(account);
    std::vector<GuildAccount> all = allGuilds(account);
    std::vector<std::pair<long long, std::string>> order;
    for (GuildAccount& guild : all) order.emplace_back(-Siege::medalsOf(guild), guild["name"].toString());
    std::ranges::sort(order);
    std::vector<Json> rows;
    for (const auto& [medals, name] : order)
        rows.push_back(Json::object({{"rank", rows.size() + 1}, {"unionName", name}, {"medal", -medals}}));
    return reply(rows);
}

constexpr int notHis = 4;

// Patrols end normally even if the guild loses the city meanwhile.
Json patrolOf(Account& account, bool holds) {
    const Json mine = account["patrol"];
    const int kind = mine["kind"].toInt();
    return Json::object({{"type", kind ? kind : holds ? 0 : notHis}, {"time", mine["until"].toLong() * 1000}});
}

Json patrolState(Account& account) {
    Siege siege(account);
    std::vector<Json> things;
    if (const Json mine = account["patrol"]; mine["kind"].toInt() > 0 && mine["until"].toLong() <= nowSeconds()) {
        const Json row = designTable("data_xunluo_xunluo").find(mine["kind"]);
        const std::vector<Json> prizes = rewardsFromRow(row, rewardColumns);
        addOrSetAside(account, prizes);
        things = rewardCentreItems(prizes);
        account["patrol"] = Json();
    }
    return reply(patrolOf(account, siege.holds()).with({{"rtnAry", things}}));
}

Json patrol(Account& account, const Json& asked) {
    Siege siege(account);
    const Json row = designTable("data_xunluo_xunluo").find(asked["type"]);
    if (row.isNull()) throw RequestRefused{};
    if (!siege.holds()) throw RequestRefused{refused, "只有占领城池的帮派才能巡逻"};
    if (siege.phase() == War) throw RequestRefused{refused, "交战期间无法巡逻"};
    if (account["patrol"]["kind"].toInt() > 0) throw RequestRefused{refused, "您正在巡逻"};
    account.takeItems(row["expendItem"].toInt(), row["expendNums"].toLong());
    account["patrol"] = Json::object({{"kind", row["id"]}, {"until", nowSeconds() + row["time"].toLong() * 3600}});
    return reply(patrolOf(account, true));
}

// Wars begin once a player has opened the city for the first time.
long long warOver(Account& account) {
    const Json war = account.accounts.shared().storedValueFor("siege", "war");
    return war.isNull() ? never : nowMs() + (war.toLong() * secondsPerDay + closes - clockOf(account)) * 1000;
}

}  // namespace

const StoredNamesRegistration guildBattleKeeps = {"patrol", "siege",  "siegeExploits", "siegeRests", "siegeTired",
                                                  "medals", "slayer", "ahead",         "war",        "opened",
                                                  "holder", "posts",  "fallen"};
const HandlerRegistration guildBattleAnswers = {
    {"union.cityWallList", city},        {"union.cityWallInfo", wall},      {"union.lineup", place},
    {"union.selfLineup", heroes},        {"union.roleInfo", look},          {"union.cityWallFight", fight},
    {"union.guardInfo", guards},         {"union.damageRank", damageRanks}, {"union.medalRank", medalRanks},
    {"union.patrolStatus", patrolState}, {"union.patrol", patrol}};
const DeadlineRegistration guildBattleEndings = {
    {warOver, [](Account& account) { Siege(account, account["guild"].toInt()); }}};
