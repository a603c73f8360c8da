#pragma once
#include <string>
#include <vector>

#include "data/Activities.h"

class Pilot;

// A screen that `make attack` and `make audit` visit.
struct Target {
    std::string name;
    // The commands of the pilot that lead there from the home screen.
    std::vector<std::string> way;
    // The number of days after `TestGame::date` on which the screen can be opened.
    int day = 0;
};

// Returns the targets of tests/attack.txt and all pages of the activity hub.
std::vector<Target> targets();
void PrintTo(const Target& target, std::ostream* out);

// Returns the number of days from `TestGame::date` until the activity runs.
int daysUntil(HubPageId activity);

// Returns whether the home screen is open without a popup.
bool isHome();
bool isLoggedOut();
// Presses buttons that close or leave things until the player is at home or logged out. Returns false if that takes
// more presses.
bool getHome(Pilot& pilot, int maxPresses = 400);
