#pragma once
#include "data/Value.h"

// A machine's clock may be set back, and its time zone changed. So that nobody then waits for a time that was none, or
// has a day's gifts again, what accounts keep of the future counts as now, and what was still to come stays as far
// away. Once the clock is right again, all that has not changed since then is what it was.
Value inTime(const Value& accounts);  // as they were saved, by name
Value clockNow();                     // is saved with them under "clock", where nobody's things are
