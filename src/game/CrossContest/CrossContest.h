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

// The phases of the weekly contest between several servers. The servers decide when a phase begins.
enum class CrossContestPhase {
    Closed,
    // All players fight for points.
    Selection,
    // The players with the most points can sign up for the knockout rounds.
    SignUp,
    BracketDraw,
    // Each round has a phase before it and a phase in which it is fought.
    BeforeRoundOf16,
    RoundOf16,
    BeforeQuarterFinals,
    QuarterFinals,
    BeforeSemiFinals,
    SemiFinals,
    BeforeFinal,
    Final,
    Results,
};

// The state of the cross-server contest, which all of its screens share.
class CrossContest {
public:
    // Loads a reply to cross/checkOpen.
    void load(const Json& reply);

    CrossContestPhase phase() const { return phase_; }
    const List<std::string>& serverNames() const { return serverNames_; }
    std::string title() const { return titleOf(edition_); }
    // The result is a title such as 第一二届跨服争霸.
    static std::string titleOf(int edition);

    // Returns the player's heroes who can take part in the contest.
    List<Candidate> eligibleHeroes() const;
    // Returns the squad of the last attack. Before the first one, this saves the line-up as that squad.
    Squad findOrSaveAttackSquad();

    // For some minutes each evening, the servers add up the points and accept no challenges.
    bool isDailyTallyTime() const;

private:
    CrossContestPhase phase_ = CrossContestPhase::Closed;
    int edition_ = 0;
    List<std::string> serverNames_;
};

inline CrossContest& crossContest() {
    return context().model<CrossContest>();
}

// Returns the name from the table if there is one, and otherwise a name from the texts.
std::string phaseName(CrossContestPhase phase);
// Returns a day and time such as 周日 19:10.
std::string startTimeText(CrossContestPhase phase);

// Returns a row of the table with the settings of the contest.
Json crossContestSettingRow(int settingId);

ContestantRowOptions crossContestRowOptions(const Contestant& contestant);
// The result also shows medals for the first three positions.
ContestantRowOptions crossContestRowOptionsWithMedal(const Contestant& contestant);

// Loads the current phase in the background.
void fetchPhase(Scope& owner, std::function<void()> then);
// Loads the phase again and again as long as `owner` is visible, and calls `onReply` each time.
void pollPhase(Scope& owner, std::function<void()> onReply);

enum class CrossFightKind { FromOpponentList = 1, Revenge };

// Shows the heroes of an opponent and two ways to fight them. `onListOutdated` is called if the server refuses the
// fight, because the list of opponents may be outdated then.
void openOpponentPopup(Widget& owner, const Contestant& opponent, CrossFightKind fightKind, int remainingFightsToday,
                       std::function<void()> onListOutdated);

// Lets the player choose the heroes for the defence against attacks, who also fight in the knockout rounds.
void openDefenceEditor(
    Widget& owner, std::function<void()> onSaved = [] {});

void registerCrossContest(Navigator& navigator);
