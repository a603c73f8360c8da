#pragma once
#include <functional>

#include "engine/List.h"
#include "game/Owned/LevelCurve.h"
#include "ui/ChangeView.h"
#include "ui/ItemInfo.h"

// Spirits are fed with others, as long as they give their wearer something. The rest is food.
inline constexpr LevelCurve spiritLevels{"data_soul_soul", "arr_exp", "arr_sumexp", 5};

bool isSpiritFood(const Item& spirit);
std::string spiritKindName(const Item& spirit);
List<OwnedItem> spiritFoodFor(const OwnedItem& spirit);   // that nobody wears, and no better ones
long long spiritFeedExperience(const OwnedItem& spirit);  // the experience that it gives
List<PropertyChange> spiritProperties(const OwnedItem& spirit,
                                      int atLevel);              // what it does now, and would at that level
List<std::string> spiritPropertyTexts(const OwnedItem& spirit);  // in words, shares in whole per cent

// The screen where it is fed, over the one that runs.
void openSpiritFeeding(Widget& below, const OwnedItem& spirit);

// All about a spirit; of one's own with the way to feed it, and with `change` another one can take its place.
void openSpirit(const OwnedItem& spirit, List<ItemInfoOptions::Action> actions = {});
void openOwnSpirit(Widget& below, const OwnedItem& spirit, std::function<void()> onReplace = {});
