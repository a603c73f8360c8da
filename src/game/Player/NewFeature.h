#pragma once
#include <vector>

#include "data/Features.h"
#include "ui/Popup.h"

// Tells that a feature has opened. The player goes on, or home if the guided start is to show him its button there.
class NewFeature : public Popup {
public:
    explicit NewFeature(OPENCHECK_TYPE feature);
};

// One after the other, then `done`.
void announce(std::vector<OPENCHECK_TYPE> features, Scope::Handler done);
