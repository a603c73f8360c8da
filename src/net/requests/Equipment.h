#pragma once
#include "net/Request.h"

// Strengthening, reforging and tempering of equipment.
namespace request {
inline constexpr Request strengthenEquipment{"equip", "lvUp", {"id", "auto"}};
inline constexpr Request reforgingState = asking({"equip", "propState", {"id"}});
inline constexpr Request reforge{"equip", "prop", {"id", "t", "n"}};
inline constexpr Request keepReforged{"equip", "propRepl", {"id", "num"}};
inline constexpr Request strengthenCostume{"fashion", "lvUp", {"id"}};
inline constexpr Request sellEquipment{"equip", "sell", {{"eids", Joined}}};

inline constexpr Request masterLevels = asking({"quench", "master", {"order"}});
inline constexpr Request temperingState = asking({"quench", "view", {"order"}});
inline constexpr Request temper{"quench", "quench", {"order", "pos", "qnum", "cnum", "minExp"}};
}  // namespace request
