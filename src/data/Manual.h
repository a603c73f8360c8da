#pragma once
#include <string>
#include <utility>

#include "data/Json.h"
#include "engine/List.h"

// A manual is studied floor by floor. All floors have the same number of points, and each point raises some properties.
// When all points of a floor are studied, a breakthrough leads to the next floor.
enum class ManualAction { Study, BreakThrough, NothingLeft };
ManualAction nextManualAction(int manualId, int floorNumber, int studiedPointsOnFloor);

Json manualPointRow(int manualId, int floorNumber, int pointNumberOnFloor);

// Property ids and values: with that many points of the floor studied, or with the whole manual studied.
List<std::pair<int, double>> manualProperties(int manualId, int floorNumber, int studiedPointsOnFloor);
List<std::pair<int, double>> fullManualProperties(int manualId);

// What a manual teaches: a talent, or a skill that replaces the hero's ordinary attack or rage attack. It gets better
// with each floor.
struct ManualAbility {
    enum Kind { Talent, OrdinaryAttack, RageAttack };
    std::string name, description;
    int floorCount = 0;
    Kind kind = OrdinaryAttack;
    std::string titleWithSkillKind() const;  // 【怒技】桃园之誓
};
ManualAbility manualAbilityAt(int manualId, int floorNumber);
