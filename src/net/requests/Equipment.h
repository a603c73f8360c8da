#pragma once
#include "net/Request.h"

// Strengthening, reforging and tempering of equipment.
namespace request {
inline constexpr Request strengthenEquipment{"equip", "lvUp", {"id", "auto"}, {.silver = "3"}};
inline constexpr Request reforgingState = asking({"equip", "propState", {"id"}});
inline constexpr Request reforge{"equip", "prop", {"id", "t", "n"}, {.gold = "6", .silver = "5"}};
inline constexpr Request keepReforged{"equip", "propRepl", {"id", "num"}, {.gold = "6", .silver = "5"}};
inline constexpr Request strengthenCostume{"fashion", "lvUp", {"id"}, {.silver = "2"}};
inline constexpr Request sellEquipment{"equip", "sell", {{"eids", Joined}}, {.silver = "1.1"}};

inline constexpr Request masterLevels = asking({"quench", "master", {"order"}});
inline constexpr Request temperingState = asking({"quench", "view", {"order"}});
inline constexpr Request temper{"quench", "quench", {"order", "pos", "qnum", "cnum", "minExp"}, {.silver = "sliver"}};
}  // namespace request
