#pragma once
#include <functional>
#include <string>

#include "data/ServerClock.h"
#include "net/Sender.h"

class Node;

struct CountdownTextFormat {
    DurationFormat timeFormat = DurationFormat::HoursMinutesSeconds;
    // #v1# is replaced by the remaining time.
    std::string textTemplate = "#v1#";
};

// Shows the remaining time on a label or a button until the time has passed or another countdown starts there. `onEnd`
// is called once, also if the time has already passed.
void startCountdown(Node& label, const TimePoint& endsAt, std::function<void()> onEnd,
                    CountdownTextFormat textFormat = {});
// Sends a request in the background when the time has passed, and repeats it until there is a reply.
void startCountdown(Node& label, const TimePoint& endsAt, Request requestAtEnd, CountdownTextFormat textFormat = {});
void stopCountdown(Node& label);
