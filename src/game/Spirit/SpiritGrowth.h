#pragma once
#include <functional>

#include "engine/List.h"
#include "game/Owned/LevelCurve.h"
#include "ui/ChangeView.h"
#include "ui/ItemInfo.h"

// Spirits are fed with others, as long as they give their wearer something. The rest is food.
inline constexpr LevelCurve spiritLevels{"data_soul_soul", "arr_exp", "arr_sumexp", 5};

bool isFood(const Thing& spirit);
std::string spiritSort(const Thing& spirit);
List<Owned> foodsForSpirit(const Owned& spirit);             // that nobody wears, and no better ones
long long spiritAsFood(const Owned& spirit);                 // the experience that it gives
List<Change> spiritGives(const Owned& spirit, int atLevel);  // what it does now, and would at that level
List<std::string> spiritLines(const Owned& spirit);          // in words, shares in whole per cent

// The screen where it is fed, over the one that runs.
void feedSpirit(Widget& asking, const Owned& spirit);

// All about a spirit; of one's own with the way to feed it, and with `change` another one can take its place.
void showSpirit(const Owned& spirit, List<InfoLook::Action> actions = {});
void showOwnSpirit(Widget& asking, const Owned& spirit, std::function<void()> change = {});
