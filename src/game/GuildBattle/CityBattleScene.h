#pragma once
#include <set>
#include <string>

#include "engine/List.h"
#include "game/Guild/GuildScene.h"
#include "game/GuildBattle/GuildBattle.h"

// What all screens of the battle for the city share. While one of them is open it follows the phases, and in war how
// gates and beast fare.
class CityBattleScene : public GuildScene {
public:
    void refetch() override;  // all that the servers know

protected:
    explicit CityBattleScene(const std::string& content);
    void onEnter() override;
    virtual void refresh() = 0;

    void showPhase();       // "occupation_state" and "restLabel"
    void refetchDefence();  // gates and beast

private:
    void followPhase();
    void fetchInBackground(Request question);

    std::set<std::string> pendingRequests_;  // what has no answer yet
    TimePoint nextFetchAt_;                  // nothing is asked before
};

std::string gateBonusText(int gateNumber);  // what it gives to those who defend it, and to the beast

// Only the city itself must be known before the first of these screens opens. Gates and beast follow, and stay empty if
// the server refuses to tell about them.
Request cityQuestion();
