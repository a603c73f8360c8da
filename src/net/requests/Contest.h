#pragma once
#include "net/Request.h"

// Fights with other players and with the world's bosses: arena, tournament, snatching, boss, sword peak and escorts.
namespace request {
inline constexpr Request arena = asking({"arena", "list"});
inline constexpr Request arenaRanks = asking({"arena", "rlist"});
inline constexpr Request fightInArena{"arena", "dare", {"rank"}};
inline constexpr Request checkArenaRank = asking({"arena", "check", {"acc2", "rank"}, {.fullBags = "2"}});
inline constexpr Request arenaReward{"arena", "reward"};
inline constexpr Request exchangeShop = asking({"arena", "excList", {"shopType"}});
inline constexpr Request exchangeGoods{"arena", "exchange", {"id", "shopType", "num"}, {.fullBags = "2"}};

inline constexpr Request tournament = asking({"tournament", "getInfo"});
inline constexpr Request refreshOpponents{"tournament", "refresh"};
inline constexpr Request tournamentEnemies = asking({"tournament", "enemyList"});
inline constexpr Request tournamentRanks = asking({"tournament", "rankList"});
inline constexpr Request checkTournamentFight = asking({"tournament", "check", {"roleId", "type"}, {.fullBags = "2"}});
inline constexpr Request fightInTournament{"tournament", "challenge", {"roleId", "type"}};
inline constexpr Request buyTournamentTries{"tournament", "buy", {"num"}, {.gold = "gold"}};
inline constexpr Request tournamentShop = asking({"tournament", "exchangeList"});
inline constexpr Request buyTournamentGoods{"tournament", "exchange", {"itemId", "num"}, {.fullBags = "packetOut"}};

inline constexpr Request snatching = asking({"snatch", "list", {}, {.gold = "1.gold"}});
inline constexpr Request snatchVictims = asking({"snatch", "sList", {"id"}});
inline constexpr Request snatch{"snatch", "snatch", {"id", "data"}};
inline constexpr Request snatchTenTimes{"snatch", "snatchTen", {"id", "data"}};
inline constexpr Request combineVolumes{"snatch", "synth", {"id", "t"}, {.fullBags = "4"}};
inline constexpr Request useTruce{"snatch", "use", {"t"}, {.gold = "3"}};

inline constexpr Request worldBoss = asking({"bossbattle", "state"});
inline constexpr Request worldBossHistory = asking({"bossbattle", "history"});
inline constexpr Request worldBossRanks = asking({"bossbattle", "top"});
inline constexpr Request payAtWorldBoss{"bossbattle", "pay", {"use"}, {.gold = "3", .silver = "4"}};
inline constexpr Request fightWorldBoss{"bossbattle", "pve", {}, {.gold = "7?"}};
inline constexpr Request worldBossResult = collecting({"bossbattle", "result"});

inline constexpr Request swordPeak = asking({"swordfight", "enterSword", {}, {.gold = "gold"}});
inline constexpr Request lineUpPower = asking({"swordfight", "combat", {"fmt"}});
inline constexpr Request fightOnSwordPeak{"swordfight", "fight", {"floor", "fmt"}};
inline constexpr Request takeFloorReward{"swordfight", "award", {"floor"}, {.gold = "gold", .silver = "silver", .fullBags = "packetOut"}};
inline constexpr Request resetSwordPeak{"swordfight", "reset", {"gold"}, {.gold = "gold"}};

inline constexpr Request crossServerContest = asking({"cross", "checkOpen"});
inline constexpr Request crossDefence = asking({"cross", "getTeam"});
inline constexpr Request saveCrossDefence{"cross", "saveTeam", {"fmt"}};
inline constexpr Request crossLineUp = asking({"cross", "showTeam", {"targetAcc", "targetIdx"}});
inline constexpr Request crossRanks = asking({"cross", "crossRankList", {"type"}});
inline constexpr Request redrawCrossOpponents{"cross", "crossReset", {{"type", 0}}};
inline constexpr Request buyCrossTries{"cross", "buyBattleNumber", {"number"}};
inline constexpr Request crossAttacks = asking({"cross", "battleResult"});
inline constexpr Request fightAcrossServers{"cross", "crossPvp", {"fmt", "type", "z", "targetAcc", "targetIdx"}};
inline constexpr Request crossSignedUp = asking({"cross", "crossApply", {{"type", 0}}});
inline constexpr Request crossSignUp{"cross", "crossApply", {{"type", 1}}};
inline constexpr Request crossEntrants = asking({"cross", "crossReportSize"});
inline constexpr Request crossBracket = asking({"cross", "crossStakeList"});
inline constexpr Request crossMatch = asking({"cross", "crossBattleInfoShow", {{"id", 0}, "round", "index"}});
inline constexpr Request crossHistory = asking({"cross", "crossHeroHistory"});
inline constexpr Request toastChampions{"cross", "crossToast", {"operType"}};

inline constexpr Request escorts = collecting({"detainDart", "enterFace"});
inline constexpr Request refreshCarts{"detainDart", "refreshOthers"};
inline constexpr Request replaceCart{"detainDart", "repairOthers", {"repairIds"}};
inline constexpr Request cartChoice = asking({"detainDart", "choiceDart"});
inline constexpr Request callCart{"detainDart", "refreshDart", {"tag"}, {.gold = "gold"}};
inline constexpr Request startEscort{"detainDart", "start"};
inline constexpr Request speedUpEscort{"detainDart", "speedUp"};
inline constexpr Request cartInfo = asking({"detainDart", "dartData", {"roleID", "dartkey"}});
inline constexpr Request robCart{"detainDart", "robDart", {"otherID", "dartkey"}, {}, GameValues};
inline constexpr Request takeEscortReward{"detainDart", "acceptAward"};
}  // namespace request
