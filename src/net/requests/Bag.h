/*
 * Describes the requests about the bags as constants: two strings that name the target, then the
 * parameters and, where present, entries for gold, silver and full bags. The lists share the
 * target "packet" and "list" and are told apart by the value that each gives to `t`, so a new list
 * needs a `t` of its own. They are wrapped in readOnly, while using, selling and extending are
 * not.
 */
#pragma once
#include "net/RequestType.h"

// The player's bags.
namespace request {
inline constexpr RequestType equipmentList = readOnly({"packet", "list", {{"t", 1}}});
inline constexpr RequestType equipmentFragmentList = readOnly({"packet", "list", {{"t", 3}}});
inline constexpr RequestType bookList = readOnly({"packet", "list", {{"t", "4"}}});
inline constexpr RequestType soulList = readOnly({"packet", "list", {{"t", 5}}});
inline constexpr RequestType spiritList = readOnly({"packet", "list", {{"t", "6"}}});
inline constexpr RequestType propList = readOnly({"packet", "list", {{"t", "7"}}});
inline constexpr RequestType heroList = readOnly({"packet", "list", {{"t", "8"}}});
inline constexpr RequestType petList = readOnly({"packet", "list", {{"t", "12"}}});
inline constexpr RequestType petFragmentList = readOnly({"packet", "list", {{"t", "13"}}});
inline constexpr RequestType giftList = readOnly({"packet", "list", {{"t", "14"}}});
inline constexpr RequestType manualList = readOnly({"packet", "list", {{"t", 15}}});
inline constexpr RequestType manualFragmentList = readOnly({"packet", "list", {{"t", 16}}});

inline constexpr RequestType useItem{"packet", "use", {"id", "num", "name"}, {.gold = "3?", .silver = "4?", .fullBags = "6"}};
// Shares its target with useItem but takes no `name`, and its fullBags entry is "4" instead of
// "6", so neither definition can stand in for the other.
inline constexpr RequestType assembleFragments{"packet", "use", {"id", "num"}, {.fullBags = "4"}};
inline constexpr RequestType sellItems{"packet", "sell", {{"ids", AsJoinedText}}, {.silver = "2"}};
inline constexpr RequestType extendBag{"packet", "extend", {"type"}, {.gold = "3"}};
}  // namespace request
