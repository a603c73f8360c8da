#pragma once
#include <functional>

#include "engine/Action.h"

// A blow is felt: the node trembles in one of the patterns of the table of shakes. However many run at once, it comes
// to rest where it was.
Action shake(int pattern);

// A card turns over. Its face changes while only its edge is seen.
Action turnOver(std::function<void()> changeFace, double seconds = 0.4);
