/*
 * Describes the requests on books, manuals, meridians and famous heroes. Strengthening or refining
 * a book and studying a manual use one action for preview and deed, with `op` 1 under readOnly and
 * 2 without it.
 */
#pragma once
#include "net/RequestType.h"

// Books of martial arts, manuals, meridians and the favour of famous heroes.
namespace request {
inline constexpr RequestType bookStrengtheningPreview = readOnly({"gong", "lvUp", {{"op", 1}, {"cids", AsJoinedText}}, {.silver = "2"}});
inline constexpr RequestType strengthenBook{"gong", "lvUp", {{"op", 2}, {"cids", AsJoinedText}}, {.silver = "2"}};
inline constexpr RequestType bookRefiningPreview = readOnly({"gong", "propUp", {{"op", 1}, "id"}});
// The silver entry is on the deed alone, while for strengthening both the preview and the deed
// have one.
inline constexpr RequestType refineBook{"gong", "propUp", {{"op", 2}, "id"}, {.silver = "update.silver"}};
inline constexpr RequestType sellBooks{"gong", "sell", {{"cids", AsJoinedText}}, {.silver = "2"}};
// "cheats" is the target for manuals and has nothing to do with the cheats for test servers.
inline constexpr RequestType manualStudyPreview = readOnly({"cheats", "study", {"id", {"op", 1}}});
inline constexpr RequestType studyManual{"cheats", "study", {"id", {"op", 2}}};

inline constexpr RequestType meridianState = readOnly({"channel", "main", {}, {.gold = "3", .silver = "4"}});
inline constexpr RequestType openMeridianPoint{"channel", "lvUp", {"t"}, {.silver = "2"}};
inline constexpr RequestType resetMeridians{"channel", "reset", {}, {.gold = "2"}};

inline constexpr RequestType famousHeroes = readOnly({"road", "list"});
inline constexpr RequestType giveToFamousHero{"road", "use", {"cardId", "itemId", "multi"}};
}  // namespace request
