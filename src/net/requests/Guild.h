/*
 * Describes the requests of guild life, which share the target "union" and are told apart by the
 * action. They cover membership, donations, buildings, activities, workshop, shop, boss and
 * dungeons. Plain lookups are wrapped in readOnly, and lookups that also bring in earnings in
 * readOnlyCollectingEarnings. Parameter names vary in their capitals, `unionId` in one request and
 * `unionid` in another, so take each name from its own definition.
 */
#pragma once
#include "net/RequestType.h"

// The guild. Names such as "kcikRole" and "jopType" are spelt like this by the servers.
namespace request {
inline constexpr RequestType guildState = readOnly({"union", "enterUnion", {"num"}});
inline constexpr RequestType guildRanking = readOnly({"union", "showUnionRank"});
inline constexpr RequestType findGuilds = readOnly({"union", "searcheUnion", {"unionName", "start", "total"}});
inline constexpr RequestType createGuild{"union", "createUnion", {"type", "name"}, {.gold = "surplusGold"}};
inline constexpr RequestType changeGuildApplication{"union", "applyUnion", {"uid", "type"}};
inline constexpr RequestType leaveGuild{"union", "exitUnion", {"uid"}};

inline constexpr RequestType guildMembers = readOnly({"union", "showAllMember"});
inline constexpr RequestType guildNews = readOnly({"union", "showDynamicList"});
inline constexpr RequestType guildApplicants = readOnly({"union", "showApplyList", {"unionId"}});
// `type` carries the answer for one applicant. Refusing everybody is a separate action without
// parameters, and accepting everybody has no counterpart here.
inline constexpr RequestType answerApplicant{"union", "handleApply", {"unionId", "applyRoleId", "type"}};
inline constexpr RequestType refuseAllApplicants{"union", "refuseAll"};
// The player is `appRoleId` here and in appointMember, but `applyRoleId` in answerApplicant. The
// names are strings, so the compiler does not notice a mix-up.
inline constexpr RequestType dismissMember{"union", "kcikRole", {"appRoleId"}};
inline constexpr RequestType appointMember{"union", "setposition", {"appRoleId", "jopType"}};
inline constexpr RequestType saveGuildText{"union", "modifyUnionInfo", {"msg", "type"}};
inline constexpr RequestType giveUpLeadership{"union", "abdication"};
// A takeover needs two requests: this one names the leader, and completeLeaderTakeover, which
// takes no parameters, finishes it.
inline constexpr RequestType startLeaderTakeover{"union", "coverLeader", {"leaderId"}};
inline constexpr RequestType completeLeaderTakeover{"union", "updateUnionLeader"};

inline constexpr RequestType guildDonationState = readOnly({"union", "enterMainBuilding"});
inline constexpr RequestType donateToGuild{"union", "unionDonate", {"unionid", "donatetype"}, {.gold = "surplusGod", .silver = "surplusSliver"}};
inline constexpr RequestType upgradeBuilding{"union", "unionLevelUp", {"unionId", "buildtype"}};
inline constexpr RequestType guildWelfare = readOnly({"union", "enterWelfare"});
inline constexpr RequestType claimGuildReward{"union", "getReward", {"id"}};
inline constexpr RequestType signInAtGuild{"union", "checkInUnion"};
inline constexpr RequestType openGuildActivity{"union", "openActivities", {"id"}};
inline constexpr RequestType guildActivityTime = readOnly({"union", "checkTime", {"id"}});
inline constexpr RequestType guildOpeningTimes = readOnly({"union", "requireActivity"});
inline constexpr RequestType setGuildOpeningTime{"union", "setActivity", {"id", "time"}};
// Needs the `id` alone, while setGuildOpeningTime takes the `time` as well.
inline constexpr RequestType cancelGuildOpeningTime{"union", "cancelActivity", {"id"}};

// Opening the workshop can also bring in earnings, hence the wrapper. workshopTime has the same
// one, so even asking for the time is more than a plain lookup.
inline constexpr RequestType workshopState = readOnlyCollectingEarnings({"union", "enterWorkShop", {}, {.gold = "gold"}});
// The gold entry is "surplusGold" here but "gold" for the state and the reward of the same
// workshop.
inline constexpr RequestType startWorkshopJob{"union", "unionWorkShopProduct", {"unionid", "overtimeflag", "worktype"}, {.gold = "surplusGold"}};
inline constexpr RequestType claimWorkshopReward{"union", "unionWorkShopGetReward", {"unionId"}, {.gold = "gold"}};
inline constexpr RequestType workshopTime = readOnlyCollectingEarnings({"union", "checkWorkShopTime", {"type"}});
inline constexpr RequestType guildShopOffers = readOnly({"union", "unionShopList", {"shopflag", "unionId"}});
inline constexpr RequestType guildShopTime = readOnly({"union", "checkUnionShopTime"});
inline constexpr RequestType buyInGuildShop{"union", "exchangeGoods", {"id", "count", "type"}, {.fullBags = "checkBagList"}};

inline constexpr RequestType guildBossState = readOnly({"union", "bossState", {"unionId"}});
inline constexpr RequestType guildBossHallState = readOnly({"union", "bossHistory", {"unionId"}});
inline constexpr RequestType guildBossRanking = readOnly({"union", "bossTop", {"unionId"}});
inline constexpr RequestType wakeGuildBoss{"union", "bossCreate", {"unionId"}};
// Matches buyWorldBossBoost with `unionId` added, but its entries are "goldNum" and "silverNum"
// instead of "3" and "4", so the two cannot share them.
inline constexpr RequestType buyGuildBossBoost{"union", "bossPay", {"unionId", "use"}, {.gold = "goldNum", .silver = "silverNum"}};
inline constexpr RequestType fightGuildBoss{"union", "bossPve", {"unionId"}, {.gold = "7?"}};
// Like worldBossResult, this collects earnings along with the result, while the state, hall and
// ranking of the boss are plain lookups.
inline constexpr RequestType guildBossResult = readOnlyCollectingEarnings({"union", "bossResult", {"unionId"}});

inline constexpr RequestType guildDungeons = readOnly({"union", "enterUnionCopy", {"type"}});
inline constexpr RequestType guildDungeonStage = readOnly({"union", "querySingleCopy", {"type", "id"}});
// `sysid` is in small letters here and in fightInGuildDungeon, unlike the `sysId` of the activity
// dungeons.
inline constexpr RequestType guildDungeonHeroes = readOnly({"union", "chooseCard", {"sysid"}});
// The fullBags entry is one string, "0=1.1", in a form that the other guild requests do not use,
// so keep it whole. GameZeroIsValue marks a zero from the game as a value for this fight, which
// fightGuildBoss does not do.
inline constexpr RequestType fightInGuildDungeon{"union", "unionFBfight", {"id", "sysid", "fmt"}, {.fullBags = "0=1.1"}, GameZeroIsValue};
inline constexpr RequestType guildDungeonDamageRanking = readOnly({"union", "showHurtList"});
inline constexpr RequestType claimGuildDungeonReward{"union", "receiveRewards", {"id"}, {.fullBags = "packet"}};
}  // namespace request
