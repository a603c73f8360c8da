#include "data/Manual.h"

#include <limits>
#include <map>

#include "data/Tables.h"

namespace {

std::vector<std::pair<int, double>> givenUpTo(int manual, int level) {
    std::map<int, double> sums;
    for (const Value& point : table("data_mijiatt_mijiatt").rows())
        if (point["attarr"].toInt() == manual && point["lv"].toInt() <= level)
            for (const Value& property : point["type"]) sums[property.toInt()] += point["number"].toDouble();
    return {sums.begin(), sums.end()};
}

}  // namespace

ManualStep manualStep(int manual, int floor, int level) {
    const Value row = table("data_miji_miji").find(manual);
    const int levels = row["number"].toInt();
    if (levels <= 0) return {};
    if (level % levels != 0 || level / levels + 1 == floor) return {false, level % levels, false};
    return {true, levels, floor == row["height"].toInt()};
}

std::vector<std::pair<int, double>> manualGives(int manual, int floor, int level) {
    return givenUpTo(manual, (floor - 1) * table("data_miji_miji").find(manual)["number"].toInt() + level);
}

std::vector<std::pair<int, double>> manualGives(int manual) {
    return givenUpTo(manual, std::numeric_limits<int>::max());
}
