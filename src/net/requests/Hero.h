/*
 * Describes the requests that lock, improve and sell heroes, beside the collection and the
 * furnace. Strengthening, advancing and feeding essence come in pairs on one action: `op` is 1 in
 * the readOnly preview and 2 in the request that carries it out. Number and wrapper have to change
 * together, or a preview would alter the hero.
 */
#pragma once
#include "net/RequestType.h"

// Heroes, the collection and the furnace.
namespace request {
inline constexpr RequestType heroDetails = readOnly({"card", "msg", {"cid"}});
inline constexpr RequestType setHeroLocked{"card", "lock", {"id", "lock"}};
inline constexpr RequestType strengtheningPreview = readOnly({"card", "lvUp", {{"op", 1}, {"cids", AsJoinedText}}, {.silver = "2"}});
inline constexpr RequestType strengthenHero{"card", "lvUp", {{"op", 2}, {"cids", AsJoinedText}}, {.silver = "2"}};
// `op` is the text "1" here, while strengtheningPreview gives it as the number 1.
inline constexpr RequestType advancementPreview = readOnly({"card", "clsUp", {{"op", "1"}, "id"}});
inline constexpr RequestType advanceHero{"card", "clsUp", {{"op", "2"}, "id"}};
// `n` already has the value 1, while feedEssenceToHero leaves it to the caller.
inline constexpr RequestType essenceFeedingPreview = readOnly({"card", "soulUp", {{"op", 1}, "id", {"n", 1}}, {.silver = "2"}});
inline constexpr RequestType feedEssenceToHero{"card", "soulUp", {{"op", 2}, "id", "n"}, {.silver = "2"}};
inline constexpr RequestType upgradeTalent{"card", "shenUp", {"id", "ind"}};
inline constexpr RequestType resetTalents{"card", "shenReset", {"id"}};
inline constexpr RequestType sellHeroes{"card", "sell", {{"cids", AsJoinedText}}, {.silver = "1.1"}};

inline constexpr RequestType collection = readOnly({"handbook", "getAll", {"flag"}});

inline constexpr RequestType furnaceItems = readOnly({"furnace", "flist"});
inline constexpr RequestType meltInFurnace{"furnace", "furnace", {{"type", AsText}, "ids"}};
inline constexpr RequestType rebirthInFurnace{"furnace", "reborn", {{"type", AsText}, "id"}, {.gold = "4", .fullBags = "3"}};
}  // namespace request
