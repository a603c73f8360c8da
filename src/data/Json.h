#pragma once
#include "engine/Json.h"  // The engine reads its own files with it, too.
