#pragma once
#include <set>
#include <string>

#include "engine/List.h"
#include "game/Guild/BaseGuildScene.h"
#include "game/GuildBattle/GuildBattle.h"

// The base of all screens of the battle for the city. It keeps the phase up to date and, during war, also the gates and
// the beast.
class BaseCityBattleScene : public BaseGuildScene {
public:
    void refetch() override;

protected:
    explicit BaseCityBattleScene(const std::string& contentLayout);
    void onEnterActiveScene() override;
    virtual void refresh() = 0;

    // Fills "occupation_state" and "restLabel".
    void refreshPhaseLabels();
    // Fetches the gates and the beast.
    void refetchGatesAndBeast();

private:
    void refetchIfDue();
    void fetchUnlessPending(Request request);

    // The actions of all requests without a reply so far.
    std::set<std::string> pendingActions_;
    TimePoint earliestNextFetchAt_;
};

// Describes the bonus that a gate gives to its defenders and the beast.
std::string gateBonusText(int gateNumber);

// Returns the only request that must succeed before these screens can open. Gates and beast are fetched later and stay
// empty if the server refuses.
Request cityStateRequest();
