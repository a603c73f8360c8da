#pragma once
#include "standin/Account.h"
#include "standin/BattleSetup.h"

// The opponents in contests and rankings: NPCs, accounts of other players, and the player. Returns account names, the
// strongest first. NPCs are created when they are first needed, and grow once a day.
std::vector<std::string> accountsByPower(Account& account);

// Refuses the request if another account has this name.
void requireFreeName(const Account& account, const std::string& name);

// Gives an NPC equipment and books before others look at its line-up. Its power stays the same.
void dressNpcForShow(Account& rival);

// Account names in the order of their points. Accounts without points are left out.
std::vector<std::string> rankedByPoints(Account& account, const std::function<long long(const Account& one)>& points);

// Removes all players but this one. Other players decide for themselves whom they attack.
std::vector<std::string> withoutOtherPlayers(std::vector<std::string> all, const Account& account);
// NPCs that may have taken something from the player since the last visit.
std::vector<std::string> possibleThieves(Account& account);

// A ranking of a contest. Once it is closed, its order stays the same for the rest of the season.
class SeasonRanking {
public:
    SeasonRanking(Account& account, StoredName storedName, long long season,
                  const std::function<long long(const Account& one)>& points);
    void close();

    std::vector<std::string> accountNames() const;
    // 0 if the account has no points.
    int positionOf(const std::string& name) const;
    long long pointsOf(const std::string& name) const;

private:
    struct Row {
        std::string name;
        long long points;
    };
    Account& shared_;
    const StoredName storedName_;
    const long long season_;
    std::vector<Row> rows_;
};

// The fighting heroes, as [{"resId", "cls", "level", "star", "pos"}].
std::vector<Json> lineUpReply(const Account& account);

// Account names in the order of the arena.
std::vector<std::string> arenaLadder(Account& account);

// An opponent, as {"acc", "roleId", "name", "level", "attack", "faction", "cards"}.
Json opponentReply(const Account& account);

// The reply before a battle: whether the opponent is still there, and whether the bags have space for any of the cards.
Json opponentCheckReply(const Account& account, bool isStillThere, const Json& cards);

// Puts the cards in an order that changes with `seed`, gives the first one to the winner, and returns them.
std::vector<Json> giveFirstCard(Account& account, std::vector<Json> cards, long long seed);

// The parts of a battle's reply that arena and martial contest share. All rewards must have been given before.
Json contestBattleReply(const BattleOutcome& fight, const Account& account, const Account& rival, const Json& cards,
                        const Json& gains);

// The account with this id. Refuses the request if there is none.
Account& opponentByRoleId(Account& account, const Json& roleId);
