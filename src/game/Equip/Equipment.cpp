/*
 * Calculates the values, costs and limits of equipment and writes the results of strengthening and
 * reforging back. A property's value is a table value growing with the level, plus a reforging
 * bonus; tempering is added only when values are shown, as it depends on the wearer. The record
 * holds the bonus twice, inside `base` and by itself in `props`, and both apply functions must
 * keep the two in step. The other functions only read the piece, the player and the tables.
 */
#include "game/Equip/Equipment.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Owned/Growth.h"

namespace {

// The table of costs has a column for each number of stars up to this one.
constexpr int maxStars = 5;

// The three lists of the row run in parallel, so one index serves them all. A value of 50 with an
// addition of 8 gives 130 at level 10. A property the row lacks gives 0, which callers take as
// absent.
double propertyValueAt(const Json& row, int propertyId, int level) {
    for (int i = 0; i < int(row["arr_nature"].listSize()); ++i)
        if (row["arr_nature"][i].toInt() == propertyId)
            return row["arr_value"][i].toDouble() + row["arr_addition"][i].toDouble() * level;
    return 0;
}

double bonusOf(const Json& bonuses, int propertyId) {
    for (const Json& bonus : bonuses)
        if (bonus["idx"].toInt() == propertyId) return bonus["val"].toDouble();
    return 0;
}

}  // namespace

std::string equipmentSlotName(const Item& piece) {
    constexpr const char* slots[] = {"@Helmet", "@Weapon", "@EarPiece", "@Armour"};
    // Positions count from 1: 2 picks the second name, while 0 falls back to the first and 9 to
    // the last.
    return tr(slots[std::clamp(piece.row()["pos"].toInt(), 1, int(std::size(slots))) - 1]);
}

List<PropertyChange> currentEquipmentProperties(const OwnedItem& piece, int temperingLevel) {
    List<PropertyChange> all;
    for (int i = 0; i < int(std::size(equipmentBasePropertyIds)); ++i) {
        const int propertyId = equipmentBasePropertyIds[i];
        // `base[i]` belongs to `equipmentBasePropertyIds[i]`, and its value already includes the
        // reforging bonus.
        const double value = valueWithTempering(piece.record["base"][i].toDouble(), piece.wornOrFittingSlotNumber,
                                                propertyId, temperingLevel);
        if (value > 0) all.push_back({value, value, propertyId});
    }
    for (const Json& bonus : piece.record["props"]) {
        const int propertyId = bonus["idx"].toInt();
        const double value = bonus["val"].toDouble();
        // A bonus whose property is already listed is skipped, since it is part of that base value
        // and would be shown twice.
        if (value > 0 && std::ranges::find(all, propertyId, &PropertyChange::propertyId) == all.end())
            all.push_back({value, value, propertyId});
    }
    return all;
}

int temperingLevelOf(const OwnedItem& piece, const LineUpHero* wearer) {
    // The slot is checked against the list's size because it becomes an index: with four levels
    // stored, slot 4 reads index 3 and slot 5 gives 0.
    const bool isWornBySlot = wearer && piece.lineUpSlotNumber > 0 && piece.wornOrFittingSlotNumber >= 1 &&
                              piece.wornOrFittingSlotNumber <= int(wearer->temperingLevels.size());
    return isWornBySlot ? wearer->temperingLevels[std::size_t(piece.wornOrFittingSlotNumber) - 1] : 0;
}

double temperingBonusShare(int equipmentSlot, int propertyId, int temperingLevel) {
    constexpr std::pair<int, const char*> columns[] = {
        {21, "arr_hp"}, {22, "arr_attack"}, {23, "arr_defense"}, {24, "arr_defenseM"}};
    const auto column = std::ranges::find(columns, propertyId, &std::pair<int, const char*>::first);
    // Level 0 must return here, as the lookup below would use index -1.
    if (temperingLevel < 1 || column == std::end(columns)) return 0;
    // The table holds ten-thousandths: at tempering level 3, an entry of 1000 at index 2 gives
    // 0.1.
    return table("data_equipquench_equipquench").find(equipmentSlot)[column->second][temperingLevel - 1].toDouble() /
           10000;
}

// Compares pieces for the same slot by the first property of `piece`, all at the level of `piece`.
// At level 20, a piece with 100 plus 8 per level has 260 and loses to one with 120 plus 9 per
// level, 300, even if that one is still at level 1. An equal value does not win, so `piece` never
// finds itself.
CheckedPointer<const OwnedItem> unwornPieceWithMorePotential(const OwnedItem& piece) {
    const int propertyId = piece.row()["arr_nature"][0].toInt();
    CheckedPointer<const OwnedItem> best;
    double bestValue = propertyValueAt(piece.row(), propertyId, piece.level);
    for (const OwnedItem& other : player().equipment().all()) {
        const double value = propertyValueAt(other.row(), propertyId, piece.level);
        if (other.lineUpSlotNumber > 0 || other.wornOrFittingSlotNumber != piece.wornOrFittingSlotNumber ||
            value <= bestValue)
            continue;
        bestValue = value;
        best = &other;
    }
    return best;
}

// The result is rounded up. Whole ten-thousandths keep 110% of 100 from becoming 111.
double valueWithTempering(double base, int equipmentSlot, int propertyId, int temperingLevel) {
    const double bonusPerTenThousand =
        std::round(10000 * temperingBonusShare(equipmentSlot, propertyId, temperingLevel));
    // A base of 105 with a share of 0.1 becomes 115.5 and is raised to 116. Without a bonus the
    // base is returned as it is, not rounded.
    return bonusPerTenThousand > 0 ? std::ceil(base * (10000 + bonusPerTenThousand) / 10000) : base;
}

int maxStrengthenLevel(std::optional<int> otherPlayerLevel) {
    // A player at level 30 can strengthen up to 60; without an argument the limit is that of the
    // player himself.
    return 2 * otherPlayerLevel.value_or(player().level());
}

List<PropertyChange> nextLevelChanges(const OwnedItem& piece, int fromLevel) {
    const Json row = piece.row();
    List<PropertyChange> all;
    for (const Json& property : row["arr_nature"]) {
        const int id = property.toInt();
        // Pure table values, without reforging or tempering, so only the differences match what
        // the piece gains before tempering.
        all.push_back({propertyValueAt(row, id, fromLevel), propertyValueAt(row, id, fromLevel + 1), id});
    }
    return all;
}

long long strengthenCostSilver(const OwnedItem& piece, int fromLevel) {
    // The price stands in the row of the level to be reached: going from 10 to 11 reads row 11.
    const Json costs = table("data_equipen_equipen").find(fromLevel + 1)["coin"];
    const long long baseCost = costs[std::clamp(piece.quality(), 1, maxStars) - 1].toLong();
    // Adding 5000 rounds to the nearest silver: 123 at a ratio of 9500 is 116.85 and becomes 117.
    // Without a ratio the base cost stays unchanged.
    return (baseCost * piece.row()["ratio"].toLong(10000) + 5000) / 10000;
}

// Without the setting `max_strengthen_num`, automatic strengthening goes on to the highest level.
long long maxAutoStrengthenCostSilver(const OwnedItem& piece, int fromLevel) {
    const int maxLevel = maxStrengthenLevel(),
              maxSteps = table("data_config_config").onlyRow()["max_strengthen_num"].toInt(maxLevel);
    // With a highest level of 60 and 10 steps, level 20 ends at 30 and level 55 at 60. From level
    // 60 on, the loop does not run and the cost is 0.
    const int endLevel = fromLevel < maxLevel - maxSteps ? fromLevel + maxSteps : maxLevel;
    long long totalCost = 0;
    for (int nextLevel = fromLevel; nextLevel < endLevel; ++nextLevel) {
        const long long cost = strengthenCostSilver(piece, nextLevel);
        if (cost == 0) break;  // The table has no more levels.
        totalCost += cost;
    }
    return totalCost;
}

long long maxReforgeBonus(const OwnedItem& piece, int propertyId) {
    const Json row = piece.row();
    for (int i = 0; i < int(row["arr_xilian"].listSize()); ++i)
        if (row["arr_xilian"][i].toInt() == propertyId)
            return static_cast<long long>(row["arr_beginning"][i].toDouble() * (1 + piece.level / 10.0) * 0.2);
    return 0;
}

// Values are worked out anew from the table, so the reforging bonus has to be added again or it
// would vanish from `base`.
void applyStrengthening(const OwnedItem& piece, int newLevel, const Json& newSalePriceSilver) {
    const Json row = piece.row(), bonuses = piece.record["props"];
    List<Json> base;
    for (const int propertyId : equipmentBasePropertyIds) {
        const double baseValue = propertyValueAt(row, propertyId, newLevel);
        base.push_back(baseValue > 0 ? Json(baseValue + bonusOf(bonuses, propertyId))
                                     : piece.record["base"][int(base.size())]);
    }
    applyGrowth(piece.kind, piece.instanceId, {{"level", newLevel}, {"silver", newSalePriceSilver}, {"base", base}});
}

void applyReforging(const OwnedItem& piece, const List<ReforgeableProperty>& properties) {
    List<Json> base(piece.record["base"].begin(), piece.record["base"].end());
    List<Json> bonuses(piece.record["props"].begin(), piece.record["props"].end());
    for (const ReforgeableProperty& property : properties) {
        // For a property that is not a base one, this is the number of base ids, past the end of a
        // `base` with one value per id.
        const auto slot = std::size_t(std::ranges::find(equipmentBasePropertyIds, property.propertyId) -
                                      std::begin(equipmentBasePropertyIds));
        // Sets the sum instead of adding to the old one: after 200 + 30, a new bonus of 40 gives
        // 240 and not 270. An entry of 0 is left alone.
        if (slot < base.size() && base[slot].toDouble() > 0) base[slot] = property.baseValue + property.reforgeBonus;
        const auto known =
            std::ranges::find(bonuses, property.propertyId, [](const Json& bonus) { return bonus["idx"].toInt(); });
        const Json entry = Json::object({{"idx", property.propertyId}, {"val", property.reforgeBonus}});
        // A known bonus is overwritten even with 0, so that a lost bonus does not linger; a new
        // one is added only above 0.
        if (known != bonuses.end())
            *known = entry;
        else if (property.reforgeBonus > 0)
            bonuses.push_back(entry);
    }
    applyGrowth(piece.kind, piece.instanceId, {{"base", base}, {"props", bonuses}});
}
