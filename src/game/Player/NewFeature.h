#pragma once

#include "data/Features.h"
#include "engine/List.h"
#include "ui/Popup.h"

// Tells that a feature has opened. The player goes on; after the last he goes home if the guided start is to show him
// a button there.
class NewFeature : public Popup {
public:
    NewFeature(OPENCHECK_TYPE feature, std::size_t more, const Handler& skip);
};

// One after the other, then `done`.
void announce(List<OPENCHECK_TYPE> features, Scope::Handler done);
