#pragma once
#include <system_error>

void startGame();                                   // puts the first scene on the stage
void excuseQuickExit();                             // once it has been left in order
void showStartError(const std::error_code& error);  // the same, where this data folder cannot be played with
