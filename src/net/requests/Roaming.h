#pragma once
#include "net/RequestType.h"

// Heroes who travel on their own.
namespace request {
inline constexpr RequestType journeyStates = readOnly({"chuang", "info"});
inline constexpr RequestType startJourney{"chuang", "enter", {"mapId", "cardId", "duration", "level"}};
inline constexpr RequestType endJourney{"chuang", "reward", {"mapId"}};
}  // namespace request
