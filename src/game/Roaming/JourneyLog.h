#pragma once

#include "engine/List.h"
#include "game/Roaming/Journeys.h"
#include "ui/RichText.h"

// A line of the diary of a journey.
struct JourneyLogLine {
    // The time is in seconds since 1970. 0 stands for the current time.
    double unixSecondsOrZeroForNow;
    RichString text;
};
List<JourneyLogLine> journeyLog(const Journey& journey);

// The items that heroes can find in a province. `heading` says which heroes find them.
struct PossibleFinds {
    RichString heading;
    List<ItemStack> items;
};
List<PossibleFinds> possibleFindsByFinder(const Journey& journey, int difficulty);
