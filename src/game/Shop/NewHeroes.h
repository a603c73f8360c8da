#pragma once
#include "engine/List.h"
#include "ui/Unveiling.h"

// How heroes who have just joined are unveiled: each steps out of the light with his own skill, and shows what he can.
Unveiling::Options newHeroes(Widget& screen, List<Brought> heroes);
