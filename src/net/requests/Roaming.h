#pragma once
#include "net/Request.h"

// Heroes who travel on their own.
namespace request {
inline constexpr Request journeys = asking({"chuang", "info"});
inline constexpr Request sendOnJourney{"chuang", "enter", {"mapId", "cardId", "duration", "level"}};
inline constexpr Request endJourney{"chuang", "reward", {"mapId"}};
}  // namespace request
