#pragma once
#include <deque>
#include <string>

#include "data/Value.h"
#include "engine/Context.h"
#include "game/Core/Ticker.h"

// What everybody has to know at once: that the servers close, above all.
class UrgencyBroadcast : public News {
public:
    void clear();
    void load(const Value& items);  // "2" of the heartbeat; new ones take the place of those that still wait

protected:
    Words next() override;

private:
    void queue(const std::string& text, int times);

    std::deque<std::string> waiting_;
    Scope delays_;
};

inline UrgencyBroadcast& urgencyBroadcast() {
    return context().service<UrgencyBroadcast>();
}

// The band across the home screen in which it runs. It is there while there is something to say.
class UrgencyBand : public Widget {
public:
    UrgencyBand();
};
