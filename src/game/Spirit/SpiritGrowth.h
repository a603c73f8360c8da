#pragma once
#include <functional>

#include "engine/List.h"
#include "game/Owned/LevelCurve.h"
#include "ui/ChangeView.h"
#include "ui/ItemInfo.h"

// Spirits with properties can be fed with others. Spirits without properties are only food.
inline constexpr LevelCurve spiritLevels{"data_soul_soul", "arr_exp", "arr_sumexp", 5};

bool isFoodPill(const Item& spirit);
std::string spiritKindName(const Item& spirit);
// Returns the spirits that no hero wears and that are not better than this one.
List<OwnedItem> spiritFoodFor(const OwnedItem& spirit);
long long spiritExperienceAsFood(const OwnedItem& spirit);
// Returns the current properties and those at the new level.
List<PropertyChange> spiritPropertyChanges(const OwnedItem& spirit, int newLevel);
List<std::string> spiritPropertyTexts(const OwnedItem& spirit);

void openSpiritFeedingScene(Widget& opener, const OwnedItem& spirit);

// Opens the details of a spirit.
void openSpiritInfo(const OwnedItem& spirit, List<ItemInfoOptions::ActionButton> actions = {});
// Opens the details with a button for feeding, and with one for replacing the spirit if `onReplace` is set.
void openOwnSpiritInfo(Widget& opener, const OwnedItem& spirit, std::function<void()> onReplace = {});
