#pragma once
#include <string>
#include <vector>

#include "data/Activities.h"

class Pilot;

// A screen of tests/attack.txt, and how to get there from home.
struct Target {
    std::string name;
    std::vector<std::string> way;  // commands of the pilot, once it has learned its ways
    int day = 0;                   // after the usual one
};

std::vector<Target> targets();
void PrintTo(const Target& target, std::ostream* out);

int daysUntil(HubPageId activity);  // it runs, from the usual day on

bool isHome();
bool isOut();                                   // logged out
bool getHome(Pilot& pilot, int presses = 400);  // by what a player would press; or out
