/*
 * Defines the requests with which activities fetch their state and offers, and those with which
 * the player claims, buys or draws something. The fetching ones are in `readOnly`, which lets
 * `decodeReply` accept a null reply and keeps `transportError` from calling the outcome unsure.
 * Where a path for gold, silver or full bags is given, `decodeReply` looks there in the content of
 * the reply. Callers have to give the values of keys without a default.
 */
#pragma once
#include "net/RequestType.h"

// Activities of the hub.
namespace request {
inline constexpr RequestType activityStatuses = readOnly({"activity", "status"});
inline constexpr RequestType redPacketState = readOnly({"activity", "redPacketView"});
inline constexpr RequestType openRedPacket{"activity", "redPackets"};

inline constexpr RequestType rockPaperScissorsState = readOnly({"activity", "guessinfo"});
inline constexpr RequestType playRockPaperScissors{"activity", "guessing"};
// "pos" has no default: if the caller leaves it out or gives null, the request goes out without
// it.
inline constexpr RequestType turnRockPaperScissorsCard{"activity", "guesschoose", {"pos"}};
// A path without a question mark is expected in each successful reply. If the amount is missing,
// `moneyIn` logs that and returns null.
inline constexpr RequestType buyRockPaperScissorsRound{"activity", "guessbuy", {}, {.gold = "gold"}};

inline constexpr RequestType limitedHeroState = readOnly({"activity", "limitCard"});
inline constexpr RequestType drawLimitedHero{"activity", "LimitDraw", {"isFree"}};
inline constexpr RequestType openLimitedChest{"activity", "LimitChests", {{"index", -1}}};
inline constexpr RequestType petDrawState = readOnly({"activity", "petchoukatimes"});
inline constexpr RequestType drawPet{"activity", "petchouka", {"n"}, {.gold = "lastMoney"}};

inline constexpr RequestType monthSignInState = readOnly({"activity", "monthSignStatus"});
inline constexpr RequestType claimMonthGift{"activity", "monthSignGet", {"day", "month"}};
inline constexpr RequestType rechargeSignInState = readOnly({"activity", "getDeluxeSignInfo"});
inline constexpr RequestType claimRechargeSignInGift{"activity", "getDeluxeSignReward"};
inline constexpr RequestType loginGifts = readOnly({"activity", "happyGift"});
inline constexpr RequestType loginGiftStatus = readOnly({"activity", "happyStatus"});
inline constexpr RequestType claimLoginGift{"activity", "happyGet", {"day"}, {.gold = "gold", .silver = "silver"}};
inline constexpr RequestType levelInvestmentState = readOnly({"activity", "investPlanStatus"});
// An "errCode" above 0 rejects this purchase even if the reply has an empty "err", since
// `rejectedByCode` lists it.
inline constexpr RequestType buyLevelInvestment{"activity", "investPlanBuy", {"lv"}, {.gold = "gold"}};
inline constexpr RequestType claimLevelInvestmentReward{"activity", "investPlanGet", {"lv"}};

inline constexpr RequestType rechargeGifts = readOnly({"activity", "rechargeLimit"});
inline constexpr RequestType rechargeStatus = readOnly({"activity", "rechargeStatus"});
inline constexpr RequestType claimRechargeGift{"activity", "rechargeGet", {"activityId"}};
inline constexpr RequestType newRechargeGifts = readOnly({"activity", "newRechargeLimit"});
inline constexpr RequestType newRechargeStatus = readOnly({"activity", "newRechargeStatus"});
inline constexpr RequestType claimNewRechargeGift{"activity", "newRechargeGet", {"activityId"}};
inline constexpr RequestType timedRechargeGifts = readOnly({"activity", "xianShiRechargeLimit"});
inline constexpr RequestType timedRechargeStatus = readOnly({"activity", "xianShiRechargeStatus"});
inline constexpr RequestType claimTimedRechargeGift{"activity", "xianShiRechargeGet", {"activityId"}};

inline constexpr RequestType luckyPoolState = readOnly({"activity", "luckInfo"});
inline constexpr RequestType drawFromLuckyPool{"activity", "luckGetItem", {"actType"}};
inline constexpr RequestType luckyPoolRanking = readOnly({"activity", "luckRank"});
inline constexpr RequestType fishingState = readOnly({"activity", "fishing"});
inline constexpr RequestType castFishingRod{"activity", "dofishing", {"t"}, {.gold = "gold"}};

inline constexpr RequestType palaceWheelState = readOnly({"activity", "rouletteEnter"});
inline constexpr RequestType palaceWheelSlotRewards = readOnly({"activity", "roulettePreview", {"id"}});
inline constexpr RequestType turnPalaceWheel{"activity", "rouletteOp", {"num", "indexId"}};
inline constexpr RequestType blackMarketOffers = readOnly({"activity", "blackShopEnter"});
// There is no money path, so the amounts in the decoded reply are null. The caller has to give
// `priceToDeduct` if a price is to be deducted with the reply.
inline constexpr RequestType buyInBlackMarket{"activity", "buyBlackShopGoods", {"id", "num"}};
inline constexpr RequestType mazeState = readOnly({"activity", "mazeEnter"});
inline constexpr RequestType refillMaze{"activity", "mazeRefresh", {"type"}};
inline constexpr RequestType digInMaze{"activity", "mazeDig", {"type"}};

inline constexpr RequestType groupBuyingOffers = readOnly({"activity", "getGroupBuyingItemInfo"});
inline constexpr RequestType buyInGroup{"activity", "buyGroupBuyingItem", {"shoppingId", "goodsCount", "groupType"}};
inline constexpr RequestType timedShopOffers = readOnly({"activity", "enterLimitShop"});
// If "checkBagList" holds a list that starts with an object, the purchase counts as rejected
// because of full bags. Otherwise `fullBagsIn` still looks into "checkBag".
inline constexpr RequestType buyInTimedShop{"activity", "exchangeLimitGoods", {"id", "count"}, {.fullBags = "checkBagList"}};
inline constexpr RequestType pointsShopOffers = readOnly({"activity", "integralShop"});
inline constexpr RequestType buyInPointsShop{"activity", "integralExchange", {"id", "count"}, {.fullBags = "checkBagList"}};

// The key "4" of the reply is gold only if "5" is 3. Otherwise it is the number of free rerolls.
inline constexpr RequestType mysteryShopOffers = readOnly({"shenmi", "list", {{"refresh", 2}}, {.gold = "5=3.4"}});
// Module and action are those of `mysteryShopOffers`; "refresh" makes the difference, with 1
// instead of 2. This one isn't `readOnly`. If "5" is 3 and "4" is 250, then 250 is the gold left;
// if "5" is 1, no amount is taken from the reply.
inline constexpr RequestType rerollMysteryShop{"shenmi", "list", {{"refresh", 1}}, {.gold = "5=3.4"}};
inline constexpr RequestType mysteryShopRerollTime = readOnly({"shenmi", "verify"});
// The bags are looked for under the key "1" of the content. They count only if the first item
// there is an object, so other content under that key leaves the purchase successful.
inline constexpr RequestType buyInMysteryShop{"shenmi", "exchange", {"id"}, {.fullBags = "1"}};
inline constexpr RequestType exchangeOffers = readOnly({"exch", "list"});
inline constexpr RequestType possibleExchangeRewards = readOnly({"exch", "award"});
inline constexpr RequestType exchangeItems{"exch", "exch", {"exchId"}};

inline constexpr RequestType carnivalState = readOnly({"revelry", "enterRevelry", {{"type", 0}}});
// "dayIndex" has no default, unlike "type", which is sent as 0 unless the caller gives another
// value.
inline constexpr RequestType carnivalDay = readOnly({"revelry", "getInfo", {"dayIndex", {"type", 0}}});
inline constexpr RequestType carnivalBadges = readOnly({"revelry", "missionList", {{"type", 0}}});
// The question marks make both amounts optional: if the reply lacks one, it stays null and nothing
// is logged.
inline constexpr RequestType buyCarnivalGoods{"revelry", "halfBuy", {"dayIndex", {"type", 0}}, {.gold = "gold?", .silver = "silver?"}};
inline constexpr RequestType claimCarnivalReward{"revelry", "getaward", {"option", "dayIndex", "id", "missionType", {"type", 0}}, {.gold = "gold?", .silver = "silver?"}};
}  // namespace request
