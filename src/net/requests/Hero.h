#pragma once
#include "net/Request.h"

// Heroes and their growth, the collection book and the furnace.
namespace request {
inline constexpr Request heroInfo = asking({"card", "msg", {"cid"}});
inline constexpr Request lockHero{"card", "lock", {"id", "lock"}};
inline constexpr Request strengtheningPreview = asking({"card", "lvUp", {{"op", 1}, {"cids", Joined}}, {.silver = "2"}});
inline constexpr Request strengthenHero{"card", "lvUp", {{"op", 2}, {"cids", Joined}}, {.silver = "2"}};
inline constexpr Request advancementPreview = asking({"card", "clsUp", {{"op", "1"}, "id"}});
inline constexpr Request advanceHero{"card", "clsUp", {{"op", "2"}, "id"}};
inline constexpr Request soulsPreview = asking({"card", "soulUp", {{"op", 1}, "id", {"n", 1}}, {.silver = "2"}});
inline constexpr Request feedSouls{"card", "soulUp", {{"op", 2}, "id", "n"}, {.silver = "2"}};
inline constexpr Request upgradeTalent{"card", "shenUp", {"id", "ind"}};
inline constexpr Request resetTalents{"card", "shenReset", {"id"}};
inline constexpr Request sellHeroes{"card", "sell", {{"cids", Joined}}, {.silver = "1.1"}};

inline constexpr Request collectionBook = asking({"handbook", "getAll", {"flag"}});

inline constexpr Request furnaceList = asking({"furnace", "flist"});
inline constexpr Request melt{"furnace", "furnace", {{"type", AsText}, "ids"}};
inline constexpr Request rebornInFurnace{"furnace", "reborn", {{"type", AsText}, "id"}, {.gold = "4", .fullBags = "3"}};
}  // namespace request
