/*
 * Describes requests that add items, heroes and stars or set the tries of activity dungeons. None
 * is wrapped in readOnly, because they change the player's state.
 */
#pragma once
#include "net/RequestType.h"

// Cheats that only test servers accept.
namespace request {
inline constexpr RequestType cheatItems{"packet", "gmAdd", {{"id", AsText}, {"n", AsText}, {"t", AsText}}};
inline constexpr RequestType cheatAllHeroes{"gmCard", "allCard"};
inline constexpr RequestType cheatStars{"channel", "addStar", {{"num", "1000"}}};
inline constexpr RequestType cheatActivityDungeonTries{"help", "setUserParam", {{"type", "actPveCnts"}, "param"}};
}  // namespace request
