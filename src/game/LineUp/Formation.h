#pragma once
#include "data/Value.h"
#include "engine/Context.h"

// Who fights for the player, and who stands behind them.
class Formation {
public:
    void load(const Value& reply) { fighters_ = reply; }              // of fmt/list
    void loadSupporters(const Value& reply) { supporters_ = reply; }  // of fmt/helpLine

    bool known() const { return !fighters_.isNull(); }
    Value fighters() const { return fighters_["1"]; }  // in the order of their places
    // By place: {"level", "roleCard": who stands there}. Places that are missing are not open yet.
    Value supporters() const { return supporters_["supports"]; }

private:
    Value fighters_, supporters_;
};

inline Formation& formation() {
    return context().model<Formation>();
}
