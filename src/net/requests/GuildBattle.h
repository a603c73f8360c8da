/*
 * Describes the requests of the city battle, which go to the same target "union" as the rest of
 * guild life. Walls, beast, squad and rankings are plain lookups, while assigning a defender,
 * fighting and starting a patrol are not. patrolState uses readOnlyCollectingEarnings, because
 * asking for it can also bring in earnings.
 */
#pragma once
#include "net/RequestType.h"

// The battle of the guilds for a city.
namespace request {
inline constexpr RequestType cityState = readOnly({"union", "cityWallList"});
inline constexpr RequestType cityWallState = readOnly({"union", "cityWallInfo"});
inline constexpr RequestType cityBeastState = readOnly({"union", "guardInfo"});
inline constexpr RequestType assignDefender{"union", "lineup", {"type", "bid", "ubid", "pos"}};
inline constexpr RequestType cityAttackSquad = readOnly({"union", "selfLineup"});
inline constexpr RequestType cityDefender = readOnly({"union", "roleInfo", {"type", "aid"}});
// `type` and `aid` are the pair that cityDefender takes, so the defender looked at can be passed
// on, with `fmt` added.
inline constexpr RequestType fightForCity{"union", "cityWallFight", {"fmt", "type", "aid"}};
inline constexpr RequestType cityDamageRanking = readOnly({"union", "damageRank"});
inline constexpr RequestType cityExploitsRanking = readOnly({"union", "medalRank"});
inline constexpr RequestType patrolState = readOnlyCollectingEarnings({"union", "patrolStatus"});
inline constexpr RequestType startPatrol{"union", "patrol", {"type"}};
}  // namespace request
