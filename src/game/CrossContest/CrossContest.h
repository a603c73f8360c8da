#pragma once
#include <functional>
#include <string>

#include "engine/Context.h"
#include "engine/List.h"
#include "game/Contest/Contestant.h"
#include "game/Player/Squad.h"

class Navigator;
class Scope;
class Widget;

// How far the contest of several servers has come in its week. The servers alone decide it.
enum class CrossContestPhase {
    Closed,
    Selection,        // everybody fights for points
    SignUp,           // the best sign up
    Draw,             // the draw
    BeforeRoundOf16,  // before the first round of sixteen,
    RoundOf16,        // and while it is fought
    BeforeQuarterFinals,
    QuarterFinals,
    BeforeSemiFinals,
    SemiFinals,
    BeforeFinal,
    Final,
    Results,  // the results
};

// What its screens know of it.
class CrossContest {
public:
    void load(const Json& reply);  // of cross/checkOpen

    CrossContestPhase phase() const { return phase_; }
    const List<std::string>& serverNames() const { return serverNames_; }
    std::string title() const { return titleOf(edition_); }
    static std::string titleOf(int edition);  // 第一二届跨服争霸

    // Those heroes of the player who may fight here, and whom he sent the last time.
    List<Candidate> candidates() const;
    Squad lastAttackSquad() const;

    bool isTallyingPoints() const;  // for some minutes each evening nobody can be challenged

private:
    CrossContestPhase phase_ = CrossContestPhase::Closed;
    int edition_ = 0;
    List<std::string> serverNames_;
};

inline CrossContest& crossContest() {
    return context().model<CrossContest>();
}

// What the tables call a phase, or else our own name for it; and when it begins: 周日 19:10.
std::string nameOf(CrossContestPhase phase);
std::string startTimeText(CrossContestPhase phase);

// A line of the table in which the contest keeps its figures.
Json crossContestSetting(int id);

// What is told of somebody in all lists of the contest.
ContestantRowOptions rowOptionsFor(const Contestant& contestant);
ContestantRowOptions rankingRowOptionsFor(const Contestant& contestant);  // where the first three stand out

// Asks in the background how far the contest is, and calls back after the answer: now, or from time to time while the
// screen is there to be seen.
void fetchPhase(Scope& owner, std::function<void()> then);
void pollPhase(Scope& owner, std::function<void()> onReply);

enum class CrossFight { FromList = 1, Revenge };

// Shows whom he sends, and the two ways to fight him. `tries`: how often the player still may. `refused`: he may not be
// among the opponents any more.
void openChallenge(Widget& owner, const Contestant& opponent, CrossFight fightKind, int remainingTries,
                   std::function<void()> onRefused);

// Who fights for the player while he is away, and on Sunday. `changed`: whatever shows them is outdated.
void openDefenceEditor(
    Widget& owner, std::function<void()> onChanged = [] {});

void registerCrossContest(Navigator& navigator);
