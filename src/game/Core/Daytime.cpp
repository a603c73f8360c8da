#include "game/Core/Daytime.h"

#include "data/ServerClock.h"
#include "engine/AudioPlayer.h"

bool isNight() {
    const int hour = serverClock().timeInPhoneZone().tm_hour;
    return hour > 18 || hour < 6;
}

std::string titleMusicFile() {
    return isNight() ? "sound/title_night.mp3" : "sound/title_day.mp3";
}

void playTitleMusic() {
    audio().playMusic(titleMusicFile());
}
