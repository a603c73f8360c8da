#pragma once
#include "net/RequestType.h"

// The heroes that fight and what they wear. `subpos` is the slot: 0 the hero, 1-4 equipment, 5-6 books, 7-14 spirits,
// 15 the pet, 16-18 manuals.
namespace request {
inline constexpr RequestType::ValueRange lineUpSlotRange{1, 6, "@zhuangbeipos1"}, spiritSlotRange{7, 14, "@zhuangbeipos2"};
inline constexpr RequestType lineUp = readOnly({"fmt", "list", {{"pos", "0"}, "acc2"}});  // `acc2`: another player's
inline constexpr RequestType placeHero{"fmt", "embattle", {{"pos", AsText}, {"subpos", "0"}, "id"}};
inline constexpr RequestType wearItem{"fmt", "embattle", {{"pos", AsGiven, lineUpSlotRange}, "subpos", "id"}};
inline constexpr RequestType wearSpirit{"fmt", "embattle", {{"pos", AsText, lineUpSlotRange}, {"subpos", AsText, spiritSlotRange}, {"id", AsText}}};
inline constexpr RequestType wearPet{"fmt", "embattle", {{"pos", AsText}, {"subpos", 15}, "id"}};
inline constexpr RequestType wearBestEquipment{"fmt", "fastChangeEquip", {"pos", "cardId", "type"}};
inline constexpr RequestType clearLineUpSlot{"fmt", "unload", {"pos"}};
inline constexpr RequestType costumeList = readOnly({"fashion", "listFashion"});
inline constexpr RequestType wearCostume{"fashion", "installFashion", {{"pos", 1}, "id"}};  // 0: none
inline constexpr RequestType supporters = readOnly({"fmt", "helpLine"});
inline constexpr RequestType unlockSupportSlot{"fmt", "openHelp", {"pos"}};
inline constexpr RequestType changeSupporter{"fmt", "changeHelp", {"id", {"pos", AsText}}};
inline constexpr RequestType strengthenSupportSlot{"fmt", "upLevelHelp", {"pos"}, {.silver = "silver"}};
}  // namespace request
