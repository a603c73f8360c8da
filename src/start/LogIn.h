#pragma once
#include <string>
#include <string_view>

class Pilot;

// From the launch to the choice of servers, past the notices.
void signIn(Pilot& pilot, std::string_view account);

// All the way to the home screen, as a player goes.
void logIn(Pilot& pilot, std::string_view account);

// What the pilot has to know of this game:
//     login yunzhong    the same
//     go 23 16          to a screen by its number in `GAME_STATE`, and there to what it leads to
//     popup 5           to a popup by its number in `RewardLayerMgrType`
//     switch redbag     turns on what servers may hide
//     title             to the choice of servers, where `account` signs in
void learnWays(Pilot& pilot, const std::string& account = "yunzhong");
