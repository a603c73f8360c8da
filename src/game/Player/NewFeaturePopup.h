#pragma once

#include "data/Feature.h"
#include "engine/List.h"
#include "ui/Popup.h"

// Tells that a feature has opened. The player goes on; after the last he goes home if the guided start is to show him
// a button there.
class NewFeaturePopup : public Popup {
public:
    NewFeaturePopup(Feature feature, std::size_t remainingCount, const Handler& onSkipAll);
};

// One after the other, then `done`.
void announceFeatures(List<Feature> features, Scope::Handler then);
