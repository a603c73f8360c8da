#include "game/Owned/LevelCurve.h"

#include <algorithm>

#include "data/Tables.h"

long long LevelCurve::at(const char* column, const Owned& thing, int level) const {
    return table(name).find(level + 1)[column][std::clamp(thing.quality(), 1, 5) - 1].toLong();
}

int LevelCurve::highest() const {
    return table("data_shangxiansheding_shangxiansheding").find(limit)["level"].toInt();
}

Progress LevelCurve::progressOf(const Owned& thing, long long gained) const {
    const int most = highest();
    int level = std::max(thing.level, 0);
    long long exp = thing.exp + gained;
    for (; gained > 0 && level < most && exp >= at(step, thing, level); ++level) exp -= at(step, thing, level);
    return {level, double(exp), level < most ? double(at(step, thing, level)) : 0};
}

long long LevelCurve::gatheredBy(const Owned& thing) const {
    return at(sum, thing, thing.level) + thing.exp;
}

long long LevelCurve::wantedBy(const Owned& thing) const {
    return std::max(at(sum, thing, highest()) - gatheredBy(thing), 0ll);
}
