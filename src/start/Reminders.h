#pragma once

#include "engine/List.h"
#include "game/Core/Platform.h"

List<Platform::Reminder> nextDayReminders();  // of the next day
void scheduleRemindersInBackground();         // whenever the game goes to the background
