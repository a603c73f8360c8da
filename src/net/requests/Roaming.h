/*
 * Describes the requests that list, start and end journeys, where `mapId` names the journey at
 * both ends.
 */
#pragma once
#include "net/RequestType.h"

// Journeys of heroes.
namespace request {
inline constexpr RequestType journeyStates = readOnly({"chuang", "info"});
inline constexpr RequestType startJourney{"chuang", "enter", {"mapId", "cardId", "duration", "level"}};
inline constexpr RequestType endJourney{"chuang", "reward", {"mapId"}};
}  // namespace request
