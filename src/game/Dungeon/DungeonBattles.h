#pragma once
#include <string>
#include <vector>

#include "data/Json.h"

class Navigator;
class Node;
void registerDungeonBattles(Navigator& navigator);  // elite dungeons, and robbing the rich

std::string activityDungeonName(int dungeon);

// One level of an activity, over the screen that runs.
struct ActivityFight {
    int dungeonId, difficulty;  // from 1
    std::string squadText;
    long long lineUpPower;
};
void startActivityFight(const Node& below, const ActivityFight& fight);

// Asks who goes to meet a true body, and lets them fight.
void chooseTrueBodyLineUp(const Node& below, int dungeon, const Json& detail);  // of actbattle/actDetail
