/*
 * Derives the level of every point from the next point and the level it will reach, instead of
 * storing eight levels. Replies set this pair, under keys that differ from one kind of reply to
 * another. MeridianPointDefinition finds the table row of a point by path and order.
 */
#include "game/Meridian/Meridians.h"

#include <algorithm>

#include "data/Tables.h"
#include "data/Texts.h"

Meridians::Meridians(const Json& reply)
    : startedPathNumber_(std::clamp(reply["6"].toInt(), 0, pathCount)),
      nextPointNumber_(std::clamp(reply["2"].toInt(), 0, pointsPerPath)),
      nextLevel_(reply["5"].toInt()),
      starBalance_(reply["1"].toLong()),
      starPillCount_(reply["7"].toLong()) {}

void Meridians::loadRaisedPoint(int pathNumber, const Json& reply) {
    startedPathNumber_ = pathNumber;
    // A 0 is kept, because together with level 0 it marks a complete path.
    nextPointNumber_ = std::clamp(reply["4"].toInt(), 0, pointsPerPath);
    nextLevel_ = reply["3"].toInt();
    starBalance_ = reply["1"].toLong();
}

void Meridians::loadReset(const Json& reply) {
    startedPathNumber_ = 0;
    nextPointNumber_ = nextLevel_ = 1;
    starBalance_ = reply["1"].toLong();
    starPillCount_ = reply["3"].toLong();
}

int Meridians::nextPointNumberIfAny(int pathNumber) const {
    return pathNumber != startedPathNumber_ || pathNumber == 0 ? 1 : nextPointNumber_;
}

int Meridians::pointLevel(int pathNumber, int pointNumber) const {
    if (pathNumber != startedPathNumber_ || pathNumber == 0) return 0;
    // The formula below would give 0 here, as both numbers are 0 on a complete path.
    if (isStartedPathComplete()) return MeridianPointDefinition(pathNumber, pointNumber).levelCount();
    // With next point 4 and next level 3, points 1 to 3 have level 3 and points 4 to 8 have level
    // 2.
    return std::max(pointNumber < nextPointNumber_ ? nextLevel_ : nextLevel_ - 1, 0);
}

MeridianPointDefinition::MeridianPointDefinition(int pathNumber, int pointNumber)
    : row_(table("data_jingmai_jingmai").firstWhere([=](const Json& row) {
          return row["type"].toInt() == pathNumber && row["order"].toInt() == pointNumber;
      })) {
    name = row_["name"].toString();
    effectText = row_["describe"].toString();
    propertyId = row_["nature"].toInt();
}

double MeridianPointDefinition::totalValue(int level) const {
    double sum = 0;
    // The table holds gains per level: with gains of 5, 5 and 10, level 2 gives 10.
    for (int reachedLevel = 1; reachedLevel <= std::min(level, levelCount()); ++reachedLevel)
        sum += valueGainAtLevel(reachedLevel);
    return sum;
}

std::string meridianName(int pathNumber) {
    constexpr const char* names[] = {"@HardControl", "@HardDefence", "@HardAttack"};
    return tr(names[std::clamp(pathNumber, 1, Meridians::pathCount) - 1]);
}
