#pragma once
#include <functional>
#include <optional>
#include <string>

#include "data/Destination.h"
#include "data/Feature.h"
#include "engine/List.h"
#include "engine/NamedNodes.h"

// Returns whether the player can use a feature; if not, a toast names the level that unlocks it.
bool checkAccess(Feature feature);

// Makes the button grey and shows the level that unlocks its feature, if it is locked. The button still receives taps,
// whose handler calls `checkAccess`.
void updateFeatureLock(Node& button, Feature feature);

// Makes the button grey and shows a short condition below it, or removes both if the text is empty.
void setUnmetCondition(Node& button, const std::string& conditionText);

// A button that leads to another screen.
struct NavigationButton {
    std::string buttonName;
    Destination destination;
    std::optional<Feature> requiredFeature = {};
};
void makeNavigationButtonsTappable(NamedNodes& ui, const List<NavigationButton>& buttons,
                                   const std::function<void(Destination destination)>& openDestination);
