#pragma once
#include <string>

#include "data/Feature.h"

class Node;

// Returns whether the player can use a feature; if not, a toast names the level that unlocks it.
bool checkAccess(Feature feature);

// Makes the button grey and shows the level that unlocks its feature, if it is locked. The button still receives taps,
// whose handler calls `checkAccess`.
void updateFeatureLock(Node& button, Feature feature);

// Makes the button grey and shows a short condition below it, or removes both if the text is empty.
void greyOutWithCondition(Node& button, const std::string& conditionTextOrEmpty);
