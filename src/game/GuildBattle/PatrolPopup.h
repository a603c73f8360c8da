#pragma once
#include "data/ServerClock.h"
#include "ui/Popup.h"

// Sends the player on patrols around the city. A patrol takes some hours and brings exploits. Only members of the guild
// that holds the city can patrol.
class PatrolPopup : public Popup {
public:
    PatrolPopup();

private:
    enum class Fetching { Visible, Background };
    void fetchPatrolAndRewards(Fetching fetching = Fetching::Visible);
    void loadAndShow(const Json& reply);
    bool isOnPatrol() const;
    void refresh();
    void confirmPatrol(int patrolKind);

    // The server sends this in place of a kind if the player's guild does not hold the city.
    static constexpr int cityNotHeldStatus = 4;
    // The running patrol, from 1 to 3. Without one, this is 0 or `cityNotHeldStatus`.
    int patrolKindOrStatus_ = 0;
    TimePoint patrolEndsAt_;
    bool isUpToDate_ = false;
};
