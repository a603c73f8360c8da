/*
 * Chooses and plays the title music for day or night.
 */
#include "game/Core/Daytime.h"

#include "data/ServerClock.h"
#include "engine/AudioPlayer.h"

bool isNightInPhoneZone() {
    const int hour = serverClock().timeInPhoneZone().tm_hour;
    // Only the hour counts: 18:59 is still day.
    return hour > 18 || hour < 6;
}

std::string themeMusicFile() {
    return isNightInPhoneZone() ? "sound/title_night.mp3" : "sound/title_day.mp3";
}

void playThemeMusic() {
    audio().playMusic(themeMusicFile());
}
