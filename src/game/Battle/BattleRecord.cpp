/*
 * Translates the server's JSON record of a battle into the fighters, turns and beats that the
 * playback works through. The first entry names the fighters, and each later one is handed to a
 * `TurnReader`, which appends its beats in the order of showing. Counterattacks and talents can
 * contain whole actions, so the reader calls itself and puts everything into the same turn.
 * Amounts and positions are brought into range while they are read.
 */
#include "game/Battle/BattleRecord.h"

#include <algorithm>

#include "data/Property.h"
#include "data/Tables.h"

namespace {

// The limit applies to a single skill. Each hit has its own animation.
constexpr std::size_t maxHitsPerSkill = 60;

// The values of `t` in an entry. An entry of another kind produces no beats and so no turn.
enum EntryKind { Action = 3, Tick = 4, End = 9 };
// The point of a turn at which a talent is shown; the numbers are those of the table.
enum class TalentTiming { Never, BeforeAction, AfterAction, AfterBuffs };

// The limit ensures that sums and products of these numbers cannot overflow, whatever a server sends.
long long clampedAmount(const Json& number, long long otherwise = 0) {
    // A `long long` holds about 9.2e18, so some 92,000 amounts of this size can be added up.
    constexpr long long most = 100'000'000'000'000;
    return std::clamp(number.toLong(otherwise), -most, most);
}

// Keeps a missing number apart from 0. For the health after a tick, missing means unchanged, while
// 0 is a real value.
std::optional<long long> optionalAmount(const Json& number) {
    return number.isNull() ? std::nullopt : std::optional(clampedAmount(number));
}

std::optional<int> optionalInt(const Json& number) {
    return number.isNull() ? std::nullopt : std::optional(number.toInt());
}

// Positions outside the field become side 0.
BattlePosition positionFrom(const Json& entry, const char* sideKey = "s", const char* cellKey = "p") {
    const BattlePosition position{entry[sideKey].toInt(), entry[cellKey].toInt()};
    const bool isOnField =
        (position.sideNumber == 1 || position.sideNumber == 2) && position.cellNumber >= 1 && position.cellNumber <= 6;
    return isOnField ? position : BattlePosition{};
}

List<Fighter> fightersFrom(const Json& entries) {
    List<Fighter> fighters;
    for (const Json& entry : entries) {
        // Also serves as the maximum if `initLife` is missing. The maximum is at least 1, but
        // health may be above it.
        const long long health = clampedAmount(entry["life"]);
        const Fighter fighter{.heroId = entry["id"].toInt(),
                              .rank = entry["cls"].toInt(),
                              .costumeId = entry["fashionId"].toInt(),
                              .starsOverride = entry["star"].toInt(),
                              .cellNumber = entry["pos"].toInt(),
                              .health = health,
                              .maxHealth = std::max(1ll, clampedAmount(entry["initLife"], health)),
                              .rage = entry["anger"].toInt(),
                              .scale = float(std::clamp(entry["scale"].toDouble(1), 0.5, 3.0)),
                              .nameOverride = entry["name"].toString()};
        if (fighter.cellNumber < 1 || fighter.cellNumber > 6) continue;
        // Each cell holds one fighter. A later entry for the same cell replaces the earlier one in
        // its place.
        const auto existing = std::ranges::find(fighters, fighter.cellNumber, &Fighter::cellNumber);
        if (existing == fighters.end())
            fighters.push_back(fighter);
        else
            *existing = fighter;
    }
    return fighters;
}

Hit hitFrom(const Json& target) {
    Hit hit{.target = positionFrom(target),
            .brieflyKnockedTo = positionFrom(target, "ms", "mp"),
            .healthAfter = optionalAmount(target["l"]),
            .rageAfter = optionalInt(target["a"]),
            .actorRageAfter = optionalInt(target["sa"]),
            .damage = clampedAmount(target["d"]),
            .healingAmount = clampedAmount(target["h"]),
            .hitCount = std::clamp(target["cnt"].toInt(1), 1, 20),
            .immunity = Hit::Immunity(std::clamp(target["im"].toInt(), 0, 2))};
    // Critical and blocked combine with any other mark: 4, 1, 2 gives a critical healing hit that
    // is not dodged.
    for (const Json& mark : target["st"]) {
        const int kind = mark.toInt();
        // A hit cannot be both dodged and healing, so the first of the two marks counts.
        if (kind == 1 && !hit.isHealing) hit.isDodged = true;
        if (kind == 4 && !hit.isDodged) hit.isHealing = true;
        hit.isCritical |= kind == 2;
        hit.isBlocked |= kind == 3;
    }
    return hit;
}

// Translates an entry of the server's record into beats, in the order in which they are shown.
struct TurnReader {
    List<Beat>& beats;

    void addAction(const Json& action) {
        const BattlePosition actor = positionFrom(action);
        addTalents(action["tal"], TalentTiming::BeforeAction, actor);
        SkillBeat skill{.actor = actor, .skillId = action["skill"].toInt()};
        for (const Json& target : action["tr"])
            if (skill.hits.size() < maxHitsPerSkill) skill.hits.push_back(hitFrom(target));
        for (const Json& change : action["ta"])
            skill.rageChanges.push_back({positionFrom(change), clampedAmount(change["a"])});
        beats.push_back(std::move(skill));
        addBuffs(action["buff"]);
        addTalents(action["tal"], TalentTiming::AfterBuffs, actor);
        // A counterattack is a full action with its own talents and buffs, all of which come
        // before the `AfterAction` talents of this one.
        for (const Json& counterAttack : action["fb"]) addAction(counterAttack);
        addTalents(action["tal"], TalentTiming::AfterAction, actor);
    }

    void addTalents(const Json& all, TalentTiming timing, BattlePosition actor) {
        for (const Json& talent : all) {
            const int id = talent["sid"].toInt();
            // `addAction` passes the same list three times, and this check lets a talent through
            // only at its own timing, so it is shown once at most.
            if (TalentTiming(table("data_talent_talent").find(id)["show"].toInt()) != timing) continue;
            // Without a side of its own, the talent belongs to the actor. Its property changes,
            // skills and buffs follow it directly.
            beats.push_back(TalentBeat{talent.has("s") ? positionFrom(talent) : actor, id});
            for (const Json& change : talent["prop"])
                beats.push_back(
                    PropertyChangeBeat{positionFrom(change), change["idx"].toInt(), clampedAmount(change["val"])});
            for (const Json& counterAttack : talent["skill"]) addAction(counterAttack);
            addBuffs(talent["buff"]);
        }
    }

    void addBuffs(const Json& all) {
        for (const Json& buff : all)
            beats.push_back(BuffAddedBeat{positionFrom(buff), buff["b"].toInt(), buff["replaceId"].toInt(),
                                          buff["isMian"].toInt() == 1});
    }

    void addTick(const Json& tick) {
        const BuffTickOrEndBeat beat{.fighter = positionFrom(tick),
                                     .buffId = tick["b"].toInt(),
                                     .isStillActive = tick["eff"].toInt() == 1,
                                     .firstPropertyChange = optionalAmount(tick["v"][0]),
                                     .healthAfter = optionalAmount(tick["l"])};
        // `k` lists property ids and `v` the amounts at the same indexes. The beat carries only
        // the first amount, so rage is searched for separately.
        long long rageChange = 0;
        for (int i = 0; i < int(tick["k"].listSize()); ++i)
            if (tick["k"][i].toInt() == ragePropertyId) rageChange = clampedAmount(tick["v"][i]);
        const bool drainsRage = table("data_buff_buff").find(beat.buffId)["effect"].toInt() == 16;
        // Comes before the tick, because the tick may kill the fighter and the playback ignores
        // property changes of dead cards. With -500 health and -20 rage, the rage beat gets -20
        // and the tick -500.
        if (drainsRage && rageChange < 0) beats.push_back(PropertyChangeBeat{beat.fighter, ragePropertyId, rageChange});
        beats.push_back(beat);
    }
};

}  // namespace

long long SkillBeat::totalDamage(int targetSideNumber) const {
    // Hits whose position was invalid have side 0 and count for neither side.
    long long sum = 0;
    for (const Hit& hit : hits)
        if (hit.target.sideNumber == targetSideNumber) sum += hit.damage;
    return sum;
}

BattleRecord::BattleRecord(const Json& record) {
    const Json entries = record["d"];
    playerFighters = fightersFrom(entries[0]["f1"]);
    enemies = fightersFrom(entries[0]["f2"]);
    for (int i = 1; i < int(entries.listSize()); ++i) {
        const Json entry = entries[i];
        const int entryKind = entry["t"].toInt();
        // Overwritten by each entry and read before the break, so the `End` entry decides, or the
        // last entry if there is none.
        isWon = entry["win"].toInt() == 1;
        if (entryKind == End) break;
        // The entry number counts from 1 and includes the fighters' entry, so the first turn can
        // be 2 at the earliest. It is stored because entries without beats are dropped, which
        // makes the index in `turns` differ.
        Turn turn{i + 1, entry["n"].toInt(), {}};
        if (entryKind == Action) TurnReader{turn.beats}.addAction(entry);
        if (entryKind == Tick) TurnReader{turn.beats}.addTick(entry);
        if (!turn.beats.empty()) turns.push_back(std::move(turn));
    }
    for (const int side : {1, 2}) {
        // These lists belong to the record itself, not to its first entry, and map a cell number
        // to the health left there.
        const Json healthByCell = record[side == 1 ? "f1" : "f2"];
        for (const auto& [cell, health] : healthByCell.entries())
            finalHealth[{side, cell.toInt()}] = clampedAmount(health);
    }
}
