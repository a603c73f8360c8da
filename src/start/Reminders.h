#pragma once

#include "engine/List.h"
#include "game/Core/Platform.h"

List<Platform::Reminder> reminders();  // of the next day
void remindWhileAway();                // whenever the game goes to the background
