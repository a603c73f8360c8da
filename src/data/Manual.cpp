#include "data/Manual.h"

#include <limits>
#include <map>

#include "data/SomeRows.h"
#include "data/Tables.h"
#include "data/Texts.h"

namespace {

const SomeRows someValues{"data_mijiatt_mijiatt", {"type"}};

Value rowOf(int manual) {
    return table("data_miji_miji").find(manual);
}

List<std::pair<int, double>> givenUpTo(int manual, long long point) {
    std::map<int, double> sums;
    for (const Value& row : table("data_mijiatt_mijiatt").rows())
        if (row["attarr"].toInt() == manual && row["lv"].toInt() <= point)
            for (const Value& property : row["type"]) sums[property.toInt()] += row["number"].toDouble();
    return {sums.begin(), sums.end()};
}

}  // namespace

ManualStep nextStep(int manual, int floor, int level) {
    const Value row = rowOf(manual);
    if (level < row["number"].toInt()) return ManualStep::Study;
    return floor < row["height"].toInt() ? ManualStep::BreakThrough : ManualStep::Complete;
}

Value manualPoint(int manual, int floor, int number) {
    const long long place = (floor - 1ll) * rowOf(manual)["number"].toInt() + number;
    return table("data_mijiatt_mijiatt").first([=](const Value& row) {
        return row["attarr"].toInt() == manual && row["lv"].toInt() == place;
    });
}

List<std::pair<int, double>> manualGives(int manual, int floor, int level) {
    return givenUpTo(manual, (floor - 1ll) * rowOf(manual)["number"].toInt() + level);
}

List<std::pair<int, double>> manualGives(int manual) {
    return givenUpTo(manual, std::numeric_limits<long long>::max());
}

std::string Teaching::title() const {
    return (kind == Talent ? "" : tr(kind == Rage ? "@AngrySkill" : "@NormalSkill")) + name;
}

Teaching taughtBy(int manual, int floor) {
    const Value row = rowOf(manual);
    const int index = std::max(floor, 1) - 1;
    if (row["type"].toInt() != 1) {
        const Value skill = table("data_battleskill_battleskill").find(row["skill"][index]);
        const bool rages = skill.has("rageSpriteName");  // it is called out
        return {skill["name"].toString(), skill["desc"].toString(), row["height"].toInt(),
                rages ? Teaching::Rage : Teaching::Ordinary};
    }
    const Value line = table("data_shentong_shentong").find(row["skill"][0]);
    const Value talent = table("data_talent_talent").find(line["arr_talent"][index]);
    return {talent["name"].toString(), talent["type"].toString(), int(line["arr_cond"].size()), Teaching::Talent};
}
