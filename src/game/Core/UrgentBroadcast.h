#pragma once
#include <deque>
#include <string>

#include "data/Json.h"
#include "engine/Context.h"
#include "game/Core/NewsTicker.h"

// Urgent messages to all players, for example before the servers close.
class UrgentBroadcast : public NewsTickerSource {
public:
    void clear();
    // Takes the urgent messages of a heartbeat, which replace those that still wait.
    void load(const Json& messages);

protected:
    RichString takeNextText() override;

private:
    void enqueue(const std::string& text, int timesToShow);

    std::deque<std::string> waitingTexts_;
    Scope delayTimers_;
};

inline UrgentBroadcast& urgentBroadcast() {
    return context().service<UrgentBroadcast>();
}

// The band on the home screen that shows the urgent messages. It is invisible while there are none.
class UrgentBroadcastBand : public Widget {
public:
    UrgentBroadcastBand();
};
