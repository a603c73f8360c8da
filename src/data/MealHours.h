#pragma once
#include <ctime>

// The inn serves a meal from 12 to 14 and one from 18 to 20 o'clock. Returns the hour at which the current meal began,
// or 0 if there is none.
inline int mealStartHourOrZero(const std::tm& localTime) {
    if (localTime.tm_hour == 12 || localTime.tm_hour == 13) return 12;
    if (localTime.tm_hour == 18 || localTime.tm_hour == 19) return 18;
    return 0;
}
