#pragma once
#include "net/Request.h"

// The battle of the guilds for the city. "lineup" posts its defenders.
namespace request {
inline constexpr Request city = asking({"union", "cityWallList"});
inline constexpr Request cityWall = asking({"union", "cityWallInfo"});
inline constexpr Request cityBeast = asking({"union", "guardInfo"});
inline constexpr Request postDefender{"union", "lineup", {"type", "bid", "ubid", "pos"}};
inline constexpr Request cityAttackers = asking({"union", "selfLineup"});
inline constexpr Request cityDefender = asking({"union", "roleInfo", {"type", "aid"}});
inline constexpr Request fightForCity{"union", "cityWallFight", {"fmt", "type", "aid"}};
inline constexpr Request cityDamage = asking({"union", "damageRank"});
inline constexpr Request cityExploits = asking({"union", "medalRank"});
inline constexpr Request patrols = collecting({"union", "patrolStatus"});
inline constexpr Request patrol{"union", "patrol", {"type"}};
}  // namespace request
