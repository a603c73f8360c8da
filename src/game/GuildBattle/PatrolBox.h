#pragma once
#include "data/GameTime.h"
#include "ui/Popup.h"

// Patrols around the city for the members of its guild: some hours on the way, which bring exploits.
class PatrolBox : public Popup {
public:
    struct Options {};
    explicit PatrolBox(const Options&);

private:
    void ask(bool quiet = false);
    void load(const Value& told);
    bool away() const;
    void refresh();
    void start(int kind);

    static constexpr int notHis = 4;  // the player's guild does not hold the city
    int running_ = 0;                 // 0: none, or `notHis`
    Moment until_;
    bool known_ = false;
};
