#pragma once

#include "engine/List.h"
#include "game/Roaming/Journeys.h"
#include "ui/RichText.h"

// What a hero writes home: a line for each thing that has happened, the oldest first.
struct JourneyLogLine {
    double timestamp;  // in seconds since 1970; 0: now
    RichString text;
};
List<JourneyLogLine> journeyLog(const Journey& journey);

// Part of a preview: by whom, and what may be found.
struct FindsPreview {
    RichString source;
    List<ItemStack> items;
};
List<FindsPreview> findsPreviews(const Journey& journey, int difficulty);
