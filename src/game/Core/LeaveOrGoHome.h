#pragma once
#include <functional>

// Calls `leave`, which opens another screen. If the server refuses that screen, the player goes home instead of being
// stuck, for example on the result of a fight.
void leaveOrGoHomeIfRefused(const std::function<void()>& leave);
