#pragma once
#include "net/Request.h"

// Books of martial arts, manuals, meridians and the favour of famous heroes.
namespace request {
inline constexpr Request bookStrengtheningPreview = asking({"gong", "lvUp", {{"op", 1}, {"cids", Joined}}, {.silver = "2"}});
inline constexpr Request strengthenBook{"gong", "lvUp", {{"op", 2}, {"cids", Joined}}, {.silver = "2"}};
inline constexpr Request bookRefiningPreview = asking({"gong", "propUp", {{"op", 1}, "id"}});
inline constexpr Request refineBook{"gong", "propUp", {{"op", 2}, "id"}, {.silver = "update.silver"}};
inline constexpr Request sellBooks{"gong", "sell", {{"cids", Joined}}, {.silver = "2"}};
inline constexpr Request studyPreview = asking({"cheats", "study", {"id", {"op", 1}}});
inline constexpr Request studyManual{"cheats", "study", {"id", {"op", 2}}};

inline constexpr Request meridians = asking({"channel", "main", {}, {.gold = "3", .silver = "4"}});
inline constexpr Request openMeridian{"channel", "lvUp", {"t"}, {.silver = "2"}};
inline constexpr Request resetMeridians{"channel", "reset", {}, {.gold = "2"}};

inline constexpr Request famousHeroes = asking({"road", "list"});
inline constexpr Request giveToHero{"road", "use", {"cardId", "itemId", "multi"}};
}  // namespace request
