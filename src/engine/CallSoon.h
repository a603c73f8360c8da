#pragma once
#include "engine/Scope.h"

// How an end comes that has nothing to wait for: like all others never inside the call, but before the next picture and
// the next touch. The control that was touched is held until then, and counts as touched while `what` runs.
void callSoon(Scope& owner, Scope::Handler handler);

bool runPendingCalls();  // from the stage, once all calls are over; false: there was nothing
