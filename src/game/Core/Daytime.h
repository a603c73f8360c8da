#pragma once
#include <string>

// Returns whether it is between 19:00 and 6:00 in the phone's time zone.
bool isNight();
std::string titleMusicFile();
void playTitleMusic();
