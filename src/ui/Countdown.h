#pragma once
#include <functional>
#include <string>

#include "data/GameTime.h"

class Node;

// How a countdown shows what is left.
struct Countdown {
    TimeStyle style = TimeStyle::Hours;
    std::string text = "#v1#";        // with the time in it
    std::function<void()> done = {};  // once, when it is over, also if it was so from the beginning
};

// The label, or the title of a button, shows how long it is until then, and follows the clock until it is over, gone,
// or told to count something else.
void countDown(Node& label, const Moment& until, Countdown how = {});
void stopCountdown(Node& label);
