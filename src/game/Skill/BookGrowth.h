#pragma once

#include "data/OwnedItem.h"
#include "engine/List.h"
#include "ui/ChangeView.h"
#include "ui/LevelBar.h"
#include "ui/RichText.h"

// How books of martial arts grow: fed with others they gain experience, and refining raises their properties in turn.
int maxBookLevel();

LevelProgress bookProgress(const OwnedItem& book,
                           long long gainedExperience = 0);  // once it has gained so much experience
List<PropertyChange> bookProperties(const OwnedItem& book,
                                    int additionalLevels = 0);  // what it gives, and would so many levels later
List<OwnedItem> bookFoodFor(const OwnedItem& book);             // that nobody will miss
long long bookFeedExperience(const OwnedItem& food);            // the experience that it gives
long long bookExperienceToMaxLevel(const OwnedItem& book);      // until it is at its highest level
long long feedingCostSilver(const OwnedItem& book, long long gained);

// What comes with a level that the book has reached, or is still to reach.
struct LevelProperty {
    int propertyId, minLevel;
    double value;
};
List<LevelProperty> levelPropertiesOf(const OwnedItem& book);
RichString levelPropertiesText(const OwnedItem& book);  // a line each; what is still to come is grey

// A property that refining raises.
struct RefinedProperty {
    int propertyId;
    double valuePerRefinement;     // what refining it once adds
    int refineCount;               // that it was refined
    bool isRaisedInCycle, isNext;  // raised since all were equal; the one that is next

    double value() const { return valuePerRefinement * refineCount; }
};
List<RefinedProperty> refinedProperties(const OwnedItem& book,
                                        int refineCount);  // after so many steps; none: it cannot be
bool isFullyRefined(const OwnedItem& book, int refineCount);

// The book as the server tells it.
void applyBookFeeding(const OwnedItem& book, const Json& state);
void applyBookRefining(const OwnedItem& book, const Json& state);
