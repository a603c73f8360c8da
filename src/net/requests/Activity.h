#pragma once
#include "net/Request.h"

// What is open for a time only.
namespace request {
inline constexpr Request activities = asking({"activity", "status"});
inline constexpr Request redPacket = asking({"activity", "redPacketView"});
inline constexpr Request openRedPacket{"activity", "redPackets"};

inline constexpr Request guessingGame = asking({"activity", "guessinfo"});
inline constexpr Request startGuessing{"activity", "guessing"};
inline constexpr Request guess{"activity", "guesschoose", {"pos"}};
inline constexpr Request buyGuess{"activity", "guessbuy", {}, {.gold = "gold"}};

inline constexpr Request limitedHero = asking({"activity", "limitCard"});
inline constexpr Request drawLimitedHero{"activity", "LimitDraw", {"isFree"}};
inline constexpr Request openLimitedChest{"activity", "LimitChests", {{"index", -1}}};
inline constexpr Request petDraws = asking({"activity", "petchoukatimes"});
inline constexpr Request drawPet{"activity", "petchouka", {"n"}, {.gold = "lastMoney"}};

inline constexpr Request monthSignIn = asking({"activity", "monthSignStatus"});
inline constexpr Request takeMonthGift{"activity", "monthSignGet", {"day", "month"}};
inline constexpr Request luxurySignIn = asking({"activity", "getDeluxeSignInfo"});
inline constexpr Request takeLuxuryGift{"activity", "getDeluxeSignReward"};
inline constexpr Request loginGifts = asking({"activity", "happyGift"});
inline constexpr Request loginGiftStatus = asking({"activity", "happyStatus"});
inline constexpr Request takeLoginGift{"activity", "happyGet", {"day"}, {.gold = "gold", .silver = "silver"}};
inline constexpr Request investment = asking({"activity", "investPlanStatus"});
inline constexpr Request invest{"activity", "investPlanBuy", {"lv"}, {.gold = "gold"}};
inline constexpr Request takeInvestment{"activity", "investPlanGet", {"lv"}};

inline constexpr Request paybacks = asking({"activity", "payFeedBack"});
inline constexpr Request rechargeGifts = asking({"activity", "rechargeLimit"});
inline constexpr Request rechargeStatus = asking({"activity", "rechargeStatus"});
inline constexpr Request takeRechargeGift{"activity", "rechargeGet", {"activityId"}};
inline constexpr Request newRechargeGifts = asking({"activity", "newRechargeLimit"});
inline constexpr Request newRechargeStatus = asking({"activity", "newRechargeStatus"});
inline constexpr Request takeNewRechargeGift{"activity", "newRechargeGet", {"activityId"}};
inline constexpr Request timedRechargeGifts = asking({"activity", "xianShiRechargeLimit"});
inline constexpr Request timedRechargeStatus = asking({"activity", "xianShiRechargeStatus"});
inline constexpr Request takeTimedRechargeGift{"activity", "xianShiRechargeGet", {"activityId"}};

inline constexpr Request luckyPool = asking({"activity", "luckInfo"});
inline constexpr Request drawFromPool{"activity", "luckGetItem", {"actType"}};
inline constexpr Request luckyPlayers = asking({"activity", "luckRank"});
inline constexpr Request fishing = asking({"activity", "fishing"});
inline constexpr Request fish{"activity", "dofishing", {"t"}, {.gold = "gold"}};

inline constexpr Request roulette = asking({"activity", "rouletteEnter"});
inline constexpr Request roulettePreview = asking({"activity", "roulettePreview", {"id"}});
inline constexpr Request turnRoulette{"activity", "rouletteOp", {"num", "indexId"}};
inline constexpr Request takeRouletteCredit{"activity", "rouletteGetCredit", {"index"}};
inline constexpr Request blackMarket = asking({"activity", "blackShopEnter"});
inline constexpr Request buyInBlackMarket{"activity", "buyBlackShopGoods", {"id", "num"}};
inline constexpr Request maze = asking({"activity", "mazeEnter"});
inline constexpr Request refreshMaze{"activity", "mazeRefresh", {"type"}};
inline constexpr Request digInMaze{"activity", "mazeDig", {"type"}};

inline constexpr Request groupBuying = asking({"activity", "getGroupBuyingItemInfo"});
inline constexpr Request buyInGroup{"activity", "buyGroupBuyingItem", {"shoppingId", "goodsCount", "groupType"}};
inline constexpr Request limitedShop = asking({"activity", "enterLimitShop"});
inline constexpr Request buyLimitedGoods{"activity", "exchangeLimitGoods", {"id", "count"}, {.fullBags = "checkBagList"}};
inline constexpr Request pointsShop = asking({"activity", "integralShop"});
inline constexpr Request buyForPoints{"activity", "integralExchange", {"id", "count"}, {.fullBags = "checkBagList"}};

inline constexpr Request mysteryShop = asking({"shenmi", "list", {{"refresh", 2}}, {.gold = "5=3.4"}});  // else "4" counts free changes
inline constexpr Request refreshMysteryShop{"shenmi", "list", {{"refresh", 1}}, {.gold = "5=3.4"}};
inline constexpr Request checkMysteryShop = asking({"shenmi", "verify"});
inline constexpr Request buyMystery{"shenmi", "exchange", {"id"}, {.fullBags = "1"}};
inline constexpr Request exchanges = asking({"exch", "list"});
inline constexpr Request exchangePreview = asking({"exch", "award"});
inline constexpr Request refreshExchange{"exch", "refresh", {"exchId"}};
inline constexpr Request exchange{"exch", "exch", {"exchId"}};

inline constexpr Request carnival = asking({"revelry", "enterRevelry", {{"type", 0}}});
inline constexpr Request carnivalDay = asking({"revelry", "getInfo", {"dayIndex", {"type", 0}}});
inline constexpr Request carnivalBadges = asking({"revelry", "missionList", {{"type", 0}}});
inline constexpr Request buyCarnivalGoods{"revelry", "halfBuy", {"dayIndex", {"type", 0}}, {.gold = "gold?", .silver = "silver?"}};
inline constexpr Request takeCarnivalReward{"revelry", "getaward", {"option", "dayIndex", "id", "missionType", {"type", 0}}, {.gold = "gold?", .silver = "silver?"}};
}  // namespace request
