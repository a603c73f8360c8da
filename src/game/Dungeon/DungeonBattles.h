#pragma once
#include <string>
#include <vector>

#include "data/Json.h"

class Navigator;
class Node;

// Registers the battles that are screens of their own: elite dungeons and "robbing the rich".
void registerEliteAndRobberyBattles(Navigator& navigator);

// A fight in an activity dungeon. Difficulties count from 1.
struct ActivityDungeonFight {
    int dungeonId, difficultyNumber;
    std::string encodedSquad;
    long long squadPower;
};
void startActivityDungeonFight(const Node& nodeOnScreenBelow, const ActivityDungeonFight& fight);

// Lets the player choose a squad for a true body dungeon and then starts the fight. `detailsReply` is the
// reply to `request::activityDungeonDetails`.
void chooseTrueBodySquadThenFight(const Node& nodeOnScreenBelow, int dungeonId, const Json& detailsReply);
