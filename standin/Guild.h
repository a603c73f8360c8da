#pragma once
#include "data/GuildTypes.h"
#include "standin/Account.h"

// A guild, as all its members share it. Like an account it keeps whatever features put there under a name:
//     GuildAccount guild = guildOf(account);       // refuses who has none
//     guild.spend(price, "帮派资金不足");          // "funds"
//     guild["feastUntil"] = moment() + 600'000;
// It begins with "name", "notice", "declaration", "funds", "members" and "applicants", the last two by account. What is
// a single member's lies in his own account: "guild" (its number), "guildJob", "contribution" (to be spent) and
// "guildGiven" (all that he ever gave).
class GuildAccount {
public:
    // What its record tells, by the number of the text.
    enum class News {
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
    Account::Kept operator[](Name key) { return at(key, ""); }
    Account::Kept at(Name kind, const Value& which);  // one of many
    void spend(long long funds, const std::string& tooFew);

    int level(GUILD_BUILD_TYPE building);
    void setLevel(GUILD_BUILD_TYPE building, int level);
    void raise(GUILD_BUILD_TYPE building, Account& by);  // refuses what cannot grow yet

    std::vector<Account*> members();  // in the order of their coming
    int mostMembers() { return 20 + 2 * level(GUILD_BUILD_TYPE::dadian); }
    long long power();
    // He belongs to it from now on, and to no other one: his applications are over.
    void take(Account& account, GUILD_JOB_TYPE job = GUILD_JOB_TYPE::normal);
    void dismiss(Account& account);
    Account& leader();
    Account& officer();  // the leader, or whoever stands in for one who is away

    void apply(Account& account);
    void withdraw(const Account& account);
    bool hasApplied(const Account& account);

    void receive(Account& giver, const Value& tier, long long when);  // a gift, of data_union_juanxian_union_juanxian
    Value giftOf(const Account& account);                             // today's; nothing: he gave none
    std::vector<Value> gifts();                                       // today's, the newest first
    void note(Account& about, News event, const std::vector<Value>& values, long long when = moment());

private:
    Accounts& all_;
};

GuildAccount guildOf(Account& account);
void join(GuildAccount& guild, Account& account);        // refuses if it is full, or if he has one by now
void needsPost(Account& account, GUILD_JOB_TYPE least);  // refuses those below
std::vector<GuildAccount> guildsOf(Account& account);    // all there are, the strongest first
Value toldOf(GuildAccount& guild, Account& account);     // as union/enterUnion tells a member of his own
std::vector<Value> workshopLines(GuildAccount& guild);   // what its workshop can make

// Whoever lives here only gives, builds, applies, leaves, answers applications and lets the guild have another leader
// while nobody looks. All of that has happened by now.
void passTime(GuildAccount& guild);
void passTime(Account& account);                           // of who has no guild: somebody may have taken him
int applicantsWaiting(Account& account);                   // for him to answer
Value takeoverFor(GuildAccount& guild, Account& account);  // nothing: the leader is there
void openFeast(GuildAccount& guild, long long from);       // from that second on
bool feastWaits(Account& account);                         // for him, who has not eaten yet
