#pragma once
#include "net/Request.h"

// The campaign's worlds, fields and stages, and the dungeons beside it.
namespace request {
inline constexpr Request worldState = asking({"battle", "world", {"id"}});  // without an id: the furthest
inline constexpr Request fieldState = asking({"battle", "field", {"id"}});
inline constexpr Request fightStage{"battle", "pve", {"id", "type"}};
inline constexpr Request fightStageAgain{"battle", "pves", {"id", "type", "n"}};
inline constexpr Request skipRest{"battle", "cdClear", {"id", "t"}, {.gold = "1"}};
inline constexpr Request takeStarChest{"battle", "award", {"id", "t"}};
inline constexpr Request stageTriesPrice = asking({"battle", "batBuy", {"id", {"act", 1}}, {.gold = "gold"}});
inline constexpr Request buyStageTries{"battle", "batBuy", {"id", {"act", 2}}, {.gold = "gold"}};

inline constexpr Request eliteDungeons = asking({"actbattle", "elite", {}, {.gold = "gold?"}});
inline constexpr Request fightElite{"actbattle", "elitePve", {"id", "npc"}};
inline constexpr Request buyEliteTries{"actbattle", "buyElite", {}, {.gold = "gold"}};

inline constexpr Request activityDungeons = asking({"actbattle", "actPveState", {}, {.gold = "gold?"}});
inline constexpr Request activityDungeon = asking({"actbattle", "actDetail", {"aid", "sysId"}});
inline constexpr Request saveActivityLineUp{"actbattle", "save", {"aid", "fmt", "sysId"}};
inline constexpr Request checkActivityFight = asking({"actbattle", "check", {"aid"}});
inline constexpr Request fightActivity{"actbattle", "actPve", {"aid", "sysId", "npc", "npcLv", "fmt"}};
inline constexpr Request buyActivityTries{"actbattle", "actBuy", {"aid", {"act", 2}}, {.gold = "gold"}};

inline constexpr Request trueBodyDungeons = asking({"actbattle", "realbodypve", {}, {.gold = "gold?"}});
inline constexpr Request buyTrueBodyTries{"actbattle", "buyRealBodyBattleCnt", {}, {.gold = "gold"}};
inline constexpr Request fightTrueBody{"actbattle", "rbPveBattle", {"id", "npc", "fmt"}};
}  // namespace request
