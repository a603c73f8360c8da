#pragma once
#include "standin/Account.h"
#include "standin/BattleSetup.h"

// A boss that a crowd fights for a while: the world's, and those of the guilds. What becomes of it lies in what all
// accounts share, under its name. Its life falls as time goes by, whether or not anybody looks.
class BossFight {
public:
    struct Settings {
        std::string name;
        int bossId;
        std::vector<std::string> members;  // by account; those who live here strike by themselves
        int maxMinutes;                    // at most
        const char* rewardTable;           // a table: for the last blow, and by ranks
        int rankRewardReason;  // of data_lingjiang_lingjiang, for the ranks; the next one is for the last blow
    };
    BossFight(Account& account, Settings settings);

    void start(int level, long long startSeconds = nowSeconds());        // the same for everybody, whoever asks
    bool isRunning();                                                    // it lives, and there is time left
    bool wasEverStarted() { return storedValue("until").toLong() > 0; }  // it has been awake before
    long long settlesAtMs();  // when it is, in milliseconds since 1970: whoever is still there gets his prize himself
    long long lastStartDay() { return storedValue("day").toLong(); }

    // As the requests tell it.
    Json bossReply();                     // {"endTime", "name", "level", "life", "lifeTotal"}
    Json playerReply();                   // of whoever asks: {"num", "hurt", "hurtR", "hurtAdd", "rank", …}
    Json recentHitsReply();               // of the others, since he last asked
    Json attackReply(const Json& gains);  // the whole reply
    bool applyPurchase(int purchase);     // 1, 2: more damage; 3: up again. False: it was of no use
    std::string killerName() { return storedValue("killer").toString(); }  // "": it was not killed
    Json endReply();  // {"endTime", "bossLife", "lifeTotal", "kill", "hurt", "rank"}
    Json rankingReply(bool includesKiller);
    Json takeRewards();      // what he gets, once; nothing, if it waits for him already
    void setRewardsAside();  // what those get who have left before the end waits for them
    Json lastFightReply();   // {"level", "name", "top3Name", "killName"}

private:
    Account::StoredValue storedValue(StoredName key);
    Json ownRecord();
    void updateOwnRecord(const std::vector<Json::Entry>& entries);
    std::string name();
    void advanceTime();
    void dealDamage(const std::string& accountName, long long damage);
    long long hitDamage(const std::string& accountName, long long beatNumber);
    std::vector<std::string> rankedAccounts();
    int positionOf(const std::string& accountName);
    std::vector<Json> rewardsFor(bool forLastHit);
    void storeRewardsForAbsent();

    Account& account_;
    const Settings settings_;
    std::vector<std::string> npcMembers_;  // of the crowd, those who live here
};

bool isWorldBossAwake(Account& account);
int guildBossStateOf(Account& account);  // 1: sleeps, 2: is awake, 3: is over for today; 0: he has no guild

long long totalDamage(const BattleOutcome& result);     // of all enemies
double damageFactorAgainst(int bossId, double power);   // what a team with so much does to it, for each point
BattleFighter bossFighter(int card, long long health);  // as a crowd has left him
