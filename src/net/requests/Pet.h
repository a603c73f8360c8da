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
inline constexpr Request teachPet{"pet", "upPetSkl", {"id", "sklId"}};
inline constexpr Request sellPets{"pet", "sell", {{"cids", Joined}}};

inline constexpr Request gathering = asking({"yuan", "collect"});  // how far it has come
inline constexpr Request gatherSpirits{"yuan", "collect", {"t"}};  // 1: one, 3: ten
inline constexpr Request gatherHigher{"yuan", "useItem"};
inline constexpr Request convertSpirits{"yuan", "exchangeExp", {"ids"}, GameValues};
inline constexpr Request buySpiritPills{"yuan", "exchangeItem", {"count"}, GameValues};
inline constexpr Request feedSpirit{"yuan", "lvUp", {"id", "ids"}};
}  // namespace request
