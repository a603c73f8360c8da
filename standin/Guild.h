#pragma once
#include "data/GuildTypes.h"
#include "standin/Account.h"

// A guild as all its members share it. Like an account it stores values under registered names:
//     GuildAccount guild = ownGuildOf(account);  // refuses the request if there is none
//     guild.pay(price, "帮派资金不足");
//     guild["feastUntil"] = nowSeconds() + 7200;
// Each guild has "name", "notice", "declaration" and "funds", and "members" and "applicants" by account name. What
// belongs to one member is stored in that account: "guild" (the guild's id), "guildJob", "contribution" (which can be
// spent) and "guildGiven" (all donations so far).
class GuildAccount {
public:
    // Events of the guild's log, by the number of their text.
    enum class LogEvent {
        Joined = 1,
        Left,
        GaveSilver,
        GaveGold,
        NewDeputy,
        NewElder,
        Dismissed,
        SentAway,
        NewLeader,
        TookOver,
        RaisedHall,
        RaisedWorkshop,
        RaisedShop,
        RaisedDragon,
        RaisedDungeon,
        CalledDragon,
        KilledDragon,
        Feast,
        WonDungeon,
        WonCity,
        LostCity
    };

    GuildAccount(Accounts& all, int number) : id(number), all_(all) {}

    const int id;
    Account::StoredValue operator[](StoredName key) { return storedValueFor(key, ""); }
    const Json operator[](StoredName key) const { return storedValueFor(key, ""); }
    // One of several values of a kind.
    Account::StoredValue storedValueFor(StoredName kind, const Json& which);
    const Json storedValueFor(StoredName kind, const Json& which) const;
    // Takes money from the guild's funds. If there is too little, the request is refused with this text.
    void pay(long long funds, const std::string& refusalText);

    int level(GuildBuilding building) const;
    void setLevel(GuildBuilding building, int level);
    // Refuses the request if the building cannot be upgraded.
    void upgradeBuilding(GuildBuilding building, const Account& requester);

    // In the order in which they joined.
    std::vector<Account*> memberAccounts() const;
    int maxMembers() const { return 20 + 2 * level(GuildBuilding::MainHall); }
    long long power() const;
    // Makes the account a member and ends all its applications.
    void admit(Account& account, GuildPost post = GuildPost::Member);
    void dismiss(Account& account);
    // If there is no leader, the member with the highest post becomes one.
    Account& leader();
    // The leader, or the deputy of a leader who is away.
    Account& actingLeader();

    void addApplication(Account& account);
    void removeApplication(const Account& account);
    bool hasApplied(const Account& account) const;

    // `tier` is a row of data_union_juanxian_union_juanxian.
    void addDonation(Account& donor, const Json& tier, long long timeMs);
    // Null if the member has not donated today.
    Json todaysDonationOf(const Account& account) const;
    // The newest donation comes first.
    std::vector<Json> todaysDonations() const;
    void addLogEntry(const Account& member, LogEvent event, const std::vector<Json>& values,
                     long long timeMs = nowMs());

private:
    Accounts& all_;
};

// The format of most replies about guilds. Some flags in them are inverted: `hasBuy`, `isGet`, `isInUnion`,
// `isOpen`, `isOver` and `isWork` are 0 for yes.
Json guildReply(const Json& content);
Json guildSuccessReply();

// The boss can appear and the feast can begin by themselves each day. The stored values "bossAutoTime" and
// "feastAutoTime" are in minutes since midnight, or this.
constexpr int noAutoTime = -1;

GuildAccount ownGuildOf(Account& account);
// Refuses the request if the guild is full, or the account has joined one in the meantime.
void joinGuild(GuildAccount& guild, Account& account);
// Refuses the request if the player's post is lower.
void requirePost(const Account& account, GuildPost minPost);
// The strongest guild comes first.
std::vector<GuildAccount> allGuilds(Account& account);
// A guild as its members see it, for the reply to union/enterUnion.
Json ownGuildReply(GuildAccount& guild, const Account& account);
// The items that the guild's workshop can make.
std::vector<Json> workshopRecipes(const GuildAccount& guild);

// Makes up for what NPCs have done since the last call: they donate, upgrade buildings, apply, leave, answer
// applications and replace an absent leader.
void simulateNpcs(GuildAccount& guild);
// For a player without a guild, whose applications may have been accepted.
void simulateNpcs(Account& account);
// The applicants whom the player may answer.
int waitingApplicantCount(Account& account);
// Null if the leader is not away.
Json leaderTakeoverReply(GuildAccount& guild, const Account& account);
void startFeast(GuildAccount& guild, long long startSeconds);
// Whether a feast is held and the player has not eaten there yet.
bool canEatAtFeast(Account& account);
