#include "game/Meridian/Meridians.h"

#include <algorithm>

#include "data/Tables.h"
#include "data/Texts.h"

Meridians::Meridians(const Value& reply)
    : path_(std::clamp(reply["6"].toInt(), 0, paths)),
      next_(std::clamp(reply["2"].toInt(), 0, points)),
      level_(reply["5"].toInt()),
      stars_(reply["1"].toLong()),
      pills_(reply["7"].toLong()) {}

void Meridians::raised(int path, const Value& reply) {
    path_ = path;
    next_ = std::clamp(reply["4"].toInt(), 0, points);
    level_ = reply["3"].toInt();
    stars_ = reply["1"].toLong();
}

void Meridians::startAnew(const Value& reply) {
    path_ = 0;
    next_ = level_ = 1;
    stars_ = reply["1"].toLong();
    pills_ = reply["3"].toLong();
}

int Meridians::nextOn(int path) const {
    return path != path_ || path == 0 ? 1 : next_;
}

int Meridians::levelOf(int path, int point) const {
    if (path != path_ || path == 0) return 0;
    if (isComplete()) return MeridianPoint(path, point).levels();
    return std::max(point < next_ ? level_ : level_ - 1, 0);
}

MeridianPoint::MeridianPoint(int path, int point)
    : row_(table("data_jingmai_jingmai").first([=](const Value& row) {
          return row["type"].toInt() == path && row["order"].toInt() == point;
      })) {
    name = row_["name"].toString();
    effect = row_["describe"].toString();
    property = row_["nature"].toInt();
}

double MeridianPoint::gives(int level) const {
    double sum = 0;
    for (int reached = 1; reached <= std::min(level, levels()); ++reached) sum += adds(reached);
    return sum;
}

std::string meridianName(int path) {
    constexpr const char* names[] = {"@HardControl", "@HardDefence", "@HardAttack"};
    return tr(names[std::clamp(path, 1, Meridians::paths) - 1]);
}
