#include "data/Manual.h"

#include <limits>
#include <map>

#include "data/OptionalColumns.h"
#include "data/Tables.h"
#include "data/Texts.h"

namespace {

const OptionalColumns someValues{"data_mijiatt_mijiatt", {"type"}};

Json rowOf(int manual) {
    return table("data_miji_miji").find(manual);
}

List<std::pair<int, double>> givenUpTo(int manual, long long point) {
    std::map<int, double> sums;
    for (const Json& row : table("data_mijiatt_mijiatt").rows())
        if (row["attarr"].toInt() == manual && row["lv"].toInt() <= point)
            for (const Json& property : row["type"]) sums[property.toInt()] += row["number"].toDouble();
    return {sums.begin(), sums.end()};
}

}  // namespace

ManualStep nextManualStep(int manualId, int floor, int studiedPoints) {
    const Json row = rowOf(manualId);
    if (studiedPoints < row["number"].toInt()) return ManualStep::Study;
    return floor < row["height"].toInt() ? ManualStep::BreakThrough : ManualStep::NothingLeft;
}

Json manualPointRow(int manualId, int floor, int pointNumber) {
    const long long place = (floor - 1ll) * rowOf(manualId)["number"].toInt() + pointNumber;
    return table("data_mijiatt_mijiatt").firstWhere([=](const Json& row) {
        return row["attarr"].toInt() == manualId && row["lv"].toInt() == place;
    });
}

List<std::pair<int, double>> manualProperties(int manualId, int floor, int studiedPoints) {
    return givenUpTo(manualId, (floor - 1ll) * rowOf(manualId)["number"].toInt() + studiedPoints);
}

List<std::pair<int, double>> manualProperties(int manualId) {
    return givenUpTo(manualId, std::numeric_limits<long long>::max());
}

std::string ManualSkill::titleWithKind() const {
    return (kind == Talent ? "" : tr(kind == RageAttack ? "@AngrySkill" : "@NormalSkill")) + name;
}

ManualSkill manualSkillAt(int manualId, int floor) {
    const Json row = rowOf(manualId);
    const int index = std::max(floor, 1) - 1;
    if (row["type"].toInt() != 1) {
        const Json skill = table("data_battleskill_battleskill").find(row["skill"][index]);
        const bool rages = skill.has("rageSpriteName");  // it is called out
        return {skill["name"].toString(), skill["desc"].toString(), row["height"].toInt(),
                rages ? ManualSkill::RageAttack : ManualSkill::OrdinaryAttack};
    }
    const Json line = table("data_shentong_shentong").find(row["skill"][0]);
    const Json talent = table("data_talent_talent").find(line["arr_talent"][index]);
    return {talent["name"].toString(), talent["type"].toString(), int(line["arr_cond"].size()), ManualSkill::Talent};
}
