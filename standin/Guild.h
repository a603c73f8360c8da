#pragma once
#include "data/GuildTypes.h"
#include "standin/Account.h"

// A guild, as all its members share it. Like an account it keeps whatever features put there under a name:
//     GuildAccount guild = ownGuildOf(account);       // refuses who has none
//     guild.spend(price, "帮派资金不足");          // "funds"
//     guild["feastUntil"] = moment() + 600'000;
// It begins with "name", "notice", "declaration", "funds", "members" and "applicants", the last two by account. What is
// a single member's lies in his own account: "guild" (its number), "guildJob", "contribution" (to be spent) and
// "guildGiven" (all that he ever gave).
class GuildAccount {
public:
    // What its record tells, by the number of the text.
    enum class LogEvent {
        Joined = 1,
        Left,
        GaveSilver,
        GaveGold,
        NewAssistant,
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
    Account::StoredValue storedValueFor(StoredName kind, const Json& which);  // one of many
    void pay(long long funds, const std::string& refusalText);

    int level(GuildBuilding building);
    void setLevel(GuildBuilding building, int level);
    void upgradeBuilding(GuildBuilding building, Account& requester);  // refuses what cannot grow yet

    std::vector<Account*> memberAccounts();  // in the order of their coming
    int maxMembers() { return 20 + 2 * level(GuildBuilding::MainHall); }
    long long power();
    // He belongs to it from now on, and to no other one: his applications are over.
    void admit(Account& account, GuildPost post = GuildPost::Member);
    void dismiss(Account& account);
    Account& leader();
    Account& actingLeader();  // the leader, or whoever stands in for one who is away

    void addApplication(Account& account);
    void removeApplication(const Account& account);
    bool hasApplied(const Account& account);

    void addDonation(Account& donor, const Json& tier,
                     long long timeMs);             // a gift, of data_union_juanxian_union_juanxian
    Json todaysDonationOf(const Account& account);  // today's; nothing: he gave none
    std::vector<Json> todaysDonations();            // today's, the newest first
    void addLogEntry(Account& member, LogEvent event, const std::vector<Json>& values, long long timeMs = nowMs());

private:
    Accounts& all_;
};

GuildAccount ownGuildOf(Account& account);
void joinGuild(GuildAccount& guild, Account& account);      // refuses if it is full, or if he has one by now
void requirePost(Account& account, GuildPost minPost);      // refuses those below
std::vector<GuildAccount> allGuilds(Account& account);      // all there are, the strongest first
Json ownGuildReply(GuildAccount& guild, Account& account);  // as union/enterUnion tells a member of his own
std::vector<Json> workshopRecipes(GuildAccount& guild);     // what its workshop can make

// Whoever lives here only gives, builds, applies, leaves, answers applications and lets the guild have another leader
// while nobody looks. All of that has happened by now.
void simulateNpcs(GuildAccount& guild);
void simulateNpcs(Account& account);                            // of who has no guild: somebody may have taken him
int waitingApplicantCount(Account& account);                    // for him to answer
Json leaderChangeReply(GuildAccount& guild, Account& account);  // nothing: the leader is there
void startFeast(GuildAccount& guild, long long startSeconds);   // from that second on
bool canEatAtFeast(Account& account);                           // for him, who has not eaten yet
