#pragma once
#include <vector>

#include "game/Roaming/Journeys.h"
#include "ui/RichText.h"

// What a hero writes home: a line for each thing that has happened, the oldest first.
struct LogLine {
    double time;  // in seconds since 1970; 0: now
    Words words;
};
std::vector<LogLine> logOf(const Journey& journey);

// Part of a preview: by whom, and what may be found.
struct Finds {
    Words whose;
    std::vector<Reward> things;
};
std::vector<Finds> previewOf(const Journey& journey, int hardship);
