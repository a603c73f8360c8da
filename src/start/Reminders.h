#pragma once

#include "engine/List.h"
#include "game/Core/Platform.h"

// The notifications that the phone shows during the next day if the player doesn't return.
List<Platform::Reminder> remindersForNext24Hours();

// Schedules the reminders whenever the game goes to the background, and cancels them when it returns.
void scheduleRemindersWhileInBackground();
