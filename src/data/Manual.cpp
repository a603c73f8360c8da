/*
 * Works out a manual's progress, bonuses and taught ability from tables. Callers count points
 * within a floor, but the property table numbers them through the whole manual, so lookups convert
 * floor and point into one running number first. Bonuses are then the sum of the rows up to that
 * number.
 */
#include "data/Manual.h"

#include <limits>
#include <map>

#include "data/OptionalColumnsRegistrar.h"
#include "data/Tables.h"
#include "data/Texts.h"

namespace {

const OptionalColumnsRegistrar optionalColumns{"data_mijiatt_mijiatt", {"type"}};

Json manualRow(int manualId) {
    return table("data_miji_miji").find(manualId);
}

List<std::pair<int, double>> propertiesUpTo(int manualId, long long lastPoint) {
    // The map merges rows that raise the same property and returns the ids in ascending order. A
    // row with several properties adds its full number to each.
    std::map<int, double> sums;
    for (const Json& row : table("data_mijiatt_mijiatt").rows())
        if (row["attarr"].toInt() == manualId && row["lv"].toInt() <= lastPoint)
            for (const Json& property : row["type"]) sums[property.toInt()] += row["number"].toDouble();
    return {sums.begin(), sums.end()};
}

}  // namespace

ManualAction nextManualAction(int manualId, int floorNumber, int studiedPointsOnFloor) {
    const Json row = manualRow(manualId);
    if (studiedPointsOnFloor < row["number"].toInt()) return ManualAction::Study;
    // Reached only with the floor fully studied; the top floor has no breakthrough.
    return floorNumber < row["height"].toInt() ? ManualAction::BreakThrough : ManualAction::NothingLeft;
}

Json manualPointRow(int manualId, int floorNumber, int pointNumberOnFloor) {
    // With 10 points per floor, point 4 on floor 3 is 2 * 10 + 4 = 24.
    const long long pointInManual = (floorNumber - 1ll) * manualRow(manualId)["number"].toInt() + pointNumberOnFloor;
    return table("data_mijiatt_mijiatt").firstWhere([=](const Json& row) {
        return row["attarr"].toInt() == manualId && row["lv"].toInt() == pointInManual;
    });
}

List<std::pair<int, double>> manualProperties(int manualId, int floorNumber, int studiedPointsOnFloor) {
    return propertiesUpTo(manualId, (floorNumber - 1ll) * manualRow(manualId)["number"].toInt() + studiedPointsOnFloor);
}

List<std::pair<int, double>> fullManualProperties(int manualId) {
    // With the largest possible limit, no point of the manual is left out.
    return propertiesUpTo(manualId, std::numeric_limits<long long>::max());
}

std::string ManualAbility::titleWithSkillKind() const {
    return (kind == Talent ? "" : tr(kind == RageAttack ? "@AngrySkill" : "@NormalSkill")) + name;
}

ManualAbility manualAbilityAt(int manualId, int floorNumber) {
    const Json row = manualRow(manualId);
    // Floor 0 shows the ability of the first floor instead of giving index -1.
    const int index = std::max(floorNumber, 1) - 1;
    if (row["type"].toInt() != 1) {
        // Skill manuals list one skill id per floor.
        const Json skill = table("data_battleskill_battleskill").find(row["skill"][index]);
        const bool isRageAttack = skill.has("rageSpriteName");
        return {skill["name"].toString(), skill["desc"].toString(), row["height"].toInt(),
                isRageAttack ? ManualAbility::RageAttack : ManualAbility::OrdinaryAttack};
    }
    // Talent manuals have a single id instead, whose row lists the talents by floor.
    const Json talents = table("data_shentong_shentong").find(row["skill"][0]);
    const Json talent = table("data_talent_talent").find(talents["arr_talent"][index]);
    return {talent["name"].toString(), talent["type"].toString(), int(talents["arr_cond"].listSize()),
            ManualAbility::Talent};
}
