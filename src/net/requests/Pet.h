#pragma once
#include "net/Request.h"

// Pets and spirits.
namespace request {
inline constexpr Request petInfo = asking({"pet", "msg", {"cids"}});
inline constexpr Request lockPet{"pet", "lock", {{"cids", Joined}, "lock"}};
inline constexpr Request petFeedingPreview = asking({"pet", "lvUp", {{"op", 1}, "petId", "count"}});
inline constexpr Request feedPet{"pet", "lvUp", {{"op", 2}, "petId", "count"}};
inline constexpr Request petAdvancementPreview = asking({"pet", "clsUp", {{"op", 1}, "id"}});
inline constexpr Request advancePet{"pet", "clsUp", {{"op", "2"}, "id"}};
inline constexpr Request petSkillFood = asking({"pet", "clsItemInfo"});
inline constexpr Request teachPet{"pet", "upPetSkl", {"id", "sklId"}, {.silver = "silver"}};
inline constexpr Request sellPets{"pet", "sell", {{"cids", Joined}}, {.silver = "silver"}};

inline constexpr Request gathering = asking({"yuan", "collect", {}, {.gold = "5", .silver = "3"}});  // how far it has come
inline constexpr Request gatherSpirits{"yuan", "collect", {"t"}, {.gold = "5", .silver = "3"}};      // 1: one, 3: ten
inline constexpr Request gatherHigher{"yuan", "useItem", {}, {.gold = "2"}};
inline constexpr Request convertSpirits{"yuan", "exchangeExp", {"ids"}, {.silver = "3"}, GameValues};
inline constexpr Request buySpiritPills{"yuan", "exchangeItem", {"count"}, {}, GameValues};
inline constexpr Request feedSpirit{"yuan", "lvUp", {"id", "ids"}};
}  // namespace request
