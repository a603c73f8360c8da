#pragma once
#include "net/Request.h"

// Gifts for coming back, daily tasks and the sleeping corner.
namespace request {
inline constexpr Request dailySignIn = asking({"gift", "signCheck"});
inline constexpr Request takeDailyGift{"gift", "signGet", {"day"}, {.gold = "1.gold", .silver = "1.silver"}};
inline constexpr Request levelGifts = asking({"gift", "lvCheck"});
inline constexpr Request takeLevelGift{"gift", "lvGet", {"lv"}, {.gold = "1.gold", .silver = "1.silver"}};
inline constexpr Request openingGifts = asking({"logingift", "loginCheck"});
inline constexpr Request takeOpeningGift{"logingift", "getGift", {"day"}, {.gold = "1.gold", .silver = "1.silver"}};
inline constexpr Request onlineGift = asking({"gift", "onLineCheck"});
inline constexpr Request takeOnlineGift{"gift", "onLineGet", {}, {.gold = "1.gold", .silver = "1.silver"}};
inline constexpr Request rewardCentre = asking({"gift", "cList"});
inline constexpr Request takeReward{"gift", "cGet", {{"t", 1}, "objId"}, {.gold = "1.gold", .silver = "1.silver"}};
inline constexpr Request takeAllRewards{"gift", "cGet", {{"t", 2}, {"objId", ""}}, {.gold = "1.gold", .silver = "1.silver"}};
inline constexpr Request redeemCode{"gift", "cdkey", {"pfid", "cdkey", {"chn_flag", ""}}, {.gold = "2.0?", .silver = "2.1?"}, GameValues};

inline constexpr Request taskList = asking({"mission", "list", {"missionType"}, {}, GameValues});
inline constexpr Request takeTaskReward{"mission", "reward", {"id"}};
inline constexpr Request takeDailyTaskGift{"mission", "dailyReward", {"id"}};

inline constexpr Request sleepState = asking({"usr", "sleep"});
inline constexpr Request sleep{"usr", "sleepOp"};
}  // namespace request
