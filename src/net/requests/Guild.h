#pragma once
#include "net/Request.h"

// The guild. Words such as "kcikRole" and "jopType" are the server's own.
namespace request {
inline constexpr Request guild = asking({"union", "enterUnion", {"num"}});
inline constexpr Request guildRanks = asking({"union", "showUnionRank"});
inline constexpr Request findGuilds = asking({"union", "searcheUnion", {"unionName", "start", "total"}});
inline constexpr Request createGuild{"union", "createUnion", {"type", "name"}, {.gold = "surplusGold"}};
inline constexpr Request joinGuild{"union", "applyUnion", {"uid", "type"}};
inline constexpr Request leaveGuild{"union", "exitUnion", {"uid"}};

inline constexpr Request guildMembers = asking({"union", "showAllMember"});
inline constexpr Request guildNews = asking({"union", "showDynamicList"});
inline constexpr Request guildApplicants = asking({"union", "showApplyList", {"unionId"}});
inline constexpr Request answerApplicant{"union", "handleApply", {"unionId", "applyRoleId", "type"}};
inline constexpr Request refuseApplicants{"union", "refuseAll"};
inline constexpr Request dismissMember{"union", "kcikRole", {"appRoleId"}};
inline constexpr Request appointMember{"union", "setposition", {"appRoleId", "jopType"}};
inline constexpr Request changeGuildText{"union", "modifyUnionInfo", {"msg", "type"}};
inline constexpr Request giveUpLeadership{"union", "abdication"};
inline constexpr Request replaceLeader{"union", "coverLeader", {"leaderId"}};
inline constexpr Request checkLeader{"union", "updateUnionLeader"};

inline constexpr Request guildHall = asking({"union", "enterMainBuilding"});
inline constexpr Request donate{"union", "unionDonate", {"unionid", "donatetype"}, {.gold = "surplusGod", .silver = "surplusSliver"}};
inline constexpr Request upgradeBuilding{"union", "unionLevelUp", {"unionId", "buildtype"}};
inline constexpr Request guildWelfare = asking({"union", "enterWelfare"});
inline constexpr Request takeGuildReward{"union", "getReward", {"id"}};
inline constexpr Request guildSignIn{"union", "checkInUnion"};
inline constexpr Request openGuildActivity{"union", "openActivities", {"id"}};
inline constexpr Request guildActivityTime = asking({"union", "checkTime", {"id"}});
inline constexpr Request openingTimes = asking({"union", "requireActivity"});
inline constexpr Request setOpeningTime{"union", "setActivity", {"id", "time"}};
inline constexpr Request cancelOpeningTime{"union", "cancelActivity", {"id"}};

inline constexpr Request workshop = collecting({"union", "enterWorkShop", {}, {.gold = "gold"}});
inline constexpr Request startWork{"union", "unionWorkShopProduct", {"unionid", "overtimeflag", "worktype"}, {.gold = "surplusGold"}};
inline constexpr Request takeWork{"union", "unionWorkShopGetReward", {"unionId"}, {.gold = "gold"}};
inline constexpr Request workTime = collecting({"union", "checkWorkShopTime", {"type"}});
inline constexpr Request guildShop = asking({"union", "unionShopList", {"shopflag", "unionId"}});
inline constexpr Request guildShopTime = asking({"union", "checkUnionShopTime"});
inline constexpr Request buyGuildGoods{"union", "exchangeGoods", {"id", "count", "type"}, {.fullBags = "checkBagList"}};

inline constexpr Request guildBoss = asking({"union", "bossState", {"unionId"}});
inline constexpr Request guildBossHistory = asking({"union", "bossHistory", {"unionId"}});
inline constexpr Request guildBossRanks = asking({"union", "bossTop", {"unionId"}});
inline constexpr Request callGuildBoss{"union", "bossCreate", {"unionId"}};
inline constexpr Request payAtGuildBoss{"union", "bossPay", {"unionId", "use"}, {.gold = "goldNum", .silver = "silverNum"}};
inline constexpr Request fightGuildBoss{"union", "bossPve", {"unionId"}, {.gold = "7?"}};
inline constexpr Request guildBossResult = collecting({"union", "bossResult", {"unionId"}});

inline constexpr Request guildDungeons = asking({"union", "enterUnionCopy", {"type"}});
inline constexpr Request guildDungeon = asking({"union", "querySingleCopy", {"type", "id"}});
inline constexpr Request guildDungeonHeroes = asking({"union", "chooseCard", {"sysid"}});
inline constexpr Request fightInGuildDungeon{"union", "unionFBfight", {"id", "sysid", "fmt"}, {.fullBags = "0=1.1"}, GameValues};
inline constexpr Request guildDungeonDamage = asking({"union", "showHurtList"});
inline constexpr Request takeGuildDungeonReward{"union", "receiveRewards", {"id"}, {.fullBags = "packet"}};
}  // namespace request
