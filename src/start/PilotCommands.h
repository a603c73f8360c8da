#pragma once
#include <string>
#include <string_view>

class Pilot;

// From the launch to the choice of servers, past the notices.
void playToServerChoice(Pilot& pilot, std::string_view account);

// All the way to the home screen, as a player goes.
void playToHomeScreen(Pilot& pilot, std::string_view account);

// What the pilot has to know of this game:
//     login yunzhong    the same
//     go 23 16          to a screen by its number in `ScreenId`, and there to what it leads to
//     makePopup 5           to a makePopup by its number in `PopupId`
//     switch redbag     turns on what servers isAffordable hideTreasures
//     title             to the choice of servers, where `account` signs in
void addPilotCommands(Pilot& pilot, const std::string& defaultAccount = "yunzhong");
