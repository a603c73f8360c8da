/*
 * Fights out battles between two line-ups and prepares what they need: seeds, enemy teams, power
 * and replies. `BattleSimulation` turns the fighters of a `BattleSetup` into combatants, lets them
 * act in turn and collects each action as a piece of JSON, from which the record of the fight is
 * joined. Combatants, round, random state and steps are shared by its methods. Chance comes from
 * the seed alone, so the same setup gives the same fight, and moving, adding or dropping a random
 * draw changes what follows it.
 */
#include "standin/BattleSetup.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <map>
#include <mutex>
#include <optional>

#include "data/Price.h"
#include "standin/Account.h"
#include "standin/DesignTables.h"
#include "standin/LineUp.h"

namespace {

// Rules of battle. Chances are in ten thousandths.
constexpr int missChance = 500, criticalHitChance = 1000, maxChance = 5000;
// A hit is multiplied by 90 to 110 percent, and a critical one by 150 percent before the bonuses
// of both sides.
constexpr int damageSpreadPercent = 10, criticalDamagePercent = 150;
// A fighter uses the rage skill from so much anger on.
constexpr int rageThreshold = 4;
// A fighter who was hit strikes back once in so many times.
constexpr int counterattackOdds = 14;
constexpr int counterattackSkillId = 99;
// The value of the column `sex`.
constexpr int female = 2;

// These are ids of rows in data_buff_buff, not effects. The two numberings differ: the buff
// `Poisoned` is 10, while the effect `Poisons` is 4.
enum Buff { Stunned = 1, Silenced, Frozen, NoHealing = 6, Poisoned = 10, Burning, Bleeding = 13 };
enum { Recovering = 9, AttackRaised = 14, AttackLowered, Shielded };

// What buffs do: the column `effect` of data_buff_buff.
enum BuffEffect { Heals = 3, Poisons, Burns, Stuns, Silences, Freezes, Drains = 16, Bleeds };

// Properties of data_item_nature that count only in battles. The first two groups have one property for each kind of
// damage, in the order of `DamageKind`, and ten further on the same as shares.
enum Property {
    // Add the kind of damage to get the property: fire is 41 + 3 = 44, and its share 41 + 3 + 10 =
    // 54. Reductions work the same way from 45 on.
    DamageBonus = 41,
    DamageReduction = 45,
    // From here to `BlockBonus` the values are ten thousandths, because they are added to or
    // compared with chances of that scale.
    HitBonus = 61,
    DodgeBonus,
    CriticalBonus,
    CriticalResistance,
    PierceBonus,
    BlockBonus,
    HealingGiven = 71,
    HealingGivenShare,
    HealingReceived,
    HealingReceivedShare,
    CriticalDamageBonus,
    CriticalDamageReduction,
    AnyDamageBonus,
    AnyDamageReduction,
    TotalDamageReduction = 81
};
enum DamageKind { PhysicalDamage, MagicDamage, PoisonDamage, FireDamage, ShareOffset = 10 };

// Talents, by the number of their line in data_shentong_shentong.
enum Talent {
    // The numbers also index a fighter's bonuses, so `Combatant::bonus` reads the strength of a
    // talent just as it reads a property.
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
struct SkillEffects {
    enum Target { One, Front, Back, FrontRow, BackRow, Row, Column, Three, Weakest, All } target = One;
    bool isSpell, heals, shields, raisesAttack, removesBadBuffs;
    bool raisesOwnAttack;
    int attackPercent = 100;  // of the actor's attack
    // After an attack, the whole own side is healed by so many percent of the actor's attack.
    int groupHealingPercent = 0;
    int criticalChanceBonus = 0;  // in percent
    // Added to the anger of each target.
    int angerChange = 0;
    // Goes into the record as the number of blows shown; the damage is worked out once for all of
    // them.
    int hitCount = 1;
    // A `buffId` of 0 means that the skill brings no buff.
    int buffId = 0, buffChance = 100, buffRounds = 2;
    // In percent, by which the buff raises or lowers a value.
    int buffStrength = 25;
    bool affectsOnlyMen = false;

    // Looks for fixed words in the description. The order of the steps matters, because later ones
    // overwrite the buff, its strength and its rounds.
    explicit SkillEffects(const std::string& text) {
        const auto has = [&](const char* word) { return text.find(word) != text.npos; };
        isSpell = has("【法术】");
        heals = has("【治疗】");
        shields = has("【守护】");
        raisesAttack = has("【鼓舞】");
        removesBadBuffs = has("清除异常状态");
        raisesOwnAttack = has("自身攻击提升");
        // Hands on the text from the word onwards, so that a percentage standing before it is not
        // taken for this effect. Without the word the result is 0.
        const auto after = [&](const char* word) {
            return has(word) ? percentFromText(text.substr(text.find(word))) : 0;
        };
        groupHealingPercent = after("并为我方全体恢复");
        criticalChanceBonus = after("暴击几率提升");
        // The difference of two truth values: 1 raises the anger, -1 lowers it, and 0 means
        // neither or both.
        angerChange = has("恢复一点怒气") - has("降低目标一点怒气");
        affectsOnlyMen = has("男性");
        static constexpr std::pair<const char*, Target> aims[] = {
            {"前排单体", Front}, {"后排单体", Back}, {"前排", FrontRow}, {"后排", BackRow}, {"一排", Row},
            {"一列", Column},    {"三个", Three},    {"最低", Weakest},  {"全体", All}};
        // The first match wins, so longer phrases must come before the shorter ones they contain:
        // "前排单体" would otherwise be taken for "前排" and reach the whole row.
        for (const auto& [word, which] : aims)
            if (target == One && has(word)) target = which;
        attackPercent = percentFromText(text);
        if (has("连出两")) hitCount = 2;
        static constexpr std::pair<const char*, int> buffs[] = {
            {"眩晕", Stunned}, {"冰冻", Frozen},   {"封住", Silenced},          {"中毒", Poisoned},
            {"灼烧", Burning}, {"流血", Bleeding}, {"无法接受治疗", NoHealing}, {"降低目标攻击", AttackLowered}};
        // Here the last match wins, unlike above: a text that names both poison and lowered attack
        // ends with `AttackLowered`.
        for (const auto& [word, which] : buffs)
            if (has(word)) buffId = which;
        if (shields) buffId = Shielded;
        if (raisesAttack) buffId = AttackRaised;
        // The skill's percentage serves as the strength of the buff: a shield of 30 percent lets
        // 70 percent of the damage through.
        if (shields || raisesAttack) buffStrength = attackPercent;
        if (has("有几率")) buffChance = 35;
        if (buffId == Stunned || buffId == Frozen) buffRounds = 1;
        // Stands after the rule for stunning and freezing, so a text that names three rounds
        // overrides their single one.
        if (has("三回合")) buffRounds = 3;
    }
    bool targetsOwnSide() const { return heals || shields || raisesAttack; }
};

// Parses each description once and keeps the result. The reference stays valid after the lock is
// released, because a map does not move its entries and none is erased. `useSkill` relies on this
// when it calls itself for another skill while holding the first one's effects.
const SkillEffects& skillEffectsOf(int skill) {
    static std::mutex mutex;
    static std::map<int, SkillEffects> all;
    const std::lock_guard lock(mutex);
    if (const auto known = all.find(skill); known != all.end()) return known->second;
    return all.emplace(skill, SkillEffects(designTable("data_battleskill_battleskill").find(skill)["desc"].toString()))
        .first->second;
}

struct ActiveBuff {
    // Counts down at the start of the bearer's turns. A buff acts while the lowered count is still
    // at least 0 and is removed when it falls below.
    int id, roundsLeft;
    int strengthPercent = 0;
    // Added to the damage of each round, by the bonuses of the attacker.
    long long extraDamage = 0;
    // Whatever is not one of these two counts as harmful and is cleared by skills that remove bad
    // buffs.
    bool isHarmful() const { return id != AttackRaised && id != Shielded; }
};

// A fighter on the field. The fallen stay in the list with a health of 0, so code that wants the
// living has to test `health`.
struct Combatant {
    int side, cell, heroId, rank, costumeId;
    long long health, maxHealth;
    FighterValues values;
    int anger, skillId, rageSkillId, comboSkillId, comboPartnerId;
    bool isMan;
    std::vector<ActiveBuff> buffs;

    std::string positionFields() const { return fmt::format(R"("s":{},"p":{})", side, cell); }
    int bonus(int property) const { return int(values.bonuses[property]); }
    // Cells count from 1, three to a row: cell 5 lies in row 1 and column 1, and row 0 is the
    // front.
    int row() const { return (cell - 1) / 3; }
    int column() const { return (cell - 1) % 3; }
    bool hasBuff(int buff) const { return std::ranges::find(buffs, buff, &ActiveBuff::id) != buffs.end(); }
    // Returns 0 without the buff, so callers can put the result into a formula without asking
    // first.
    int buffStrength(int buff) const {
        const auto activeBuff = std::ranges::find(buffs, buff, &ActiveBuff::id);
        return activeBuff == buffs.end() ? 0 : activeBuff->strengthPercent;
    }
    // Goes by the effect in the table instead of the id, so different buffs with the same effect
    // count alike.
    bool hasBuffEffect(int effect) const {
        return std::ranges::any_of(buffs, [&](const ActiveBuff& b) {
            return designTable("data_buff_buff").find(b.id)["effect"].toInt() == effect;
        });
    }
    bool canAct() const { return health > 0 && !hasBuffEffect(Stuns) && !hasBuffEffect(Freezes); }
};

// Heroes have their full row in data_card_card, enemies in a table of their province.
Json fullHeroRow(int id) {
    const Json listed = designTable("data_card_card").find(id);
    const std::string part = listed["table"].toString("0");
    // If the column `table` holds "card_3", the full row is sought in data_card_3_card. A missing
    // entry or "0" means that the listed row is already complete.
    return part == "0" ? listed : designTable("data_" + part + "_card").find(id);
}

// The entry of a list column for a rank. The last entry also holds for all higher ranks.
Json valueAtRank(const Json& card, std::string_view column, int rank) {
    // With three entries, rank 1 gives index 1 and rank 5 gives index 2.
    return card[column][std::min(rank, int(card[column].listSize()) - 1)];
}

FighterValues valuesOf(const BattleFighter& fighter) {
    // A positive health marks values that were worked out beforehand. Otherwise the hero's base
    // values apply, with 600, 80, 20 and 20 for missing ones.
    if (fighter.values.health > 0) return fighter.values;
    const Json base = fullHeroRow(fighter.heroId)["base"];
    return {base[0].toLong(600), base[1].toLong(80), base[2].toLong(20), base[3].toLong(20)};
}

class BattleSimulation {
public:
    explicit BattleSimulation(const BattleSetup& battle) : battle_(battle), randomState_(battle.seed) {
        addCombatants(1, battle.ownFighters);
        addCombatants(2, battle.enemies);
        // Needs both sides in place, since each attack depends on its own side's Rally and the
        // other side's Awe. Sums of 20 and 30 leave 90 percent; the floor is 10 percent. The
        // change is made once and stays when the fighters with these talents fall.
        for (Combatant& s : combatants_)
            s.values.attack =
                s.values.attack * std::max(10, 100 + talentSum(s.side, Rally) - talentSum(3 - s.side, Awe)) / 100;
    }

    BattleOutcome run() {
        // Written before the first turn, so the line-ups show health and anger as they were at the
        // start.
        steps_.push_back(fmt::format(R"({{"f1":[{}],"f2":[{}]}})", lineUpRecord(1), lineUpRecord(2)));
        while (round_ < battle_.maxRounds && hasSurvivors(1) && hasSurvivors(2)) {
            ++round_;
            // Own fighters act before the enemies, both in the order of their cells. Survivors are
            // checked before each turn, so nobody acts once a side has fallen.
            for (Combatant& combatant : combatants_)
                if (combatant.health > 0 && hasSurvivors(1) && hasSurvivors(2)) takeTurn(combatant);
        }
        // Reaching the last round with enemies still standing counts as a defeat.
        BattleOutcome fought{.isWon = hasSurvivors(1) && !hasSurvivors(2), .roundCount = round_};
        steps_.push_back(fmt::format(R"({{"n":{},"t":9,"win":{}}})", round_, int(fought.isWon)));
        fought.record = fmt::format(R"({{"d":[{}],"f1":{{{}}},"f2":{{{}}}}})", fmt::join(steps_, ","), healthRecord(1),
                                    healthRecord(2));
        for (const Combatant& combatant : combatants_) {
            if (combatant.side != 1) continue;
            // Counts those who fell in this fight. Fighters who came with no health left were not
            // added and are not counted.
            fought.ownLosses += combatant.health <= 0;
            // The share of health left, stored by cell; cells without a fighter keep their initial
            // value.
            fought.healthByCell[std::size_t(combatant.cell) - 1] =
                double(combatant.health) / double(combatant.maxHealth);
        }
        return fought;
    }

private:
    // All numbers of the range are equally likely. The upper bits decide, because the lower ones of this generator are
    // less random.
    int randomBetween(int least, int most) {
        randomState_ = randomState_ * 1103515245u + 12345u;
        // Scales the state to the size of the range. For 1 to 100, a state of half the 32-bit
        // range gives 1 + 50 = 51. The product needs 64 bits, or its upper part would be lost.
        return least + int(std::uint64_t(randomState_) * std::uint64_t(most - least + 1) >> 32);
    }
    bool happensOnceIn(int in) { return randomBetween(1, in) == 1; }
    // A percentage of 0 or less takes no number from the generator, so a missing talent does not
    // shift later draws.
    bool happensWithPercent(int percent) { return percent > 0 && randomBetween(1, 100) <= percent; }

    int talentSum(int side, int talent) const {  // Only living fighters count.
        int sum = 0;
        for (const Combatant& s : combatants_) sum += s.side == side && s.health > 0 ? s.bonus(talent) : 0;
        return sum;
    }

    int protectionByRow(const Combatant& combatant) const {  // The others in the same row protect the fighter.
        int sum = 0;
        for (const Combatant& s : combatants_)
            if (&s != &combatant && s.side == combatant.side && s.row() == combatant.row() && s.health > 0)
                sum += s.bonus(Protector);
        return sum;
    }

    // Fighters in the first cells begin with more anger.
    void addCombatants(int side, const std::vector<BattleFighter>& fighters) {
        for (int place = 1; place <= int(fighters.size()); ++place) {
            const BattleFighter& fighter = fighters[std::size_t(place) - 1];
            // An empty or fallen place is skipped but still counted, so those behind it keep their
            // cells.
            if (fighter.heroId == 0 || fighter.healthShare <= 0) continue;
            // Without a given rank, own fighters have 4 and enemies 0.
            const int rank = fighter.rank != BattleFighter::defaultRank ? fighter.rank : side == 1 ? 4 : 0;
            // Skills come from the full row, while the combined skill, its partner and the sex
            // come from the row in data_card_card. The starting anger set below is 2, 2, 1, 1, 0,
            // 0 for cells 1 to 6, so the first two cells reach the threshold of 4 in their third
            // turn if nothing else changes it.
            const Json card = fullHeroRow(fighter.heroId), listed = designTable("data_card_card").find(fighter.heroId);
            const FighterValues values = valuesOf(fighter);
            combatants_.push_back(
                {.side = side,
                 .cell = place,
                 .heroId = fighter.heroId,
                 .rank = rank,
                 .costumeId = fighter.costumeId,
                 .health = std::clamp((long long)(double(values.health) * fighter.healthShare), 1ll, values.health),
                 .maxHealth = values.health,
                 .values = values,
                 .anger = (6 - place) / 2,
                 .skillId = fighter.skillId ? fighter.skillId : valueAtRank(card, "skill", rank).toInt(),
                 .rageSkillId =
                     fighter.rageSkillId ? fighter.rageSkillId : valueAtRank(card, "angerSkill", rank).toInt(),
                 .comboSkillId = valueAtRank(listed, "groupSkill", rank).toInt(),
                 .comboPartnerId = listed["groupNeed"][0].toInt(),
                 .isMan = listed["sex"].toInt() != female,
                 .buffs = {}});
        }
    }

    bool hasSurvivors(int side) const {
        return std::ranges::any_of(combatants_, [&](const Combatant& s) { return s.side == side && s.health > 0; });
    }

    std::string lineUpRecord(int side) const {
        std::vector<std::string> cards;
        for (const Combatant& s : combatants_)
            if (s.side == side)
                cards.push_back(fmt::format(
                    R"({{"id":{},"cls":{},"fashionId":{},"pos":{},"life":{},"initLife":{},"anger":{},"scale":{}}})",
                    s.heroId, s.rank, s.costumeId, s.cell, s.health, s.maxHealth, s.anger,
                    side == 2 ? battle_.enemyScale : 1));
        return fmt::format("{}", fmt::join(cards, ","));
    }

    std::string healthRecord(int side) const {
        std::vector<std::string> lives;
        for (const Combatant& s : combatants_)
            if (s.side == side) lives.push_back(fmt::format(R"("{}":{})", s.cell, s.health));
        return fmt::format("{}", fmt::join(lives, ","));
    }

    void takeTurn(Combatant& combatant) {
        // The index moves on only if the buff stays, because erasing shifts the next one into its
        // place. A buff with 2 rounds acts in two turns and is removed at the start of the third.
        // The loop ends early when a buff kills its bearer.
        for (std::size_t i = 0; i < combatant.buffs.size() && combatant.health > 0;) {
            ActiveBuff& activeBuff = combatant.buffs[i];
            const bool acts = --activeBuff.roundsLeft >= 0;
            applyBuff(combatant, activeBuff, acts);
            if (acts)
                ++i;
            else
                combatant.buffs.erase(combatant.buffs.begin() + std::ptrdiff_t(i));
        }
        if (combatant.health <= 0 || !hasSurvivors(3 - combatant.side)) return;
        // Comes after the countdown, so a stun of one round costs exactly one turn. In such a turn
        // the anger does not rise, and healing is recorded as buff steps because there is no
        // action to attach it to.
        if (!combatant.canAct())
            return useHealingTalents(
                combatant, [&](Talent, Combatant& who, long long gain) { addBuffStep(who, Recovering, true, gain); });
        removedBuffs_.clear();
        // `useSkill` runs completely before its step is added. Buffs it clears are collected
        // meanwhile, so that their removal appears after the action and not before it.
        steps_.push_back(fmt::format(R"({{"n":{},"t":3,{}}})", round_, useSkill(combatant)));
        for (const auto& [target, activeBuff] : removedBuffs_) applyBuff(*target, activeBuff, false);
    }

    // The damage of a buff is limited to this attack, because it grows with the target's health and bosses have far
    // more than others.
    long long maxAttackOf(int side) const {
        // Starts at 1 so that the limit is positive. The fallen count too, and raised or lowered
        // attack is left out.
        long long most = 1;
        for (const Combatant& s : combatants_)
            if (s.side == side) most = std::max(most, (long long)s.values.attack);
        return most;
    }

    // Carries out one buff for one turn, or just records its end if `acts` is false. It must not
    // change the list of buffs, because `takeTurn` holds a reference into it.
    void applyBuff(Combatant& combatant, const ActiveBuff& activeBuff, bool acts) {
        const int buff = activeBuff.id, effect = designTable("data_buff_buff").find(buff)["effect"].toInt();
        const bool hurts = effect == Poisons || effect == Burns || effect == Drains || effect == Bleeds,
                   heals = effect == Heals;
        long long change = 0;
        // With 2000 maximum health, no extra damage and a shield of 30, the loss is 2000 / 20 =
        // 100, then 70. It is recorded as a negative change.
        if (acts && hurts)
            change = -removeHealth(combatant, std::min(combatant.maxHealth / 20 + activeBuff.extraDamage,
                                                       maxAttackOf(3 - combatant.side)) *
                                                  (100 - combatant.buffStrength(Shielded)) / 100);
        if (acts && heals) change = heal(combatant, combatant.maxHealth / 15);
        // Anger is drained only if there is some, which keeps it from falling below 0.
        const bool calms = acts && effect == Drains && combatant.anger > 0;
        combatant.anger -= calms;
        addBuffStep(combatant, buff, acts, hurts || heals ? std::optional(change) : std::nullopt, calms);
    }

    void addBuffStep(const Combatant& combatant, int buff, bool acts, std::optional<long long> change,
                     bool calms = false) {
        const std::string value = change ? std::to_string(*change) : "";
        // `k` and `v` are parallel lists: 21 marks a change of health and 79 one of anger. Losing
        // 70 health and a point of anger gives 21, 79 and -70, -1.
        steps_.push_back(fmt::format(R"({{"n":{},"t":4,{},"b":{},"eff":{},"k":[{}{}],"v":[{}{}],"l":{}}})", round_,
                                     combatant.positionFields(), buff, acts ? 1 : 0, change ? "21" : "",
                                     calms ? ",79" : "", value, calms ? ",-1" : "", combatant.health));
    }

    // Chooses the targets. Without a group of targets the skill reaches the nearest one, and the front row comes before
    // the back row.
    std::vector<Combatant*> targetsOf(const Combatant& actor, const SkillEffects& effects) {
        std::vector<Combatant*> all;
        for (Combatant& s : combatants_)
            if (s.health > 0 && s.side == (effects.targetsOwnSide() ? actor.side : 3 - actor.side)) all.push_back(&s);
        if (effects.target == SkillEffects::Weakest) {
            // Compares the share of health in thousandths, not the amount: 500 of 2500 gives 200
            // and comes before 300 of 1000, which gives 300.
            std::ranges::stable_sort(all, {}, [](const Combatant* s) { return s->health * 1000 / s->maxHealth; });
            all.resize(std::min<std::size_t>(all.size(), 2));
        }
        // Skills for the own side leave here: they reach everyone alive there, or the two weakest.
        if (all.empty() || effects.targetsOwnSide() || effects.target == SkillEffects::All) return all;
        if (effects.target == SkillEffects::Three) {
            while (all.size() > 3) all.erase(all.begin() + randomBetween(0, int(all.size()) - 1));
            return all;
        }
        // Row 1 is preferred by skills aimed at the back, row 0 by the rest.
        const int row = effects.target == SkillEffects::Back || effects.target == SkillEffects::BackRow ? 1 : 0;
        // Columns differ by 2 at most, so the factor 10 makes the row decide first. Seen from
        // column 1, enemies in cells 1, 2 and 5 get 1, 0 and 10, and cell 2 is nearest. Ties go to
        // the lower cell.
        std::ranges::stable_sort(all, {}, [&](const Combatant* s) {
            return std::abs(s->row() - row) * 10 + std::abs(s->column() - actor.column());
        });
        // Refers to the fighter, not to the place in `all`, and therefore stays valid while
        // `erase_if` moves the pointers. Rows and columns are compared with this fighter, so a
        // skill for the front row reaches the back row once the front is empty.
        const Combatant& first = *all.front();
        std::erase_if(all, [&](const Combatant* s) {
            switch (effects.target) {
                case SkillEffects::FrontRow:
                case SkillEffects::BackRow:
                case SkillEffects::Row:
                    return s->row() != first.row();
                case SkillEffects::Column:
                    return s->column() != first.column();
                default:
                    return s != &first;
            }
        });
        return all;
    }

    // Returns the record of a skill without its number and type. A fighter who was hit may strike back, but nobody
    // strikes back at that.
    std::string useSkill(Combatant& actor, Combatant* attacker = nullptr, bool isSecondAttack = false) {
        // Separates a fighter's regular turn from a strike back (`attacker` is set) and from a
        // second attack. Only the regular turn can use rage, changes anger by its own rule and may
        // lead to a second attack, which keeps the recursion short.
        const bool own = !attacker && !isSecondAttack,
                   rages = own && actor.anger >= rageThreshold && !actor.hasBuffEffect(Silences);
        // The combined skill replaces the rage skill while the partner is alive on the same side.
        const bool together = rages && actor.comboSkillId && std::ranges::any_of(combatants_, [&](const Combatant& s) {
                                  return s.heroId == actor.comboPartnerId && s.side == actor.side && s.health > 0;
                              });
        const int skill = attacker   ? counterattackSkillId
                          : together ? actor.comboSkillId
                          : rages    ? actor.rageSkillId
                                     : actor.skillId;
        const SkillEffects& effects = skillEffectsOf(skill);
        std::vector<std::string> talents, blows, buffs;
        if (own) {
            useTalentsBeforeSkill(actor, rages, talents);
            // Set before the blows, because their records contain the actor's anger. Whether the
            // fighter rages was decided earlier, so a point gained now counts from the next turn
            // on. A silenced fighter keeps gathering anger.
            actor.anger = rages ? 0 : actor.anger + 1;
        }
        const std::vector<Combatant*> targets = attacker ? std::vector{attacker} : targetsOf(actor, effects);
        std::vector<std::string> angers, answers;
        // Calls for answers and second attacks reset this too, so Leech has to use the sum before
        // they start.
        actionDamage_ = 0;
        for (Combatant* target : targets) {
            blows.push_back(effects.targetsOwnSide() ? supportTarget(actor, *target, effects, effects.attackPercent)
                                                     : hitTarget(actor, *target, effects, rages));
            // Decided after the blow: the fallen get no buff, and some skills spare women.
            if (effects.buffId && target->health > 0 && (target->isMan || !effects.affectsOnlyMen) &&
                randomBetween(1, 100) <= effects.buffChance)
                buffs.push_back(addBuff(actor, *target, {effects.buffId, effects.buffRounds, effects.buffStrength}));
        }
        if (effects.groupHealingPercent)
            for (Combatant& s : combatants_)
                if (s.side == actor.side && s.health > 0)
                    blows.push_back(supportTarget(actor, s, effects, effects.groupHealingPercent));
        // A change that would take the anger below 0 is dropped and not recorded.
        for (Combatant* target : targets)  // after all hits, whose records hold the anger from before
            if (effects.angerChange && target->health > 0 && target->anger + effects.angerChange >= 0) {
                target->anger += effects.angerChange;
                angers.push_back(fmt::format(R"({{{},"a":{}}})", target->positionFields(), effects.angerChange));
            }
        const bool hits = !effects.targetsOwnSide() && !targets.empty();
        // Comes after the blows, so this skill does not yet profit from the raised attack.
        if (effects.raisesOwnAttack)
            buffs.push_back(addBuff(actor, actor, {AttackRaised, effects.buffRounds, effects.buffStrength}));
        if (hits && !attacker) useTalentsAfterSkill(actor, targets, talents, buffs);
        // The actor's health is tested for each target, because an earlier answer may have killed
        // the actor. Riposte can answer any attack except a strike back; the plain chance of 1 in
        // 14 is left to the first target of a regular attack without rage.
        for (Combatant* hit : targets)
            if (hits && !attacker && actor.health > 0 && hit->canAct() &&
                (happensWithPercent(hit->bonus(Riposte)) ||
                 (own && !rages && hit == targets[0] && happensOnceIn(counterattackOdds))))
                answers.push_back("{" + useSkill(*hit, &actor) + "}");
        if (own && actor.health > 0 && hasSurvivors(3 - actor.side)) {
            // The anger was set to 0 above, so a fighter with this talent begins the next turn
            // with at least 2 points unless someone lowers them.
            if (rages && happensWithPercent(actor.bonus(Planner)))
                talents.push_back(talentRecord(actor, Planner, changeAnger(actor, 2)));
            if (hits && !rages && happensWithPercent(actor.bonus(SecondBlow)))
                talents.push_back(talentRecord(actor, SecondBlow, "", "{" + useSkill(actor, nullptr, true) + "}"));
        }
        std::string more;
        if (!angers.empty()) more += fmt::format(R"(,"ta":[{}])", fmt::join(angers, ","));
        if (!answers.empty()) more += fmt::format(R"(,"fb":[{}])", fmt::join(answers, ","));
        if (!buffs.empty()) more += fmt::format(R"(,"buff":[{}])", fmt::join(buffs, ","));
        if (!talents.empty()) more += fmt::format(R"(,"tal":[{}])", fmt::join(talents, ","));
        return fmt::format(R"({},"skill":{},"a":0,"tr":[{}]{})", actor.positionFields(), skill, fmt::join(blows, ","),
                           more);
    }

    // Talents that take effect before the skill.
    void useTalentsBeforeSkill(Combatant& actor, bool rages, std::vector<std::string>& talents) {
        // These talents are only announced here. Their effect is worked out in the constructor and
        // in `talentDamagePercent`, as is that of Fury below.
        for (const int line : {Rally, Awe, FirstStrike})
            if (round_ == 1 && actor.bonus(line)) talents.push_back(talentRecord(actor, line));
        if (rages && actor.bonus(Fury)) talents.push_back(talentRecord(actor, Fury));
        // Includes the actor, who gains this point in addition to the one for a turn without rage.
        if (!rages && happensWithPercent(actor.bonus(Righteous))) {
            std::vector<std::string> all;
            for (Combatant& s : combatants_)
                if (s.side == actor.side && s.health > 0) all.push_back(changeAnger(s, 1));
            talents.push_back(talentRecord(actor, Righteous, fmt::format("{}", fmt::join(all, ","))));
        }
        useHealingTalents(actor, [&](Talent line, Combatant& who, long long gain) {
            talents.push_back(talentRecord(actor, line, healingRecord(who, gain)));
        });
    }

    // Healing talents, which also work in turns in which the fighter cannot act.
    template <class F>
    void useHealingTalents(Combatant& owner, const F& onHealed) {
        // Nothing is recorded if nothing was gained, be it for lack of the talent, full health or
        // a buff against healing. `onHealed` decides which form the record takes.
        const auto give = [&](Talent line, Combatant& who) {
            if (const long long gain = heal(who, who.maxHealth * owner.bonus(line) / 100); gain > 0)
                onHealed(line, who, gain);
        };
        give(Renewal, owner);
        // Chosen after Renewal has worked, so the owner's new health counts. The products compare
        // shares without division: 500 of 2000 is less than 300 of 1000, since 500 * 1000 < 300 *
        // 2000. With equal shares the owner comes first.
        Combatant* weakest = &owner;
        for (Combatant& s : combatants_)
            if (s.side == owner.side && s.health > 0 && s.health * weakest->maxHealth < weakest->health * s.maxHealth)
                weakest = &s;
        give(Kindness, *weakest);
    }

    void useTalentsAfterSkill(Combatant& actor, const std::vector<Combatant*>& hit, std::vector<std::string>& talents,
                              std::vector<std::string>& buffs) {
        // Based on the health really lost by the targets: 250 lost and a bonus of 20 heal 50.
        if (const long long gain = heal(actor, actionDamage_ * actor.bonus(Leech) / 100); gain > 0)
            talents.push_back(talentRecord(actor, Leech, healingRecord(actor, gain)));
        struct {
            int line, buff, rounds;
        } static constexpr inflictedBuffs[] = {
            {Wildfire, Burning, 2}, {Venom, Poisoned, 3}, {Chill, Frozen, 1}, {Thunder, Stunned, 1}};
        std::vector<std::string> calmed;
        for (Combatant* target : hit) {
            if (target->health <= 0) continue;
            // The anger is tested first, because `changeAnger` itself sets no lower limit.
            if (target->anger > 0 && happensWithPercent(actor.bonus(Discord)))
                calmed.push_back(changeAnger(*target, -1));
            for (const auto& [line, id, rounds] : inflictedBuffs)
                if (happensWithPercent(actor.bonus(line))) buffs.push_back(addBuff(actor, *target, {id, rounds}));
        }
        if (!calmed.empty()) talents.push_back(talentRecord(actor, Discord, fmt::format("{}", fmt::join(calmed, ","))));
    }

    // Records name a talent by the id of its first level.
    static std::string talentRecord(const Combatant& actor, int line, const std::string& changes = "",
                                    const std::string& action = "") {
        return fmt::format(R"({{{},"sid":{},"prop":[{}],"skill":[{}]}})", actor.positionFields(), line * 10 + 1,
                           changes, action);
    }
    static std::string changeAnger(Combatant& combatant, int by) {
        combatant.anger += by;
        return fmt::format(R"({{{},"idx":79,"val":{},"l":0}})", combatant.positionFields(), by);
    }
    // To be called after healing, since `l` is the health reached.
    static std::string healingRecord(const Combatant& combatant, long long gain) {
        return fmt::format(R"({{{},"idx":21,"val":{},"l":{}}})", combatant.positionFields(), gain, combatant.health);
    }

    // All healing goes through this function, because a buff can prevent it.
    static long long heal(Combatant& combatant, long long by) {
        // Returns the real gain, which callers record: 30 for a healing of 100 if 30 were missing.
        const long long gain = combatant.hasBuff(NoHealing) ? 0 : std::min(by, combatant.maxHealth - combatant.health);
        combatant.health += gain;
        return gain;
    }

    long long removeHealth(Combatant& combatant, long long by) {
        long long lost = std::min(by, combatant.health);
        // Destiny is drawn only for a deadly loss and leaves one point: with 80 health and 100
        // damage the loss is 79.
        if (lost == combatant.health && happensWithPercent(combatant.bonus(Destiny))) --lost;
        combatant.health -= lost;
        return lost;
    }

    long long attackOf(const Combatant& combatant) const {
        const auto fallen = std::ranges::count_if(
            combatants_, [&](const Combatant& s) { return s.side == combatant.side && s.health <= 0; });
        // With 1000 attack, a raise of 25 and one fallen comrade at Loyalty 10, the result is 1000
        // * 135 / 100 = 1350.
        return combatant.values.attack *
               (100 + combatant.buffStrength(AttackRaised) - combatant.buffStrength(AttackLowered) +
                fallen * combatant.bonus(Loyalty)) /
               100;
    }

    // The share of damage that the talents of both sides leave, in percent.
    int talentDamagePercent(const Combatant& actor, const Combatant& target, bool rages) const {
        // Weak means less than 30 percent of the maximum health, tested in whole numbers.
        const bool isWeak = target.health * 10 < target.maxHealth * 3;
        // The truth values act as factors of 0 or 1. The sum can fall far below 100, so
        // `hitTarget` sets a floor of 10.
        return 100 + actor.bonus(target.row() == 0 ? Vanguard : Rearguard) + rages * actor.bonus(Fury) +
               (round_ == 1) * actor.bonus(FirstStrike) - target.bonus(Charm) - isWeak * target.bonus(Unbending) -
               protectionByRow(target);
    }

    // The bonus of the actor to this kind of damage, less the protection of the target.
    static int damageBonusAgainst(const Combatant& actor, const Combatant& target, int kind) {
        return actor.bonus(DamageBonus + kind) - target.bonus(DamageReduction + kind);
    }

    // Strikes one blow: chance decides on miss, critical hit and piercing or blocking, then the
    // damage passes through its factors one after the other and is taken from the target. The
    // order matters because whole-number division rounds at each step.
    std::string hitTarget(Combatant& actor, Combatant& target, const SkillEffects& effects, bool rages) {
        const int kind = effects.isSpell ? MagicDamage : PhysicalDamage,
                  pierces = actor.bonus(PierceBonus) - target.bonus(BlockBonus);
        // Grows with lost health: a bonus of 20 adds nothing at full health and 2000 - 1000 =
        // 1000, or 10 percent, at half.
        const int drunk =
            target.bonus(Drunkard) * 100 - int(target.bonus(Drunkard) * 100 * target.health / target.maxHealth);
        const int misses =
                      std::clamp(missChance + target.bonus(DodgeBonus) + drunk - actor.bonus(HitBonus), 0, maxChance),
                  strikes = std::clamp(criticalHitChance + effects.criticalChanceBonus * 100 +
                                           actor.bonus(CriticalBonus) - target.bonus(CriticalResistance),
                                       0, maxChance);
        const bool missed = randomBetween(1, 10000) <= misses, critical = !missed && randomBetween(1, 10000) <= strikes;
        // One number serves for both: a positive difference can pierce, a negative one can block,
        // so a blow never does both.
        const bool special =
                       !missed && pierces != 0 && randomBetween(1, 10000) <= std::min(std::abs(pierces), maxChance),
                   pierced = special && pierces > 0, blocked = special && pierces < 0;
        long long damage = 0;
        if (!missed) {
            // Piercing halves the defence here, while blocking halves the finished damage at the
            // end.
            const long long attack = attackOf(actor),
                            defence = (effects.isSpell ? target.values.magicDefence : target.values.physicalDefence) /
                                      (pierced ? 2 : 1);
            // An attack of 100 against a defence of 50 gives 20000 / 150 = 133, and at 150 percent
            // 199. The lower limit of 1 guards the division against zero.
            damage = 2 * attack * attack / std::max(1ll, attack + defence) * effects.attackPercent / 100;
            damage = damage * randomBetween(100 - damageSpreadPercent, 100 + damageSpreadPercent) / 100;
            if (critical)
                damage = damage *
                         std::max(100, criticalDamagePercent +
                                           (actor.bonus(CriticalDamageBonus) - target.bonus(CriticalDamageReduction)) /
                                               100) /
                         100;
            damage = damage * (100 - target.buffStrength(Shielded)) / 100;
            // Shares leave at least a tenth of the damage. A share of 12000 and talents at 110
            // percent turn 200 into 240 and then 264.
            const int share =
                10000 + damageBonusAgainst(actor, target, kind + ShareOffset) - target.bonus(TotalDamageReduction);
            damage =
                damage * std::max(share, 1000) / 10000 * std::max(talentDamagePercent(actor, target, rages), 10) / 100;
            // Fixed amounts are added after the percentages, so those do not multiply them. They
            // can be negative, hence the minimum of 1 for a blow that hits.
            damage += damageBonusAgainst(actor, target, kind) + actor.bonus(AnyDamageBonus) -
                      target.bonus(AnyDamageReduction);
            damage = std::max(blocked ? damage / 2 : damage, 1ll);
        }
        const long long lost = removeHealth(target, damage);
        actionDamage_ += lost;
        // Otherwise the record shows the full damage, even where the target had less health left.
        // In `st` below, a critical hit hides a block.
        if (battle_.enemyScale > 1) damage = lost;  // The damage to bosses is added up by their screens.
        return fmt::format(R"({{{},"l":{},"a":{},"d":{},"h":0,"cnt":{},"st":[{}],"sa":{},"im":0,"ms":0,"mp":0}})",
                           target.positionFields(), target.health, target.anger, damage, effects.hitCount,
                           missed     ? "1"
                           : critical ? "2"
                           : blocked  ? "3"
                                      : "",
                           actor.anger);
    }

    std::string supportTarget(Combatant& actor, Combatant& target, const SkillEffects& effects, int ofAttack) {
        // Clearing comes before healing, so that a removed `NoHealing` no longer prevents it. The
        // buffs are copied first, because their removal is recorded after the action.
        if (effects.removesBadBuffs) {
            for (const ActiveBuff& activeBuff : target.buffs)
                if (activeBuff.isHarmful()) removedBuffs_.emplace_back(&target, activeBuff);
            std::erase_if(target.buffs, [](const ActiveBuff& activeBuff) { return activeBuff.isHarmful(); });
        }
        const bool heals = effects.heals || effects.groupHealingPercent;
        // With 1000 attack, 80 percent, shares of 11000 in all and a fixed bonus of 50, the result
        // is 800, then 880, then 930.
        const long long share = 10000 + actor.bonus(HealingGivenShare) + target.bonus(HealingReceivedShare),
                        whole = attackOf(actor) * ofAttack / 100 * share / 10000 + actor.bonus(HealingGiven);
        const long long gain = heals ? heal(target, whole) : 0;
        return fmt::format(R"({{{},"l":{},"a":{},"d":0,"h":{},"cnt":1,"st":[4],"sa":{},"im":0,"ms":0,"mp":0}})",
                           target.positionFields(), target.health, target.anger, gain, actor.anger);
    }

    std::string addBuff(const Combatant& actor, Combatant& target, ActiveBuff activeBuff) {
        // Looked up before the old buff is erased; 0 says that none was replaced.
        const int id = activeBuff.id, replaced = target.hasBuff(id) ? id : 0;
        const bool immune = (id == Stunned || id == Frozen) && happensWithPercent(target.bonus(ClearMind));
        if (!immune) {
            // A renewed buff keeps the greater strength but takes the new rounds and extra damage.
            // Erasing the old one keeps each id at most once in the list, on which `buffStrength`
            // relies.
            activeBuff.strengthPercent = std::max(activeBuff.strengthPercent, target.buffStrength(id));
            activeBuff.extraDamage = extraBuffDamage(actor, target, id);
            std::erase_if(target.buffs, [=](const ActiveBuff& b) { return b.id == id; });
            target.buffs.push_back(activeBuff);
        }
        return fmt::format(R"({{{},"b":{},"replaceId":{},"isMian":{}}})", target.positionFields(), id,
                           immune ? 0 : replaced, int(immune));
    }

    // Additional damage of poison and fire in each round, from the bonuses of both sides.
    static long long extraBuffDamage(const Combatant& actor, const Combatant& target, int buff) {
        if (buff != Poisoned && buff != Burning) return 0;
        const int kind = buff == Poisoned ? PoisonDamage : FireDamage;
        // With 2000 maximum health, a share of 5000 and a fixed bonus of 30, this is 100 * 5000 /
        // 10000 + 30 = 80.
        const long long more = target.maxHealth / 20 * damageBonusAgainst(actor, target, kind + ShareOffset) / 10000 +
                               damageBonusAgainst(actor, target, kind);
        // The limit is the basic damage in `applyBuff`, so strong protection can cancel the damage
        // but not turn it into healing.
        return std::max(more, -target.maxHealth / 20);
    }

    // Only a reference, so the setup must outlive the simulation.
    const BattleSetup& battle_;
    // The state of the random generator. Those of the standard library may differ between platforms.
    unsigned randomState_;
    // Does not grow after the constructor. Pointers to fighters are kept during an action and
    // would dangle if it did.
    std::vector<Combatant> combatants_;
    std::vector<std::string> steps_;
    int round_ = 0;
    // The damage of the present action so far.
    long long actionDamage_ = 0;
    // The buffs that the present action has removed.
    std::vector<std::pair<Combatant*, ActiveBuff>> removedBuffs_;
};

}  // namespace

FighterValues::FighterValues(const BonusSum& allBonuses, const Json& base) : bonuses(allBonuses) {
    // Physique raises health, and comprehension both defences.
    constexpr int physique = 11, comprehension = 13;
    constexpr int plain = 21, share = 31, eachPoint = 50;
    // In the order of the list `base` and of the properties from 21 and from 31 on, so one index
    // serves all of them.
    long long* const values[] = {&health, &attack, &physicalDefence, &magicDefence};
    // A base of 1000 with 200 plain, a share of 5000 and 100 points gives 1200 * (1 + (5000 + 50 *
    // 100) / 10000) = 2400. The `min` gives both defences the same attribute, 13.
    for (int i = 0; i < 4; ++i)
        *values[i] =
            (long long)((base[i].toDouble() + allBonuses[plain + i]) *
                        (1 + (allBonuses[share + i] + eachPoint * allBonuses[std::min(physique + i, comprehension)]) /
                                 10000));
}

BattleOutcome simulateBattle(const BattleSetup& setup) {
    return BattleSimulation(setup).run();
}

unsigned takeBattleSeed(Account& account) {
    // The stored counter makes successive fights of an account start from different seeds: 7919,
    // 15838 and so on.
    const long long number = account["fights"].toLong() + 1;
    account["fights"] = number;
    return unsigned(number * 7919);
}

long long stageExperience(int level, int stamina) {
    // Divided last, to lose little by rounding: level 10 and stamina 5 give 5 * 2300 / 200 = 57.
    return stamina * (200 * (level + 1) + level * level) / 200;
}

Json contestExperience(const Account& account, int energy) {
    constexpr int share = 4;  // Contests give less than the campaign.
    // Energy 2 at level 30 gives 60 / 4 = 15; the fraction is dropped.
    return itemRecord(Currency::Experience, energy * account["level"].toLong() / share);
}

BattleOutcome simulateDuel(Account& account, const Account& opponent) {
    // Only the account that starts the duel counts the fight; the opponent's is read and not
    // changed.
    return simulateBattle(
        {.seed = takeBattleSeed(account), .ownFighters = lineUpFighters(account), .enemies = lineUpFighters(opponent)});
}

long long expectedPower(double level) {
    // Grows with the power 2.5 of level + 3: level 1 gives 30 * 32 = 960, level 6 gives 30 * 243 =
    // 7290.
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
    // With a total of 2000 and 3000 wanted, all values are multiplied by 1.5. The minimum of 1
    // avoids a division by zero for an empty team.
    const double times = power / double(std::max(1ll, totalPower(team)));
    for (BattleFighter& one : team) {
        if (!one.heroId) continue;
        // Fills in base values where none were set. As the scaled health is at least 1, `valuesOf`
        // later takes these values instead of the base again.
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
    const int boss = heroWithIcon(row["icon"]);
    std::vector<int> others;
    // Ordinary enemies may have more stars in later provinces: type 2 in province 3 allows 2 + 3 /
    // 2 = 3.
    for (const Json& card : designTable(fmt::format("data_card_{}_card", province)).rows())
        if (card["star"][0].toInt() <= row["type"].toInt() + province / 2) others.push_back(card["id"].toInt());
    std::vector<BattleFighter> enemies(6, 0);
    // Index 1 is cell 2, the middle of the front row. The others take the places in `around`,
    // beginning with the two corners of the back row.
    enemies[1] = boss;
    static constexpr int around[] = {3, 5, 0, 2, 4};
    // The power is fixed, and fewer enemies with the same power are harder to defeat.
    const int count = std::max(3, 1 + row["type"].toInt());
    // The stage number picks the enemies, so a stage shows the same ones each time. With 4
    // candidates and sums of 10, 11 and 12, these are entries 2, 3 and 0; few candidates repeat.
    for (int i = 0; i < count && !others.empty(); ++i)
        enemies[std::size_t(around[i])] = others[std::size_t(stage + i) % others.size()];
    return enemies;
}

std::string battleReply(const BattleSetup& fight, const std::string& otherFields) {
    return battleReply(simulateBattle(fight), otherFields);
}

std::string battleReply(const BattleOutcome& fought, const std::string& otherFields) {
    // `otherFields` must hold at least one finished member without outer braces, because a comma
    // stands before it.
    return fmt::format(R"({{"0":"","1":[],"2":[{}],{}}})", fought.record, otherFields);
}

const StoredNamesRegistration battleSetupStoredNames = {"fights"};
