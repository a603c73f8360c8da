/*
 * Works out what tempering a slot costs, what it yields and how likely a lucky level-up is. The
 * constructor turns a record into a slot with a valid level; the other methods look up their
 * numbers in tables by slot and level, or combine them with the player's piece.
 */
#include "game/Equip/Tempering.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "game/Equip/Equipment.h"

namespace {

// Only the first properties in `equipmentBasePropertyIds` can be tempered.
constexpr int temperablePropertyCount = 4;

Json slotRow(int slot) {
    return table("data_equipquench_equipquench").find(slot);
}

}  // namespace

// The level is kept from 0 to maxLevel() because it serves as an index into the table's lists.
// Negative experience becomes 0.
TemperedSlot::TemperedSlot(const Json& record)
    : pieceInstanceId(record["id"]),
      itemId(record["resId"].toInt()),
      equipmentSlot(record["pos"].toInt()),
      level(std::clamp(record["cls"].toInt(), 0, maxLevel())),
      experienceSinceLevelUp(std::max(record["exp"].toDouble(), 0.)) {}

// True for a slot without a piece, for equipment that is up to date, or if the piece is found even
// in outdated equipment.
bool TemperedSlot::isPieceDataComplete() const {
    return pieceInstanceId.isEmpty() || !player().equipment().isOutdated() ||
           player().equipment().find(pieceInstanceId);
}

// The limit is read from the row of slot 1 and applied to every slot.
int TemperedSlot::maxLevel() {
    return slotRow(1)["limit"].toInt();
}

long long TemperedSlot::stoneCostPerTry() const {
    return slotRow(equipmentSlot)["arr_quench"][level].toLong();
}

long long TemperedSlot::silverCostPerTry() const {
    return slotRow(equipmentSlot)["arr_silver"][level].toLong();
}

double TemperedSlot::experiencePerTry() const {
    return slotRow(equipmentSlot)["arr_get_exp"][level].toDouble();
}

double TemperedSlot::experienceOfWholeLevel() const {
    return slotRow(equipmentSlot)["arr_exp"][level].toDouble();
}

// With 200 for the level, a quarter is 50, so 120 gives 1 + int(2.4) = 3. A full bar counts as
// quarter 1; this also covers a level that needs 0, so there is no division by zero.
int TemperedSlot::currentQuarterNumber() const {
    return experienceSinceLevelUp >= experienceOfWholeLevel()
               ? 1
               : std::clamp(1 + int(experienceSinceLevelUp / (experienceOfWholeLevel() / 4)), 1, 4);
}

// The chance starts anew in each quarter and rises with each try in it. With 120 of 200 and 10 per
// try, 2 tries fall into quarter 3; an addition of 50 and a start of 300 give (2 * 50 + 300) /
// 10000 = 0.04.
double TemperedSlot::luckyLevelUpChance() const {
    const Json row = table("data_quenchcrit_quenchcrit").find(level + 1);
    const int quarter = currentQuarterNumber();
    const double triesInQuarter =
        (experienceSinceLevelUp - experienceOfWholeLevel() * (quarter - 1) / 4) / experiencePerTry();
    return (triesInQuarter * row[fmt::format("crit_add{}", quarter)].toDouble() +
            row[fmt::format("crit_start{}", quarter)].toDouble()) /
           10000;
}

List<PropertyChange> TemperedSlot::nextLevelChanges(PropertySelection selection) const {
    const CheckedPointer<const OwnedItem> piece = player().equipment().find(pieceInstanceId);
    List<PropertyChange> changes;
    for (int i = 0; i < temperablePropertyCount; ++i) {
        const int propertyId = equipmentBasePropertyIds[i];
        // A piece that is not found counts as a base of 0, so only properties with a bonus are
        // listed.
        const double base = piece ? piece->record["base"][i].toDouble() : 0;
        const auto valueAt = [&](int temperingLevel) {
            return valueWithTempering(base, equipmentSlot, propertyId, temperingLevel);
        };
        // At the highest level this is the current level, so both values of a change are equal.
        const int nextLevel = std::min(level + 1, maxLevel());
        const double share = 100 * temperingBonusShare(equipmentSlot, propertyId, nextLevel);
        // A share of 0.125 is labelled " +12.5%". Properties without a bonus appear only on
        // request, and without a label.
        if (share > 0 || (selection == AllProperties && base > 0))
            changes.push_back(
                {valueAt(level), valueAt(nextLevel), propertyId, share > 0 ? fmt::format(" +{:g}%", share) : ""});
    }
    return changes;
}
