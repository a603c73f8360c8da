#pragma once
#include <system_error>

// Opens the first scene.
void startGame();

// Call this when the player has ended the program. Ending it within the first seconds then doesn't count as a failure
// of the installed update.
void endCrashWatchIfQuickExit();

// Shows the player why the game can't use its data folder. Call this in place of `startGame`.
void showDataFolderError(const std::error_code& error);
