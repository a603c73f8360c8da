#pragma once
#include <string>

// Returns whether it is between 19:00 and 6:00 in the phone's time zone.
bool isNightInPhoneZone();
std::string themeMusicFile();
void playThemeMusic();
