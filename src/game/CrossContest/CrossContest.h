#pragma once
#include <functional>
#include <string>

#include "engine/Context.h"
#include "engine/List.h"
#include "game/Contest/PlayerRow.h"
#include "game/Player/Squad.h"

class Navigator;
class Scope;
class Widget;

// How far the contest of several servers has come in its week. The servers alone decide it.
enum class KuafuState {
    close,
    xuanba,     // everybody fights for points
    apply,      // the best sign up
    knockout,   // the draw
    Bet16To8,   // before the first round of sixteen,
    race16To8,  // and while it is fought
    Bet8To4,
    race8To4,
    Bet4To2,
    race4To2,
    Bet2To1,
    race1To1,
    zhanshi,  // the results
};

// What its screens know of it.
class CrossContest {
public:
    void load(const Value& reply);  // of cross/checkOpen

    KuafuState phase() const { return phase_; }
    const List<std::string>& servers() const { return servers_; }
    std::string title() const { return titleOf(edition_); }
    static std::string titleOf(int edition);  // 第一二届跨服争霸

    // Those heroes of the player who may fight here, and whom he sent the last time.
    List<Candidate> heroes() const;
    Squad attackers() const;

    bool countsPoints() const;  // for some minutes each evening nobody can be challenged

private:
    KuafuState phase_ = KuafuState::close;
    int edition_ = 0;
    List<std::string> servers_;
};

inline CrossContest& crossContest() {
    return context().model<CrossContest>();
}

// What the tables call a phase, or else our own name for it; and when it begins: 周日 19:10.
std::string nameOf(KuafuState phase);
std::string startOf(KuafuState phase);

// A line of the table in which the contest keeps its figures.
Value crossConstant(int id);

// What is told of somebody in all lists of the contest.
PlayerLook lookOf(const PlayerRow& one);
PlayerLook lookInRanks(const PlayerRow& one);  // where the first three stand out

// Asks in the background how far the contest is, and calls back after the answer: now, or from time to time while the
// screen is there to be seen.
void askForPhase(Scope& screen, std::function<void()> told);
void followContest(Scope& screen, std::function<void()> told);

enum class CrossFight { FromList = 1, Revenge };

// Shows whom he sends, and the two ways to fight him. `tries`: how often the player still may. `refused`: he may not be
// among the opponents any more.
void challenge(Widget& asking, const PlayerRow& opponent, CrossFight kind, int tries, std::function<void()> refused);

// Who fights for the player while he is away, and on Sunday. `changed`: whatever shows them is outdated.
void arrangeDefence(
    Widget& asking, std::function<void()> changed = [] {});

void addCrossContest(Navigator& navigator);
