/*
 * Fixed descriptions of the requests for gifts, the reward centre, gift codes, tasks and the inn,
 * built at compile time. Requests that look up a state or a list go through readOnly, and those
 * that claim something stand bare. The gift claims also give paths for gold and silver, such as
 * 1.gold, which the two task claims leave out.
 */
#pragma once
#include "net/RequestType.h"

// Daily and other gifts, tasks and the inn.
namespace request {
inline constexpr RequestType dailySignInState = readOnly({"gift", "signCheck"});
inline constexpr RequestType claimDailyGift{"gift", "signGet", {"day"}, {.gold = "1.gold", .silver = "1.silver"}};
inline constexpr RequestType levelGifts = readOnly({"gift", "lvCheck"});
inline constexpr RequestType claimLevelGift{"gift", "lvGet", {"lv"}, {.gold = "1.gold", .silver = "1.silver"}};
inline constexpr RequestType openingGifts = readOnly({"logingift", "loginCheck"});
inline constexpr RequestType claimOpeningGift{"logingift", "getGift", {"day"}, {.gold = "1.gold", .silver = "1.silver"}};
inline constexpr RequestType onlineGiftState = readOnly({"gift", "onLineCheck"});
inline constexpr RequestType claimOnlineGift{"gift", "onLineGet", {}, {.gold = "1.gold", .silver = "1.silver"}};
inline constexpr RequestType rewardCentreList = readOnly({"gift", "cList"});
inline constexpr RequestType claimCentreReward{"gift", "cGet", {{"t", 1}, "objId"}, {.gold = "1.gold", .silver = "1.silver"}};
// Sends the same pair of names as claimCentreReward. The fixed t, 2 here and 1 there, tells the
// two apart, and objId is preset too, so a caller has nothing to fill in.
inline constexpr RequestType claimAllCentreRewards{"gift", "cGet", {{"t", 2}, {"objId", ""}}, {.gold = "1.gold", .silver = "1.silver"}};
inline constexpr RequestType redeemCode{"gift", "cdkey", {"pfid", "cdkey", {"chn_flag", ""}}, {.gold = "2.0?", .silver = "2.1?"}, GameZeroIsValue};

inline constexpr RequestType taskList = readOnly({"mission", "list", {"missionType"}, {}, GameZeroIsValue});
inline constexpr RequestType claimTaskReward{"mission", "reward", {"id"}};
inline constexpr RequestType claimDailyTaskGift{"mission", "dailyReward", {"id"}};

inline constexpr RequestType innState = readOnly({"usr", "sleep"});
inline constexpr RequestType restAtInn{"usr", "sleepOp"};
}  // namespace request
