#pragma once
#include "net/RequestType.h"

// The line-up and what its heroes wear. `pos` is the slot of the line-up. `subpos` is 0 for the hero, 1 to 4 for
// equipment, 5 and 6 for books, 7 to 14 for spirits, 15 for the pet and 16 to 18 for manuals.
namespace request {
inline constexpr RequestType::ValueRange lineUpSlotRange{1, 6, "@zhuangbeipos1"}, spiritSlotRange{7, 14, "@zhuangbeipos2"};
// `acc2` is the account of another player.
inline constexpr RequestType lineUp = readOnly({"fmt", "list", {{"pos", "0"}, "acc2"}});
inline constexpr RequestType placeHero{"fmt", "embattle", {{"pos", AsText}, {"subpos", "0"}, "id"}};
inline constexpr RequestType wearItem{"fmt", "embattle", {{"pos", AsGiven, lineUpSlotRange}, "subpos", "id"}};
inline constexpr RequestType wearSpirit{"fmt", "embattle", {{"pos", AsText, lineUpSlotRange}, {"subpos", AsText, spiritSlotRange}, {"id", AsText}}};
inline constexpr RequestType wearPet{"fmt", "embattle", {{"pos", AsText}, {"subpos", 15}, "id"}};
inline constexpr RequestType wearBestEquipment{"fmt", "fastChangeEquip", {"pos", "cardId", "type"}};
inline constexpr RequestType clearLineUpSlot{"fmt", "unload", {"pos"}};
inline constexpr RequestType costumeList = readOnly({"fashion", "listFashion"});
// The id 0 takes the costume off.
inline constexpr RequestType wearCostume{"fashion", "installFashion", {{"pos", 1}, "id"}};
inline constexpr RequestType supporters = readOnly({"fmt", "helpLine"});
inline constexpr RequestType unlockSupportSlot{"fmt", "openHelp", {"pos"}};
inline constexpr RequestType changeSupporter{"fmt", "changeHelp", {"id", {"pos", AsText}}};
inline constexpr RequestType strengthenSupportSlot{"fmt", "upLevelHelp", {"pos"}, {.silver = "silver"}};
}  // namespace request
