#include "game/Equip/Tempering.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "game/Equip/Equipment.h"

namespace {

constexpr int properties = 4;  // that can be tempered, the first of all that pieces have

Value rowOf(int slot) {
    return table("data_equipquench_equipquench").find(slot);
}

}  // namespace

Tempered::Tempered(const Value& record)
    : object(record["id"]),
      item(record["resId"].toInt()),
      slot(record["pos"].toInt()),
      level(std::clamp(record["cls"].toInt(), 0, most())),
      exp(std::max(record["exp"].toDouble(), 0.)) {}

bool Tempered::isPieceKnown() const {
    return object.empty() || !player().equipment().outdated() || player().equipment().find(object);
}

int Tempered::most() {
    return rowOf(1)["limit"].toInt();
}

long long Tempered::stones() const {
    return rowOf(slot)["arr_quench"][level].toLong();
}

long long Tempered::silver() const {
    return rowOf(slot)["arr_silver"][level].toLong();
}

double Tempered::gain() const {
    return rowOf(slot)["arr_get_exp"][level].toDouble();
}

double Tempered::needed() const {
    return rowOf(slot)["arr_exp"][level].toDouble();
}

int Tempered::quarter() const {
    return exp >= needed() ? 1 : std::clamp(1 + int(exp / (needed() / 4)), 1, 4);
}

double Tempered::luck() const {
    const Value row = table("data_quenchcrit_quenchcrit").find(level + 1);
    const int now = quarter();
    const double tries = (exp - needed() * (now - 1) / 4) / gain();
    return (tries * row[fmt::format("crit_add{}", now)].toDouble() + row[fmt::format("crit_start{}", now)].toDouble()) /
           10000;
}

List<Change> Tempered::changes(bool all) const {
    const Maybe<const Owned> piece = player().equipment().find(object);
    List<Change> changes;
    for (int i = 0; i < properties; ++i) {
        const int property = EQUIP_BASE_PROP_MAPPPING[i];
        const double base = piece ? piece->record["base"][i].toDouble() : 0;
        const auto at = [&](int reached) { return temperedValue(base, slot, property, reached); };
        const int next = std::min(level + 1, most());
        const double share = 100 * temperedShare(slot, property, next);
        if (share > 0 || (all && base > 0))
            changes.push_back({at(level), at(next), property, share > 0 ? fmt::format(" +{:g}%", share) : ""});
    }
    return changes;
}
