#pragma once
#include <functional>
#include <string>

#include "data/GameTime.h"
#include "net/Sender.h"

class Node;

// How a countdown shows what is left.
struct CountdownOptions {
    DurationFormat timeFormat = DurationFormat::HoursMinutesSeconds;
    std::string textTemplate = "#v1#";  // with the time in it
};

// The label, or the title of a button, shows how long it is until then, and follows the clock until it is over, gone,
// or told to count something else. `over` says what ends then: it comes once, also if it was over from the beginning.
void startCountdown(Node& label, const TimePoint& endsAt, std::function<void()> onEnd, CountdownOptions options = {});
// An end that the servers decide: they are asked what is so now, in the background, until they have answered or the
// label is told something else.
void startCountdown(Node& label, const TimePoint& endsAt, Request requestAtEnd, CountdownOptions options = {});
void stopCountdown(Node& label);
