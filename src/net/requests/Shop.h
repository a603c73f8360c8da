#pragma once
#include "net/Request.h"

// Tavern, shops, and what is paid for with real money.
namespace request {
inline constexpr Request tavern = asking({"shop", "stat"});
inline constexpr Request recruit{"shop", "wine", {"t", "n"}, {.gold = "3", .silver = "5?"}};
inline constexpr Request shopList = asking({"shop", "list"});
inline constexpr Request shopOffer = asking({"shop", "oList", {"id"}, {.gold = "1.gold?"}});
inline constexpr Request buy{"shop", "buy", {"id", "n", "coinType", "coin", {"auto", 0}}, {.gold = "2", .silver = "3"}};
inline constexpr Request mallList = asking({"mall", "info"});
inline constexpr Request buyInMall{"mall", "buy", {"id", "n", "shopType", "coinType", "coin"}};

inline constexpr Request recharge = asking({"iap", "main", {{"appid", ""}, {"payway", ""}}, {.gold = "curGold"}});
inline constexpr Request paymentStatus = asking({"iap", "status", {"payId"}});
inline constexpr Request vipDailyGift = asking({"iap", "vipDayGift"});
inline constexpr Request takeVipDailyGift{"iap", "getVipDayGift"};
inline constexpr Request vipPacks = asking({"iap", "vipLvGiftList"});
inline constexpr Request takeVipPack{"iap", "vipLvGiftGet", {"vipLv"}, {.gold = "gold", .silver = "silver"}};
inline constexpr Request monthCard = asking({"mCard", "actPage", {{"payway", ""}}});
inline constexpr Request takeMonthCardGift{"mCard", "get"};
inline constexpr Request changeGold{"kxv", "chengeGold", {{"serverId", AsText}, "pfid", "openid", "openkey", "pay_token", "pf", "channelid", "deviceid", "paymenttype", "pfkey"}};

inline constexpr Request createOrder{"", "", {"account", "serverId", "payitem", "pf", "roleid", "rolename", "rolelevel", "roleviplevel", "roleaddgold", "payprice"}, {}, Order, "generateOrder.php"};
inline constexpr Request orderState{"", "", {"token", {"tokentype", 0}}, {}, Order, "/platform/pay/queryOrder"};
inline constexpr Request logOrder{"", "", {"accountId", "gameServer", "orderId", "iapId", "currencyAmount", "currencyType", "virtualCurrencyAmount", "paymentType"}, {}, Order, "/platform/pay/tdRequestLog"};
}  // namespace request
