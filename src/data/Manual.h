#pragma once
#include <string>
#include <utility>

#include "data/Value.h"
#include "engine/List.h"

// A manual of martial arts is studied floor by floor, each with the same number of points. Once a floor is full, a
// breakthrough leads to the next one.
enum class ManualStep { Study, BreakThrough, Complete };  // what comes next; or nothing more does
ManualStep nextStep(int manual, int floor, int level);    // so many points of the floor are studied

// One of its points: the properties that it raises, and where it stands among the others of its floor.
Value manualPoint(int manual, int floor, int number);  // from 1

// What it gives so far, by the number of the property.
List<std::pair<int, double>> manualGives(int manual, int floor, int level);
List<std::pair<int, double>> manualGives(int manual);  // once all of it has been studied

// What comes with a floor: a talent, or a skill that takes the place of the hero's ordinary attack or of his rage
// attack.
struct Teaching {
    enum Kind { Talent, Ordinary, Rage };
    std::string name, text;
    int floors = 0;  // with which it gets better
    Kind kind = Ordinary;
    std::string title() const;  // with the kind of attack: 【怒技】桃园之誓
};
Teaching taughtBy(int manual, int floor);
