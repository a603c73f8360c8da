/*
 * Describes the requests that look up, fight and pay for stages, through "battle", and dungeons,
 * through "actbattle". Lookups, prices and checks are wrapped in readOnly, while fights, claims,
 * purchases and saves are left bare. The same action can serve both kinds, and then a value in the
 * parameters makes the difference.
 */
#pragma once
#include "net/RequestType.h"

// The worlds, chapters and stages of the campaign, and dungeons.
namespace request {
// Without an id the reply is about the furthest world that the player has reached.
inline constexpr RequestType worldState = readOnly({"battle", "world", {"id"}});
inline constexpr RequestType chapterState = readOnly({"battle", "field", {"id"}});
inline constexpr RequestType fightStage{"battle", "pve", {"id", "type"}};
inline constexpr RequestType sweepStage{"battle", "pves", {"id", "type", "n"}};
inline constexpr RequestType skipSweepCooldown{"battle", "cdClear", {"id", "t"}, {.gold = "1"}};
inline constexpr RequestType claimStarChest{"battle", "award", {"id", "t"}};
// `act` is the sole difference from buyStageTries: 1 here, 2 there, on the same action. The number
// and the readOnly wrapper belong together, because a 2 here would buy tries under a definition
// that promises a mere lookup.
inline constexpr RequestType stageTriesPrice = readOnly({"battle", "batBuy", {"id", {"act", 1}}, {.gold = "gold"}});
inline constexpr RequestType buyStageTries{"battle", "batBuy", {"id", {"act", 2}}, {.gold = "gold"}};

inline constexpr RequestType eliteDungeons = readOnly({"actbattle", "elite", {}, {.gold = "gold?"}});
inline constexpr RequestType fightEliteDungeon{"actbattle", "elitePve", {"id", "npc"}};
inline constexpr RequestType buyEliteDungeonTries{"actbattle", "buyElite", {}, {.gold = "gold"}};

inline constexpr RequestType activityDungeons = readOnly({"actbattle", "actPveState", {}, {.gold = "gold?"}});
inline constexpr RequestType activityDungeonDetails = readOnly({"actbattle", "actDetail", {"aid", "sysId"}});
inline constexpr RequestType saveActivityDungeonLineUp{"actbattle", "save", {"aid", "fmt", "sysId"}};
inline constexpr RequestType checkActivityDungeonFight = readOnly({"actbattle", "check", {"aid"}});
inline constexpr RequestType fightActivityDungeon{"actbattle", "actPve", {"aid", "sysId", "npc", "npcLv", "fmt"}};
// `act` is 2, as in buyStageTries, and marks the purchase itself.
inline constexpr RequestType buyActivityDungeonTries{"actbattle", "actBuy", {"aid", {"act", 2}}, {.gold = "gold"}};

inline constexpr RequestType trueBodyDungeons = readOnly({"actbattle", "realbodypve", {}, {.gold = "gold?"}});
inline constexpr RequestType fightTrueBodyDungeon{"actbattle", "rbPveBattle", {"id", "npc", "fmt"}};
}  // namespace request
