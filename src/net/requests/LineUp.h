#pragma once
#include "net/Request.h"

// The heroes that fight and what they wear. `subpos` is the slot: 0 the hero, 1-4 equipment, 5-6 books, 7-14 spirits,
// 15 the pet, 16-18 manuals.
namespace request {
inline constexpr Request::Range places{1, 6, "@zhuangbeipos1"}, spiritSlots{7, 14, "@zhuangbeipos2"};
inline constexpr Request lineUp = asking({"fmt", "list", {{"pos", "0"}, "acc2"}});  // `acc2`: another player's
inline constexpr Request placeHero{"fmt", "embattle", {{"pos", AsText}, {"subpos", "0"}, "id"}};
inline constexpr Request putOn{"fmt", "embattle", {{"pos", AsGiven, places}, "subpos", "id"}};
inline constexpr Request putOnSpirit{"fmt", "embattle", {{"pos", AsText, places}, {"subpos", AsText, spiritSlots}, {"id", AsText}}};
inline constexpr Request putOnPet{"fmt", "embattle", {{"pos", AsText}, {"subpos", 15}, "id"}};
inline constexpr Request putOnBest{"fmt", "fastChangeEquip", {"pos", "cardId", "type"}};
inline constexpr Request takeOff{"fmt", "unload", {"pos"}};
inline constexpr Request costumeList = asking({"fashion", "listFashion"});
inline constexpr Request wearCostume{"fashion", "installFashion", {{"pos", 1}, "id"}};  // 0: none
inline constexpr Request supporters = asking({"fmt", "helpLine"});
inline constexpr Request openSupport{"fmt", "openHelp", {"pos"}};
inline constexpr Request changeSupporter{"fmt", "changeHelp", {"id", {"pos", AsText}}};
inline constexpr Request strengthenSupport{"fmt", "upLevelHelp", {"pos"}, {.silver = "silver"}};
}  // namespace request
