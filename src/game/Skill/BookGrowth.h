#pragma once

#include "data/OwnedItem.h"
#include "engine/List.h"
#include "ui/ChangeView.h"
#include "ui/LevelBar.h"
#include "ui/RichText.h"

// The rules by which books improve. Feeding gives them experience, and refining raises their properties in turn.
int maxBookLevel();

// Returns the progress that the book will have after gaining this experience.
LevelProgress bookProgress(const OwnedItem& book, long long gainedExperience = 0);
// Returns the current properties and those after so many additional levels.
List<PropertyChange> bookPropertyChanges(const OwnedItem& book, int additionalLevels = 0);
// Returns the books that can be fed to this one and are not in use.
List<OwnedItem> bookFoodFor(const OwnedItem& book);
long long bookExperienceAsFood(const OwnedItem& food);
long long bookExperienceToMaxLevel(const OwnedItem& book);
long long bookFeedingCostSilver(const OwnedItem& book, long long gainedExperience);

// A property that a book gains at a certain level.
struct PropertyUnlock {
    int propertyId, minLevel;
    double value;
};
List<PropertyUnlock> propertyUnlocksOf(const OwnedItem& book);
// Writes each property on its own line. Those of higher levels are grey.
RichString propertyUnlocksText(const OwnedItem& book);

// A property that refining raises.
struct RefinedProperty {
    int propertyId;
    double valuePerRefinement;
    int refineCount;
    // The properties are refined in turn. In each cycle, every property is raised once.
    bool wasRaisedThisCycle, isNext;

    double value() const { return valuePerRefinement * refineCount; }
};
// Returns the properties after so many refinements, or an empty list if the book cannot be refined.
List<RefinedProperty> refinedProperties(const OwnedItem& book, int totalRefineCount);
bool isFullyRefined(const OwnedItem& book, int totalRefineCount);

// These functions take over the state of a book from a reply.
void applyFedBookState(const OwnedItem& book, const Json& state);
void applyRefinedBookState(const OwnedItem& book, const Json& state);
