#include "game/Meridian/Meridians.h"

#include <algorithm>

#include "data/Tables.h"
#include "data/Texts.h"

Meridians::Meridians(const Json& reply)
    : startedPath_(std::clamp(reply["6"].toInt(), 0, pathCount)),
      nextPoint_(std::clamp(reply["2"].toInt(), 0, pointsPerPath)),
      nextLevel_(reply["5"].toInt()),
      starBalance_(reply["1"].toLong()),
      pillCount_(reply["7"].toLong()) {}

void Meridians::loadRaisedPoint(int path, const Json& reply) {
    startedPath_ = path;
    nextPoint_ = std::clamp(reply["4"].toInt(), 0, pointsPerPath);
    nextLevel_ = reply["3"].toInt();
    starBalance_ = reply["1"].toLong();
}

void Meridians::loadReset(const Json& reply) {
    startedPath_ = 0;
    nextPoint_ = nextLevel_ = 1;
    starBalance_ = reply["1"].toLong();
    pillCount_ = reply["3"].toLong();
}

int Meridians::nextPointOn(int path) const {
    return path != startedPath_ || path == 0 ? 1 : nextPoint_;
}

int Meridians::pointLevel(int path, int point) const {
    if (path != startedPath_ || path == 0) return 0;
    if (isComplete()) return MeridianPoint(path, point).levelCount();
    return std::max(point < nextPoint_ ? nextLevel_ : nextLevel_ - 1, 0);
}

MeridianPoint::MeridianPoint(int path, int point)
    : row_(table("data_jingmai_jingmai").firstWhere([=](const Json& row) {
          return row["type"].toInt() == path && row["order"].toInt() == point;
      })) {
    name = row_["name"].toString();
    effectText = row_["describe"].toString();
    propertyId = row_["nature"].toInt();
}

double MeridianPoint::totalValue(int level) const {
    double sum = 0;
    for (int reachedLevel = 1; reachedLevel <= std::min(level, levelCount()); ++reachedLevel)
        sum += valueOfLevel(reachedLevel);
    return sum;
}

std::string meridianName(int path) {
    constexpr const char* names[] = {"@HardControl", "@HardDefence", "@HardAttack"};
    return tr(names[std::clamp(path, 1, Meridians::pathCount) - 1]);
}
