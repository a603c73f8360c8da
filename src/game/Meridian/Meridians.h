#pragma once
#include <string>

#include "data/Json.h"

// Three paths of eight points each run through the body. The points of a path gain levels in turn: all reach the first
// level, then all reach the second, and so on. Only one path can be used until the player pays for a reset.
class Meridians {
public:
    static constexpr int pathCount = 3, pointsPerPath = 8;

    explicit Meridians(const Json& reply);
    void loadRaisedPoint(int pathNumber, const Json& reply);
    void loadReset(const Json& reply);

    // This is 0 until the player has chosen a path.
    int startedPathNumber() const { return startedPathNumber_; }
    bool isStartedPathComplete() const { return startedPathNumber_ > 0 && nextPointNumber_ == 0 && nextLevel_ == 0; }
    // Returns 0 if all points of the path have reached the highest level.
    int nextPointNumberIfAny(int pathNumber) const;
    // The level is 0 while the point is closed.
    int pointLevel(int pathNumber, int pointNumber) const;
    long long starBalance() const { return starBalance_; }
    long long starPillCount() const { return starPillCount_; }

private:
    // The next step raises `nextPointNumber_` to `nextLevel_`.
    int startedPathNumber_ = 0, nextPointNumber_ = 1, nextLevel_ = 1;
    long long starBalance_ = 0, starPillCount_ = 0;
};

// A point and its levels from the tables.
struct MeridianPointDefinition {
    MeridianPointDefinition(int pathNumber, int pointNumber);

    std::string name, effectText;
    int propertyId = 0;
    int levelCount() const { return int(row_["arr_value"].listSize()); }
    // Adds up the values of all levels up to this one.
    double totalValue(int level) const;
    double valueGainAtLevel(int level) const { return row_["arr_value"][level - 1].toDouble(); }
    long long starCostOfLevel(int level) const { return row_["arr_star"][level - 1].toLong(); }
    long long silverCostOfLevel(int level) const { return row_["arr_coin"][level - 1].toLong(); }

private:
    Json row_;
};

std::string meridianName(int pathNumber);
