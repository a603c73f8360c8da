#pragma once
#include "engine/Json.h"  // lives there because the engine reads its own settings and lists with it
