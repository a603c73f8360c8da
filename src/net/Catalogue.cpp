/*
 * Gathers the addresses of the request definitions from the headers above in one array, and hands
 * it out as a read-only view. The list is kept by hand: a request added to a header is missing
 * here until somebody adds its name, and the compiler doesn't notice. The other way round it does,
 * since a name that is removed from its header no longer compiles here. The blocks roughly follow
 * the topics of the headers, which helps to find a gap, and the formatter is switched off to keep
 * them apart. Nothing checks for duplicates, so a name listed twice would also be visited twice.
 */
#include "net/Catalogue.h"

#include "net/requests/Account.h"
#include "net/requests/Activity.h"
#include "net/requests/Bag.h"
#include "net/requests/Campaign.h"
#include "net/requests/Cheat.h"
#include "net/requests/Contest.h"
#include "net/requests/Equipment.h"
#include "net/requests/Guild.h"
#include "net/requests/Hero.h"
#include "net/requests/LineUp.h"
#include "net/requests/Pet.h"
#include "net/requests/Shop.h"
#include "net/requests/Skill.h"
#include "net/requests/Social.h"
#include "net/requests/Welfare.h"

namespace request {
// clang-format off
constexpr const Request* all[] = {
    &askVersion, &reportUpdate, &signIn, &signInWithSdk, &checkAccount, &serverList, &login, &createRole, &enterRole,
    &playerInfo, &playerValues, &noticeBoard, &heartbeat, &changedThings, &rankList, &guideStep, &saveGuideStep,
    &storyStep, &saveStoryStep, &newsTemplates, &operatorNews, &sendLog,
    &bagList, &equipmentList, &equipmentFragmentList, &bookList, &soulList, &spiritList, &itemList, &heroList, &petList,
    &petFragmentList, &giftList, &manualList, &useItem, &sellItems, &addItem, &extendBag,
    &dailySignIn, &takeDailyGift, &levelGifts, &takeLevelGift, &openingGifts, &takeOpeningGift, &onlineGift,
    &takeOnlineGift, &rewardCentre, &takeReward, &takeAllRewards, &redeemCode, &taskList, &takeTaskReward,
    &takeDailyTaskGift, &sleepState, &sleep,
    &heroInfo, &lockHero, &strengthenHero, &advanceHero, &feedSouls, &upgradeTalent, &resetTalents, &sellHeroes,
    &collectionBook, &furnaceList, &refineInFurnace, &rebornInFurnace,
    &lineUp, &placeHero, &putOn, &putOnSpirit, &putOnPet, &putOnBest, &takeOff, &supporters,
    &strengthenEquipment, &refreshState, &refreshEquipment, &keepRefreshed, &sellEquipment, &masterLevels,
    &temperingState, &temper,
    &petInfo, &lockPet, &feedPet, &advancePet, &petAdvanceItems, &upgradePetSkill, &sellPets, &collectSpirits,
    &raiseCollectLevel, &feedSpirit, &collectAndConvert, &buySpiritPills,
    &strengthenBook, &refineBook, &sellBooks, &meridians, &openMeridian, &resetMeridians, &famousHeroes, &giveToHero,
    &worldState, &fieldState, &fightStage, &fightStageAgain, &skipRest, &takeStarChest, &buyStageTries, &eliteDungeons,
    &fightElite, &buyEliteTries, &activityDungeons, &activityDungeon, &saveActivityLineUp, &checkActivityFight,
    &fightActivity, &buyActivityTries, &fightTrueBody, &buyTrueBodyTries,
    &arena, &arenaRanks, &fightInArena, &checkArenaRank, &arenaReward, &exchangeShop, &exchangeGoods, &tournament,
    &refreshOpponents, &tournamentEnemies, &tournamentRanks, &checkTournamentFight, &fightInTournament,
    &buyTournamentTries, &tournamentShop, &buyTournamentGoods, &snatching, &snatchVictims, &snatch, &snatchTenTimes,
    &combineVolumes, &useTruce, &worldBoss, &worldBossHistory, &worldBossRanks, &payAtWorldBoss, &fightWorldBoss,
    &worldBossResult, &swordPeak, &lineUpPower, &fightOnSwordPeak, &takeFloorReward, &resetSwordPeak, &crossServerContest, &escorts,
    &refreshCarts, &replaceCart, &cartChoice, &callCart, &startEscort, &speedUpEscort, &cartInfo, &robCart,
    &takeEscortReward,
    &tavern, &recruit, &shopList, &shopOffer, &buy, &mallList, &buyInMall, &recharge, &paymentStatus, &vipDailyGift,
    &takeVipDailyGift, &vipPacks, &takeVipPack, &monthCard, &takeMonthCardGift, &changeGold, &createOrder, &orderState,
    &logOrder,
    &activities, &redPacket, &openRedPacket, &guessingGame, &startGuessing, &guess, &buyGuess, &limitedHero,
    &drawLimitedHero, &openLimitedChest, &petDraws, &drawPet, &monthSignIn, &takeMonthGift, &luxurySignIn,
    &takeLuxuryGift, &loginGifts, &loginGiftStatus, &takeLoginGift, &investment, &invest, &takeInvestment, &paybacks,
    &rechargeGifts, &rechargeStatus, &takeRechargeGift, &newRechargeGifts, &newRechargeStatus, &takeNewRechargeGift,
    &timedRechargeGifts, &timedRechargeStatus, &takeTimedRechargeGift, &roulette, &roulettePreview, &turnRoulette,
    &takeRouletteCredit, &maze, &refreshMaze, &digInMaze, &groupBuying, &buyInGroup, &limitedShop, &buyLimitedGoods,
    &pointsShop, &buyForPoints, &mysteryShop, &checkMysteryShop, &buyMystery, &exchanges, &exchangePreview,
    &refreshExchange, &exchange, &carnival, &carnivalDay, &carnivalBadges, &buyCarnivalGoods, &takeCarnivalReward,
    &guild, &guildRanks, &findGuilds, &createGuild, &joinGuild, &leaveGuild, &guildMembers, &guildNews,
    &guildApplicants, &answerApplicant, &refuseApplicants, &dismissMember, &appointMember, &changeGuildText,
    &giveUpLeadership, &replaceLeader, &checkLeader, &guildHall, &donate, &upgradeBuilding, &guildWelfare,
    &takeGuildReward, &guildSignIn, &openGuildActivity, &guildActivityTime, &openingTimes, &setOpeningTime,
    &cancelOpeningTime, &workshop, &startWork, &takeWork, &workTime, &guildShop, &guildShopTime, &buyGuildGoods,
    &guildBoss, &guildBossHistory, &guildBossRanks, &callGuildBoss, &payAtGuildBoss, &fightGuildBoss, &guildBossResult,
    &guildDungeons, &guildDungeon, &guildDungeonHeroes, &fightInGuildDungeon, &guildDungeonDamage,
    &takeGuildDungeonReward,
    &friends, &recommendedFriends, &findFriends, &askFriend, &acceptFriend, &acceptAllFriends, &refuseFriend,
    &refuseAllFriends, &removeFriend, &blockPlayer, &relation, &fightFriend, &sendEndurance, &takeEndurance,
    &takeAllEndurance, &chatLines, &say, &unreadLines, &chatGuildId, &friendChats, &friendChat, &sayToFriend,
    &watchedWords, &reportLine, &mailList, &sendMail,
    &cheatThings, &cheatAllHeroes, &cheatStars, &cheatTries,
};
// clang-format on
}  // namespace request

// The span takes its length from the array, so no count has to be updated when the list grows. It
// owns nothing and copies no request: it points to a constant array that lives as long as the
// program, so callers may keep it. Each element is the address of an object and therefore not
// null. Neither the pointers nor the requests can be changed through it. The elements come in the
// order of the list, from askVersion to cheatTries, so the requests for cheating are included and
// a caller that doesn't want them has to skip them.
std::span<const Request* const> allRequests() {
    return request::all;
}
