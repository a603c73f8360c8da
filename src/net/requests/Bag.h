#pragma once
#include "net/Request.h"

// What the player carries, page by page, and what can be done with it.
namespace request {
inline constexpr Request bagList{"packet", "list", {"t"}};  // any page; the others have their own lines
inline constexpr Request equipmentList{"packet", "list", {{"t", 1}}};
inline constexpr Request equipmentFragmentList{"packet", "list", {{"t", 3}}};
inline constexpr Request bookList{"packet", "list", {{"t", "4"}}};
inline constexpr Request soulList{"packet", "list", {{"t", 5}}};
inline constexpr Request spiritList{"packet", "list", {{"t", "6"}}};
inline constexpr Request itemList{"packet", "list", {{"t", "7"}}};
inline constexpr Request heroList{"packet", "list", {{"t", "8"}}};
inline constexpr Request petList{"packet", "list", {{"t", "12"}}};
inline constexpr Request petFragmentList{"packet", "list", {{"t", "13"}}};
inline constexpr Request giftList{"packet", "list", {{"t", "14"}}};
inline constexpr Request manualList{"packet", "list", {{"t", 15}}};

inline constexpr Request useItem{"packet", "use", {"id", "num", "name"}};  // also puts fragments together
inline constexpr Request sellItems{"packet", "sell", {{"ids", Joined}}};
inline constexpr Request addItem{"packet", "add", {"item"}};
inline constexpr Request extendBag{"packet", "extend", {"type"}};
}  // namespace request
