#pragma once
#include <vector>

#include "game/Core/Platform.h"

std::vector<Platform::Reminder> reminders();  // of the next day
void remindWhileAway();                       // whenever the game goes to the background
