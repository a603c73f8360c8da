#pragma once
#include "engine/Scope.h"

class Json;

// Plays the story that new players see before they create a character, including a battle that the server has already
// calculated. Without that battle, `then` is called at once.
void playOpeningStory(const Json& battleReply, Scope::Handler then);
