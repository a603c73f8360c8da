#pragma once
#include <string>

#include "data/Json.h"

// Three paths run through the body, of eight points each. The points of a path are raised in turn, all to the first
// level, then all to the second, and so on. Whoever has begun with one path stays with it until he pays to start anew.
class Meridians {
public:
    static constexpr int pathCount = 3, pointsPerPath = 8;

    explicit Meridians(const Json& reply);
    void loadRaisedPoint(int path, const Json& reply);
    void loadReset(const Json& reply);

    int startedPath() const { return startedPath_; }  // that he has begun with; 0: none
    bool isComplete() const { return startedPath_ > 0 && nextPoint_ == 0 && nextLevel_ == 0; }
    int nextPointOn(int path) const;            // the point that the next step raises; 0: all is done there
    int pointLevel(int path, int point) const;  // 0: it is still closed
    long long starBalance() const { return starBalance_; }
    long long pillCount() const { return pillCount_; }

private:
    int startedPath_ = 0, nextPoint_ = 1, nextLevel_ = 1;  // the point, and the level to which it is raised next
    long long starBalance_ = 0, pillCount_ = 0;
};

// A point as the tables have it.
struct MeridianPoint {
    MeridianPoint(int path, int point);

    std::string name, effectText;
    int propertyId = 0;
    int levelCount() const { return int(row_["arr_value"].size()); }
    double totalValue(int level) const;  // in all
    double valueOfLevel(int level) const { return row_["arr_value"][level - 1].toDouble(); }
    long long starCost(int level) const { return row_["arr_star"][level - 1].toLong(); }
    long long silverCost(int level) const { return row_["arr_coin"][level - 1].toLong(); }

private:
    Json row_;
};

std::string meridianName(int path);
