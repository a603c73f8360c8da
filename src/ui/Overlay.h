#pragma once
#include "engine/Scope.h"

// Lies over whatever scene runs and goes along to the next one: the place for what does not belong to a screen.
Widget& overlay();
