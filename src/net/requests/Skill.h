#pragma once
#include "net/Request.h"

// Books of martial arts, manuals, meridians and the favour of famous heroes.
namespace request {
inline constexpr Request strengthenBook{"gong", "lvUp", {"op", {"cids", Joined}}};
inline constexpr Request refineBook{"gong", "propUp", {"op", "id"}};
inline constexpr Request sellBooks{"gong", "sell", {{"cids", Joined}}};
inline constexpr Request studyManual{"cheats", "study", {"id", "op"}};

inline constexpr Request meridians = asking({"channel", "main"});
inline constexpr Request openMeridian{"channel", "lvUp", {"t"}};
inline constexpr Request resetMeridians{"channel", "reset"};

inline constexpr Request famousHeroes = asking({"road", "list"});
inline constexpr Request giveToHero{"road", "use", {"cardId", "itemId", "multi"}};
}  // namespace request
