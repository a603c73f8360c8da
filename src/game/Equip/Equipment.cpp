#include "game/Equip/Equipment.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Owned/Growth.h"

namespace {

// The table of costs has a column for each number of stars up to this one.
constexpr int mostStars = 5;

double valueAt(const Json& row, int property, int level) {
    for (int i = 0; i < int(row["arr_nature"].size()); ++i)
        if (row["arr_nature"][i].toInt() == property)
            return row["arr_value"][i].toDouble() + row["arr_addition"][i].toDouble() * level;
    return 0;
}

double bonusOf(const Json& bonuses, int property) {
    for (const Json& bonus : bonuses)
        if (bonus["idx"].toInt() == property) return bonus["val"].toDouble();
    return 0;
}

}  // namespace

std::string equipmentSlotName(const Item& piece) {
    constexpr const char* slots[] = {"@Helmet", "@Weapon", "@EarPiece", "@Armour"};
    return tr(slots[std::clamp(piece.row()["pos"].toInt(), 1, int(std::size(slots))) - 1]);
}

List<PropertyChange> equipmentProperties(const OwnedItem& piece, int temperingLevel) {
    List<PropertyChange> all;
    for (int i = 0; i < int(std::size(equipmentBasePropertyIds)); ++i) {
        const int property = equipmentBasePropertyIds[i];
        const double value =
            valueWithTempering(piece.record["base"][i].toDouble(), piece.equipmentSlot, property, temperingLevel);
        if (value > 0) all.push_back({value, value, property});
    }
    for (const Json& bonus : piece.record["props"]) {
        const int property = bonus["idx"].toInt();
        const double value = bonus["val"].toDouble();
        if (value > 0 && std::ranges::find(all, property, &PropertyChange::propertyId) == all.end())
            all.push_back({value, value, property});
    }
    return all;
}

int temperingLevelOf(const OwnedItem& piece, const LineUpHero* wearer) {
    const bool fits = wearer && piece.lineUpSlot > 0 && piece.equipmentSlot >= 1 &&
                      piece.equipmentSlot <= int(wearer->temperingLevels.size());
    return fits ? wearer->temperingLevels[std::size_t(piece.equipmentSlot) - 1] : 0;
}

double temperingBonusShare(int slot, int property, int temperingLevel) {
    constexpr std::pair<int, const char*> columns[] = {
        {21, "arr_hp"}, {22, "arr_attack"}, {23, "arr_defense"}, {24, "arr_defenseM"}};
    const auto column = std::ranges::find(columns, property, &std::pair<int, const char*>::first);
    if (temperingLevel < 1 || column == std::end(columns)) return 0;
    return table("data_equipquench_equipquench").find(slot)[column->second][temperingLevel - 1].toDouble() / 10000;
}

CheckedPointer<const OwnedItem> betterUnwornPiece(const OwnedItem& piece) {
    const int property = piece.row()["arr_nature"][0].toInt();
    CheckedPointer<const OwnedItem> finest;
    double most = valueAt(piece.row(), property, piece.level);
    for (const OwnedItem& other : player().equipment().all()) {
        const double value = valueAt(other.row(), property, piece.level);
        if (other.lineUpSlot > 0 || other.equipmentSlot != piece.equipmentSlot || value <= most) continue;
        most = value;
        finest = &other;
    }
    return finest;
}

// The result is rounded up. Whole ten-thousandths keep 110% of 100 from becoming 111.
double valueWithTempering(double base, int slot, int property, int temperingLevel) {
    const double more = std::round(10000 * temperingBonusShare(slot, property, temperingLevel));
    return more > 0 ? std::ceil(base * (10000 + more) / 10000) : base;
}

int maxStrengthenLevel(int ownerLevel) {
    return 2 * (ownerLevel ? ownerLevel : player().level());
}

List<PropertyChange> nextLevelGains(const OwnedItem& piece, int level) {
    const Json row = piece.row();
    List<PropertyChange> all;
    for (const Json& property : row["arr_nature"]) {
        const int id = property.toInt();
        all.push_back({valueAt(row, id, level), valueAt(row, id, level + 1), id});
    }
    return all;
}

long long strengthenCostSilver(const OwnedItem& piece, int level) {
    const Json costs = table("data_equipen_equipen").find(level + 1)["coin"];
    const long long usual = costs[std::clamp(piece.qualityOverride, 1, mostStars) - 1].toLong();
    return (usual * piece.row()["ratio"].toLong(10000) + 5000) / 10000;
}

// Without the setting `max_strengthen_num`, automatic strengthening goes on to the highest level.
long long maxAutoStrengthenCost(const OwnedItem& piece, int level) {
    const int most = maxStrengthenLevel(),
              levels = table("data_config_config").onlyRow()["max_strengthen_num"].toInt(most);
    const int end = level < most - levels ? level + levels : most;
    long long all = 0;
    for (int next = level; next < end; ++next) {
        const long long cost = strengthenCostSilver(piece, next);
        if (cost == 0) break;  // The table has no more levels.
        all += cost;
    }
    return all;
}

long long maxReforgeBonus(const OwnedItem& piece, int property) {
    const Json row = piece.row();
    for (int i = 0; i < int(row["arr_xilian"].size()); ++i)
        if (row["arr_xilian"][i].toInt() == property)
            return static_cast<long long>(row["arr_beginning"][i].toDouble() * (1 + piece.level / 10.0) * 0.2);
    return 0;
}

void applyStrengthening(const OwnedItem& piece, int level, const Json& propertyValues) {
    const Json row = piece.row(), bonuses = piece.record["props"];
    List<Json> base;
    for (const int property : equipmentBasePropertyIds) {
        const double own = valueAt(row, property, level);
        base.push_back(own > 0 ? Json(own + bonusOf(bonuses, property)) : piece.record["base"][int(base.size())]);
    }
    applyGrowth(piece.kind, piece.instanceId, {{"level", level}, {"silver", propertyValues}, {"base", base}});
}

void applyReforging(const OwnedItem& piece, const List<ReforgedProperty>& properties) {
    List<Json> base(piece.record["base"].begin(), piece.record["base"].end());
    List<Json> bonuses(piece.record["props"].begin(), piece.record["props"].end());
    for (const ReforgedProperty& one : properties) {
        const auto slot = std::size_t(std::ranges::find(equipmentBasePropertyIds, one.propertyId) -
                                      std::begin(equipmentBasePropertyIds));
        if (slot < base.size() && base[slot].toDouble() > 0) base[slot] = one.baseValue + one.reforgeBonus;
        const auto known =
            std::ranges::find(bonuses, one.propertyId, [](const Json& bonus) { return bonus["idx"].toInt(); });
        const Json now = Json::object({{"idx", one.propertyId}, {"val", one.reforgeBonus}});
        if (known != bonuses.end())
            *known = now;
        else if (one.reforgeBonus > 0)
            bonuses.push_back(now);
    }
    applyGrowth(piece.kind, piece.instanceId, {{"base", base}, {"props", bonuses}});
}
