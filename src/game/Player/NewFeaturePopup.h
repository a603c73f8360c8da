#pragma once

#include "data/Feature.h"
#include "engine/List.h"
#include "ui/Popup.h"

// Announces that a feature has opened. After the last announcement, the player goes to the home screen if the guide
// points at a button there.
class NewFeaturePopup : public Popup {
public:
    NewFeaturePopup(Feature feature, std::size_t remainingFeatureCount, const Handler& onSkipAll);
};

// Announces one feature after the other, then calls `then`.
void announceFeatures(List<Feature> features, Scope::Handler then);
