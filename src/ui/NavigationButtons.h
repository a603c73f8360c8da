#pragma once
#include <functional>
#include <optional>
#include <string>

#include "data/Destination.h"
#include "data/Feature.h"
#include "engine/List.h"
#include "engine/NamedNodes.h"

// Whether a feature is open for the player; if not, a message says from when.
bool checkAccess(Feature feature);

// Shows on a button whether its feature is open: if not, it is grey and tells the level from which on it will be. It
// still takes taps, whose handler asks `checkAccess`.
void showFeatureLock(Node& button, Feature feature);

// The same for any other condition, in a few words; "" once it is met.
void showCondition(Node& button, const std::string& condition);

// The buttons of a screen that lead elsewhere, some of them only once a feature is open.
struct NavigationButton {
    std::string buttonName;
    Destination destination;
    std::optional<Feature> requiredFeature = {};
};
void connectNavigationButtons(NamedNodes& ui, const List<NavigationButton>& buttons,
                              const std::function<void(Destination to)>& openDestination);
