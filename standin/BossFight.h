#pragma once
#include "standin/Account.h"
#include "standin/Fight.h"

// A boss that a crowd fights for a while: the world's, and those of the guilds. What becomes of it lies in what all
// accounts share, under its name. Its life falls as time goes by, whether or not anybody looks.
class BossFight {
public:
    struct Form {
        std::string name;
        int card;
        std::vector<std::string> crowd;  // by account; those who live here strike by themselves
        int minutes;                     // at most
        const char* prizes;              // a table: for the last blow, and by ranks
        int reason;  // of data_lingjiang_lingjiang, for the ranks; the next one is for the last blow
    };
    BossFight(Account& account, Form form);

    void wake(int level, long long at = seconds());      // the same for everybody, whoever asks
    bool awake();                                        // it lives, and there is time left
    bool known() { return kept("until").toLong() > 0; }  // it has been awake before
    long long settled();  // when it is, in milliseconds since 1970: whoever is still there gets his prize himself
    long long wokeOn() { return kept("day").toLong(); }

    // As the requests tell it.
    Value boss();                      // {"endTime", "name", "level", "life", "lifeTotal"}
    Value standing();                  // of whoever asks: {"num", "hurt", "hurtR", "hurtAdd", "rank", …}
    Value blows();                     // of the others, since he last asked
    Value strike(const Value& gains);  // the whole reply
    bool pay(int use);                 // 1, 2: more damage; 3: up again. False: it was of no use
    std::string killer() { return kept("killer").toString(); }  // "": it was not killed
    Value end();  // {"endTime", "bossLife", "lifeTotal", "kill", "hurt", "rank"}
    Value ranks(bool withKiller);
    Value prizes();    // what he gets, once; nothing, if it waits for him already
    void settle();     // what those get who have left before the end waits for them
    Value lastTime();  // {"level", "name", "top3Name", "killName"}

private:
    Account::Kept kept(Name key);
    Value own();
    void keepOwn(const std::vector<Value::Entry>& entries);
    std::string name();
    void pass();
    void hit(const std::string& who, long long damage);
    long long blowOf(const std::string& who, long long beat);
    std::vector<std::string> ranked();
    int rankOf(const std::string& who);
    std::vector<Value> earned(bool byLastBlow);
    void setPrizesAside();

    Account& account_;
    const Form form_;
    std::vector<std::string> others_;  // of the crowd, those who live here
};

bool isWorldBossAwake(Account& account);
int guildBossState(Account& account);  // 1: sleeps, 2: is awake, 3: is over for today; 0: he has no guild

long long damageIn(const Fought& fight);      // of all enemies
double forceAgainst(int boss, double power);  // what a team with so much does to it, for each point
Warrior bossWith(int card, long long life);   // as a crowd has left him
