#pragma once
#include <functional>
#include <string>

#include "engine/Action.h"

// A blow is felt: the node trembles in one of the patterns of the table of shakes. However many run at once, it comes
// to rest where it was.
Action shake(int patternId);

// A card turns over. Its face changes while only its edge is seen.
Action flipCard(std::function<void()> changeFace, double seconds = 0.4);

// A text runs up to a figure, or down to it.
Action countTo(double from, double to, std::function<std::string(double value)> formatValue, double seconds = 0.8);

// Something new comes softly. It begins so opaque that nobody sees a gap, from 0 to 255.
Action fadeIn(double seconds, float startOpacity = 60);

// It fades, and is hidden from then on: another popup takes its place.
Action fadeOutAndHide();

// It fades and comes back, again and again: this is what could be.
Action pulse(double periodSeconds = 2);
