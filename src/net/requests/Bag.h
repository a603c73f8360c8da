#pragma once
#include "net/Request.h"

// What the player carries, page by page, and what can be done with it.
namespace request {
inline constexpr Request equipmentList = asking({"packet", "list", {{"t", 1}}});
inline constexpr Request equipmentFragmentList = asking({"packet", "list", {{"t", 3}}});
inline constexpr Request bookList = asking({"packet", "list", {{"t", "4"}}});
inline constexpr Request soulList = asking({"packet", "list", {{"t", 5}}});
inline constexpr Request spiritList = asking({"packet", "list", {{"t", "6"}}});
inline constexpr Request itemList = asking({"packet", "list", {{"t", "7"}}});
inline constexpr Request heroList = asking({"packet", "list", {{"t", "8"}}});
inline constexpr Request petList = asking({"packet", "list", {{"t", "12"}}});
inline constexpr Request petFragmentList = asking({"packet", "list", {{"t", "13"}}});
inline constexpr Request giftList = asking({"packet", "list", {{"t", "14"}}});
inline constexpr Request manualList = asking({"packet", "list", {{"t", 15}}});
inline constexpr Request manualFragmentList = asking({"packet", "list", {{"t", 16}}});

inline constexpr Request useItem{"packet", "use", {"id", "num", "name"}, {.gold = "3?", .silver = "4?", .fullBags = "6"}};  // of any number
inline constexpr Request putTogether{"packet", "use", {"id", "num"}, {.fullBags = "4"}};                                    // fragments
inline constexpr Request sellItems{"packet", "sell", {{"ids", Joined}}, {.silver = "2"}};
inline constexpr Request addItem{"packet", "add", {"item"}};
inline constexpr Request extendBag{"packet", "extend", {"type"}, {.gold = "3"}};
}  // namespace request
