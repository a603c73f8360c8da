#pragma once
#include <ctime>

// The inn gives a meal at noon and one in the evening, each once a day. 0: the host is still cooking.
inline int restHour(const std::tm& time) {
    return time.tm_hour / 2 == 6 ? 12 : time.tm_hour / 2 == 9 ? 18 : 0;
}
