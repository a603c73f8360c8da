#pragma once
#include <utility>
#include <vector>

// A manual of martial arts is studied floor by floor, each with the same number of levels. After the last level of a
// floor a breakthrough leads to the next one.
struct ManualStep {
    bool breaksThrough = false;  // that is what comes next, and no level
    int level = 0;               // within the floor
    bool complete = false;       // there is no floor above
};
ManualStep manualStep(int manual, int floor, int level);

// What it gives so far, by the number of the property.
std::vector<std::pair<int, double>> manualGives(int manual, int floor, int level);
std::vector<std::pair<int, double>> manualGives(int manual);  // once all of it has been studied
