#pragma once
#include <functional>
#include <string>

#include "engine/Action.h"

// A blow is felt: the node trembles in one of the patterns of the table of shakes. However many run at once, it comes
// to rest where it was.
Action shake(int pattern);

// A card turns over. Its face changes while only its edge is seen.
Action turnOver(std::function<void()> changeFace, double seconds = 0.4);

// A text runs up to a figure, or down to it.
Action countTo(double from, double to, std::function<std::string(double value)> text, double seconds = 0.8);

// Something new comes softly. It begins so opaque that nobody sees a gap, from 0 to 255.
Action appear(double seconds, float firstOpacity = 60);

// It fades, and is hidden from then on: another popup takes its place.
Action giveWay();

// It fades and comes back, again and again: this is what could be.
Action pulse(double seconds = 2);
