#pragma once
#include "engine/Scope.h"

class Json;

// What a new player sees before he becomes somebody: the sword of the realm, the last fight for it, and how it broke.
// The server has decided the fight; without one the way is free at once.
void playOpeningStory(const Json& battle, Scope::Handler then);
