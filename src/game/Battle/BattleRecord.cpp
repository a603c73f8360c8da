#include "game/Battle/BattleRecord.h"

#include <algorithm>

#include "data/Tables.h"

namespace {

constexpr int anger = 79;              // among the properties
constexpr std::size_t mostBlows = 60;  // of one skill: each of them shows

enum Kind { Action = 3, Tick = 4, End = 9 };
enum class When { Never, Before, Last, AfterBuffs };  // a talent shows itself

// So large at most that sums and products of it stay numbers, whatever somebody writes.
long long amount(const Value& number, long long otherwise = 0) {
    constexpr long long most = 100'000'000'000'000;
    return std::clamp(number.toLong(otherwise), -most, most);
}

std::optional<long long> maybe(const Value& number) {
    return number.isNull() ? std::nullopt : std::optional(amount(number));
}

std::optional<int> maybeSmall(const Value& number) {
    return number.isNull() ? std::nullopt : std::optional(number.toInt());
}

// Side 0 for what lies off the field.
Spot spotOf(const Value& entry, const char* side = "s", const char* place = "p") {
    const Spot spot{entry[side].toInt(), entry[place].toInt()};
    const bool there = (spot.side == 1 || spot.side == 2) && spot.place >= 1 && spot.place <= 6;
    return there ? spot : Spot{};
}

List<Fighter> fightersOf(const Value& entries) {
    List<Fighter> fighters;
    for (const Value& entry : entries) {
        const long long life = amount(entry["life"]);
        const Fighter fighter{.card = entry["id"].toInt(),
                              .cls = entry["cls"].toInt(),
                              .costume = entry["fashionId"].toInt(),
                              .star = entry["star"].toInt(),
                              .place = entry["pos"].toInt(),
                              .life = life,
                              .fullLife = std::max(1ll, amount(entry["initLife"], life)),
                              .anger = entry["anger"].toInt(),
                              .scale = float(std::clamp(entry["scale"].toDouble(1), 0.5, 3.0)),
                              .name = entry["name"].toString()};
        if (fighter.place < 1 || fighter.place > 6) continue;
        const auto before = std::ranges::find(fighters, fighter.place, &Fighter::place);
        before == fighters.end() ? fighters.push_back(fighter) : void(*before = fighter);
    }
    return fighters;
}

Blow blowOf(const Value& target) {
    Blow blow{.spot = spotOf(target),
              .thrownTo = spotOf(target, "ms", "mp"),
              .life = maybe(target["l"]),
              .anger = maybeSmall(target["a"]),
              .actorAnger = maybeSmall(target["sa"]),
              .damage = amount(target["d"]),
              .healing = amount(target["h"]),
              .hits = std::clamp(target["cnt"].toInt(1), 1, 20),
              .immune = Blow::Immune(std::clamp(target["im"].toInt(), 0, 2))};
    for (const Value& mark : target["st"]) {
        const int kind = mark.toInt();
        if (kind == 1 && !blow.heals) blow.dodged = true;  // the first of these two counts
        if (kind == 4 && !blow.dodged) blow.heals = true;
        blow.critical |= kind == 2;
        blow.blocked |= kind == 3;
    }
    return blow;
}

// Puts all that happens in a turn in its order.
struct Unfolding {
    List<Beat>& beats;

    void action(const Value& action) {
        const Spot actor = spotOf(action);
        talents(action["tal"], When::Before, actor);
        SkillBeat skill{.actor = actor, .skill = action["skill"].toInt()};
        for (const Value& target : action["tr"])
            if (skill.blows.size() < mostBlows) skill.blows.push_back(blowOf(target));
        for (const Value& change : action["ta"]) skill.angers.push_back({spotOf(change), amount(change["a"])});
        beats.push_back(std::move(skill));
        buffs(action["buff"]);
        talents(action["tal"], When::AfterBuffs, actor);
        for (const Value& answer : action["fb"]) this->action(answer);
        talents(action["tal"], When::Last, actor);
    }

    void talents(const Value& all, When now, Spot actor) {
        for (const Value& talent : all) {
            const int id = talent["sid"].toInt();
            if (When(table("data_talent_talent").find(id)["show"].toInt()) != now) continue;
            beats.push_back(TalentBeat{talent.has("s") ? spotOf(talent) : actor, id});
            for (const Value& change : talent["prop"])
                beats.push_back(PropertyBeat{spotOf(change), change["idx"].toInt(), amount(change["val"])});
            for (const Value& answer : talent["skill"]) action(answer);
            buffs(talent["buff"]);
        }
    }

    void buffs(const Value& all) {
        for (const Value& buff : all)
            beats.push_back(
                BuffBeat{spotOf(buff), buff["b"].toInt(), buff["replaceId"].toInt(), buff["isMian"].toInt() == 1});
    }

    void tick(const Value& tick) {
        const TickBeat beat{.spot = spotOf(tick),
                            .buff = tick["b"].toInt(),
                            .acts = tick["eff"].toInt() == 1,
                            .change = maybe(tick["v"][0]),
                            .life = maybe(tick["l"])};
        long long loss = 0;
        for (int i = 0; i < int(tick["k"].size()); ++i)
            if (tick["k"][i].toInt() == anger) loss = amount(tick["v"][i]);
        const bool drains = table("data_buff_buff").find(beat.buff)["effect"].toInt() == 16;
        if (drains && loss < 0) beats.push_back(PropertyBeat{beat.spot, anger, loss});
        beats.push_back(beat);
    }
};

}  // namespace

long long SkillBeat::damage(int side) const {
    long long sum = 0;
    for (const Blow& blow : blows)
        if (blow.spot.side == side) sum += blow.damage;
    return sum;
}

BattleRecord::BattleRecord(const Value& record) {
    const Value steps = record["d"];
    own = fightersOf(steps[0]["f1"]);
    enemies = fightersOf(steps[0]["f2"]);
    for (int i = 1; i < int(steps.size()); ++i) {
        const Value step = steps[i];
        const int kind = step["t"].toInt();
        won = step["win"].toInt() == 1;
        if (kind == End) break;
        Turn turn{i + 1, step["n"].toInt(), {}};
        if (kind == Action) Unfolding{turn.beats}.action(step);
        if (kind == Tick) Unfolding{turn.beats}.tick(step);
        if (!turn.beats.empty()) turns.push_back(std::move(turn));
    }
    for (const int side : {1, 2}) {
        const Value lives = record[side == 1 ? "f1" : "f2"];
        for (const auto& [place, life] : lives.entries()) lastLife[{side, place.toInt()}] = amount(life);
    }
}
