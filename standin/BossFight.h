#pragma once
#include "standin/Account.h"
#include "standin/BattleSetup.h"

// A boss that several accounts fight during a limited time: the world boss or a guild's boss. Its state is stored in
// the shared account under its name. NPCs attack at regular times, which is made up for whenever the object is created.
class BossFight {
public:
    struct Settings {
        std::string name;
        int bossId;
        // Account names.
        std::vector<std::string> members;
        int maxMinutes;
        // A table with a row for the last hit and others for positions.
        const char* rewardTable;
        // A reason of data_lingjiang_lingjiang. The next number is the reason for the last hit.
        int rankRewardReason;
    };
    BossFight(Account& account, Settings settings);

    // The same fight starts for all members, whoever causes it.
    void start(int level, long long startSeconds = nowSeconds());
    // Whether the boss is alive and time is left.
    bool isRunning() const;
    bool wasEverStarted() const { return storedValue("until").toLong() > 0; }
    // The time after which rewards move to the reward centre. Until then, players who are still on the screen take them
    // there.
    long long settlesAtMs() const;
    long long lastStartDay() const { return storedValue("day").toLong(); }

    // These are parts of replies.
    Json bossReply() const;
    // The state of this account's player.
    Json playerReply() const;
    // The hits of NPCs since the last call.
    Json takeRecentHits();
    // Attacks the boss and returns the complete reply.
    Json attack(const Json& gains);
    // Boosts raise the player's damage, and a revival ends the wait after an attack. The numbers are those of requests.
    enum Purchase { SilverBoost = 1, GoldBoost, Revival };
    // Returns whether it had an effect.
    bool buyHelp(int purchase);
    // Empty if the boss was not killed.
    std::string killerName() const { return storedValue("killer").toString(); }
    Json endReply() const;
    Json rankingReply(bool includesKiller) const;
    // Gives the player the rewards, once. They are empty if they lie in the reward centre already.
    Json takeRewards();
    // Moves the rewards of players who left before the end to the reward centre.
    void setRewardsAside();
    Json lastFightReply() const;

private:
    Account::StoredValue storedValue(StoredName key) const;
    Json ownRecord() const;
    void updateOwnRecord(const std::vector<Json::Entry>& entries);
    std::string name() const;
    void advanceTime();
    void dealDamage(const std::string& accountName, long long damage);
    long long hitDamage(const std::string& accountName, long long number) const;
    std::vector<std::string> rankedAccounts() const;
    int positionOf(const std::string& accountName) const;
    std::vector<Json> rewardsFor(bool forLastHit) const;
    void storeRewardsForAbsent();

    Account& account_;
    const Settings settings_;
    std::vector<std::string> npcMembers_;
};

bool isWorldBossAwake(Account& account);
// 1: not started today, 2: running, 3: over for today, 0: no guild.
int guildBossStateOf(Account& account);

long long totalDamage(const BattleOutcome& result);
// The damage that a team of this power deals, divided by the power.
double damageFactorAgainst(int bossId, double power);
// The boss with the health that is left.
BattleFighter bossFighter(int card, long long health);
