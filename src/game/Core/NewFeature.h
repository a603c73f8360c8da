#pragma once
#include <vector>

#include "data/Constants.h"
#include "ui/Popup.h"

// Tells that a feature has opened. From here the player goes on, or home, where its button is.
class NewFeature : public Popup {
public:
    explicit NewFeature(OPENCHECK_TYPE feature);
};

// One after the other, then `done`.
void announce(std::vector<OPENCHECK_TYPE> features, Scope::Handler done);
