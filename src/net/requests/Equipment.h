/*
 * Describes the requests that improve or sell equipment and strengthen costumes, through "equip",
 * "fashion" and "quench". Strengthening is a single request, while reforging has two steps:
 * reforgeEquipment makes new properties and keepReforgedProperties then keeps them.
 */
#pragma once
#include "net/RequestType.h"

// Strengthening, reforging and tempering of equipment.
namespace request {
inline constexpr RequestType strengthenEquipment{"equip", "lvUp", {"id", "auto"}, {.silver = "3"}};
inline constexpr RequestType reforgingState = readOnly({"equip", "propState", {"id"}});
inline constexpr RequestType reforgeEquipment{"equip", "prop", {"id", "t", "n"}, {.gold = "6", .silver = "5"}};
inline constexpr RequestType keepReforgedProperties{"equip", "propRepl", {"id", "num"}, {.gold = "6", .silver = "5"}};
inline constexpr RequestType strengthenCostume{"fashion", "lvUp", {"id"}, {.silver = "2"}};
// The silver entry is "1.1", as for sellHeroes, whereas sellItems has "2", so the selling requests
// do not share one entry.
inline constexpr RequestType sellEquipment{"equip", "sell", {{"eids", AsJoinedText}}, {.silver = "1.1"}};

inline constexpr RequestType masteryLevels = readOnly({"quench", "master", {"order"}});
inline constexpr RequestType temperingState = readOnly({"quench", "view", {"order"}});
inline constexpr RequestType temperEquipment{"quench", "quench", {"order", "pos", "qnum", "cnum", "minExp"}, {.silver = "sliver"}};
}  // namespace request
