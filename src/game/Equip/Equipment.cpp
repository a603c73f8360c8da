#include "game/Equip/Equipment.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Owned/Growth.h"

namespace {

constexpr int mostStars = 5;  // that make it dearer

double valueAt(const Value& row, int property, int level) {
    for (int i = 0; i < int(row["arr_nature"].size()); ++i)
        if (row["arr_nature"][i].toInt() == property)
            return row["arr_value"][i].toDouble() + row["arr_addition"][i].toDouble() * level;
    return 0;
}

double bonusOf(const Value& bonuses, int property) {
    for (const Value& bonus : bonuses)
        if (bonus["idx"].toInt() == property) return bonus["val"].toDouble();
    return 0;
}

}  // namespace

std::string slotName(const Thing& piece) {
    constexpr const char* slots[] = {"@Helmet", "@Weapon", "@EarPiece", "@Armour"};
    return tr(slots[std::clamp(piece.row()["pos"].toInt(), 1, int(std::size(slots))) - 1]);
}

List<Change> givenBy(const Owned& piece, int tempered) {
    List<Change> all;
    for (int i = 0; i < int(std::size(EQUIP_BASE_PROP_MAPPPING)); ++i) {
        const int property = EQUIP_BASE_PROP_MAPPPING[i];
        const double value = temperedValue(piece.record["base"][i].toDouble(), piece.slot, property, tempered);
        if (value > 0) all.push_back({value, value, property});
    }
    for (const Value& bonus : piece.record["props"]) {
        const int property = bonus["idx"].toInt();
        const double value = bonus["val"].toDouble();
        if (value > 0 && std::ranges::find(all, property, &Change::property) == all.end())
            all.push_back({value, value, property});
    }
    return all;
}

int temperedFor(const Owned& piece, const LineUpHero* wearer) {
    const bool fits = wearer && piece.place > 0 && piece.slot >= 1 && piece.slot <= int(wearer->tempered.size());
    return fits ? wearer->tempered[std::size_t(piece.slot) - 1] : 0;
}

double temperedShare(int slot, int property, int tempered) {
    constexpr std::pair<int, const char*> columns[] = {
        {21, "arr_hp"}, {22, "arr_attack"}, {23, "arr_defense"}, {24, "arr_defenseM"}};
    const auto column = std::ranges::find(columns, property, &std::pair<int, const char*>::first);
    if (tempered < 1 || column == std::end(columns)) return 0;
    return table("data_equipquench_equipquench").find(slot)[column->second][tempered - 1].toDouble() / 10000;
}

Maybe<const Owned> finerThan(const Owned& piece) {
    const int property = piece.row()["arr_nature"][0].toInt();
    Maybe<const Owned> finest;
    double most = valueAt(piece.row(), property, piece.level);
    for (const Owned& other : player().equipment().all()) {
        const double value = valueAt(other.row(), property, piece.level);
        if (other.place > 0 || other.slot != piece.slot || value <= most) continue;
        most = value;
        finest = &other;
    }
    return finest;
}

// Rounded up; in whole numbers, or 110% of 100 would be 111.
double temperedValue(double base, int slot, int property, int tempered) {
    const double more = std::round(10000 * temperedShare(slot, property, tempered));
    return more > 0 ? std::ceil(base * (10000 + more) / 10000) : base;
}

int mostStrengthened(int owner) {
    return 2 * (owner ? owner : player().level());
}

List<Change> strengthening(const Owned& piece, int level) {
    const Value row = piece.row();
    List<Change> all;
    for (const Value& property : row["arr_nature"]) {
        const int id = property.toInt();
        all.push_back({valueAt(row, id, level), valueAt(row, id, level + 1), id});
    }
    return all;
}

long long strengthenCost(const Owned& piece, int level) {
    const Value costs = table("data_equipen_equipen").find(level + 1)["coin"];
    const long long usual = costs[std::clamp(piece.star, 1, mostStars) - 1].toLong();
    return (usual * piece.row()["ratio"].toLong(10000) + 5000) / 10000;
}

// Where no table tells how many levels that are, it may go on to the limit.
long long rowCost(const Owned& piece, int level) {
    const int most = mostStrengthened(), levels = table("data_config_config").one()["max_strengthen_num"].toInt(most);
    const int end = level < most - levels ? level + levels : most;
    long long all = 0;
    for (int next = level; next < end; ++next) {
        const long long cost = strengthenCost(piece, next);
        if (cost == 0) break;  // the table ends here
        all += cost;
    }
    return all;
}

long long mostReforged(const Owned& piece, int property) {
    const Value row = piece.row();
    for (int i = 0; i < int(row["arr_xilian"].size()); ++i)
        if (row["arr_xilian"][i].toInt() == property)
            return static_cast<long long>(row["arr_beginning"][i].toDouble() * (1 + piece.level / 10.0) * 0.2);
    return 0;
}

void keepStrengthened(const Owned& piece, int level, const Value& worth) {
    const Value row = piece.row(), bonuses = piece.record["props"];
    List<Value> base;
    for (const int property : EQUIP_BASE_PROP_MAPPPING) {
        const double own = valueAt(row, property, level);
        base.push_back(own > 0 ? Value(own + bonusOf(bonuses, property)) : piece.record["base"][int(base.size())]);
    }
    hasGrown(piece.kind, piece.object, {{"level", level}, {"silver", worth}, {"base", base}});
}

void keepReforged(const Owned& piece, const List<Reforged>& all) {
    List<Value> base(piece.record["base"].begin(), piece.record["base"].end());
    List<Value> bonuses(piece.record["props"].begin(), piece.record["props"].end());
    for (const Reforged& one : all) {
        const auto slot = std::size_t(std::ranges::find(EQUIP_BASE_PROP_MAPPPING, one.property) -
                                      std::begin(EQUIP_BASE_PROP_MAPPPING));
        if (slot < base.size() && base[slot].toDouble() > 0) base[slot] = one.own + one.bonus;
        const auto known =
            std::ranges::find(bonuses, one.property, [](const Value& bonus) { return bonus["idx"].toInt(); });
        const Value now = Value::object({{"idx", one.property}, {"val", one.bonus}});
        if (known != bonuses.end())
            *known = now;
        else if (one.bonus > 0)
            bonuses.push_back(now);
    }
    hasGrown(piece.kind, piece.object, {{"base", base}, {"props", bonuses}});
}
