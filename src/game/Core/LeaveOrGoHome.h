#pragma once
#include <functional>

// The way out of what is over or has been seen. Where the screen that it leads to is refused, the player goes home:
// nobody stays on a fight's result for good.
void leaveOrGoHome(const std::function<void()>& leave);
