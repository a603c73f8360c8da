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
    GuildAccount(Accounts& all, int number) : id(number), all_(all) {}

    const int id;
    Value& operator[](const std::string& key);
    void spend(long long funds, const std::string& tooFew);

    int level(GUILD_BUILD_TYPE building);
    void setLevel(GUILD_BUILD_TYPE building, int level);

    std::vector<Account*> members();  // in the order of their coming
    int mostMembers() { return 20 + 2 * level(GUILD_BUILD_TYPE::dadian); }
    long long power();
    void take(Account& account, GUILD_JOB_TYPE job = GUILD_JOB_TYPE::normal);  // he belongs to it from now on
    void dismiss(Account& account);
    Account& leader();

private:
    Accounts& all_;
};

GuildAccount guildOf(Account& account);
void needsPost(Account& account, GUILD_JOB_TYPE least);  // refuses those below
std::vector<GuildAccount> guildsOf(Account& account);    // all there are, the strongest first
Value toldOf(GuildAccount& guild, Account& account);     // as union/enterUnion tells a member of his own
std::vector<Value> workshopLines(GuildAccount& guild);   // what its workshop can make
