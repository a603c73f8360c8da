#include "standin/BattleSetup.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <map>
#include <mutex>
#include <optional>

#include "standin/Account.h"
#include "standin/Design.h"
#include "standin/LineUp.h"

namespace {

// Rules of battle. Chances are in ten thousandths.
constexpr int missing = 500, striking = 1000, mostChance = 5000;
// A fighter uses the rage skill from so much anger on.
constexpr int spread = 10, criticalDamage = 150, ragesAt = 4, counterattacks = 14;
// A fighter who was hit strikes back once in so many times.
constexpr int strikesBack = 99;
// The value of the column `sex`.
constexpr int woman = 2;

enum Buff { Stunned = 1, Silenced, Frozen, NoHealing = 6, Poisoned = 10, Burning, Bleeding = 13 };
enum { Renewed = 9, Emboldened = 14, Daunted, Shielded };

// What buffs do: the column `effect` of data_buff_buff.
enum Effect { Mends = 3, Poisons, Burns, Stuns, Silences, Freezes, Drains = 16, Bleeds };

// Properties of data_item_nature that count only in battles. The first two groups have one property for each kind of
// damage, in the order of `Kind`, and ten further on the same as shares.
enum Property {
    Stronger = 41,
    Sturdier = 45,
    Hit = 61,
    Dodge,
    Critical,
    Calm,
    Piercing,
    Blocking,
    Healing = 71,
    HealingShare,
    Healed,
    HealedShare,
    Fiercer,
    Tougher,
    AnyStronger,
    AnySturdier,
    Protected = 81
};
enum Kind { Blades, Spells, Poison, Fire, AsShare = 10 };

// Talents, by the number of their line in data_shentong_shentong.
enum Talent {
    Righteous = 1003,
    Vanguard,
    Rearguard,
    Leech,
    SecondBlow,
    Fury,
    Unbending = 1012,
    Riposte,
    Protector,
    Renewal = 1016,
    ClearMind,
    Rally,
    Planner,
    Discord,
    Charm,
    Wildfire,
    Venom,
    Chill,
    Thunder,
    FirstStrike = 1027,
    Drunkard,
    Loyalty,
    Kindness,
    Awe,
    Destiny
};

// The effects of a skill. No table has them as numbers, so they are read from the skill's description.
struct Art {
    enum Aim { One, Front, Back, FrontRow, BackRow, Row, Column, Three, Weakest, All } aim = One;
    bool isSpell, heals, shields, cheers, clears;
    bool emboldens;
    int share = 100;  // of the actor's attack
    // After an attack, the whole own side is healed by so many percent of the actor's attack.
    int mends = 0;
    int fierce = 0;  // in percent
    // Added to the anger of each target.
    int anger = 0;
    int blows = 1;
    int buff = 0, chance = 100, rounds = 2;
    // In percent, by which the buff raises or lowers a value.
    int strength = 25;
    bool menOnly = false;

    explicit Art(const std::string& text) {
        const auto has = [&](const char* word) { return text.find(word) != text.npos; };
        isSpell = has("【法术】");
        heals = has("【治疗】");
        shields = has("【守护】");
        cheers = has("【鼓舞】");
        clears = has("清除异常状态");
        emboldens = has("自身攻击提升");
        const auto after = [&](const char* word) {
            return has(word) ? percentFromText(text.substr(text.find(word))) : 0;
        };
        mends = after("并为我方全体恢复");
        fierce = after("暴击几率提升");
        anger = has("恢复一点怒气") - has("降低目标一点怒气");
        menOnly = has("男性");
        static constexpr std::pair<const char*, Aim> aims[] = {
            {"前排单体", Front}, {"后排单体", Back}, {"前排", FrontRow}, {"后排", BackRow}, {"一排", Row},
            {"一列", Column},    {"三个", Three},    {"最低", Weakest},  {"全体", All}};
        for (const auto& [word, which] : aims)
            if (aim == One && has(word)) aim = which;
        share = percentFromText(text);
        if (has("连出两")) blows = 2;
        static constexpr std::pair<const char*, int> buffs[] = {
            {"眩晕", Stunned}, {"冰冻", Frozen},   {"封住", Silenced},          {"中毒", Poisoned},
            {"灼烧", Burning}, {"流血", Bleeding}, {"无法接受治疗", NoHealing}, {"降低目标攻击", Daunted}};
        for (const auto& [word, which] : buffs)
            if (has(word)) buff = which;
        if (shields) buff = Shielded;
        if (cheers) buff = Emboldened;
        if (shields || cheers) strength = share;
        if (has("有几率")) chance = 35;
        if (buff == Stunned || buff == Frozen) rounds = 1;
        if (has("三回合")) rounds = 3;
    }
    bool isKind() const { return heals || shields || cheers; }
};

const Art& artOf(int skill) {
    static std::mutex mutex;
    static std::map<int, Art> all;
    const std::lock_guard lock(mutex);
    if (const auto known = all.find(skill); known != all.end()) return known->second;
    return all.emplace(skill, Art(designTable("data_battleskill_battleskill").find(skill)["desc"].toString()))
        .first->second;
}

struct Burden {
    int buff, rounds;
    int strength = 0;
    // Added to the damage of each round, by the bonuses of the attacker.
    long long more = 0;
    bool isBad() const { return buff != Emboldened && buff != Shielded; }
};

struct Soldier {
    int side, place, card, cls, costume;
    long long life, full;
    FighterValues values;
    int anger, skill, rage, group, partner;
    bool isMan;
    std::vector<Burden> burdens;

    std::string spot() const { return fmt::format(R"("s":{},"p":{})", side, place); }
    int gift(int property) const { return int(values.bonuses[property]); }
    int row() const { return (place - 1) / 3; }
    int column() const { return (place - 1) % 3; }
    bool bears(int buff) const { return std::ranges::find(burdens, buff, &Burden::buff) != burdens.end(); }
    int strengthOf(int buff) const {
        const auto burden = std::ranges::find(burdens, buff, &Burden::buff);
        return burden == burdens.end() ? 0 : burden->strength;
    }
    bool has(int effect) const {
        return std::ranges::any_of(burdens, [&](const Burden& b) {
            return designTable("data_buff_buff").find(b.buff)["effect"].toInt() == effect;
        });
    }
    bool canAct() const { return life > 0 && !has(Stuns) && !has(Freezes); }
};

// Heroes have their full row in data_card_card, enemies in a table of their province.
Json cardOf(int id) {
    const Json listed = designTable("data_card_card").find(id);
    const std::string part = listed["table"].toString("0");
    return part == "0" ? listed : designTable("data_" + part + "_card").find(id);
}

// The entry of a list column for a rank. The last entry also holds for all higher ranks.
Json ofClass(const Json& card, std::string_view column, int cls) {
    return card[column][std::min(cls, int(card[column].size()) - 1)];
}

FighterValues valuesOf(const BattleFighter& warrior) {
    if (warrior.values.health > 0) return warrior.values;
    const Json base = cardOf(warrior.heroId)["base"];
    return {base[0].toLong(600), base[1].toLong(80), base[2].toLong(20), base[3].toLong(20)};
}

class Ring {
public:
    explicit Ring(const BattleSetup& battle) : battle_(battle), chance_(battle.seed) {
        enlist(1, battle.ownFighters);
        enlist(2, battle.enemies);
        for (Soldier& s : all_)
            s.values.attack = s.values.attack * std::max(10, 100 + sum(s.side, Rally) - sum(3 - s.side, Awe)) / 100;
    }

    BattleOutcome tell() {
        steps_.push_back(fmt::format(R"({{"f1":[{}],"f2":[{}]}})", lineUp(1), lineUp(2)));
        while (round_ < battle_.maxRounds && alive(1) && alive(2)) {
            ++round_;
            for (Soldier& soldier : all_)
                if (soldier.life > 0 && alive(1) && alive(2)) turn(soldier);
        }
        BattleOutcome fought{.isWon = alive(1) && !alive(2), .roundCount = round_};
        steps_.push_back(fmt::format(R"({{"n":{},"t":9,"win":{}}})", round_, int(fought.isWon)));
        fought.record =
            fmt::format(R"({{"d":[{}],"f1":{{{}}},"f2":{{{}}}}})", fmt::join(steps_, ","), lives(1), lives(2));
        for (const Soldier& soldier : all_) {
            if (soldier.side != 1) continue;
            fought.ownLosses += soldier.life <= 0;
            fought.healthByCell[std::size_t(soldier.place) - 1] = double(soldier.life) / double(soldier.full);
        }
        return fought;
    }

private:
    // All numbers of the range are equally likely. The upper bits decide, because the lower ones of this generator are
    // less random.
    int any(int least, int most) {
        chance_ = chance_ * 1103515245u + 12345u;
        return least + int(std::uint64_t(chance_) * std::uint64_t(most - least + 1) >> 32);
    }
    bool one(int in) { return any(1, in) == 1; }
    bool lucky(int percent) { return percent > 0 && any(1, 100) <= percent; }

    int sum(int side, int talent) const {  // Only living fighters count.
        int sum = 0;
        for (const Soldier& s : all_) sum += s.side == side && s.life > 0 ? s.gift(talent) : 0;
        return sum;
    }

    int protection(const Soldier& soldier) const {  // The others in the same row protect the fighter.
        int sum = 0;
        for (const Soldier& s : all_)
            if (&s != &soldier && s.side == soldier.side && s.row() == soldier.row() && s.life > 0)
                sum += s.gift(Protector);
        return sum;
    }

    // Fighters in the first cells begin with more anger.
    void enlist(int side, const std::vector<BattleFighter>& warriors) {
        for (int place = 1; place <= int(warriors.size()); ++place) {
            const BattleFighter& warrior = warriors[std::size_t(place) - 1];
            if (warrior.heroId == 0 || warrior.healthShare <= 0) continue;
            const int cls = warrior.rank != BattleFighter::defaultRank ? warrior.rank : side == 1 ? 4 : 0;
            const Json card = cardOf(warrior.heroId), listed = designTable("data_card_card").find(warrior.heroId);
            const FighterValues values = valuesOf(warrior);
            all_.push_back(
                {.side = side,
                 .place = place,
                 .card = warrior.heroId,
                 .cls = cls,
                 .costume = warrior.costumeId,
                 .life = std::clamp((long long)(double(values.health) * warrior.healthShare), 1ll, values.health),
                 .full = values.health,
                 .values = values,
                 .anger = (6 - place) / 2,
                 .skill = warrior.skillId ? warrior.skillId : ofClass(card, "skill", cls).toInt(),
                 .rage = warrior.rageSkillId ? warrior.rageSkillId : ofClass(card, "angerSkill", cls).toInt(),
                 .group = ofClass(listed, "groupSkill", cls).toInt(),
                 .partner = listed["groupNeed"][0].toInt(),
                 .isMan = listed["sex"].toInt() != woman,
                 .burdens = {}});
        }
    }

    bool alive(int side) const {
        return std::ranges::any_of(all_, [&](const Soldier& s) { return s.side == side && s.life > 0; });
    }

    std::string lineUp(int side) const {
        std::vector<std::string> cards;
        for (const Soldier& s : all_)
            if (s.side == side)
                cards.push_back(fmt::format(
                    R"({{"id":{},"cls":{},"fashionId":{},"pos":{},"life":{},"initLife":{},"anger":{},"scale":{}}})",
                    s.card, s.cls, s.costume, s.place, s.life, s.full, s.anger, side == 2 ? battle_.enemyScale : 1));
        return fmt::format("{}", fmt::join(cards, ","));
    }

    std::string lives(int side) const {
        std::vector<std::string> lives;
        for (const Soldier& s : all_)
            if (s.side == side) lives.push_back(fmt::format(R"("{}":{})", s.place, s.life));
        return fmt::format("{}", fmt::join(lives, ","));
    }

    void turn(Soldier& soldier) {
        for (std::size_t i = 0; i < soldier.burdens.size() && soldier.life > 0;) {
            Burden& burden = soldier.burdens[i];
            const bool acts = --burden.rounds >= 0;
            tick(soldier, burden, acts);
            if (acts)
                ++i;
            else
                soldier.burdens.erase(soldier.burdens.begin() + std::ptrdiff_t(i));
        }
        if (soldier.life <= 0 || !alive(3 - soldier.side)) return;
        if (!soldier.canAct())
            return mendings(soldier, [&](Talent, Soldier& who, long long gain) { tellTick(who, Renewed, true, gain); });
        cleared_.clear();
        steps_.push_back(fmt::format(R"({{"n":{},"t":3,{}}})", round_, action(soldier)));
        for (const auto& [target, burden] : cleared_) tick(*target, burden, false);
    }

    // The damage of a buff is limited to this attack, because it grows with the target's health and bosses have far
    // more than others.
    long long strongest(int side) const {
        long long most = 1;
        for (const Soldier& s : all_)
            if (s.side == side) most = std::max(most, (long long)s.values.attack);
        return most;
    }

    void tick(Soldier& soldier, const Burden& burden, bool acts) {
        const int buff = burden.buff, effect = designTable("data_buff_buff").find(buff)["effect"].toInt();
        const bool hurts = effect == Poisons || effect == Burns || effect == Drains || effect == Bleeds,
                   heals = effect == Mends;
        long long change = 0;
        if (acts && hurts)
            change = -wound(soldier, std::min(soldier.full / 20 + burden.more, strongest(3 - soldier.side)) *
                                         (100 - soldier.strengthOf(Shielded)) / 100);
        if (acts && heals) change = mend(soldier, soldier.full / 15);
        const bool calms = acts && effect == Drains && soldier.anger > 0;
        soldier.anger -= calms;
        tellTick(soldier, buff, acts, hurts || heals ? std::optional(change) : std::nullopt, calms);
    }

    void tellTick(const Soldier& soldier, int buff, bool acts, std::optional<long long> change, bool calms = false) {
        const std::string value = change ? std::to_string(*change) : "";
        steps_.push_back(fmt::format(R"({{"n":{},"t":4,{},"b":{},"eff":{},"k":[{}{}],"v":[{}{}],"l":{}}})", round_,
                                     soldier.spot(), buff, acts ? 1 : 0, change ? "21" : "", calms ? ",79" : "", value,
                                     calms ? ",-1" : "", soldier.life));
    }

    // Chooses the targets. Without a group of targets the skill reaches the nearest one, and the front row comes before
    // the back row.
    std::vector<Soldier*> pick(const Soldier& actor, const Art& art) {
        std::vector<Soldier*> all;
        for (Soldier& s : all_)
            if (s.life > 0 && s.side == (art.isKind() ? actor.side : 3 - actor.side)) all.push_back(&s);
        if (art.aim == Art::Weakest) {
            std::ranges::stable_sort(all, {}, [](const Soldier* s) { return s->life * 1000 / s->full; });
            all.resize(std::min<std::size_t>(all.size(), 2));
        }
        if (all.empty() || art.isKind() || art.aim == Art::All) return all;
        if (art.aim == Art::Three) {
            while (all.size() > 3) all.erase(all.begin() + any(0, int(all.size()) - 1));
            return all;
        }
        const int row = art.aim == Art::Back || art.aim == Art::BackRow ? 1 : 0;
        std::ranges::stable_sort(all, {}, [&](const Soldier* s) {
            return std::abs(s->row() - row) * 10 + std::abs(s->column() - actor.column());
        });
        const Soldier& first = *all.front();
        std::erase_if(all, [&](const Soldier* s) {
            switch (art.aim) {
                case Art::FrontRow:
                case Art::BackRow:
                case Art::Row:
                    return s->row() != first.row();
                case Art::Column:
                    return s->column() != first.column();
                default:
                    return s != &first;
            }
        });
        return all;
    }

    // Returns the record of a skill without its number and type. A fighter who was hit may strike back, but nobody
    // strikes back at that.
    std::string action(Soldier& actor, Soldier* attacker = nullptr, bool again = false) {
        const bool own = !attacker && !again, rages = own && actor.anger >= ragesAt && !actor.has(Silences);
        const bool together = rages && actor.group && std::ranges::any_of(all_, [&](const Soldier& s) {
                                  return s.card == actor.partner && s.side == actor.side && s.life > 0;
                              });
        const int skill = attacker ? strikesBack : together ? actor.group : rages ? actor.rage : actor.skill;
        const Art& art = artOf(skill);
        std::vector<std::string> talents, blows, buffs;
        if (own) {
            before(actor, rages, talents);
            actor.anger = rages ? 0 : actor.anger + 1;
        }
        const std::vector<Soldier*> targets = attacker ? std::vector{attacker} : pick(actor, art);
        std::vector<std::string> angers, answers;
        taken_ = 0;
        for (Soldier* target : targets) {
            blows.push_back(art.isKind() ? help(actor, *target, art, art.share) : blow(actor, *target, art, rages));
            if (art.buff && target->life > 0 && (target->isMan || !art.menOnly) && any(1, 100) <= art.chance)
                buffs.push_back(buff(actor, *target, {art.buff, art.rounds, art.strength}));
        }
        if (art.mends)
            for (Soldier& s : all_)
                if (s.side == actor.side && s.life > 0) blows.push_back(help(actor, s, art, art.mends));
        for (Soldier* target : targets)  // after all hits, whose records hold the anger from before
            if (art.anger && target->life > 0 && target->anger + art.anger >= 0) {
                target->anger += art.anger;
                angers.push_back(fmt::format(R"({{{},"a":{}}})", target->spot(), art.anger));
            }
        const bool hits = !art.isKind() && !targets.empty();
        if (art.emboldens) buffs.push_back(buff(actor, actor, {Emboldened, art.rounds, art.strength}));
        if (hits && !attacker) after(actor, targets, talents, buffs);
        for (Soldier* hit : targets)
            if (hits && !attacker && actor.life > 0 && hit->canAct() &&
                (lucky(hit->gift(Riposte)) || (own && !rages && hit == targets[0] && one(counterattacks))))
                answers.push_back("{" + action(*hit, &actor) + "}");
        if (own && actor.life > 0 && alive(3 - actor.side)) {
            if (rages && lucky(actor.gift(Planner))) talents.push_back(talent(actor, Planner, angered(actor, 2)));
            if (hits && !rages && lucky(actor.gift(SecondBlow)))
                talents.push_back(talent(actor, SecondBlow, "", "{" + action(actor, nullptr, true) + "}"));
        }
        std::string more;
        if (!angers.empty()) more += fmt::format(R"(,"ta":[{}])", fmt::join(angers, ","));
        if (!answers.empty()) more += fmt::format(R"(,"fb":[{}])", fmt::join(answers, ","));
        if (!buffs.empty()) more += fmt::format(R"(,"buff":[{}])", fmt::join(buffs, ","));
        if (!talents.empty()) more += fmt::format(R"(,"tal":[{}])", fmt::join(talents, ","));
        return fmt::format(R"({},"skill":{},"a":0,"tr":[{}]{})", actor.spot(), skill, fmt::join(blows, ","), more);
    }

    // Talents that take effect before the skill.
    void before(Soldier& actor, bool rages, std::vector<std::string>& told) {
        for (const int line : {Rally, Awe, FirstStrike})
            if (round_ == 1 && actor.gift(line)) told.push_back(talent(actor, line));
        if (rages && actor.gift(Fury)) told.push_back(talent(actor, Fury));
        if (!rages && lucky(actor.gift(Righteous))) {
            std::vector<std::string> all;
            for (Soldier& s : all_)
                if (s.side == actor.side && s.life > 0) all.push_back(angered(s, 1));
            told.push_back(talent(actor, Righteous, fmt::format("{}", fmt::join(all, ","))));
        }
        mendings(actor, [&](Talent line, Soldier& who, long long gain) {
            told.push_back(talent(actor, line, recovered(who, gain)));
        });
    }

    // Healing talents, which also work in turns in which the fighter cannot act.
    template <class F>
    void mendings(Soldier& owner, const F& shows) {
        const auto give = [&](Talent line, Soldier& who) {
            if (const long long gain = mend(who, who.full * owner.gift(line) / 100); gain > 0) shows(line, who, gain);
        };
        give(Renewal, owner);
        Soldier* weakest = &owner;
        for (Soldier& s : all_)
            if (s.side == owner.side && s.life > 0 && s.life * weakest->full < weakest->life * s.full) weakest = &s;
        give(Kindness, *weakest);
    }

    void after(Soldier& actor, const std::vector<Soldier*>& hit, std::vector<std::string>& told,
               std::vector<std::string>& buffs) {
        if (const long long gain = mend(actor, taken_ * actor.gift(Leech) / 100); gain > 0)
            told.push_back(talent(actor, Leech, recovered(actor, gain)));
        struct {
            int line, buff, rounds;
        } static constexpr lays[] = {
            {Wildfire, Burning, 2}, {Venom, Poisoned, 3}, {Chill, Frozen, 1}, {Thunder, Stunned, 1}};
        std::vector<std::string> calmed;
        for (Soldier* target : hit) {
            if (target->life <= 0) continue;
            if (target->anger > 0 && lucky(actor.gift(Discord))) calmed.push_back(angered(*target, -1));
            for (const auto& [line, id, rounds] : lays)
                if (lucky(actor.gift(line))) buffs.push_back(buff(actor, *target, {id, rounds}));
        }
        if (!calmed.empty()) told.push_back(talent(actor, Discord, fmt::format("{}", fmt::join(calmed, ","))));
    }

    static std::string talent(const Soldier& actor, int line, const std::string& changes = "",
                              const std::string& action = "") {
        return fmt::format(R"({{{},"sid":{},"prop":[{}],"skill":[{}]}})", actor.spot(), line % 1000 * 10 + 10001,
                           changes, action);
    }
    static std::string angered(Soldier& soldier, int by) {
        soldier.anger += by;
        return fmt::format(R"({{{},"idx":79,"val":{},"l":0}})", soldier.spot(), by);
    }
    static std::string recovered(const Soldier& soldier, long long gain) {
        return fmt::format(R"({{{},"idx":21,"val":{},"l":{}}})", soldier.spot(), gain, soldier.life);
    }

    // All healing goes through this function, because a buff can prevent it.
    static long long mend(Soldier& soldier, long long by) {
        const long long gain = soldier.bears(NoHealing) ? 0 : std::min(by, soldier.full - soldier.life);
        soldier.life += gain;
        return gain;
    }

    long long wound(Soldier& soldier, long long by) {
        long long lost = std::min(by, soldier.life);
        if (lost == soldier.life && lucky(soldier.gift(Destiny))) --lost;
        soldier.life -= lost;
        return lost;
    }

    long long attackOf(const Soldier& soldier) const {
        const auto fallen =
            std::ranges::count_if(all_, [&](const Soldier& s) { return s.side == soldier.side && s.life <= 0; });
        return soldier.values.attack *
               (100 + soldier.strengthOf(Emboldened) - soldier.strengthOf(Daunted) + fallen * soldier.gift(Loyalty)) /
               100;
    }

    // The share of damage that the talents of both sides leave, in percent.
    int talentsMake(const Soldier& actor, const Soldier& target, bool rages) const {
        const bool isWeak = target.life * 10 < target.full * 3;
        return 100 + actor.gift(target.row() == 0 ? Vanguard : Rearguard) + rages * actor.gift(Fury) +
               (round_ == 1) * actor.gift(FirstStrike) - target.gift(Charm) - isWeak * target.gift(Unbending) -
               protection(target);
    }

    // The bonus of the actor to this kind of damage, less the protection of the target.
    static int added(const Soldier& actor, const Soldier& target, int kind) {
        return actor.gift(Stronger + kind) - target.gift(Sturdier + kind);
    }

    std::string blow(Soldier& actor, Soldier& target, const Art& art, bool rages) {
        const int kind = art.isSpell ? Spells : Blades, pierces = actor.gift(Piercing) - target.gift(Blocking);
        const int drunk = target.gift(Drunkard) * 100 - int(target.gift(Drunkard) * 100 * target.life / target.full);
        const int misses = std::clamp(missing + target.gift(Dodge) + drunk - actor.gift(Hit), 0, mostChance),
                  strikes =
                      std::clamp(striking + art.fierce * 100 + actor.gift(Critical) - target.gift(Calm), 0, mostChance);
        const bool missed = any(1, 10000) <= misses, critical = !missed && any(1, 10000) <= strikes;
        const bool special = !missed && pierces != 0 && any(1, 10000) <= std::min(std::abs(pierces), mostChance),
                   pierced = special && pierces > 0, blocked = special && pierces < 0;
        long long damage = 0;
        if (!missed) {
            const long long attack = attackOf(actor),
                            defence = (art.isSpell ? target.values.magicDefence : target.values.physicalDefence) /
                                      (pierced ? 2 : 1);
            damage = 2 * attack * attack / std::max(1ll, attack + defence) * art.share / 100;
            damage = damage * any(100 - spread, 100 + spread) / 100;
            if (critical)
                damage =
                    damage * std::max(100, criticalDamage + (actor.gift(Fiercer) - target.gift(Tougher)) / 100) / 100;
            damage = damage * (100 - target.strengthOf(Shielded)) / 100;
            const int share = 10000 + added(actor, target, kind + AsShare) - target.gift(Protected);
            damage = damage * std::max(share, 1000) / 10000 * std::max(talentsMake(actor, target, rages), 10) / 100;
            damage += added(actor, target, kind) + actor.gift(AnyStronger) - target.gift(AnySturdier);
            damage = std::max(blocked ? damage / 2 : damage, 1ll);
        }
        const long long lost = wound(target, damage);
        taken_ += lost;
        if (battle_.enemyScale > 1) damage = lost;  // The damage to bosses is added up by their screens.
        return fmt::format(R"({{{},"l":{},"a":{},"d":{},"h":0,"cnt":{},"st":[{}],"sa":{},"im":0,"ms":0,"mp":0}})",
                           target.spot(), target.life, target.anger, damage, art.blows,
                           missed     ? "1"
                           : critical ? "2"
                           : blocked  ? "3"
                                      : "",
                           actor.anger);
    }

    std::string help(Soldier& actor, Soldier& target, const Art& art, int ofAttack) {
        if (art.clears) {
            for (const Burden& burden : target.burdens)
                if (burden.isBad()) cleared_.emplace_back(&target, burden);
            std::erase_if(target.burdens, [](const Burden& burden) { return burden.isBad(); });
        }
        const bool heals = art.heals || art.mends;
        const long long share = 10000 + actor.gift(HealingShare) + target.gift(HealedShare),
                        whole = attackOf(actor) * ofAttack / 100 * share / 10000 + actor.gift(Healing);
        const long long gain = heals ? mend(target, whole) : 0;
        return fmt::format(R"({{{},"l":{},"a":{},"d":0,"h":{},"cnt":1,"st":[4],"sa":{},"im":0,"ms":0,"mp":0}})",
                           target.spot(), target.life, target.anger, gain, actor.anger);
    }

    std::string buff(const Soldier& actor, Soldier& target, Burden burden) {
        const int id = burden.buff, replaced = target.bears(id) ? id : 0;
        const bool immune = (id == Stunned || id == Frozen) && lucky(target.gift(ClearMind));
        if (!immune) {
            burden.strength = std::max(burden.strength, target.strengthOf(id));
            burden.more = moreOf(actor, target, id);
            std::erase_if(target.burdens, [=](const Burden& b) { return b.buff == id; });
            target.burdens.push_back(burden);
        }
        return fmt::format(R"({{{},"b":{},"replaceId":{},"isMian":{}}})", target.spot(), id, immune ? 0 : replaced,
                           int(immune));
    }

    // Additional damage of poison and fire in each round, from the bonuses of both sides.
    static long long moreOf(const Soldier& actor, const Soldier& target, int buff) {
        if (buff != Poisoned && buff != Burning) return 0;
        const int kind = buff == Poisoned ? Poison : Fire;
        const long long more =
            target.full / 20 * added(actor, target, kind + AsShare) / 10000 + added(actor, target, kind);
        return std::max(more, -target.full / 20);
    }

    const BattleSetup& battle_;
    // The state of the random generator. Those of the standard library may differ between platforms.
    unsigned chance_;
    std::vector<Soldier> all_;
    std::vector<std::string> steps_;
    int round_ = 0;
    // The damage of the present action so far.
    long long taken_ = 0;
    // The buffs that the present action has removed.
    std::vector<std::pair<Soldier*, Burden>> cleared_;
};

}  // namespace

FighterValues::FighterValues(const BonusSum& all, const Json& base) : bonuses(all) {
    // Physique raises health, and comprehension both defences.
    constexpr int physique = 11, comprehension = 13;
    constexpr int plain = 21, share = 31, eachPoint = 50;
    long long* const values[] = {&health, &attack, &physicalDefence, &magicDefence};
    for (int i = 0; i < 4; ++i)
        *values[i] =
            (long long)((base[i].toDouble() + all[plain + i]) *
                        (1 + (all[share + i] + eachPoint * all[std::min(physique + i, comprehension)]) / 10000));
}

BattleOutcome simulateBattle(const BattleSetup& setup) {
    return Ring(setup).tell();
}

unsigned nextBattleSeed(Account& account) {
    const long long number = account["fights"].toLong() + 1;
    account["fights"] = number;
    return unsigned(number * 7919);
}

long long stageExperience(int level, int stamina) {
    return stamina * (200 * (level + 1) + level * level) / 200;
}

Json contestExperience(Account& account, int energy) {
    constexpr int experience = 6, share = 4;  // Contests give less than the campaign.
    return itemRecord(ItemKind::Prop, experience, energy * account["level"].toLong() / share);
}

BattleOutcome simulateDuel(Account& account, Account& opponent) {
    return simulateBattle(
        {.seed = nextBattleSeed(account), .ownFighters = lineUpFighters(account), .enemies = lineUpFighters(opponent)});
}

long long expectedPower(double level) {
    const double road = level + 3;
    return (long long)(30 * road * road * std::sqrt(road));
}

long long totalPower(const std::vector<BattleFighter>& team) {
    long long power = 0;
    for (const BattleFighter& one : team)
        if (one.heroId) power += valuesOf(one).power();
    return power;
}

std::vector<BattleFighter> scaledToPower(std::vector<BattleFighter> team, double power) {
    const double times = power / double(std::max(1ll, totalPower(team)));
    for (BattleFighter& one : team) {
        if (!one.heroId) continue;
        one.values = valuesOf(one);
        for (long long* value :
             {&one.values.health, &one.values.attack, &one.values.physicalDefence, &one.values.magicDefence})
            *value = std::max(1ll, (long long)(double(*value) * times));
    }
    return team;
}

// Leaves out guild bosses, which share icons with heroes.
int heroWithIcon(const Json& icon) {
    constexpr int firstBoss = 4901, firstEnemy = 11011;
    const auto looksSo = [&](const Json& card) {
        const int id = card["id"].toInt();
        return (id < firstBoss || id >= firstEnemy) && card["arr_icon"][0].toString() == icon.toString();
    };
    return designTable("data_card_card").firstWhere(looksSo)["id"].toInt();
}

std::vector<BattleFighter> stageEnemies(int stage) {
    const Json row = designTable("data_battle_battle").find(stage);
    const int province = stage / 10000 % 10;  // The second digit of a stage's id.
    const int master = heroWithIcon(row["icon"]);
    std::vector<int> others;
    for (const Json& card : designTable(fmt::format("data_card_{}_card", province)).rows())
        if (card["star"][0].toInt() <= row["type"].toInt() + province / 2) others.push_back(card["id"].toInt());
    std::vector<BattleFighter> enemies(6, 0);
    enemies[1] = master;
    static constexpr int around[] = {3, 5, 0, 2, 4};
    const int count = std::max(
        3, 1 + row["type"].toInt());  // The power is fixed, and fewer enemies with the same power are harder to defeat.
    for (int i = 0; i < count && !others.empty(); ++i)
        enemies[std::size_t(around[i])] = others[std::size_t(stage + i) % others.size()];
    return enemies;
}

std::string battleReply(const BattleSetup& fight, const std::string& otherFields) {
    return battleReply(simulateBattle(fight), otherFields);
}

std::string battleReply(const BattleOutcome& fought, const std::string& otherFields) {
    return fmt::format(R"({{"0":"","1":[],"2":[{}],{}}})", fought.record, otherFields);
}

const StoredNamesRegistration fightKeeps = {"fights"};
