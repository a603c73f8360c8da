/*
 * Describes the requests for recruiting, shops, recharging and VIP gifts. Those to the game name a
 * target such as "shop", "mall" or "iap", while the two about payment orders name a path instead.
 * Offers and states are wrapped in readOnly, and buying and claiming are not.
 */
#pragma once
#include "net/RequestType.h"

// Recruiting, shops and recharging.
namespace request {
inline constexpr RequestType recruitingState = readOnly({"shop", "stat"});
inline constexpr RequestType recruitHeroes{"shop", "wine", {"t", "n"}, {.gold = "3", .silver = "5?"}};
inline constexpr RequestType shopList = readOnly({"shop", "list"});
inline constexpr RequestType shopOfferDetails = readOnly({"shop", "oList", {"id"}, {.gold = "1.gold?"}});
inline constexpr RequestType buyInShop{"shop", "buy", {"id", "n", "coinType", "coin", {"auto", 0}}, {.gold = "2", .silver = "3"}};
inline constexpr RequestType rechargeMilestoneShopOffers = readOnly({"mall", "info"});
inline constexpr RequestType buyInRechargeMilestoneShop{"mall", "buy", {"id", "n", "shopType", "coinType", "coin"}};

inline constexpr RequestType rechargeOffers = readOnly({"iap", "main", {{"appid", ""}, {"payway", ""}}, {.gold = "curGold"}});
inline constexpr RequestType paymentStatus = readOnly({"iap", "status", {"payId"}});
inline constexpr RequestType vipDailyGiftState = readOnly({"iap", "vipDayGift"});
inline constexpr RequestType claimVipDailyGift{"iap", "getVipDayGift"};
inline constexpr RequestType vipPacks = readOnly({"iap", "vipLvGiftList"});
// Takes a `vipLv` because packs go by level, whereas claimVipDailyGift needs no parameter.
inline constexpr RequestType claimVipPack{"iap", "vipLvGiftGet", {"vipLv"}, {.gold = "gold", .silver = "silver"}};
inline constexpr RequestType monthCardState = readOnly({"mCard", "actPage", {{"payway", ""}}});
inline constexpr RequestType claimMonthCardGift{"mCard", "get"};

// Both target strings are empty because Payment and the path at the end say where the request
// goes. The empty braces before them stand for the gold, silver and fullBags entries and keep the
// later initializers in place.
inline constexpr RequestType createPaymentOrder{"", "", {"account", "serverId", "payitem", "pf", "roleid", "rolename", "rolelevel", "roleviplevel", "roleaddgold", "payprice"}, {}, Payment, "generateOrder.php"};
// The path starts with a slash here and not in createPaymentOrder, so code that puts it together
// with a host has to cope with both forms.
inline constexpr RequestType paymentOrderState{"", "", {"token", {"tokentype", 0}}, {}, Payment, "/platform/pay/queryOrder"};
}  // namespace request
