#pragma once
#include <string>
#include <utility>

#include "data/Json.h"
#include "engine/List.h"

// A manual of martial arts is studied floor by floor, each with the same number of points. Once a floor is full, a
// breakthrough leads to the next one.
enum class ManualStep { Study, BreakThrough, NothingLeft };             // what comes next; or nothing more does
ManualStep nextManualStep(int manualId, int floor, int studiedPoints);  // so many points of the floor are studied

// One of its points: the properties that it raises, and where it stands among the others of its floor.
Json manualPointRow(int manualId, int floor, int pointNumber);  // from 1

// What it gives so far, by the number of the property.
List<std::pair<int, double>> manualProperties(int manualId, int floor, int studiedPoints);
List<std::pair<int, double>> manualProperties(int manualId);  // once all of it has been studied

// What comes with a floor: a talent, or a skill that takes the place of the hero's ordinary attack or of his rage
// attack.
struct ManualSkill {
    enum Kind { Talent, OrdinaryAttack, RageAttack };
    std::string name, description;
    int floorCount = 0;  // with which it gets better
    Kind kind = OrdinaryAttack;
    std::string titleWithKind() const;  // with the kind of attack: 【怒技】桃园之誓
};
ManualSkill manualSkillAt(int manualId, int floor);
