#pragma once
#include <ctime>

// The inn gives a meal at noon and one in the evening, each once a day. 0: the host is still cooking.
inline int mealHour(const std::tm& localTime) {
    return localTime.tm_hour / 2 == 6 ? 12 : localTime.tm_hour / 2 == 9 ? 18 : 0;
}
