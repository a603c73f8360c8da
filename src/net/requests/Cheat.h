#pragma once
#include "net/Request.h"

// What testers may ask of a test server.
namespace request {
inline constexpr Request cheatThings{"packet", "gmAdd", {{"id", AsText}, {"n", AsText}, {"t", AsText}}};
inline constexpr Request cheatAllHeroes{"gmCard", "allCard"};
inline constexpr Request cheatStars{"channel", "addStar", {{"num", "1000"}}};
inline constexpr Request cheatTries{"help", "setUserParam", {{"type", "actPveCnts"}, "param"}};
}  // namespace request
