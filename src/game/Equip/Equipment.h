#pragma once

#include "data/Owned.h"
#include "engine/List.h"
#include "game/Player/LineUp.h"
#include "ui/ChangeView.h"

// What pieces of equipment give, and what it takes to make them better. A worn piece gives more where its place in the
// line-up is tempered.

std::string slotName(const Thing& piece);  // where it is worn: 兵器

// What it gives as it is now: each of its properties once, reforging and tempering (0 to 10) included.
List<Change> givenBy(const Owned& piece, int tempered);
int temperedFor(const Owned& piece, const LineUpHero* wearer);  // how far its place is
double temperedShare(int slot, int property, int tempered);     // by how much that is more: 0.06
double temperedValue(double base, int slot, int property, int tempered);

int mostStrengthened(int owner = 0);                        // the level; it rises with that of its owner
List<Change> strengthening(const Owned& piece, int level);  // by the next one alone
long long strengthenCost(const Owned& piece, int level);    // in silver, for the next one
long long rowCost(const Owned& piece, int level);           // at most, for a row of blows
Maybe<const Owned> finerThan(const Owned& piece);           // that nobody wears: at the same level it gives more

// A property that reforging can raise.
struct Reforged {
    int property = 0;
    double own = 0, bonus = 0;  // by itself, and by reforging
    double pending = 0;         // by the last try, which is not kept yet
};
long long mostReforged(const Owned& piece, int property);  // at its level

// After requests that made it better: the player has it so at once.
void keepStrengthened(const Owned& piece, int level, const Value& worth);
void keepReforged(const Owned& piece, const List<Reforged>& all);
