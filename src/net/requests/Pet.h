#pragma once
#include "net/Request.h"

// Pets and spirits.
namespace request {
inline constexpr Request petInfo{"pet", "msg", {"cids"}};
inline constexpr Request lockPet{"pet", "lock", {{"cids", Joined}, "lock"}};
inline constexpr Request feedPet{"pet", "lvUp", {"op", "petId", "count"}};
inline constexpr Request advancePet{"pet", "clsUp", {"op", "id"}};
inline constexpr Request petSkillFood = asking({"pet", "clsItemInfo"});
inline constexpr Request teachPet{"pet", "upPetSkl", {"id", "sklId"}};
inline constexpr Request sellPets{"pet", "sell", {{"cids", Joined}}};

inline constexpr Request collectSpirits{"yuan", "collect", {"t"}};
inline constexpr Request raiseCollectLevel{"yuan", "useItem"};
inline constexpr Request feedSpirit{"yuan", "lvUp", {"id", "ids"}};
inline constexpr Request collectAndConvert{"yuan", "exchangeExp", {"ids"}, GameValues};
inline constexpr Request buySpiritPills{"yuan", "exchangeItem", {"count"}, GameValues};
}  // namespace request
