#pragma once
#include <deque>
#include <string>

#include "data/Json.h"
#include "engine/Context.h"
#include "game/Core/Ticker.h"

// What everybody has to know at once: that the servers close, above all.
class UrgentBroadcast : public TickerSource {
public:
    void clear();
    void load(const Json& messages);  // "2" of the heartbeat; new ones take the place of those that still wait

protected:
    RichString nextText() override;

private:
    void enqueue(const std::string& text, int repeatCount);

    std::deque<std::string> waitingTexts_;
    Scope delayTimers_;
};

inline UrgentBroadcast& urgentBroadcast() {
    return context().service<UrgentBroadcast>();
}

// The band across the home screen in which it runs. It is there while there is something to say.
class UrgentBroadcastBand : public Widget {
public:
    UrgentBroadcastBand();
};
