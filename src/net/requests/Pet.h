/*
 * Describes the requests on pets, through "pet", and on spirits, through "yuan". Feeding and
 * advancing a pet are previewed with `op` 1 under readOnly and carried out with 2 on the same
 * action.
 */
#pragma once
#include "net/RequestType.h"

// Pets and spirits.
namespace request {
inline constexpr RequestType setPetLocked{"pet", "lock", {{"cids", AsJoinedText}, "lock"}};
inline constexpr RequestType petFeedingPreview = readOnly({"pet", "lvUp", {{"op", 1}, "petId", "count"}});
inline constexpr RequestType feedPet{"pet", "lvUp", {{"op", 2}, "petId", "count"}};
inline constexpr RequestType petAdvancementPreview = readOnly({"pet", "clsUp", {{"op", 1}, "id"}});
inline constexpr RequestType advancePet{"pet", "clsUp", {{"op", "2"}, "id"}};
inline constexpr RequestType petSkillCosts = readOnly({"pet", "clsItemInfo"});
inline constexpr RequestType upgradePetSkill{"pet", "upPetSkl", {"id", "sklId"}, {.silver = "silver"}};
inline constexpr RequestType sellPets{"pet", "sell", {{"cids", AsJoinedText}}, {.silver = "silver"}};

// Shares the action "collect" with gatherSpirits and is a lookup just because it leaves out `t`.
// With a `t` it would gather spirits under a readOnly definition.
inline constexpr RequestType spiritGatheringState = readOnly({"yuan", "collect", {}, {.gold = "5", .silver = "3"}});
// `t` is 1 to gather one spirit and 3 to gather ten.
inline constexpr RequestType gatherSpirits{"yuan", "collect", {"t"}, {.gold = "5", .silver = "3"}};
inline constexpr RequestType useGatheringPill{"yuan", "useItem", {}, {.gold = "2"}};
inline constexpr RequestType convertSpirits{"yuan", "exchangeExp", {"ids"}, {.silver = "3"}, GameZeroIsValue};
// GameZeroIsValue marks a zero from the game as a value, as in convertSpirits. The empty braces
// keep the flag in fifth place.
inline constexpr RequestType buySpiritPills{"yuan", "exchangeItem", {"count"}, {}, GameZeroIsValue};
inline constexpr RequestType feedSpirit{"yuan", "lvUp", {"id", "ids"}};
}  // namespace request
