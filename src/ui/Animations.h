#pragma once
#include <functional>
#include <string>

#include "engine/Action.h"

// Shakes a node in a pattern of the table data_shake. Several shakes may run at once; the node ends where it was.
Action shake(int patternId);

// Turns a card over. `changeFace` is called halfway, when only the card's edge is visible.
Action flipCard(std::function<void()> changeFace, double seconds = 0.4);

// Counts the number in a text up or down.
Action countTo(double from, double to, std::function<std::string(double value)> formatValue, double seconds = 0.8);

// The start opacity is above 0, so that the change from an old node to a new one leaves no gap.
Action fadeIn(double seconds, float startOpacity = 60);

Action fadeOutAndHide();

// Fades a node out and in again until the action is stopped.
Action pulseOpacity(double periodSeconds = 2);
