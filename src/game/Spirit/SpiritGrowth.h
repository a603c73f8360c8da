#pragma once
#include <functional>
#include <vector>

#include "game/Core/LevelCurve.h"
#include "ui/ChangeView.h"

// Spirits are fed with others, as long as they give their wearer something. The rest is food.
inline constexpr LevelCurve spiritLevels{"data_soul_soul", "arr_exp", "arr_sumexp", 5};

bool isFood(const Thing& spirit);
std::string spiritSort(const Thing& spirit);
std::vector<Owned> foodsForSpirit(const Owned& spirit);             // that nobody wears, and no better ones
long long spiritAsFood(const Owned& spirit);                        // the experience that it gives
std::vector<Change> spiritGives(const Owned& spirit, int atLevel);  // what it does now, and would at that level
std::vector<std::string> spiritLines(const Owned& spirit);          // the same in words

// The screen where it is fed, over the one that runs.
void feedSpirit(Scope& asking, const Owned& spirit);

// All about one of the player's own, and the way to feed it. With `change` another one can take its place.
void showSpirit(Scope& asking, const Owned& spirit, std::function<void()> change = {});
