#pragma once
#include "engine/AudioPlayer.h"
#include "ui/Popup.h"

class Navigator;

// What can be heard, gift codes, and the way back to the login.
class SettingsPopup : public Popup {
public:
    SettingsPopup();

private:
    void addSwitch(const std::string& name, AudioPlayer::Kind kind);
};

void registerSettings(Navigator& navigator);
