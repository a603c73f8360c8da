#pragma once
#include "standin/Account.h"
#include "standin/BattleSetup.h"

// Whom one meets in contests and rankings: the people whom one knows, everybody who has played here, and many others,
// each with an account, a line-up and a guild.
std::vector<std::string> allByPower(Account& account);  // by account, with the player himself; the strongest first

void requireFreeName(Account& account, const std::string& name);  // that somebody else bears

// What somebody who lives here wears is thought of when he is looked at. It makes him no stronger.
void dressNpcForShow(Account& rival);

// The same with points, those with most of them first; nobody without any is among them.
std::vector<std::string> rankedByPoints(Account& account, const std::function<long long(Account& one)>& points);

// Of these, who plays by himself, and the player among them: whoever else plays decides himself whom he attacks.
std::vector<std::string> npcsAndSelf(std::vector<std::string> all, Account& account);
std::vector<std::string> possibleThieves(
    Account& account);  // who may have taken something from him while nobody looked

// The same for a contest, as long as its points count. Once it is closed it stays as it is for that season.
class SeasonRanking {
public:
    SeasonRanking(Account& account, StoredName storedName, long long season,
                  const std::function<long long(Account& one)>& points);
    void close();

    std::vector<std::string> accountNames() const;
    int positionOf(const std::string& name) const;  // 0: he has no points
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

std::vector<Json> lineUpReply(Account& account);  // who fights for him: [{"resId", "cls", "level", "star", "pos"}]

std::vector<std::string> arenaLadder(Account& account);  // by account, as they stand in the arena

// As lists of opponents tell of somebody: {"acc", "roleId", "name", "level", "attack", "faction", "cards"}.
Json contestReplyFor(Account& account);

// What is answered before a fight: whether the rival is still `there`, and whether there is room for each of its cards.
Json opponentCheckReply(const Account& account, bool isStillThere, const Json& cards);

// Three cards for whoever has won, of which he is given the first: another one each time.
std::vector<Json> shuffledCards(Account& account, std::vector<Json> cards, long long seed);

// What arena and martial contest tell alike of a fight, once all that it has brought is given.
Json contestReplyFor(const BattleOutcome& fight, Account& account, Account& rival, const Json& cards,
                     const Json& gains);

// By the number that such a list gave him, written in the same way; refuses those who are not there.
Account& opponentByRoleId(Account& account, const Json& roleId);
