#pragma once
#include <string>

bool isNight();  // by the phone's clock, from 7 in the evening to 6 in the morning
std::string titleMusicFile();
void playTitleMusic();
