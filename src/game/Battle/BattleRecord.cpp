#include "game/Battle/BattleRecord.h"

#include <algorithm>

#include "data/Tables.h"

namespace {

// This is the id of a fighter's rage in the table of properties.
constexpr int anger = 79;
// The limit applies to a single skill. Each hit has its own animation.
constexpr std::size_t mostBlows = 60;

enum Kind { Action = 3, Tick = 4, End = 9 };
// The point of a turn at which a talent is shown; the numbers are those of the table.
enum class When { Never, Before, Last, AfterBuffs };

// The limit ensures that sums and products of these numbers cannot overflow, whatever a server sends.
long long amount(const Json& number, long long otherwise = 0) {
    constexpr long long most = 100'000'000'000'000;
    return std::clamp(number.toLong(otherwise), -most, most);
}

std::optional<long long> maybe(const Json& number) {
    return number.isNull() ? std::nullopt : std::optional(amount(number));
}

std::optional<int> maybeSmall(const Json& number) {
    return number.isNull() ? std::nullopt : std::optional(number.toInt());
}

// Positions outside the field become side 0.
BattlePosition spotOf(const Json& entry, const char* side = "s", const char* place = "p") {
    const BattlePosition spot{entry[side].toInt(), entry[place].toInt()};
    const bool there = (spot.side == 1 || spot.side == 2) && spot.cell >= 1 && spot.cell <= 6;
    return there ? spot : BattlePosition{};
}

List<Fighter> fightersOf(const Json& entries) {
    List<Fighter> fighters;
    for (const Json& entry : entries) {
        const long long life = amount(entry["life"]);
        const Fighter fighter{.heroId = entry["id"].toInt(),
                              .rank = entry["cls"].toInt(),
                              .costumeId = entry["fashionId"].toInt(),
                              .stars = entry["star"].toInt(),
                              .cell = entry["pos"].toInt(),
                              .health = life,
                              .maxHealth = std::max(1ll, amount(entry["initLife"], life)),
                              .rage = entry["anger"].toInt(),
                              .scale = float(std::clamp(entry["scale"].toDouble(1), 0.5, 3.0)),
                              .name = entry["name"].toString()};
        if (fighter.cell < 1 || fighter.cell > 6) continue;
        const auto before = std::ranges::find(fighters, fighter.cell, &Fighter::cell);
        before == fighters.end() ? fighters.push_back(fighter) : void(*before = fighter);
    }
    return fighters;
}

Hit blowOf(const Json& target) {
    Hit blow{.target = spotOf(target),
             .knockedTo = spotOf(target, "ms", "mp"),
             .healthAfter = maybe(target["l"]),
             .rageAfter = maybeSmall(target["a"]),
             .actorRageAfter = maybeSmall(target["sa"]),
             .damage = amount(target["d"]),
             .healing = amount(target["h"]),
             .hitCount = std::clamp(target["cnt"].toInt(1), 1, 20),
             .immunity = Hit::Immunity(std::clamp(target["im"].toInt(), 0, 2))};
    for (const Json& mark : target["st"]) {
        const int kind = mark.toInt();
        // A hit cannot be both dodged and healing, so the first of the two marks counts.
        if (kind == 1 && !blow.isHealing) blow.isDodged = true;
        if (kind == 4 && !blow.isDodged) blow.isHealing = true;
        blow.isCritical |= kind == 2;
        blow.isBlocked |= kind == 3;
    }
    return blow;
}

// Translates an entry of the server's record into beats, in the order in which they are shown.
struct Unfolding {
    List<Beat>& beats;

    void action(const Json& action) {
        const BattlePosition actor = spotOf(action);
        talents(action["tal"], When::Before, actor);
        SkillBeat skill{.actor = actor, .skillId = action["skill"].toInt()};
        for (const Json& target : action["tr"])
            if (skill.hits.size() < mostBlows) skill.hits.push_back(blowOf(target));
        for (const Json& change : action["ta"]) skill.rageChanges.push_back({spotOf(change), amount(change["a"])});
        beats.push_back(std::move(skill));
        buffs(action["buff"]);
        talents(action["tal"], When::AfterBuffs, actor);
        for (const Json& answer : action["fb"]) this->action(answer);
        talents(action["tal"], When::Last, actor);
    }

    void talents(const Json& all, When now, BattlePosition actor) {
        for (const Json& talent : all) {
            const int id = talent["sid"].toInt();
            if (When(table("data_talent_talent").find(id)["show"].toInt()) != now) continue;
            beats.push_back(TalentBeat{talent.has("s") ? spotOf(talent) : actor, id});
            for (const Json& change : talent["prop"])
                beats.push_back(PropertyChangeBeat{spotOf(change), change["idx"].toInt(), amount(change["val"])});
            for (const Json& answer : talent["skill"]) action(answer);
            buffs(talent["buff"]);
        }
    }

    void buffs(const Json& all) {
        for (const Json& buff : all)
            beats.push_back(
                BuffAddedBeat{spotOf(buff), buff["b"].toInt(), buff["replaceId"].toInt(), buff["isMian"].toInt() == 1});
    }

    void tick(const Json& tick) {
        const BuffTickBeat beat{.fighter = spotOf(tick),
                                .buffId = tick["b"].toInt(),
                                .isActive = tick["eff"].toInt() == 1,
                                .healthChange = maybe(tick["v"][0]),
                                .healthAfter = maybe(tick["l"])};
        long long loss = 0;
        for (int i = 0; i < int(tick["k"].size()); ++i)
            if (tick["k"][i].toInt() == anger) loss = amount(tick["v"][i]);
        const bool drains = table("data_buff_buff").find(beat.buffId)["effect"].toInt() == 16;
        if (drains && loss < 0) beats.push_back(PropertyChangeBeat{beat.fighter, anger, loss});
        beats.push_back(beat);
    }
};

}  // namespace

long long SkillBeat::totalDamage(int targetSide) const {
    long long sum = 0;
    for (const Hit& blow : hits)
        if (blow.target.side == targetSide) sum += blow.damage;
    return sum;
}

BattleRecord::BattleRecord(const Json& record) {
    const Json steps = record["d"];
    playerFighters = fightersOf(steps[0]["f1"]);
    enemies = fightersOf(steps[0]["f2"]);
    for (int i = 1; i < int(steps.size()); ++i) {
        const Json step = steps[i];
        const int kind = step["t"].toInt();
        isWon = step["win"].toInt() == 1;
        if (kind == End) break;
        Turn turn{i + 1, step["n"].toInt(), {}};
        if (kind == Action) Unfolding{turn.beats}.action(step);
        if (kind == Tick) Unfolding{turn.beats}.tick(step);
        if (!turn.beats.empty()) turns.push_back(std::move(turn));
    }
    for (const int side : {1, 2}) {
        const Json lives = record[side == 1 ? "f1" : "f2"];
        for (const auto& [place, life] : lives.entries()) finalHealth[{side, place.toInt()}] = amount(life);
    }
}
