#pragma once

#include "engine/List.h"
#include "game/Roaming/Journeys.h"
#include "ui/RichText.h"

// What a hero writes home: a line for each thing that has happened, the oldest first.
struct LogLine {
    double time;  // in seconds since 1970; 0: now
    Words words;
};
List<LogLine> logOf(const Journey& journey);

// Part of a preview: by whom, and what may be found.
struct Finds {
    Words whose;
    List<Reward> things;
};
List<Finds> previewOf(const Journey& journey, int hardship);
