#pragma once
#include <functional>

#include "data/OwnedItem.h"

class Scope;

// Opens the popup in which one of the player's manuals is studied, after fetching the costs. `onClosed` is called when
// the popup closes, unless `owner` has ended.
void openManualStudy(Scope& owner, const OwnedItem& manual, std::function<void()> onClosed);

// Takes over the state of a manual from a reply and removes the manuals that were used up. If a hero wears the manual,
// the hero's properties become outdated.
void applyManualStudyReply(const OwnedItem& manual, const Json& reply);
