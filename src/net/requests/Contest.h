/*
 * Describes the requests of the competitive modes, with one target for each mode, such as "arena",
 * "snatch" or "cross". Lookups of states, rankings and opponents are wrapped in readOnly, and the
 * requests that fight, buy, claim or replace something are bare. The arena and the tournament have
 * a check beside the fight. The world boss result and the escort state use
 * readOnlyCollectingEarnings instead, so they are not plain lookups.
 */
#pragma once
#include "net/RequestType.h"

// Arena, tournament, book volumes, world boss, tower, cross-server contest and escorts.
namespace request {
inline constexpr RequestType arenaState = readOnly({"arena", "list"});
inline constexpr RequestType arenaRanking = readOnly({"arena", "rlist"});
inline constexpr RequestType fightInArena{"arena", "dare", {"rank"}};
// Takes `acc2` as well as `rank`, while fightInArena sends `rank` alone. The fullBags entry is on
// this check and not on the fight.
inline constexpr RequestType checkArenaRank = readOnly({"arena", "check", {"acc2", "rank"}, {.fullBags = "2"}});
inline constexpr RequestType claimArenaReward{"arena", "reward"};
inline constexpr RequestType exchangeShopOffers = readOnly({"arena", "excList", {"shopType"}});
inline constexpr RequestType buyInExchangeShop{"arena", "exchange", {"id", "shopType", "num"}, {.fullBags = "2"}};

inline constexpr RequestType tournamentState = readOnly({"tournament", "getInfo"});
inline constexpr RequestType replaceTournamentOpponents{"tournament", "refresh"};
inline constexpr RequestType tournamentEnemies = readOnly({"tournament", "enemyList"});
inline constexpr RequestType tournamentRanking = readOnly({"tournament", "rankList"});
// Takes the same `roleId` and `type` as fightInTournament, so one set of values serves both. As in
// the arena, full bags are declared for the check and not for the fight.
inline constexpr RequestType checkTournamentFight = readOnly({"tournament", "check", {"roleId", "type"}, {.fullBags = "2"}});
inline constexpr RequestType fightInTournament{"tournament", "challenge", {"roleId", "type"}};
inline constexpr RequestType buyTournamentTries{"tournament", "buy", {"num"}, {.gold = "gold"}};
inline constexpr RequestType tournamentShopOffers = readOnly({"tournament", "exchangeList"});
// The fullBags entry belongs to the single request and not to the mode: it is "packetOut" here but
// "2" for checkTournamentFight, so it cannot be copied from a neighbour.
inline constexpr RequestType buyInTournamentShop{"tournament", "exchange", {"itemId", "num"}, {.fullBags = "packetOut"}};

inline constexpr RequestType bookVolumesState = readOnly({"snatch", "list", {}, {.gold = "1.gold"}});
inline constexpr RequestType snatchTargets = readOnly({"snatch", "sList", {"id"}});
inline constexpr RequestType fightForVolume{"snatch", "snatch", {"id", "data"}};
// The action alone sets this apart from fightForVolume. The parameters are the same, and the
// caller gives no count.
inline constexpr RequestType fightForVolumeTenTimes{"snatch", "snatchTen", {"id", "data"}};
inline constexpr RequestType assembleVolumes{"snatch", "synth", {"id", "t"}, {.fullBags = "4"}};
inline constexpr RequestType startTruce{"snatch", "use", {"t"}, {.gold = "3"}};

inline constexpr RequestType worldBossState = readOnly({"bossbattle", "state"});
inline constexpr RequestType worldBossHistory = readOnly({"bossbattle", "history"});
inline constexpr RequestType worldBossRanking = readOnly({"bossbattle", "top"});
inline constexpr RequestType buyWorldBossBoost{"bossbattle", "pay", {"use"}, {.gold = "3", .silver = "4"}};
inline constexpr RequestType fightWorldBoss{"bossbattle", "pve", {}, {.gold = "7?"}};
// Uses readOnlyCollectingEarnings where the state, history and ranking use readOnly, because
// fetching the result also brings in earnings.
inline constexpr RequestType worldBossResult = readOnlyCollectingEarnings({"bossbattle", "result"});

inline constexpr RequestType towerState = readOnly({"swordfight", "enterSword", {}, {.gold = "gold"}});
inline constexpr RequestType lineUpPower = readOnly({"swordfight", "combat", {"fmt"}});
inline constexpr RequestType fightInTower{"swordfight", "fight", {"floor", "fmt"}};
inline constexpr RequestType claimTowerFloorReward{"swordfight", "award", {"floor"}, {.gold = "gold", .silver = "silver", .fullBags = "packetOut"}};
// `gold` plays two parts: in the parameter list it is a value that the caller sends, and in the
// last braces it is the entry declared for gold.
inline constexpr RequestType resetTower{"swordfight", "reset", {"gold"}, {.gold = "gold"}};

inline constexpr RequestType crossContestState = readOnly({"cross", "checkOpen"});
inline constexpr RequestType crossContestDefence = readOnly({"cross", "getTeam"});
inline constexpr RequestType saveCrossContestDefence{"cross", "saveTeam", {"fmt"}};
inline constexpr RequestType crossContestLineUp = readOnly({"cross", "showTeam", {"targetAcc", "targetIdx"}});
inline constexpr RequestType crossContestRanking = readOnly({"cross", "crossRankList", {"type"}});
inline constexpr RequestType replaceCrossContestOpponents{"cross", "crossReset", {{"type", 0}}};
inline constexpr RequestType buyCrossContestTries{"cross", "buyBattleNumber", {"number"}};
inline constexpr RequestType receivedCrossContestAttacks = readOnly({"cross", "battleResult"});
// `targetAcc` and `targetIdx` are the pair that crossContestLineUp takes, so the opponent whose
// line-up was looked at can be passed on unchanged.
inline constexpr RequestType fightInCrossContest{"cross", "crossPvp", {"fmt", "type", "z", "targetAcc", "targetIdx"}};
// Shares the action with signUpForCrossContest. `type` is 0 to ask and 1 to sign up, so a 1 here
// would enter the player from what is declared a lookup.
inline constexpr RequestType crossContestSignUpState = readOnly({"cross", "crossApply", {{"type", 0}}});
inline constexpr RequestType signUpForCrossContest{"cross", "crossApply", {{"type", 1}}};
inline constexpr RequestType crossContestEntrants = readOnly({"cross", "crossReportSize"});
inline constexpr RequestType crossContestBracket = readOnly({"cross", "crossStakeList"});
// `id` already has the value 0 in the definition, which leaves `round` and `index` for the caller
// to pick the match.
inline constexpr RequestType crossContestMatch = readOnly({"cross", "crossBattleInfoShow", {{"id", 0}, "round", "index"}});
inline constexpr RequestType crossContestHistory = readOnly({"cross", "crossHeroHistory"});
inline constexpr RequestType drinkToCrossContestChampions{"cross", "crossToast", {"operType"}};

// Loading the escort state can also bring in earnings, so code that refreshes it has to expect
// more than a new state.
inline constexpr RequestType escortState = readOnlyCollectingEarnings({"detainDart", "enterFace"});
inline constexpr RequestType replaceOtherCarts{"detainDart", "refreshOthers"};
inline constexpr RequestType replaceOtherCart{"detainDart", "repairOthers", {"repairIds"}};
inline constexpr RequestType cartChoiceState = readOnly({"detainDart", "choiceDart"});
inline constexpr RequestType drawCart{"detainDart", "refreshDart", {"tag"}, {.gold = "gold"}};
inline constexpr RequestType startEscort{"detainDart", "start"};
inline constexpr RequestType speedUpEscort{"detainDart", "speedUp"};
// The player is `roleID` here but `otherID` in robCart. `dartkey` is common to both, so only the
// first name changes between looking at a cart and robbing it.
inline constexpr RequestType cartInfo = readOnly({"detainDart", "dartData", {"roleID", "dartkey"}});
// The empty braces hold the place of the gold, silver and fullBags entries, because the
// initializers go by position and GameZeroIsValue comes fifth. Without them the flag would be
// taken for the fourth. It marks a zero from the game as a value for this request, which the other
// escort requests do not do.
inline constexpr RequestType robCart{"detainDart", "robDart", {"otherID", "dartkey"}, {}, GameZeroIsValue};
inline constexpr RequestType claimEscortReward{"detainDart", "acceptAward"};
}  // namespace request
