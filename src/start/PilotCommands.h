#pragma once
#include <string>
#include <string_view>

class Pilot;

// Logs in with this account, up to the choice of a server.
void playToServerChoice(Pilot& pilot, std::string_view account);

// Logs in with this account and enters the game.
void playToHomeScreen(Pilot& pilot, std::string_view accountWithRole);

// Adds the commands of this game to scripts of the pilot:
//     login yunzhong    logs in and enters the game
//     go 23 16          opens a screen by its number in `ScreenId`, with an argument
//     popup 5           opens a popup by its number in `PopupId`
//     switch redbag     turns on a part of the game that servers can switch off
//     title             returns to the choice of a server, and logs in with the default account
void addPilotCommands(Pilot& pilot, const std::string& accountForTitleCommand = "yunzhong");
