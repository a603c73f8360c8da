#pragma once
#include <set>
#include <string>

#include "engine/List.h"
#include "game/Guild/GuildScene.h"
#include "game/GuildBattle/GuildBattle.h"

// What all screens of the battle for the city share. While one of them is open it follows the phases, and in war how
// gates and beast fare.
class CityScreen : public GuildScene {
public:
    void renew() override;  // all that the servers know

protected:
    explicit CityScreen(const std::string& content);
    void onEnter() override;
    virtual void refresh() = 0;

    void showPhase();     // "occupation_state" and "restLabel"
    void renewDefence();  // gates and beast

private:
    void follow();
    void askInBackground(Question question);

    std::set<std::string> asked_;  // what has no answer yet
    Moment rest_;                  // nothing is asked before
};

std::string powerOfGate(int gate);  // what it gives to those who defend it, and to the beast

// Only the city itself must be known before the first of these screens opens. Gates and beast follow, and stay empty if
// the server refuses to tell about them.
Question cityQuestion();
