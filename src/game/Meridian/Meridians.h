#pragma once
#include <string>

#include "data/Value.h"

// Three paths run through the body, of eight points each. The points of a path are raised in turn, all to the first
// level, then all to the second, and so on. Whoever has begun with one path stays with it until he pays to start anew.
class Meridians {
public:
    static constexpr int paths = 3, points = 8;

    explicit Meridians(const Value& reply);
    void raised(int path, const Value& reply);
    void startAnew(const Value& reply);

    int path() const { return path_; }  // that he has begun with; 0: none
    bool isComplete() const { return path_ > 0 && next_ == 0 && level_ == 0; }
    int nextOn(int path) const;              // the point that the next step raises; 0: all is done there
    int levelOf(int path, int point) const;  // 0: it is still closed
    long long stars() const { return stars_; }
    long long pills() const { return pills_; }

private:
    int path_ = 0, next_ = 1, level_ = 1;  // the point, and the level to which it is raised next
    long long stars_ = 0, pills_ = 0;
};

// A point as the tables have it.
struct MeridianPoint {
    MeridianPoint(int path, int point);

    std::string name, effect;
    int property = 0;
    int levels() const { return int(row_["arr_value"].size()); }
    double gives(int level) const;  // in all
    double adds(int level) const { return row_["arr_value"][level - 1].toDouble(); }
    long long stars(int level) const { return row_["arr_star"][level - 1].toLong(); }
    long long silver(int level) const { return row_["arr_coin"][level - 1].toLong(); }

private:
    Value row_;
};

std::string meridianName(int path);
