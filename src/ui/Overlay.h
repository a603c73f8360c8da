#pragma once
#include "engine/Scope.h"

// Returns a layer above all scenes, which stays when the scene changes.
Widget& overlay();
