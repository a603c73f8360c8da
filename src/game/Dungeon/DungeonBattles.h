#pragma once
#include <string>
#include <vector>

#include "data/Value.h"

class Navigator;
class Node;
void addDungeonBattles(Navigator& navigator);  // elite dungeons, and robbing the rich

std::string activityName(int dungeon);

// One level of an activity, over the screen that runs.
struct ActivityFight {
    int dungeon, grade;  // from 1
    std::string lineUp;
    long long power;
};
void fightActivity(const Node& over, const ActivityFight& fight);

// Asks who goes to meet a true body, and lets them fight.
void chooseForTrueBody(const Node& over, int dungeon, const Value& detail);  // of actbattle/actDetail
