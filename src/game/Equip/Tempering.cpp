#include "game/Equip/Tempering.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "game/Equip/Equipment.h"

namespace {

// Only the first properties in `equipmentBasePropertyIds` can be tempered.
constexpr int properties = 4;

Json rowOf(int slot) {
    return table("data_equipquench_equipquench").find(slot);
}

}  // namespace

TemperedSlot::TemperedSlot(const Json& record)
    : object(record["id"]),
      itemId(record["resId"].toInt()),
      slot(record["pos"].toInt()),
      level(std::clamp(record["cls"].toInt(), 0, maxLevel())),
      exp(std::max(record["exp"].toDouble(), 0.)) {}

bool TemperedSlot::isPieceKnown() const {
    return object.isEmpty() || !player().equipment().isOutdated() || player().equipment().find(object);
}

int TemperedSlot::maxLevel() {
    return rowOf(1)["limit"].toInt();
}

long long TemperedSlot::stoneCost() const {
    return rowOf(slot)["arr_quench"][level].toLong();
}

long long TemperedSlot::silverCost() const {
    return rowOf(slot)["arr_silver"][level].toLong();
}

double TemperedSlot::experienceGain() const {
    return rowOf(slot)["arr_get_exp"][level].toDouble();
}

double TemperedSlot::neededExperience() const {
    return rowOf(slot)["arr_exp"][level].toDouble();
}

int TemperedSlot::progressQuarter() const {
    return exp >= neededExperience() ? 1 : std::clamp(1 + int(exp / (neededExperience() / 4)), 1, 4);
}

double TemperedSlot::luckyLevelChance() const {
    const Json row = table("data_quenchcrit_quenchcrit").find(level + 1);
    const int now = progressQuarter();
    const double tries = (exp - neededExperience() * (now - 1) / 4) / experienceGain();
    return (tries * row[fmt::format("crit_add{}", now)].toDouble() + row[fmt::format("crit_start{}", now)].toDouble()) /
           10000;
}

List<PropertyChange> TemperedSlot::nextLevelChanges(bool allProperties) const {
    const CheckedPointer<const OwnedItem> piece = player().equipment().find(object);
    List<PropertyChange> changes;
    for (int i = 0; i < properties; ++i) {
        const int property = equipmentBasePropertyIds[i];
        const double base = piece ? piece->record["base"][i].toDouble() : 0;
        const auto at = [&](int reached) { return valueWithTempering(base, slot, property, reached); };
        const int next = std::min(level + 1, maxLevel());
        const double share = 100 * temperingBonusShare(slot, property, next);
        if (share > 0 || (allProperties && base > 0))
            changes.push_back({at(level), at(next), property, share > 0 ? fmt::format(" +{:g}%", share) : ""});
    }
    return changes;
}
