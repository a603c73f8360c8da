#include "game/Core/Daytime.h"

#include "data/GameTime.h"
#include "engine/Sound.h"

bool isNight() {
    const int hour = gameTime().local().tm_hour;
    return hour > 18 || hour < 6;
}

std::string titleMusic() {
    return isNight() ? "sound/title_night.mp3" : "sound/title_day.mp3";
}

void playTitleMusic() {
    sound().music(titleMusic());
}
