#pragma once
#include "data/GameTime.h"
#include "ui/Popup.h"

// Patrols around the city for the members of its guild: some hours on the way, which bring exploits.
class PatrolPopup : public Popup {
public:
    struct Options {};
    explicit PatrolPopup(const Options&);

private:
    void fetchState(bool isBackground = false);
    void load(const Json& reply);
    bool isOnPatrol() const;
    void refresh();
    void startPatrol(int patrolKind);

    static constexpr int cityNotHeld = 4;  // the player's guild does not hold the city
    int patrolKind_ = 0;                   // 0: none, or `cityNotHeld`
    TimePoint endsAt_;
    bool isLoaded_ = false;
};
