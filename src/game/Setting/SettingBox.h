#pragma once
#include "engine/Sound.h"
#include "ui/Popup.h"

class Navigator;

// What can be heard, gift codes, and the way back to the login.
class SettingBox : public Popup {
public:
    SettingBox();

private:
    void addSwitch(const std::string& name, Sound::Kind kind);
};

void addSettings(Navigator& navigator);
