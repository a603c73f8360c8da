#pragma once
#include "engine/AudioPlayer.h"
#include "ui/Popup.h"

class Navigator;

// Turns music, sounds and voices on and off, opens the entry of gift codes, and returns to the login.
class SettingsPopup : public Popup {
public:
    SettingsPopup();

private:
    void setUpAudioSwitch(const std::string& buttonPrefix, AudioPlayer::Kind kind);
};

void registerSettings(Navigator& navigator);
