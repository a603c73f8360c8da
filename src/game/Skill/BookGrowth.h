#pragma once

#include "data/Owned.h"
#include "engine/List.h"
#include "ui/ChangeView.h"
#include "ui/LevelBar.h"
#include "ui/RichText.h"

// How books of martial arts grow: fed with others they gain experience, and refining raises their properties in turn.
int mostBookLevel();

Progress progressOf(const Owned& book, long long gained = 0);  // once it has gained so much experience
List<Change> ratesOf(const Owned& book, int more = 0);         // what it gives, and would so many levels later
List<Owned> foodsFor(const Owned& book);                       // that nobody will miss
long long feedValueOf(const Owned& food);                      // the experience that it gives
long long wantedBy(const Owned& book);                         // until it is at its highest level
long long silverToFeed(const Owned& book, long long gained);

// What comes with a level that the book has reached, or is still to reach.
struct Unlocked {
    int property, level;
    double value;
};
List<Unlocked> unlockedBy(const Owned& book);
Words unlockedText(const Owned& book);  // a line each; what is still to come is grey

// A property that refining raises.
struct RefinedProperty {
    int property;
    double step;         // what refining it once adds
    int times;           // that it was refined
    bool inCycle, next;  // raised since all were equal; the one that is next

    double value() const { return step * times; }
};
List<RefinedProperty> refinementOf(const Owned& book, int count);  // after so many steps; none: it cannot be
bool isFullyRefined(const Owned& book, int count);

// The book as the server tells it.
void bookFed(const Owned& book, const Value& state);
void bookRefined(const Owned& book, const Value& state);
