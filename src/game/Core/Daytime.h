#pragma once
#include <string>

// Returns whether the device's clock is between 19:00 and 6:00.
bool isNight();
std::string titleMusicFile();
void playTitleMusic();
